import { useEffect, useRef } from 'react';
import { showAlert } from '../../device/alert';
import { getErrorMessage } from '../../services/requests/errorText';
import { useOneAtATime } from '../../ui/useOneAtATime';

interface Failure {
  title: string;
  /** Said when the error has no words of its own. */
  usual: string;
}

/** A change that is saved by a button. `done` follows only when it was, and the member still waits for it. */
export function useExplicitSave({ title, usual }: Failure) {
  const { running, run } = useOneAtATime<'save'>();
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const save = (work: () => Promise<unknown>, done?: () => void): void =>
    run('save', () =>
      work().then(
        () => {
          if (isShown.current) done?.();
        },
        (error: unknown) => showAlert({ title, message: getErrorMessage(error) || usual }),
      ),
    );
  return { isSaving: running !== null, save };
}
