import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useNoticeRoom } from './noticeRoom';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { GUTTER, space, type } from './tokens';

interface TabHeaderProps {
  title: string;
  /** A line under the title. */
  note?: string | null;
  /** Right after the title, such as how many there are. */
  mark?: ReactNode;
  /** What stands at the header's other end. */
  children?: ReactNode;
}

/** The width of a phone below which the buttons leave too little for the large title. */
const ROOMY_WIDTH = 360;

export const useIsRoomy = (): boolean => useWindowDimensions().width >= ROOMY_WIDTH;

/** The top of a tab's screen. */
export function TabHeader({ title, note, mark, children }: TabHeaderProps) {
  const { colors } = useAppTheme();
  const isRoomy = useIsRoomy();
  const room = useNoticeRoom();
  return (
    <View style={[styles.header, { marginTop: room }]}>
      <View style={styles.titles}>
        <View style={styles.line}>
          <Text
            role="heading"
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.8}
            style={[isRoomy ? type.title : type.heading, styles.title, { color: colors.text }]}
          >
            {title}
          </Text>
          {mark}
        </View>
        {note && <Text style={[type.label, { color: colors.textMuted }]}>{note}</Text>}
      </View>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: 56,
    paddingHorizontal: GUTTER,
    paddingVertical: space.xs,
  },
  titles: { flex: 1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  title: { flexShrink: 1 },
});
