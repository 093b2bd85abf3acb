import { useEffect } from 'react';
import { markPromptOnScreen, type PromptName } from './promptCoordinator';

/** Keeps the other prompts informed for as long as this one may be seen. */
export function usePromptOnScreen(name: PromptName, visible: boolean): void {
  useEffect(() => {
    if (!visible) return;
    markPromptOnScreen(name, true);
    return () => markPromptOnScreen(name, false);
  }, [name, visible]);
}
