/*
 * Draws one message of the group chat: either one that the service has, or an own one that so far
 * is only on the phone. Both go into the same bubble, but differ in what a press does: messages of
 * others can be reported, own ones that arrived take no press, and failed ones can be tried again
 * or deleted. The rows keep no state; retry and deletion go to the shared view by client id, and
 * its store then brings the new look.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { ChatBubble } from '../../chat/messages/ChatBubble';
import { showAlert } from '../../device/alert';
import { messageKeys } from '../../device/messageKeys';
import { readServiceTime } from '../../services/serviceTime';
import { Avatar } from '../../ui/Avatar';
import { haptic } from '../../ui/haptic';
import { Icon } from '../../ui/Icon';
import { Pressable } from '../../ui/Pressable';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { askToReport } from '../askToReport';
import { formatClock } from '../meetLabels';
import type { MeetChatMessage } from './groupChatApi';
import { discardMeetMessage, type MeetChat, sendMeetMessageAgain } from './meetChat';
import type { UnsentMeetMessage } from './unsentMeetMessages';

/**
 * Both kinds of row use this, so reporting and deleting take an equally long hold.
 */
const LONG_PRESS_MS = 350;

/**
 * memo compares these props one by one, and the message by identity: a row is skipped only while
 * it is given the same message object, not merely one with equal content.
 */
interface MeetMessageRowProps {
  eventId: number;
  message: MeetChatMessage;
  /** The first of several by the same member: it says who they are. */
  startsRun: boolean;
}

/** Drawn again only for its own message: the chat looks for new ones every few seconds. */
export const MeetMessageRow = memo(function MeetMessageRow({ eventId, message, startsRun }: MeetMessageRowProps) {
  const { colors } = useAppTheme();
  const { sender, body, is_mine } = message;
  // The service may leave the time out, which is read as an empty text; the note then stays empty.
  const time = readServiceTime(message.created_at);
  // The bubble is told the speaker for every message, while the visible name stands only at the
  // start of a run. That name is hidden from screen readers so that it isn't read out a second
  // time.
  const bubble = (
    <ChatBubble
      isInGroup
      isOwn={is_mine}
      speaker={is_mine ? 'You' : sender.display_name}
      text={body}
      note={time ? formatClock(time) : ''}
    >
      {startsRun && (
        <Text aria-hidden style={[type.labelStrong, { color: colors.info }]}>
          {sender.display_name}
        </Text>
      )}
    </ChatBubble>
  );
  // Own messages leave here, before there is anything to report.
  if (is_mine) {
    return (
      <View testID="message" style={[styles.row, styles.own]}>
        {bubble}
      </View>
    );
  }
  // One function serves the long press, the keys and the screen reader's action, so all three ask
  // the same question.
  const report = () => askToReportMessage(eventId, message);
  // The avatar's column keeps its width when it is empty, so the later bubbles of a run line up
  // with the first.
  return (
    <View style={[styles.row, startsRun && styles.run]}>
      <View style={styles.avatar}>
        {startsRun && <Avatar uri={sender.photo_url} name={sender.display_name} size={AVATAR_SIZE} />}
      </View>
      <Pressable
        testID="message"
        delayLongPress={LONG_PRESS_MS}
        onLongPress={report}
        {...messageKeys(report)}
        accessibilityActions={[{ name: 'longpress', label: 'Report this message' }]}
        onAccessibilityAction={report}
        style={styles.content}
      >
        {bubble}
      </Pressable>
    </View>
  );
});

/** An own message that the service has not told to have. */
export function UnsentMeetMessageRow({ view, message }: { view: MeetChat; message: UnsentMeetMessage }) {
  const { colors } = useAppTheme();
  const { body, clientId, isSending } = message;
  // Deleting waits for the answer to the alert; "Keep" has no handler and leaves the message as it
  // is.
  const discard = () => {
    haptic.tap();
    showAlert({
      title: 'Delete this message?',
      message: "It hasn't been sent.",
      buttons: [
        { text: 'Keep', style: 'cancel' },
        { text: 'Delete', style: 'destructive', onPress: () => discardMeetMessage(view, clientId) },
      ],
    });
  };
  // While the message is on its way the row is disabled, so a tap can't send it twice and a long
  // press can't delete it under a running request. Once it has failed, the row becomes a button
  // for another try.
  return (
    <View style={[styles.row, styles.own]}>
      <Pressable
        testID="message"
        role={isSending ? undefined : 'button'}
        disabled={isSending}
        onPress={() => {
          haptic.soft();
          void sendMeetMessageAgain(view, clientId);
        }}
        delayLongPress={LONG_PRESS_MS}
        onLongPress={discard}
        accessibilityActions={[{ name: 'longpress', label: 'Delete this message' }]}
        onAccessibilityAction={discard}
        style={[styles.content, isSending && styles.sending]}
      >
        <ChatBubble
          isInGroup
          isOwn
          speaker="You"
          text={body}
          note={isSending ? 'Sending…' : 'Not sent. Tap to try again'}
          // On its way, it is as high as it will be.
          isNoteBelow={!isSending}
          receipt={!isSending && <Icon name="alert-circle" size={15} color={colors.onAccent} />}
        />
      </Pressable>
    </View>
  );
}

const LONGEST_QUOTE = 500;

/**
 * The report quotes the message itself, as in: Event 12: "Hello". A text of 600 characters is cut
 * to its first 500.
 */
function askToReportMessage(eventId: number, { sender, body }: MeetChatMessage): void {
  haptic.tap();
  askToReport({
    title: `Report ${sender.display_name}?`,
    message: 'Our team will look at this message and the rest of the chat.',
    memberId: sender.user_id,
    reason: 'Event group chat',
    details: `Event ${eventId}: "${body.slice(0, LONGEST_QUOTE)}"`,
  });
}

/**
 * Sets both the picture and the column that holds its place, so the two can't drift apart.
 */
const AVATAR_SIZE = 28;

/**
 * Shrinking content lets a long text wrap inside the row instead of pushing past the edge of the
 * screen.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.sm,
    paddingBottom: 6,
    paddingHorizontal: space.md,
  },
  run: { paddingTop: space.xs },
  own: { justifyContent: 'flex-end' },
  avatar: { width: AVATAR_SIZE },
  content: { flexShrink: 1 },
  sending: { opacity: 0.6 },
});
