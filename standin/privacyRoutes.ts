/*
 * Lets a member pause the profile, choose what others may see and switch stealth on or off. The
 * handlers change the privacy record on the member directly, then answer with the state read back
 * from it.
 */
import { flagField, textField } from './fields';
import { memberRoute, Refusal, type Route } from './http';
import type { Member } from './members';

/**
 * A month counts as 30 days, whatever the calendar says.
 */
const PAUSE_DAYS: Readonly<Record<string, number>> = { '1w': 7, '2w': 14, '1m': 30, '3m': 90 };
const DAY_MS = 86_400_000;

export const privacyStatus = ({ privacy }: Member) => ({
  paused_until: privacy.pausedUntil,
  show_last_active: privacy.showLastActive,
  show_location: privacy.showLocation,
});

/**
 * Stealth has no end date here, so stealth_until is null even while it is on.
 */
export const stealthState = ({ privacy }: Member) => ({ enabled: privacy.stealth, stealth_until: null });

export const privacyRoutes: readonly Route[] = [
  memberRoute('GET', '/privacy/status', ({ member }) => privacyStatus(member)),
  memberRoute('POST', '/privacy/pause', ({ member, body }) => {
    const days = PAUSE_DAYS[textField(body, 'duration')];
    // A duration such as '2m' has no entry and is refused before anything changes.
    if (!days) throw new Refusal(400, 'Choose a valid pause duration.');
    // Counted from now, so a second pause replaces the first and does not extend it.
    member.privacy.pausedUntil = new Date(Date.now() + days * DAY_MS).toISOString();
    return privacyStatus(member);
  }),
  memberRoute('POST', '/privacy/unpause', ({ member }) => {
    member.privacy.pausedUntil = null;
    return privacyStatus(member);
  }),
  memberRoute('PUT', '/privacy/settings', ({ member, body }) => {
    // Tests for presence, not truth, because false is a real choice; an absent setting stays as it
    // was.
    if ('show_last_active' in body) member.privacy.showLastActive = flagField(body, 'show_last_active');
    if ('show_location' in body) member.privacy.showLocation = flagField(body, 'show_location');
    return privacyStatus(member);
  }),
  memberRoute('GET', '/subscriptions/stealth', ({ member }) => stealthState(member)),
  memberRoute('POST', '/subscriptions/stealth', ({ member, body }) => {
    member.privacy.stealth = flagField(body, 'enabled');
    return stealthState(member);
  }),
];
