import { arrangeDate } from './dateRoutes';
import type { DatePhase } from './dateStages';
import { timesOnOffer } from './dateTimes';
import { plantSeed } from './seeds';
import { type Standin, startStandin } from './server';
import { TestPhone } from './testPhone';

let standin: Standin;
let tendai: TestPhone;
let rudo: TestPhone;

beforeEach(async () => {
  // Port 0 lets the system pick a free port. The server has to be up before the phones can sign
  // in.
  standin = await startStandin({ world: plantSeed('dates'), port: 0 });
  [tendai, rudo] = await Promise.all([phoneOf('tendai'), phoneOf('rudo')]);
});

afterEach(() => standin.close());

const phoneOf = (name: string): Promise<TestPhone> => new TestPhone(standin).signIn(`${name}@livoza.example`);

type Stage = { stage: string };

test('a date takes both through its stages, and on to the second one', async () => {
  const { id } = arrangeDate(standin.world, [1, 2]);
  // Gives the stages in a fixed order, Tendai's first and Rudo's second, whichever call returns
  // first. `path` is read when this runs, so it may be declared below.
  const stages = () => Promise.all([tendai, rudo].map(async (phone) => (await phone.ask<Stage>('GET', path)).stage));
  const path = `/dates/${id}`;
  const both = (action: string, body?: object) =>
    Promise.all([tendai, rudo].map((phone) => phone.ask('POST', `${path}/${action}`, body)));
  // Sets the phase through a test door, so the test needn't wait for the day of the date.
  const moveOn = (phase: DatePhase) => tendai.ask('POST', '/standin/dates', { date: id, phase });

  // Until Tendai has answered, the date doesn't exist for Rudo.
  expect(await rudo.refusal('GET', path)).toBe('404 This date is no longer here.');
  expect(await tendai.refusal('POST', `${path}/answer`, { yes: true })).toBe('422 Choose a place first.');
  await tendai.ask('POST', `${path}/answer`, { yes: true, place_id: 1 });
  expect(await stages()).toEqual(['waiting_for_them', 'answer']);
  // Rudo says yes but names another place, which sends the date back to Tendai for a check. With
  // `keep: false` Tendai gives up place 1, and "Our bench" stands.
  await rudo.ask('POST', `${path}/answer`, { yes: true, place_text: 'Our bench' });
  expect(await stages()).toEqual(['place_check', 'waiting_for_them']);
  expect(await tendai.ask('POST', `${path}/place`, { keep: false })).toMatchObject({ place: { name: 'Our bench' } });
  expect(await stages()).toEqual(['on', 'on']);
  await moveOn('today');
  await rudo.ask('POST', `${path}/coming`);
  expect(await stages()).toEqual(['confirm', 'on']);
  await moveOn('past');
  await both('feedback', { kind: 'met' });
  await rudo.ask('POST', `${path}/again`, { yes: true });
  expect(await stages()).toEqual(['again', 'again_wait']);
  const planning = await tendai.ask<{ plan_slots: { at: string }[] }>('POST', `${path}/again`, { yes: true });
  expect(await stages()).toEqual(['plan', 'again_wait']);
  const plan = { slot_at: planning.plan_slots[0]?.at, place_id: 2 };
  const second = await tendai.ask<{ id: number }>('POST', `${path}/plan`, plan);
  expect(await rudo.ask('GET', `/dates/${second.id}`)).toMatchObject({ kind: 'second', stage: 'answer' });
  expect(await rudo.ask('GET', path)).toMatchObject({ stage: 'done', next_date_id: second.id });
});

test('neither of two is offered the time of their date, or waits for somebody then, until it is called off', async () => {
  const { world } = standin;
  // The date sits on the first offered time, in a phase where Rudo's answer is still due. That
  // time stays on offer to everybody until Rudo says yes.
  const date = arrangeDate(world, [1, 2], { phase: 'second_asked', at: timesOnOffer()[0]?.at });
  const time = { city: 'Harare', slot_at: date.at, weekly: false };
  const isOffered = async (phone: TestPhone, path: string) => {
    const { slots } = await phone.ask<{ slots: { at: string }[] }>('GET', path);
    return slots.some(({ at }) => at === date.at);
  };
  const chipo = await phoneOf('chipo');
  const offers = () =>
    Promise.all([isOffered(tendai, '/dates'), isOffered(rudo, '/dates'), isOffered(chipo, '/dates/invite/1')]);

  // Tendai's own entry for this time must not take it off the lists. Once the date is on, the
  // entry no longer counts as waiting.
  await tendai.ask('POST', '/dates/entries', time);
  expect(await offers()).toEqual([true, true, true]);
  await rudo.ask('POST', `/dates/${date.id}/answer`, { yes: true });
  expect(await offers()).toEqual([false, false, false]);
  expect(await tendai.ask('GET', '/dates')).toMatchObject({ waiting: [] });
  expect(await rudo.refusal('POST', '/dates/entries', time)).toBe('422 This time is taken. Pick another one.');
  await tendai.ask('POST', `/dates/${date.id}/cancel`);
  expect(await offers()).toEqual([true, true, true]);
});

test('two who are free at the same time get a date; who waited is asked first', async () => {
  const { slots } = await tendai.ask<{ slots: { at: string }[] }>('GET', '/dates');
  const time = { city: 'Harare', slot_at: slots[0]?.at, weekly: false };
  await rudo.ask('POST', '/dates/entries', time);
  expect(await rudo.ask('GET', '/dates')).toMatchObject({ waiting: [{ city: 'Harare' }] });
  await tendai.ask('POST', '/dates/entries', time);
  // toMatchObject also compares the length of arrays: Rudo must have no entry left and exactly two
  // dates, the new one last. Rudo's entry came first, so Rudo is the one at the `answer` stage.
  expect(await rudo.ask('GET', '/dates')).toMatchObject({ waiting: [], dates: [{}, { stage: 'answer' }] });
});
