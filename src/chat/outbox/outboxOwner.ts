/*
 * Decides which account an outbox item belongs to, comparing both sides through toAccountKey so
 * that differing spellings of one account match. Filtering, stamping and rekeying share this test
 * and copy the items they change.
 */
import { toAccountKey } from '../../services/session/authScope';
import type { OutboxItem } from '../conversation/chatTypes';

/**
 * A missing or non-string owner counts as nobody's.
 */
const ownerOf = ({ ownerKey }: OutboxItem): string => toAccountKey(typeof ownerKey === 'string' ? ownerKey : '');

export function isOutboxItemOwnedBy(item: OutboxItem, owner: string): boolean {
  const key = toAccountKey(owner);
  // Without the first check, an empty owner would match the items of nobody.
  return key !== '' && ownerOf(item) === key;
}

/** What the account may see: its own items and those of nobody, which an earlier version left. */
export const filterOutboxForOwner = (items: readonly OutboxItem[], owner: string): OutboxItem[] =>
  toAccountKey(owner) ? items.filter((item) => !ownerOf(item) || isOutboxItemOwnedBy(item, owner)) : [];

export function stampOutboxOwner(items: readonly OutboxItem[], owner: string): OutboxItem[] | null {
  const ownerKey = toAccountKey(owner);
  if (!ownerKey) return null;
  // Items of other accounts drop out here; an owner already set keeps its spelling.
  return filterOutboxForOwner(items, ownerKey).map((item) => (ownerOf(item) ? item : { ...item, ownerKey }));
}

/** Null when there is nothing to move. */
export function rekeyOutboxOwner(items: readonly OutboxItem[], from: string, to: string): OutboxItem[] | null {
  const ownerKey = toAccountKey(to);
  const moves = ownerKey !== '' && ownerKey !== toAccountKey(from);
  // Null also covers a list in which the old account owns nothing.
  if (!moves || !items.some((item) => isOutboxItemOwnedBy(item, from))) return null;
  return items.map((item) => (isOutboxItemOwnedBy(item, from) ? { ...item, ownerKey } : item));
}
