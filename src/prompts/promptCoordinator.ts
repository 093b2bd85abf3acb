export type PromptName =
  | 'verify-profile'
  | 'app-update'
  | 'add-song'
  | 'labs-questions'
  | 'app-rating'
  | 'matchmaker'
  | 'match-moment'
  | 'dates-popup'
  | 'date-ask-on-open';

/** What the prompts tell each other, so that one speaks at a time. It lasts as long as the app runs, over accounts. */
const onScreen = new Set<PromptName>();
const shownThisLaunch = new Set<PromptName>();
const reserved = new Set<PromptName>();

function keep(names: Set<PromptName>, name: PromptName, on: boolean): void {
  if (on) names.add(name);
  else names.delete(name);
}

/** A prompt never stands in its own way. */
const holdsAnother = (names: ReadonlySet<PromptName>, name: PromptName): boolean =>
  names.size > (names.has(name) ? 1 : 0);

/** Must be called in the step in which the prompt decides to show: a moment later another one may have decided too. */
export function markPromptOnScreen(name: PromptName, on: boolean): void {
  keep(onScreen, name, on);
  if (on) shownThisLaunch.add(name);
}

/** Keeps the next turn for a prompt: some others then stand back. */
export const reservePrompt = (name: PromptName, on: boolean): void => keep(reserved, name, on);

export const anotherPromptOnScreen = (name: PromptName): boolean => holdsAnother(onScreen, name);
export const anotherPromptReserved = (name: PromptName): boolean => holdsAnother(reserved, name);
export const anotherPromptShownThisLaunch = (name: PromptName): boolean => holdsAnother(shownThisLaunch, name);

/** Whether a prompt that can wait for another day should do so. */
export const othersGoFirst = (name: PromptName): boolean =>
  anotherPromptShownThisLaunch(name) || anotherPromptReserved(name);
