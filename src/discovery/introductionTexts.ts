import { isNotTaken } from '../services/requests/apiErrors';
import { getErrorMessage } from '../services/requests/errorText';

const DEFAULT_MESSAGE = 'Hey';

export const messageToSend = (typed: string | undefined): string => typed?.trim() || DEFAULT_MESSAGE;

export const requestSent = (name: string) => ({
  title: 'Request sent',
  message: `${name} will become a match only if they are interested.`,
});

/** Without an answer it may have been sent all the same. Then the person has left the day. */
export const notSent = (error: unknown, name: string) =>
  isNotTaken(error)
    ? { title: 'Message not sent', message: getErrorMessage(error) || 'Unable to reach out right now.' }
    : {
        title: 'Message not confirmed',
        message: `We couldn't tell if it arrived. If ${name} is still in Daily later, send it again.`,
      };

export const NOT_CLOSED = { title: 'Not updated', message: 'Unable to close this introduction.' };

/** What has failed, for whoever is no longer looking at it. */
export const introductionWith = (name: string): string => `Daily intro with ${name}`;
