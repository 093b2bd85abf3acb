import { keyValueStore } from '../device/keyValueStore';
import { parseJson } from '../device/localStore';
import { isRefusal } from './requests/apiErrors';
import type { Reader } from './requests/replyShapes';
import { getCurrentAuthSessionScope } from './session/authScope';
import { inMemberEntryTurn } from './session/memberStorage';

interface AnswerForm<Answer> {
  /** Begins the name of the entry in which the answer waits. */
  prefix: string;
  read: Reader<Answer>;
  tell: (answer: Answer, accountScope: string) => Promise<unknown>;
}

/** A question that is put once. Its answer can wait on the phone until the service hears it. */
interface WaitingAnswer<Answer> {
  /** Tells it now or not at all. It takes the place of one that waits. */
  tellNow: (answer: Answer) => Promise<void>;
  /** Rejects when the service doesn't take it now. Unless it was refused, it waits. */
  keep: (answer: Answer) => Promise<void>;
  /** Rejects while the service can't hear it. To be called before the service is asked what else to ask. */
  tellWaiting: () => Promise<void>;
}

export function openWaitingAnswer<Answer>({ prefix, read, tell }: AnswerForm<Answer>): WaitingAnswer<Answer> {
  const inTurn = async (work: (key: string) => Promise<void>): Promise<void> => {
    await inMemberEntryTurn(prefix, work);
  };
  // A full disk may refuse this too; the service has the answer all the same.
  const forget = (key: string) => keyValueStore.removeItem(key).catch(() => {});
  const tellAt = async (key: string, answer: Answer) => {
    await tell(answer, getCurrentAuthSessionScope()?.accountKey ?? '');
    await forget(key);
  };
  const tellKept = (key: string, answer: Answer) =>
    tellAt(key, answer).catch(async (error: unknown) => {
      if (isRefusal(error)) await forget(key);
      throw error;
    });
  return {
    tellNow: (answer) => inTurn((key) => tellAt(key, answer)),
    keep: (answer) =>
      inTurn(async (key) => {
        await keyValueStore.setItem(key, JSON.stringify(answer)).catch(() => {});
        await tellKept(key, answer);
      }),
    tellWaiting: () =>
      inTurn(async (key) => {
        const answer = read(parseJson(await keyValueStore.getItem(key)));
        if (answer === undefined) return;
        await tellKept(key, answer).catch((error: unknown) => {
          if (!isRefusal(error)) throw error;
        });
      }),
  };
}
