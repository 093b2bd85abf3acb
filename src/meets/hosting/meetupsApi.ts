import { orWhatHolds } from '../../services/requests/askWhatHolds';
import {
  anything,
  flag,
  listOrEmpty,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  recordOf,
  recordOrEmpty,
  text,
  textOrNull,
} from '../../services/requests/replyShapes';
import { askAboutMeets } from '../meetsRequest';

/** What a suggested meetup must keep to. */
export const DEFAULT_MEETUP_LIMITS = {
  min_people: 3,
  max_people: 20,
  overnight_min_people: 4,
  min_lead_hours: 3,
  max_lead_days: 60,
  max_days: 3,
  title_max: 80,
  description_max: 1000,
};

export type MeetupLimits = typeof DEFAULT_MEETUP_LIMITS;

const meetupLimits = (value: unknown): MeetupLimits => {
  const told = recordOrEmpty(value);
  const limits = { ...DEFAULT_MEETUP_LIMITS };
  for (const name of Object.keys(limits) as (keyof MeetupLimits)[]) limits[name] = number(told[name]) ?? limits[name];
  return limits;
};

const hostedState = oneOf('waiting', 'live', 'not_approved', 'taken_down', 'cancelled', 'over');

const hostedMeetup = recordOf({
  id: number,
  title: text,
  starts_at: or(text, ''),
  state: or(hostedState, 'over'),
  joined: or(number, 0),
  capacity: or(number, 0),
  /** The team's reason for what became of it. */
  reason: textOrNull,
  can_cancel: or(flag, false),
});

export type HostedMeetup = Read<typeof hostedMeetup>;

const myMeetupsState = recordOf({
  /** Whether members can host at all. */
  enabled: or(flag, false),
  can_suggest: or(flag, false),
  limits: meetupLimits,
  blocked_code: textOrNull,
  blocked_message: textOrNull,
  meetups: listOrEmpty(hostedMeetup),
});

export type MyMeetupsState = Read<typeof myMeetupsState>;

export const fetchMyMeetups = (owner: string): Promise<MyMeetupsState> =>
  askAboutMeets('/events/meetups/mine', { owner, read: myMeetupsState, fallback: 'Could not load your meetups.' });

export interface MeetupSuggestion {
  title: string;
  description: string;
  city: string;
  place: string;
  starts_at: string;
  ends_at: string;
  capacity: number;
}

/** Reads a reply that holds nothing of use, or nothing at all. */
const nothing: Reader<unknown> = (reply) => anything(reply) ?? null;

export async function suggestMeetup(suggestion: MeetupSuggestion, owner: string): Promise<void> {
  const fallback = "Your meetup didn't send. Try again.";
  await askAboutMeets('/events/meetups', { owner, method: 'POST', body: suggestion, read: nothing, fallback });
}

export async function cancelMyMeetup(meetupId: number, owner: string): Promise<void> {
  const fallback = 'Could not cancel the meetup. Try again.';
  await orWhatHolds(
    askAboutMeets(`/events/meetups/${meetupId}/cancel`, { owner, method: 'POST', read: nothing, fallback }),
    async () => (await fetchMyMeetups(owner)).meetups.find(({ id }) => id === meetupId),
    ({ state }) => state === 'cancelled',
  );
}
