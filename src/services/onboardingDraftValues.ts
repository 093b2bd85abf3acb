import { TEXT_ANSWER_STEPS } from './profileAnswers';
import type { OnboardingDraftValues, UserProfile } from './profileRecords';
import type { StructuredLocation } from './structuredLocation';

export type OnboardingSaveTrigger = 'next' | 'back' | 'skip' | 'notifications' | 'photo';

/** One save of a wizard step: the whole draft with the step's own part laid over it. */
export interface OnboardingStepDraft {
  step: number;
  values: OnboardingDraftValues;
  trigger: OnboardingSaveTrigger;
}

type TextAnswer = keyof typeof TEXT_ANSWER_STEPS;

const TEXT_ANSWERS = Object.keys(TEXT_ANSWER_STEPS) as TextAnswer[];

const hasMeaningfulText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

/** A step given as a number or as a text that holds one, without its fraction; null for anything else. */
export function toOnboardingStep(value: unknown): number | null {
  if (typeof value !== 'number' && !hasMeaningfulText(value)) return null;
  const step = Math.trunc(Number(value));
  return Number.isFinite(step) ? step : null;
}

/**
 * The whole draft travels with every step, so a step not reached yet is blank in it: such a blank
 * must not wipe an answer given earlier. Only the current step's own text may be sent blank.
 */
export function sanitizeOnboardingDraftValues(
  values: OnboardingDraftValues,
  step: number | string | null | undefined,
  fallback?: Partial<Pick<UserProfile, TextAnswer>> | null,
): OnboardingDraftValues {
  const currentStep = toOnboardingStep(step);
  const clean = { ...values };
  for (const field of TEXT_ANSWERS) {
    if (TEXT_ANSWER_STEPS[field] === currentStep) continue;
    if (!(field in clean) || hasMeaningfulText(clean[field])) continue;
    const earlier = fallback?.[field];
    if (hasMeaningfulText(earlier)) clean[field] = earlier;
    else delete clean[field];
  }
  return clean;
}

const isHostedPhoto = (photo: unknown): boolean => typeof photo === 'string' && /^https:\/\//i.test(photo.trim());

/** Photos that still wait for their upload are files of this phone: the service gets only hosted ones. */
export const toServerOnboardingDraftValues = (values: OnboardingDraftValues): OnboardingDraftValues =>
  Array.isArray(values.photos) ? { ...values, photos: values.photos.filter(isHostedPhoto) } : values;

const DECIDED_PERMISSIONS = ['granted', 'denied', 'manual', 'unsupported'] as const;

type DecidedPermission = (typeof DECIDED_PERMISSIONS)[number];

/** The member's decision about the location, which may be a refusal; undefined without one. */
export const decidedLocationPermission = (permission: unknown): DecidedPermission | undefined =>
  DECIDED_PERMISSIONS.find((word) => word === permission);

/** Moving on without a decision about the location counts as a refusal. */
export function resolveOnboardingLocationNext(
  location: StructuredLocation | null | undefined,
  permission?: string | null,
): { location: StructuredLocation | null; locationPermission: DecidedPermission } {
  return { location: location ?? null, locationPermission: decidedLocationPermission(permission) ?? 'denied' };
}
