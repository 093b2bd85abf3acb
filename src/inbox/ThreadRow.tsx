import { StyleSheet, View } from 'react-native';
import type { CommunicationThreadSummary } from '../services/api/inboxApi';
import { Icon, type IconName } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { formatMessageTime } from '../ui/timeFormats';
import { radius, space, type } from '../ui/tokens';

interface InboxRowProps {
  icon: IconName;
  title: string;
  text: string;
  time?: string;
  isUnread?: boolean;
  /** The icon has its colour though the row holds no news. */
  isAccented?: boolean;
  onPress: () => void;
}

export function InboxRow({ icon, title, text, time, isUnread = false, isAccented = isUnread, onPress }: InboxRowProps) {
  const { colors } = useAppTheme();
  return (
    <PressableScale
      role="button"
      aria-label={[isUnread && 'Unread', title, text, time].filter(Boolean).join('. ')}
      onPress={onPress}
      pressScale={0.985}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <View style={[styles.emblem, { backgroundColor: isAccented ? colors.accentSoft : colors.surfaceMuted }]}>
        <Icon name={icon} size={20} color={isAccented ? colors.accent : colors.textMuted} />
      </View>
      <View style={styles.texts}>
        <View style={styles.heading}>
          <Text
            numberOfLines={2}
            style={[isAccented ? type.bodyStrong : type.body, styles.title, { color: colors.text }]}
          >
            {title}
          </Text>
          {isUnread && <View style={[styles.dot, { backgroundColor: colors.accent }]} />}
        </View>
        <Text numberOfLines={2} style={[type.label, { color: isUnread ? colors.textSoft : colors.textMuted }]}>
          {text}
        </Text>
        {time && <Text style={[type.caption, styles.time, { color: colors.textMuted }]}>{time}</Text>}
      </View>
      <Icon name="chevron-forward" size={16} color={colors.textMuted} />
    </PressableScale>
  );
}

export const ThreadRow = ({ thread, onPress }: { thread: CommunicationThreadSummary; onPress: () => void }) => (
  <InboxRow
    icon={thread.category === 'support' ? 'chatbubble-outline' : 'megaphone-outline'}
    title={thread.subject}
    text={thread.last_message_preview || 'Open message'}
    time={formatMessageTime(thread.last_message_at)}
    isUnread={thread.user_unread_count > 0}
    onPress={onPress}
  />
);

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    padding: space.lg,
    borderWidth: 1,
    borderRadius: radius.card,
  },
  emblem: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1 },
  heading: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  title: { flexShrink: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  time: { marginTop: space.xs },
});
