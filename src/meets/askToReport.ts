/*
 * Asks before reporting a member: the report goes out only from the Report button, and a second
 * alert then tells whether it was sent, with no further try of its own after a failure.
 */
import { showAlert } from '../device/alert';
import { submitReport } from '../services/api/safetyApi';
import { settle } from '../services/session/sameMember';

interface Report {
  title: string;
  message: string;
  memberId: number;
  /**
   * Sent with the report but not shown in the question.
   */
  reason: string;
  details: string;
}

export function askToReport({ title, message, memberId, reason, details }: Report): void {
  const report = () =>
    settle(submitReport(memberId, reason, details), {
      done: () => showAlert({ title: 'Thanks for telling us', message: 'Our team will look at it.' }),
      failed: () => showAlert({ title: 'Report', message: "Your report didn't send. Try again." }),
    });
  showAlert({
    title,
    message,
    buttons: [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Report', style: 'destructive', onPress: () => void report() },
    ],
  });
}
