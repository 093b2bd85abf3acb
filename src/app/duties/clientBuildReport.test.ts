import { appFacts } from '../../device/appFacts';
import { runningUpdate } from '../../device/appUpdates';
import { settle } from '../../device/scriptedSettle';
import { makeSession, playService, reply } from '../../services/requests/scriptedService';
import { clearSession, saveSession } from '../../services/session/sessionStore';
import { buildClientBuildReport, reportClientBuildOnce } from './clientBuildReport';

const UPDATE_ID = '0f1e2d3c-0000-4000-8000-000000000000';

test.each([
  {
    name: 'blanks around',
    facts: { versionName: ' 2.1.0 ', buildNumber: ' 71 ' },
    report: { version: '2.1.0', build: 71 },
  },
  { name: 'a blank inside', facts: { versionName: '2.1 beta' }, report: { version: null, build: 1 } },
  { name: 'the highest build', facts: { buildNumber: '10000000' }, report: { build: 10_000_000 } },
  { name: 'a higher one', facts: { buildNumber: '10000001' }, report: { build: null } },
  { name: 'build 0', facts: { buildNumber: '0' }, report: { build: null } },
  { name: 'an odd maker', facts: { deviceMaker: 'Kambu & Sons' }, report: { device_maker: null } },
  { name: 'nothing known', facts: { versionName: null, buildNumber: '' }, report: null },
])('$name', ({ facts, report }) => {
  const built = buildClientBuildReport({ ...appFacts, ...facts }, runningUpdate, false);
  if (report) expect(built).toMatchObject(report);
  else expect(built).toBeNull();
});

test('an update counts only when its code runs', () => {
  const reports = [true, false].map((builtIn) =>
    buildClientBuildReport(appFacts, { ...runningUpdate, updateId: UPDATE_ID, builtIn }, true),
  );
  expect(reports.map((report) => [report?.surface, report?.update_id])).toEqual([
    ['android_play', null],
    ['android_play', UPDATE_ID],
  ]);
});

test('each account reports its build until the service has it, then no more', async () => {
  await saveSession(makeSession('rudo'));
  let recorded = false;
  const asked = playService(() => reply(200, { recorded }));
  const report = async (accountKey: string) => {
    reportClientBuildOnce(accountKey);
    reportClientBuildOnce(accountKey);
    await settle();
    return asked.splice(0).length;
  };
  expect([await report(''), await report('rudo')]).toEqual([0, 1]);
  recorded = true;
  expect([await report('rudo'), await report('rudo'), await report('farai')]).toEqual([1, 0, 1]);
  await clearSession();
  jest.restoreAllMocks();
});
