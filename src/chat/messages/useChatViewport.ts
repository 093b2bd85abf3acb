import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { type FlatList, Keyboard, type NativeScrollEvent, type NativeSyntheticEvent } from 'react-native';
import { isRecent } from '../../device/isRecent';
import type { DisplayMessage } from '../conversation/chatTypes';
import { renderKeyForMessage } from '../conversation/messageRules';

/** How close to the end of the list the newest message is in sight. */
const NEAR_END = 150;
/** How close to the end the reader follows the conversation; a little further up they read. */
const AT_END = 24;
const FOLLOWING_MS = 1000;
/** How many messages stand below the one that was jumped to, and how many more come when the reader goes on down. */
const BELOW_FOUND = 8;
const STEP_DOWN = 10;
const STEP_DOWN_AT = 700;
/** After such a rest, a move of the list belongs to another scroll. */
const REST_MS = 500;

/**
 * Where the reader is in the conversation. The list is upside down: its offset grows towards the older messages. After
 * a jump far up it ends a little below the message that was looked for, so that nothing between has to be laid out.
 */
interface Place {
  /** Another one begins a new list. */
  list: number;
  /** The newest message of the list; null for the newest of all. */
  endKey: string | null;
  foundKey: string | null;
}

const START: Place = { list: 0, endKey: null, foundKey: null };

interface ChatViewport {
  listRef: RefObject<FlatList<DisplayMessage> | null>;
  listKey: number;
  /** Newest first. */
  rows: readonly DisplayMessage[];
  foundKey: string | null;
  /** The newest message is out of sight. */
  isAway: boolean;
  onScroll: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  onContentSizeChange: () => void;
  onScrollBeginDrag: (event: NativeSyntheticEvent<NativeScrollEvent>) => void;
  onScrollToIndexFailed: (failure: { index: number }) => void;
  /** Goes to a message now, or as soon as it is in memory. */
  jumpTo: (messageId: number) => void;
  goToNewest: () => void;
}

/** `onScrollBack` hears when the reader sets out for older messages, and whether the oldest is within a screen. */
export function useChatViewport(
  messages: readonly DisplayMessage[],
  onScrollBack: (isNearOldest: boolean) => void,
): ChatViewport {
  const listRef = useRef<FlatList<DisplayMessage>>(null);
  const [place, setPlace] = useState(START);
  const [isAway, setAway] = useState(false);
  /** What is done once the list has laid out what is new. */
  const afterLayout = useRef<(() => void) | null>(null);
  const isAtEnd = useRef(true);
  /** The time until which a new message takes the view along, which may move it away from the end first. */
  const followsUntil = useRef(0);
  const lastScroll = useRef({ offset: 0, roseAt: 0 });
  const [soughtId, setSoughtId] = useState<number | null>(null);

  const end =
    place.endKey === null ? -1 : messages.findIndex((message) => renderKeyForMessage(message) === place.endKey);
  const rows = (end < 0 ? [...messages] : messages.slice(0, end + 1)).reverse();

  const newest = messages.at(-1);
  const newestKey = newest && renderKeyForMessage(newest);
  const isOwn = newest?.sender === 'me' && newest.id < 0;
  const lastKey = useRef(newestKey);

  const goToNewest = () => {
    afterLayout.current = null;
    // A list that begins anew begins there, and tells of no scrolling.
    isAtEnd.current = true;
    if (place.endKey !== null) setPlace(({ list }) => ({ list: list + 1, endKey: null, foundKey: null }));
    else listRef.current?.scrollToOffset({ offset: 0, animated: true });
    setAway(false);
  };

  // Before the list tells that the new row has moved it.
  useLayoutEffect(() => {
    const isNew = lastKey.current !== undefined && lastKey.current !== newestKey;
    lastKey.current = newestKey;
    if (!isNew) return;
    if (isOwn) isAtEnd.current = true;
    if (isOwn && place.endKey !== null) setPlace(({ list }) => ({ list: list + 1, endKey: null, foundKey: null }));
    else if (isOwn || (!isAway && (isAtEnd.current || Date.now() < followsUntil.current))) {
      followsUntil.current = Date.now() + FOLLOWING_MS;
      afterLayout.current = () => {
        // A row that takes another one's place changes no size: the next change may be the reader's, further up.
        if (Date.now() < followsUntil.current) listRef.current?.scrollToOffset({ offset: 0, animated: true });
      };
    }
  }, [newestKey, isOwn, isAway, place.endKey]);

  const onKeyboard = useEffectEvent(() => {
    if (!isAway) listRef.current?.scrollToOffset({ offset: 0, animated: true });
  });
  useEffect(() => {
    const shown = Keyboard.addListener('keyboardDidShow', () => onKeyboard());
    return () => shown.remove();
  }, []);

  const beginAt = (index: number) => {
    const endMessage = messages[Math.min(index + BELOW_FOUND, messages.length - 1)];
    const found = messages[index];
    if (!endMessage || !found) return;
    const below = Math.min(BELOW_FOUND, messages.length - 1 - index);
    afterLayout.current = () => listRef.current?.scrollToIndex({ index: below, viewPosition: 0.5, animated: false });
    setPlace(({ list }) => ({
      list: list + 1,
      endKey: renderKeyForMessage(endMessage),
      foundKey: renderKeyForMessage(found),
    }));
    setAway(true);
  };

  const seek = useEffectEvent((index: number) => {
    const found = messages[index];
    const row = found ? rows.indexOf(found) : -1;
    if (!found || row < 0) return beginAt(index);
    setPlace({ ...place, foundKey: renderKeyForMessage(found) });
    listRef.current?.scrollToIndex({ index: row, viewPosition: 0.5, animated: true });
  });
  const soughtIndex = soughtId === null ? -1 : messages.findIndex(({ id }) => id === soughtId);
  useEffect(() => {
    if (soughtIndex < 0) return;
    seek(soughtIndex);
    setSoughtId(null);
  }, [soughtIndex]);

  const setOut = ({ contentOffset, contentSize, layoutMeasurement }: NativeScrollEvent) =>
    onScrollBack(contentSize.height - contentOffset.y <= 2 * layoutMeasurement.height);

  return {
    listRef,
    listKey: place.list,
    rows,
    foundKey: place.foundKey,
    isAway,
    goToNewest,
    jumpTo: setSoughtId,
    onScroll: ({ nativeEvent }) => {
      const offset = Math.max(0, nativeEvent.contentOffset.y);
      const last = lastScroll.current;
      // A wheel or a screen reader scrolls without a drag. A list that gets shorter moves too, but the other way.
      const rises = offset > last.offset;
      if (rises && !isRecent(last.roseAt, REST_MS)) setOut(nativeEvent);
      lastScroll.current = { offset, roseAt: rises ? Date.now() : last.roseAt };
      isAtEnd.current = offset <= AT_END && place.endKey === null;
      setAway(offset >= NEAR_END || place.endKey !== null);
      if (end < 0 || offset > STEP_DOWN_AT) return;
      const next = messages[end + STEP_DOWN];
      setPlace({ ...place, endKey: next ? renderKeyForMessage(next) : null });
    },
    onScrollBeginDrag: ({ nativeEvent }) => {
      setOut(nativeEvent);
      afterLayout.current = null;
      followsUntil.current = 0;
    },
    onContentSizeChange: () => {
      const act = afterLayout.current;
      afterLayout.current = null;
      if (act) requestAnimationFrame(act);
    },
    // The row is too far away to have been laid out.
    onScrollToIndexFailed: ({ index }) => {
      const message = rows[index];
      if (message) beginAt(messages.indexOf(message));
    },
  };
}
