import { useEffect, useRef, useState } from 'react';
import { showAlert } from '../../device/alert';
import { getErrorMessage } from '../../services/requests/errorText';

interface Failure {
  title: string;
  /** Said when the error has no words of its own. */
  usual: string;
}

/** A change that is saved by a button. `done` follows only when it was, and the member still waits for it. */
export function useExplicitSave({ title, usual }: Failure) {
  const [isSaving, setIsSaving] = useState(false);
  const isShown = useRef(true);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const save = async (work: () => Promise<unknown>, done?: () => void) => {
    setIsSaving(true);
    const isSaved = await work().then(
      () => true,
      (error: unknown) => {
        showAlert({ title, message: getErrorMessage(error) || usual });
        return false;
      },
    );
    setIsSaving(false);
    if (isSaved && isShown.current) done?.();
  };
  return { isSaving, save };
}
