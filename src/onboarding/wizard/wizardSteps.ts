/** The wizard's steps in their order; a step's place is the number under which the phone and the service know it. */
export const WIZARD_STEPS = [
  'name',
  'dob',
  'gender',
  'datingPrefs',
  'location',
  'relationshipType',
  'ethnicity',
  'children',
  'familyPlans',
  'religion',
  'drinking',
  'intent',
  'bio',
  'interests',
  'photos',
  'height',
  'school',
  'prompts',
  'notifications',
  'song',
  'matchmaker',
  'freeTimes',
  'review',
] as const;

export type WizardStep = (typeof WIZARD_STEPS)[number];

const LAST = WIZARD_STEPS.length - 1;

export const stepNumber = (step: WizardStep): number => WIZARD_STEPS.indexOf(step);

export const stepAt = (place: number): WizardStep => WIZARD_STEPS[place] ?? 'name';

/** The next step that is asked; the first one always is. */
export function neighbourStep(from: number, direction: 1 | -1, skipped: ReadonlySet<WizardStep>): number {
  let to = from + direction;
  while (to > 0 && to <= LAST && skipped.has(stepAt(to))) to += direction;
  return Math.min(Math.max(to, 0), LAST);
}

/** What the header says: "step `shown` of `total`". */
export function countSteps(current: number, skipped: ReadonlySet<WizardStep>): { shown: number; total: number } {
  const total = WIZARD_STEPS.length - skipped.size;
  const done = WIZARD_STEPS.slice(0, current).filter((step) => !skipped.has(step)).length;
  return { shown: Math.min(done + 1, total), total };
}
