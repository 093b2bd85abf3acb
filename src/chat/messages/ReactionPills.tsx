import { StyleSheet, View } from 'react-native';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import type { DisplayMessage, MessageReaction } from '../conversation/chatTypes';
import { useChat } from './chatContext';
import { toggleReaction } from './chatReactions';

interface ReactionPillsProps {
  message: DisplayMessage;
  reactions: readonly MessageReaction[];
}

export function ReactionPills({ message, reactions }: ReactionPillsProps) {
  const { colors } = useAppTheme();
  const { matchId, openOptions } = useChat();
  return (
    <View style={[styles.row, message.sender === 'me' && styles.own]}>
      {reactions.map(({ emoji, count, mine }) => (
        <PressableScale
          key={emoji}
          role="button"
          aria-label={`${emoji} ${count}${mine ? ', you reacted' : ''}`}
          hitSlop={10}
          onPress={() => void toggleReaction(matchId, message, emoji)}
          onLongPress={() => openOptions(message)}
          style={[
            styles.pill,
            // Its ring has the screen's colour, so that it stands clear of the bubble.
            { backgroundColor: colors.surfaceElevated, borderColor: mine ? colors.accent : colors.border },
          ]}
        >
          <Text style={styles.emoji}>{emoji}</Text>
          {count > 1 && <Text style={[styles.count, { color: mine ? colors.accent : colors.textMuted }]}>{count}</Text>}
        </PressableScale>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: space.xs, marginTop: -6, paddingHorizontal: space.sm },
  own: { justifyContent: 'flex-end' },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    height: 26,
    paddingHorizontal: 7,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  emoji: { fontSize: 14, lineHeight: 18 },
  count: { ...type.labelStrong, fontSize: 11, lineHeight: 15 },
});
