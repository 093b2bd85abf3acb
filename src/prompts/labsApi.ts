import { isJsonRecord } from '../services/jsonRecord';
import { ApiError, fixedText } from '../services/requests/apiErrors';
import { listOf, type Read, recordOf, text, textOrEmpty, textOrNumber } from '../services/requests/replyShapes';
import { askService, tellService } from '../services/requests/serviceCalls';

export const LABS_SEND_FAILED = "We couldn't send your answers. Check your connection and try again.";

const option = recordOf({ id: textOrNumber, label: text });
const question = recordOf({ id: textOrNumber, text, options: listOf(option) });

const questionSet = recordOf({
  title: textOrEmpty,
  body: textOrEmpty,
  highlight: textOrEmpty,
  start_label: textOrEmpty,
  later_label: textOrEmpty,
  questions: listOf(question),
});

/** A few questions that the service wants to ask, in its own words. */
export type LabsQuestionSet = Read<typeof questionSet>;

const thanks = recordOf({ title: textOrEmpty, body: textOrEmpty });
export type LabsThanks = Read<typeof thanks>;

/** The chosen options, by question; each is named as the service named it. */
export type LabsAnswers = Readonly<Record<string, string | number>>;

const SETS = '/labs/question-set';

/** Null: there is nothing to ask. */
export async function getLabsPrompt(): Promise<LabsQuestionSet | null> {
  const set = await askService(SETS, {
    failure: fixedText(''),
    read: (reply) => (isJsonRecord(reply) && questionSet(reply.prompt)) || null,
  });
  return set && set.questions.length > 0 ? set : null;
}

export const markLabsPromptSeen = (): Promise<void> =>
  tellService(`${SETS}/seen`, { method: 'POST', failure: fixedText('') });

/** Null: the service no longer wants the answers. */
export const sendLabsAnswers = (answers: LabsAnswers): Promise<LabsThanks | null> =>
  askService(`${SETS}/answers`, {
    method: 'POST',
    body: { answers },
    failure: fixedText(LABS_SEND_FAILED),
    read: thanks,
  }).catch((error: unknown) => {
    if (error instanceof ApiError && error.status === 404) return null;
    throw error;
  });
