/*
 * Serves a set of questions and the prompt to rate the app, both driven by `world.questions`, and
 * collects the replies there. A rating takes two calls in order: "shown" opens a record and
 * returns its id, and "answer" must send that id back.
 */
import { isJsonRecord } from '../src/services/jsonRecord';
import { numberField, optionalText, textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';

/** What the service asks of its own accord: a few questions, and whether a member likes the app. */
export const questionRoutes: readonly Route[] = [
  memberRoute('GET', '/labs/question-set', ({ world }) => ({ prompt: world.questions.set })),
  memberRoute('POST', '/labs/question-set/seen', () => undefined),
  memberRoute('POST', '/labs/question-set/answers', ({ world, member, body }) => {
    // An empty set closes the questions, so answers that arrive late are refused instead of
    // stored.
    if (!world.questions.set) throw new Refusal(404, 'These questions are closed.');
    if (!isJsonRecord(body.answers)) throw new Refusal(422, 'There are no answers.');
    world.questions.answers.push({ member: member.id, answers: body.answers });
    return { title: 'Thank you', body: 'Your answers help us choose what to build next.' };
  }),
  memberRoute('GET', '/app-rating/prompt', ({ world }) => ({ show: world.questions.rating })),
  memberRoute('POST', '/app-rating/shown', ({ world, member, body }) => {
    const rating = { id: world.nextId(), member: member.id, trigger: textField(body, 'trigger'), answers: [] };
    world.questions.ratings.push(rating);
    return { id: rating.id };
  }),
  memberRoute('POST', '/app-rating/answer', ({ world, body }) => {
    const rating = world.questions.ratings.find(({ id }) => id === numberField(body, 'id'));
    if (!rating) throw new Refusal(404, 'Nobody was asked.');
    // Answers are added to the list, so a second one for the same id stands beside the first.
    rating.answers.push({ answer: textField(body, 'answer'), feedback: optionalText(body, 'feedback') });
    return undefined;
  }),
];
