import { useStore } from 'zustand';
import type { Wizard } from '../wizard';
import type { WizardAnswers } from '../wizardAnswers';

export const useAnswer = <Field extends keyof WizardAnswers>({ state }: Wizard, field: Field): WizardAnswers[Field] =>
  useStore(state, ({ answers }) => answers[field]);
