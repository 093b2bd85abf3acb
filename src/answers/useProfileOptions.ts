import { useEffect, useState } from 'react';
import {
  getProfileOptions,
  getProfileOptionsSnapshot,
  isProfileOptionsStale,
  subscribeProfileOptions,
} from './profileOptions';
import type { ProfileOptions } from './profileOptionsDefaults';

/** The lists that answers are picked from, renewed when they are old. */
export function useProfileOptions(): ProfileOptions {
  const [options, setOptions] = useState(getProfileOptionsSnapshot);
  useEffect(() => {
    const stop = subscribeProfileOptions(setOptions);
    if (isProfileOptionsStale()) void getProfileOptions();
    return stop;
  }, []);
  return options;
}
