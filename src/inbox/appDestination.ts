import { WEB_HOSTS } from '../config';
import { toFiniteNumber } from '../services/finiteNumber';
import { isJsonRecord, type JsonRecord } from '../services/jsonRecord';
import { oneOf } from '../services/requests/replyShapes';

type Routes = ReactNavigation.RootParamList;

/** A screen of the app, with what that screen takes. */
export type RouteDestination = {
  [Name in keyof Routes]: { kind: 'route'; routeName: Name; params?: Routes[Name] };
}[keyof Routes];

/** Where a notification or an inbox button leads: a screen of the app, or one of our own web pages. */
export type ResolvedAppDestination = RouteDestination | { kind: 'url'; url: string };

interface AppDestinationOptions {
  /** The For You tab isn't shown in this build. */
  exploreHidden?: boolean;
}

interface UsableInboxAction {
  label: string;
  style: 'primary' | 'secondary';
  destination: ResolvedAppDestination;
}

type Tab = NonNullable<NonNullable<Routes['Home']>['screen']>;

const ACTIONS_MAX = 2;
const profileSection = oneOf('song', 'photos', 'prompts');

export const route = <Name extends keyof Routes>(routeName: Name, params?: Routes[Name]) =>
  ({ kind: 'route', routeName, params }) as const;

export const tab = (screen: Tab) => route('Home', { screen });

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
  ['inbox_thread', ({ thread_id }) => resolveId(thread_id, (threadId) => route('CommunicationThread', { threadId }))],
  ['chat', ({ match_id }) => resolveId(match_id, (matchId) => route('Chat', { matchId }))],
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

function resolveProfileSection(value: unknown): ResolvedAppDestination | null {
  if (value === null) return route('EditProfile');
  const section = profileSection(value);
  return section ? route('EditProfile', { section }) : null;
}

function resolveId(value: unknown, resolve: (id: number) => ResolvedAppDestination): ResolvedAppDestination | null {
  const id = toFiniteNumber(value) ?? 0;
  return Number.isInteger(id) && id > 0 ? resolve(id) : null;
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
