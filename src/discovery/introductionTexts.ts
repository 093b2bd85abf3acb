const DEFAULT_MESSAGE = 'Hey';

export const messageToSend = (typed: string | undefined): string => typed?.trim() || DEFAULT_MESSAGE;

export const requestSent = (name: string) => ({
  title: 'Request sent',
  message: `${name} will become a match only if they are interested.`,
});

export const NOT_SENT = { title: 'Message not sent', message: 'Unable to reach out right now.' };
export const NOT_CLOSED = { title: 'Not updated', message: 'Unable to close this introduction.' };

/** What has failed, for whoever is no longer looking at it. */
export const introductionWith = (name: string): string => `Daily intro with ${name}`;
