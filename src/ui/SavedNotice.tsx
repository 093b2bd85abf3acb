import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon } from './Icon';
import { IconButton } from './IconButton';
import { Pressable } from './Pressable';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { holdTaps } from './tapGuard';
import { GUTTER, radius, space, type } from './tokens';

interface SavedNoticeProps {
  title?: string;
  text: string;
  /** What the button is called for a screen reader. */
  retryLabel: string;
  isRefreshing: boolean;
  onRetry: () => void;
}

/** The last refresh failed, and what the phone kept is shown. */
export function SavedNotice({ title, text, retryLabel, isRefreshing, onRetry }: SavedNoticeProps) {
  const { colors } = useAppTheme();
  // What stands below it moves as it comes and goes.
  useEffect(() => {
    holdTaps();
    return holdTaps;
  }, []);
  return (
    // A tap anywhere on it counts; a screen reader finds the button.
    <Pressable
      accessible={false}
      tabIndex={-1}
      disabled={isRefreshing}
      onPress={onRetry}
      style={[styles.notice, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <Icon name="cloud-offline-outline" size={22} color={colors.warning} />
      <View style={styles.words}>
        {title && <Text style={[type.labelStrong, { color: colors.text }]}>{title}</Text>}
        <Text role="status" style={[type.caption, { color: colors.textMuted }]}>
          {text}
        </Text>
      </View>
      <IconButton
        name="refresh"
        accessibilityLabel={retryLabel}
        variant="plain"
        color={colors.accent}
        disabled={isRefreshing}
        onPress={onRetry}
      />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    marginHorizontal: GUTTER,
    marginBottom: space.md,
    paddingLeft: space.lg,
    paddingRight: space.md,
    paddingVertical: space.md,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  words: { flex: 1 },
});
