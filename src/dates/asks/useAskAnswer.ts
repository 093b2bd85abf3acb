import type { DateAsk, DateAskResult } from '../../services/api/dateRecords';
import { answerDateAsk } from '../../services/api/datesApi';
import { settle } from '../../services/session/sameMember';
import { useOneAtATime } from '../../ui/useOneAtATime';

/** A number is the entry of the person who is picked. */
export type AskAnswer = 'yes' | 'no' | number;

interface AskOutcome {
  done: (result: DateAskResult, answer: AskAnswer) => void;
  failed: (error: unknown) => void;
}

/** Answers the service's question, once at a time. */
export function useAskAnswer(accountKey: string, { done, failed }: AskOutcome) {
  const { running, run } = useOneAtATime<AskAnswer>();
  const answer = (ask: DateAsk, given: AskAnswer) =>
    run(given, () => {
      const entryId = typeof given === 'number' ? given : null;
      return settle(answerDateAsk(ask.id, given !== 'no', accountKey, entryId), {
        done: (result) => done(result, given),
        failed,
      });
    });
  return { running, answer };
}
