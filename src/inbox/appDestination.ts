import { WEB_HOSTS } from '../config';
import { toFiniteNumber } from '../services/finiteNumber';
import { isJsonRecord, type JsonRecord } from '../services/jsonRecord';

/** Where a notification or an inbox button leads: a screen of the app, or one of our own web pages. */
export type ResolvedAppDestination =
  { kind: 'route'; routeName: string; params?: Readonly<Record<string, unknown>> } | { kind: 'url'; url: string };

interface AppDestinationOptions {
  /** The For You tab isn't shown in this build. */
  exploreHidden?: boolean;
}

interface UsableInboxAction {
  label: string;
  style: 'primary' | 'secondary';
  destination: ResolvedAppDestination;
}

const ACTIONS_MAX = 2;
const PROFILE_SECTIONS: readonly unknown[] = ['song', 'photos', 'prompts'];

const route = (routeName: string, params?: Readonly<Record<string, unknown>>): ResolvedAppDestination =>
  params ? { kind: 'route', routeName, params } : { kind: 'route', routeName };

const tab = (screen: string) => route('Home', { screen });

type Resolver = (destination: JsonRecord, options: AppDestinationOptions) => ResolvedAppDestination | null;

/** Everything that the service may open. */
const RESOLVERS = new Map<unknown, Resolver>([
  ['discover', (_, { exploreHidden }) => tab(exploreHidden ? 'Daily' : 'Explore')],
  ['daily', () => tab('Daily')],
  ['likes', () => tab('Likes')],
  ['matches', () => tab('Matches')],
  ['meets', () => tab('Meets')],
  ['profile', () => tab('Profile')],
  ['edit_profile', ({ section }) => resolveProfileSection(section ?? null)],
  ['settings', () => route('Settings')],
  ['discovery_preferences', () => route('DiscoveryPreferences')],
  ['verification', () => route('Verification')],
  ['inbox', () => route('Inbox')],
  ['inbox_thread', ({ thread_id }) => resolveId('CommunicationThread', 'threadId', thread_id)],
  ['chat', ({ match_id }) => resolveId('Chat', 'matchId', match_id)],
  ['invite_friends', () => route('InviteFriends')],
  ['url', ({ url }) => resolveOwnLink(url)],
]);

/** Null for whatever isn't listed or is malformed: the service may know places that this version doesn't. */
export function resolveAppDestination(
  destination: unknown,
  options: AppDestinationOptions = {},
): ResolvedAppDestination | null {
  if (!isJsonRecord(destination)) return null;
  return RESOLVERS.get(destination.open)?.(destination, options) ?? null;
}

function resolveProfileSection(section: unknown): ResolvedAppDestination | null {
  if (section === null) return route('EditProfile');
  return PROFILE_SECTIONS.includes(section) ? route('EditProfile', { section }) : null;
}

function resolveId(routeName: string, param: string, value: unknown): ResolvedAppDestination | null {
  const id = toFiniteNumber(value) ?? 0;
  return Number.isInteger(id) && id > 0 ? route(routeName, { [param]: id }) : null;
}

/** No port and no user information: either can make a foreign address look like ours. */
function resolveOwnLink(value: unknown): ResolvedAppDestination | null {
  const url = typeof value === 'string' ? value.trim() : '';
  const host = /^https:\/\/([^/?#:@]+)(?:[/?#]|$)/i.exec(url)?.[1]?.toLowerCase();
  return host && WEB_HOSTS.includes(host) ? { kind: 'url', url } : null;
}

/** The first buttons of a thread that have a label and lead somewhere. */
export function usableInboxActions(actions: unknown, options?: AppDestinationOptions): UsableInboxAction[] {
  const usable: UsableInboxAction[] = [];
  for (const action of Array.isArray(actions) ? actions : []) {
    if (usable.length === ACTIONS_MAX) break;
    if (!isJsonRecord(action)) continue;
    const label = typeof action.label === 'string' ? action.label.trim() : '';
    const destination = resolveAppDestination(action.destination, options);
    if (!label || !destination) continue;
    usable.push({ label, style: action.style === 'secondary' ? 'secondary' : 'primary', destination });
  }
  return usable;
}
