import { showAlert } from '../../device/alert';
import { getErrorMessage } from '../../services/requests/errorText';
import { settle } from '../../services/session/sameMember';
import { askToReport } from '../askToReport';
import type { MeetEvent } from '../meetEvent';
import { cancelMeetReservation, cancelMeetup, type MeetEventPage } from './meetEventPage';

export function askToGiveUpPlace(page: MeetEventPage, { is_member_meetup: isMeetup }: MeetEvent): void {
  showAlert({
    title: isMeetup ? 'Leave this meetup?' : 'Cancel reservation?',
    message: 'Your place may be offered to another member.',
    buttons: [
      { text: 'Keep it', style: 'cancel' },
      {
        text: isMeetup ? 'Leave' : 'Cancel reservation',
        style: 'destructive',
        onPress: () => void cancelMeetReservation(page),
      },
    ],
  });
}

export function askToCancelMeetup(page: MeetEventPage): void {
  const callOff = () =>
    settle(cancelMeetup(page), {
      // The page says so at its top, and the button was at its end.
      done: () => showAlert({ title: 'Meetup cancelled', message: "Everyone who joined is told it's off." }),
      failed: (error) =>
        showAlert({ title: 'Meetup', message: getErrorMessage(error) || 'Could not cancel the meetup.' }),
    });
  showAlert({
    title: 'Cancel your meetup?',
    message: "Everyone who joined is told it's off.",
    buttons: [
      { text: 'Keep it', style: 'cancel' },
      { text: 'Cancel meetup', style: 'destructive', onPress: () => void callOff() },
    ],
  });
}

export const askToReportMeetup = ({ id, title }: MeetEvent, hostId: number): void =>
  askToReport({
    title: 'Report this meetup?',
    message: 'Our team will look at it and at its host.',
    memberId: hostId,
    reason: 'Meetup',
    details: `Meetup ${id}: ${title}`,
  });
