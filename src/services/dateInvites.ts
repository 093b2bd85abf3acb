import { fixedText } from './apiErrors';
import { flag, or, recordOf } from './replyShapes';
import { askService } from './serviceCalls';

const dateInvite = recordOf({ available: or(flag, false) });

/** Whether the member can ask this person on a date; a failure means no. */
export const canInviteOnDate = (userId: number): Promise<boolean> =>
  askService(`/dates/invite/${userId}`, { failure: fixedText('No dates'), read: dateInvite }).then(
    ({ available }) => available,
    () => false,
  );
