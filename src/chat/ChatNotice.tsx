/*
 * Floats a single pill over the messages, either counting those that wait for the network or
 * naming the conversation's problem with a retry. The waiting count comes from the shared
 * conversations store, the problem from the conversation's own state, and the offline flag from a
 * hook that watches the network. The offline case is checked first and hides the problem for as
 * long as it applies.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { subscribeToNetwork } from '../device/network';
import { isOffline } from '../device/networkTypes';
import { Icon, type IconName } from '../ui/Icon';
import { Pressable } from '../ui/Pressable';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { elevation, radius, space, type } from '../ui/tokens';
import type { OpenConversation } from './conversation/conversation';
import { conversations, getHeldMessages } from './conversation/conversations';

interface ChatNoticeProps {
  matchId: number;
  conversation: OpenConversation;
}

/**
 * Short drops stay silent: if the network is back after 300 ms, the timer is cleared before it
 * fires.
 */
const OFFLINE_AFTER_MS = 500;

/** What the reader should know about the messages, one thing at a time. */
export function ChatNotice({ matchId, conversation }: ChatNoticeProps) {
  const problem = useStore(conversation.state, (state) => state.problem);
  // The selector ignores the state it is given; the store only decides when the count is taken
  // again. As the result is a number, a change that leaves the count equal draws nothing.
  const waiting = useStore(conversations, () => countWaiting(matchId));
  const { isCutOff, isDismissed, dismiss } = useOfflineNotice();
  if (isCutOff && waiting > 0) {
    // Returns instead of falling through, so dismissing this pill doesn't uncover a problem pill
    // in its place.
    if (isDismissed) return null;
    const text = `${waiting} message${waiting === 1 ? '' : 's'} waiting to send when you're back online.`;
    return <Pill icon="cloud-offline-outline" text={text} action="Dismiss" actionIcon="close" onPress={dismiss} />;
  }
  if (!problem) return null;
  return <Pill icon="alert-circle-outline" text={problem} action="Retry" onPress={conversation.tryAgain} />;
}

/**
 * Counts messages with a negative id that are queued and haven't failed. Of ids -1 (queued), -2
 * (queued, failed) and 57, only the first counts. A match with no held messages gives 0.
 */
const countWaiting = (matchId: number): number =>
  getHeldMessages(matchId)?.filter(({ id, queued, failed }) => id < 0 && queued && !failed).length ?? 0;

/** Whether a notice may lie over the top of the messages. */
export function useMayHaveNotice({ matchId, conversation }: ChatNoticeProps): boolean {
  const hasProblem = useStore(conversation.state, ({ problem }) => problem !== null);
  // True for a waiting message even while online or after a dismissal, because neither is known
  // here. Callers learn that a pill may show, not that it does.
  const hasWaiting = useStore(conversations, () => countWaiting(matchId) > 0);
  return hasProblem || hasWaiting;
}

/**
 * A dismissal lasts for one outage: coming back online resets it, so the next outage shows the
 * pill again.
 */
function useOfflineNotice() {
  const [isCutOff, setCutOff] = useState(false);
  const [isDismissed, setDismissed] = useState(false);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = subscribeToNetwork((state) => {
      // Each network report cancels the pending timer, so a repeated offline report starts the
      // wait anew.
      clearTimeout(timer);
      if (isOffline(state)) timer = setTimeout(() => setCutOff(true), OFFLINE_AFTER_MS);
      else {
        setCutOff(false);
        setDismissed(false);
      }
    });
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, []);
  return { isCutOff, isDismissed, dismiss: () => setDismissed(true) };
}

interface PillProps {
  icon: IconName;
  text: string;
  action: string;
  actionIcon?: IconName;
  onPress: () => void;
}

/**
 * The presence of actionIcon decides two things: the button shows an icon instead of the action's
 * words, and the body of the pill stops reacting to presses.
 */
function Pill({ icon, text, action, actionIcon, onPress }: PillProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.place}>
      {/* A tap anywhere on it retries, but only the cross dismisses; a screen reader finds the button. */}
      <Pressable
        accessible={false}
        tabIndex={-1}
        onPress={actionIcon ? undefined : onPress}
        style={[styles.pill, { backgroundColor: colors.surfaceElevated, borderColor: colors.border }]}
      >
        <Icon name={icon} size={18} color={colors.textMuted} />
        <Text role="status" style={[styles.text, { color: colors.text }]}>
          {text}
        </Text>
        <PressableScale role="button" aria-label={action} hitSlop={12} onPress={onPress}>
          {actionIcon ? (
            <Icon name={actionIcon} size={18} color={colors.textMuted} />
          ) : (
            <Text style={[type.labelStrong, { color: colors.accent }]}>{action}</Text>
          )}
        </PressableScale>
      </Pressable>
    </View>
  );
}

/**
 * The place spans the width between its margins, and box-none lets touches beside the pill reach
 * the messages beneath.
 */
const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    top: space.sm,
    left: space.lg,
    right: space.lg,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  pill: {
    ...elevation.float,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingVertical: space.sm + 2,
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.control,
  },
  text: { ...type.label, flexShrink: 1 },
});
