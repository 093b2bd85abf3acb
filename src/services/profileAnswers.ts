import type { ProfileAnswer, ProfileAnswers } from './profileRecords';

type AnswerInText = {
  [Answer in ProfileAnswer]-?: string extends ProfileAnswers[Answer] ? Answer : never;
}[ProfileAnswer];

/** A draft may take these back. */
type Erasable = 'dob' | 'university' | 'classYear';

/** The answers that are one text and never blank, and the number of the wizard's step that asks for each. */
export const TEXT_ANSWER_STEPS = {
  name: 0,
  gender: 2,
  relationshipType: 5,
  children: 7,
  familyPlans: 8,
  religion: 9,
  drinking: 10,
  intent: 11,
  bio: 12,
} as const satisfies Record<Exclude<AnswerInText, Erasable>, number>;

/** Every answer: what is kept for the service, sent to it and asked by the wizard follows from this list. */
export const ANSWER_STEPS = {
  ...TEXT_ANSWER_STEPS,
  dob: 1,
  datingPrefs: 3,
  location: 4,
  ethnicity: 6,
  interests: 13,
  photos: 14,
  heightCm: 15,
  university: 16,
  classYear: 16,
  prompts: 17,
} as const satisfies Record<ProfileAnswer, number>;

export const PROFILE_ANSWERS = Object.keys(ANSWER_STEPS) as ProfileAnswer[];
