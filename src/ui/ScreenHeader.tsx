import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { barTitle } from './barTitle';
import { IconButton } from './IconButton';
import { useNoticeRoom } from './noticeRoom';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { control, space } from './tokens';

export interface ScreenHeaderProps {
  /** Empty where the screen itself begins with it. */
  title: string;
  onBack: () => void;
  /** A sheet is closed, a screen goes back. */
  icon?: 'chevron-back' | 'close';
  backLabel?: string;
  /** Right after the title, such as somebody's badge. */
  mark?: ReactNode;
  right?: ReactNode;
}

/** The bar of a screen that draws its own, with the title in the middle. */
export function ScreenHeader({ title, onBack, icon = 'chevron-back', backLabel, mark, right }: ScreenHeaderProps) {
  const { colors } = useAppTheme();
  const room = useNoticeRoom();
  return (
    <View style={[styles.header, { marginTop: room }]}>
      <View style={styles.side}>
        <IconButton
          name={icon}
          accessibilityLabel={backLabel ?? (icon === 'close' ? 'Close' : 'Back')}
          variant="plain"
          iconSize={24}
          onPress={onBack}
        />
      </View>
      <View style={styles.middle}>
        {title !== '' && (
          <Text role="heading" numberOfLines={2} style={[barTitle(title), styles.title, { color: colors.text }]}>
            {title}
          </Text>
        )}
        {mark}
      </View>
      <View style={[styles.side, styles.right]}>{right}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: space.sm, minHeight: 56, paddingHorizontal: space.sm },
  side: { minWidth: control.icon, alignItems: 'flex-start' },
  right: { flexDirection: 'row', justifyContent: 'flex-end', gap: space.sm },
  middle: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6 },
  title: { flexShrink: 1, minWidth: 0, textAlign: 'center' },
});
