import { finishedProfile, RUDO } from '../../answers/scriptedProfile';
import { playService, reply } from '../../services/requests/scriptedService';
import { getUserProfile } from '../../services/userProfileStore';
import { signInMember } from '../scriptedMember';
import { getShell } from '../shellState';
import { onRefreshProfile } from './profileRefresh';
import { onSaveProfile, onSaveVisibility } from './profileSaves';

/** The same numbers below the limit for the same seed. */
function numbersFrom(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
}

const started = finishedProfile();

/** Each call arrives, and each answer gets back, when the test says so. */
function playSlowService(below: (limit: number) => number) {
  const held: Record<string, unknown> = {
    bio: started.bio,
    intent: started.intent,
    religion: started.religion,
    drinking: started.drinking,
    show_religion: true,
  };
  const steps: (() => void)[] = [];
  playService(
    ({ method, path, body }) =>
      new Promise((resolve) => {
        const answerLater = (response: Response) => steps.push(() => resolve(response));
        steps.push(() => {
          if (path.endsWith('status-bundle')) return answerLater(reply(200, { profile: {}, auth: {} }));
          if (method !== 'GET' && below(3) === 0) return answerLater(reply(422, { detail: 'No' }));
          const sent = method === 'GET' ? {} : JSON.parse(String(body));
          for (const field of Object.keys(held)) held[field] = sent[field] ?? held[field];
          // Taken, but the answer is lost on its way.
          if (method !== 'GET' && below(6) === 0) return answerLater(reply(502));
          answerLater(reply(200, { has_profile: true, status: 'active', ...held }));
        });
      }),
  );
  return { held, steps };
}

const settle = async () => {
  for (let turn = 0; turn < 3; turn += 1) await new Promise((resolve) => setTimeout(resolve));
};

beforeEach(() => jest.spyOn(console, 'warn').mockImplementation(() => {}));
afterEach(() => jest.restoreAllMocks());

test.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'saves, refreshes, refusals and late answers in any order end as the service has it: %d',
  async (seed) => {
    const below = numbersFrom(seed);
    await signInMember(started);
    const { held, steps } = playSlowService(below);
    const ignore = () => {};
    let ofOtherPhone = started.drinking;
    const actions = [
      () => onSaveProfile({ bio: `Bio ${below(3)}` }).catch(ignore),
      () => onSaveProfile({ bio: `Bio ${below(3)}`, intent: `Intent ${below(3)}` }).catch(ignore),
      () => onSaveProfile({ religion: `Religion ${below(3)}` }, { syncToAppState: false }).catch(ignore),
      () => onSaveVisibility('showReligion', below(2) === 0),
      () => onRefreshProfile().catch(ignore),
      async () => {
        // Between reading a profile and sending it, nothing can be heard of another phone.
        if (steps.length > 0) return;
        ofOtherPhone = `Drinking ${below(9)}`;
        held.drinking = ofOtherPhone;
      },
    ];
    const running: Promise<unknown>[] = [];
    const passStep = () => steps.splice(below(steps.length), 1)[0]?.();
    for (let turn = 0; turn < 25; turn += 1) {
      if (below(5) < 2) running.push(actions[below(actions.length)]?.() ?? Promise.resolve());
      else passStep();
      await settle();
    }
    const passAll = async () => {
      while (steps.length > 0) {
        passStep();
        await settle();
      }
    };
    await passAll();
    await Promise.all(running);
    const last = onRefreshProfile();
    await settle();
    await passAll();
    await last;
    expect(held.drinking).toBe(ofOtherPhone);

    const { show_religion, ...ends } = held;
    expect(getShell().latestProfile).toMatchObject(ends);
    expect(getShell().latestProfile?.showReligion ?? true).toBe(show_religion);
    expect(getShell().latestProfile?.unsent).toBeUndefined();
    expect(await getUserProfile(RUDO)).toMatchObject(ends);
  },
);
