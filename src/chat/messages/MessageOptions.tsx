import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { showAlert } from '../../device/alert';
import { BottomSheet } from '../../ui/BottomSheet';
import { PressableScale } from '../../ui/PressableScale';
import { SheetOption } from '../../ui/SheetOption';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import { getReplyPreviewText } from '../conversation/chatPreview';
import type { DisplayMessage } from '../conversation/chatTypes';
import { conversations, getHeldMessages, isChatEnded } from '../conversation/conversations';
import { deleteMessage } from '../conversation/messageDeletion';
import { renderKeyForMessage } from '../conversation/messageRules';
import { CHAT_REACTION_EMOJIS } from '../conversation/reactionRules';
import { isReactable, toggleReaction } from './chatReactions';

interface MessageOptionsProps {
  matchId: number;
  /** The message as it was when the member chose it; null while the sheet is closed. */
  message: DisplayMessage | null;
  onReply: (message: DisplayMessage) => void;
  onClose: () => void;
}

/** An own message may have got its number from the service since. One that has gone stays what the member chose. */
function asItStands(matchId: number, chosen: DisplayMessage): DisplayMessage {
  const key = renderKeyForMessage(chosen);
  return getHeldMessages(matchId)?.find((held) => renderKeyForMessage(held) === key) ?? chosen;
}

/** What can be done with one message, as long as the two are talking. */
export function MessageOptions({ matchId, message: chosen, onReply, onClose }: MessageOptionsProps) {
  const { colors } = useAppTheme();
  const message = useStore(conversations, () => (chosen && !isChatEnded(matchId) ? asItStands(matchId, chosen) : null));
  if (!message) return null;
  const own = message.reactions?.find(({ mine }) => mine)?.emoji;
  const askToDelete = () =>
    showAlert({
      title: 'Delete Message',
      message:
        'Delete this message for you? It will be hidden from your account on this device and your other signed-in devices.',
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Delete',
          style: 'destructive',
          onPress: () => void deleteMessage(matchId, asItStands(matchId, message).id),
        },
      ],
    });
  const closing = (act: () => void) => () => {
    onClose();
    act();
  };
  return (
    <BottomSheet visible onClose={onClose} title="Message options">
      <Text numberOfLines={2} style={[type.label, { color: colors.textMuted }]}>
        {getReplyPreviewText(message.body, message.message_type)}
      </Text>
      {isReactable(message) && (
        <View style={styles.emojis}>
          {CHAT_REACTION_EMOJIS.map((emoji) => (
            <PressableScale
              key={emoji}
              role="button"
              aria-label={emoji === own ? `Remove ${emoji} reaction` : `React ${emoji}`}
              pressScale={0.92}
              onPress={closing(() => void toggleReaction(matchId, message, emoji))}
              style={[
                styles.emojiBox,
                { backgroundColor: colors.surfaceAccent, borderColor: 'transparent' },
                emoji === own && { backgroundColor: colors.accentSoft, borderColor: colors.accent },
              ]}
            >
              <Text style={[styles.emoji, { color: colors.text }]}>{emoji}</Text>
            </PressableScale>
          ))}
        </View>
      )}
      <View>
        <SheetOption icon="arrow-undo-outline" label="Reply" onPress={closing(() => onReply(message))} />
        <SheetOption icon="trash-outline" label="Delete" tone="danger" onPress={closing(askToDelete)} />
      </View>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  emojis: { flexDirection: 'row', justifyContent: 'space-between', gap: space.xs, marginTop: space.xs },
  emojiBox: {
    flex: 1,
    maxWidth: 52,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: radius.pill,
  },
  emoji: { fontSize: 24, lineHeight: 30 },
});
