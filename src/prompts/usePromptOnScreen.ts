import { useEffect, useState } from 'react';
import { markPromptOnScreen, type PromptName } from './promptCoordinator';

/** Whether a prompt is up; the others know of it as long as it is. */
export function usePromptOnScreen(name: PromptName): [boolean, (isUp: boolean) => void] {
  const [isUp, setIsUp] = useState(false);
  useEffect(() => () => markPromptOnScreen(name, false), [name]);
  const show = (on: boolean) => {
    markPromptOnScreen(name, on);
    setIsUp(on);
  };
  return [isUp, show];
}
