import React from 'react';
import { createRoot } from 'react-dom/client';
import { DeckStage, type DeckStageHandle } from './DeckStage';
import type { ProfileCard } from './profileCard';

// What moves and draws a card needs a real screen.
jest.mock('./DeckCard', () => ({ SWIPE_OUT_MS: 260, DeckCard: () => null }));
jest.mock('./DeckCardProfile', () => ({ DeckCardProfile: () => null }));

const people = [1, 2, 3].map((id) => ({ id, name: `Rudo ${id}` }) as ProfileCard);
const rest = {} as Omit<React.ComponentProps<typeof DeckStage>, 'ref' | 'cards' | 'onSwipe'>;

test('a double tap answers one person, but the next press counts although a busy phone is late with the card beneath', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  jest.useFakeTimers();
  jest.spyOn(React, 'startTransition').mockReturnValue();
  const answered: number[] = [];
  const stage = React.createRef<DeckStageHandle>();
  const root = createRoot(document.createElement('div'));
  const draw = () =>
    React.act(async () => {
      const cards = people.slice(answered.length);
      root.render(<DeckStage {...rest} ref={stage} cards={cards} onSwipe={({ id }) => answered.push(id)} />);
    });
  const press = async () => {
    await React.act(async () => stage.current?.sendOff(-1));
    await draw();
  };
  await draw();
  await press();
  await press();
  expect(answered).toEqual([1]);
  await React.act(async () => jest.advanceTimersByTime(260));
  await press();
  expect(answered).toEqual([1, 2]);
  jest.useRealTimers();
});
