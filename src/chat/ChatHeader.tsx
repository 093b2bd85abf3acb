import { StyleSheet, View } from 'react-native';
import { Avatar } from '../ui/Avatar';
import { IconButton } from '../ui/IconButton';
import { InlineVerifiedBadge } from '../ui/InlineVerifiedBadge';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import type { ChatPerson } from './chatRouteParams';

interface ChatHeaderProps {
  person: ChatPerson;
  onBack: () => void;
  onOpenProfile: () => void;
  /** Missing while they can't be asked on a date. */
  onAskOnDate?: () => void;
}

const LONG_NAME = 20;

export function ChatHeader({ person, onBack, onOpenProfile, onAskOnDate }: ChatHeaderProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.header, { backgroundColor: colors.background, borderColor: colors.border }]}>
      <IconButton name="chevron-back" accessibilityLabel="Back" variant="plain" iconSize={24} onPress={onBack} />
      <PressableScale
        role="button"
        aria-label={`${person.name}, open profile`}
        onPress={onOpenProfile}
        style={styles.person}
      >
        <Avatar uri={person.photoUrl} size={40} />
        <Text
          numberOfLines={2}
          style={[styles.name, person.name.length > LONG_NAME && styles.longName, { color: colors.text }]}
        >
          {person.name}
        </Text>
        {person.isVerified && <InlineVerifiedBadge compact style={styles.badge} />}
      </PressableScale>
      {onAskOnDate && <IconButton name="calendar-outline" accessibilityLabel="Ask on a date" onPress={onAskOnDate} />}
    </View>
  );
}

const styles = StyleSheet.create({
  header: {
    // The messages slide under it when the keyboard lifts them.
    zIndex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    minHeight: 60,
    paddingLeft: space.xs,
    paddingRight: space.lg,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  person: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: 52 },
  badge: { alignSelf: 'center' },
  name: { ...type.subheading, flexShrink: 1 },
  longName: { fontSize: 15, lineHeight: 19 },
});
