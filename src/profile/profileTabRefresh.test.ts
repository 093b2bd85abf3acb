import { createProfileTabRefresh } from './profileTabRefresh';

test('a pull during a quiet refresh still brings the newest word on the verification', async () => {
  const asked: boolean[] = [];
  const refresh = createProfileTabRefresh({
    onRefreshProfile: async ({ forceStatusBundle }) => void asked.push(forceStatusBundle),
    onRefreshLocation: async () => {},
  });
  refresh.quietly();
  await refresh.byPull();
  refresh.quietly();
  expect(asked).toEqual([false, true]);
});
