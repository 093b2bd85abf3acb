import { useState } from 'react';
import { getErrorMessage } from '../services/requests/errorText';
import { createSingleFlightGate } from '../services/singleFlightGate';

type Attempt = { phase: 'idle' } | { phase: 'running' } | { phase: 'failed'; message: string };

interface Submission {
  isRunning: boolean;
  /** Why the last attempt failed; empty when there is nothing to say. */
  message: string;
  /** Runs one piece of work at a time. What it throws is shown, or the fallback when that says nothing. */
  submit: (work: () => Promise<void>, fallback: string) => Promise<void>;
  /** Shows why nothing was sent. */
  refuse: (message: string) => void;
  forgetMessage: () => void;
}

/** What a form's main button does, and how that goes. */
export function useSubmission(): Submission {
  const [attempt, setAttempt] = useState<Attempt>({ phase: 'idle' });
  // The second tap of a double tap comes before the button is drawn as busy.
  const [gate] = useState(createSingleFlightGate);

  return {
    isRunning: attempt.phase === 'running',
    message: attempt.phase === 'failed' ? attempt.message : '',
    refuse: (message) => setAttempt({ phase: 'failed', message }),
    forgetMessage: () => setAttempt({ phase: 'idle' }),
    async submit(work, fallback) {
      if (!gate.tryStart()) return;
      setAttempt({ phase: 'running' });
      try {
        await work();
        setAttempt({ phase: 'idle' });
      } catch (error) {
        setAttempt({ phase: 'failed', message: getErrorMessage(error) || fallback });
      }
      gate.finish();
    },
  };
}
