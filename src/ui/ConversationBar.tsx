import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { barTitle } from './barTitle';
import { IconButton } from './IconButton';
import { useNoticeRoom } from './noticeRoom';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space } from './tokens';

interface ConversationBarProps {
  onBack: () => void;
  backLabel?: string;
  /** The person or group that the member writes to. */
  children: ReactNode;
  right?: ReactNode;
}

const HEIGHT = 60;

/** The bar above the messages, which scroll away under it. */
export function ConversationBar({ onBack, backLabel = 'Back', children, right }: ConversationBarProps) {
  const { colors } = useAppTheme();
  const room = useNoticeRoom();
  return (
    <View
      style={[
        styles.bar,
        { minHeight: HEIGHT + room, paddingTop: room, backgroundColor: colors.background, borderColor: colors.border },
      ]}
    >
      <IconButton name="chevron-back" accessibilityLabel={backLabel} variant="plain" iconSize={24} onPress={onBack} />
      <View style={styles.middle}>{children}</View>
      {right}
    </View>
  );
}

/** Somebody's name, or what a group is about. */
export function ConversationTitle({ children, role }: { children: string; role?: 'heading' }) {
  const { colors } = useAppTheme();
  return (
    <Text
      role={role}
      numberOfLines={2}
      adjustsFontSizeToFit
      minimumFontScale={0.8}
      style={[barTitle(children), styles.title, { color: colors.text }]}
    >
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({
  bar: {
    // The messages slide under it when the keyboard lifts them.
    zIndex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  middle: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.md, paddingVertical: space.xs },
  // A browser would otherwise keep the longest word whole, and push out what follows.
  title: { flexShrink: 1, minWidth: 0 },
});
