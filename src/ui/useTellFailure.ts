import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef } from 'react';
import { isMemberThere, showAlert } from '../device/alert';

interface ScreenFailure {
  why: string;
  /** What has failed, for whoever no longer has the screen before them. */
  what: string;
  /** On the screen itself the member knows what they did. */
  title?: string;
}

export type TellFailure = (failure: ScreenFailure) => void;

/** Tells of a failure also when the member has left the screen, or the phone, before the answer came. */
export function useTellFailure(): TellFailure {
  // A gate takes the whole navigator away, which would go on calling the screen focused.
  const isInFront = useRef(false);
  useFocusEffect(
    useCallback(() => {
      isInFront.current = true;
      return () => {
        isInFront.current = false;
      };
    }, []),
  );
  return ({ why, what, title = 'Error' }) =>
    showAlert({ title: isInFront.current && isMemberThere() ? title : what, message: why });
}
