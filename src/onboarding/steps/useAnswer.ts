/*
 * Hooks through which the steps read their data: one follows a single answer, so a change to
 * another answer doesn't redraw its caller, the other follows the shared option lists.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import {
  getProfileOptions,
  getProfileOptionsSnapshot,
  isProfileOptionsStale,
  subscribeProfileOptions,
} from '../profileOptions';
import type { ProfileOptions } from '../profileOptionsDefaults';
import type { Wizard } from '../wizard';
import type { WizardAnswers } from '../wizardAnswers';

export const useAnswer = <Field extends keyof WizardAnswers>({ state }: Wizard, field: Field): WizardAnswers[Field] =>
  useStore(state, ({ answers }) => answers[field]);

/** The lists that answers are picked from, renewed when they are old. */
export function useProfileOptions(): ProfileOptions {
  const [options, setOptions] = useState(getProfileOptionsSnapshot);
  useEffect(() => {
    // Subscribed before the renewal is asked for, so that its news finds a listener.
    const stop = subscribeProfileOptions(setOptions);
    if (isProfileOptionsStale()) void getProfileOptions();
    return stop;
  }, []);
  return options;
}
