import { isTyping } from '../device/keyboard';
import { isAlertOpen } from '../device/systemAlert';
import { isSheetOpen } from '../ui/openSheets';
import { anotherPromptOnScreen, type PromptName } from './promptCoordinator';

/** The member writes, or has something open that waits for them. */
export const isMemberBusy = (): boolean => isTyping() || isAlertOpen() || isSheetOpen();

/** Nothing that comes unasked may lie over it. */
export const isScreenTaken = (name: PromptName): boolean => anotherPromptOnScreen(name) || isMemberBusy();
