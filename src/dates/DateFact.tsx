/*
 * Draws one fact about a date as an icon with text beside it. The tone decides how much it stands
 * out, and a handler decides whether it is a link or mere text.
 */
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';

interface DateFactProps {
  icon: IconName;
  text: string;
  /** "news" of the other member; "summary": what the member is about to agree to. */
  tone?: 'plain' | 'news' | 'summary';
  /**
   * Makes the whole row a link; without it the row takes no taps and isn't announced as one.
   */
  onPress?: () => void;
}

export function DateFact({ icon, text, tone = 'plain', onPress }: DateFactProps) {
  const { colors } = useAppTheme();
  // Built once for both wrappers, so that a fact looks the same with and without a link. "news"
  // has icon and text in the accent colour; "summary" has just the icon in it, and both have
  // strong text.
  const content = (
    <>
      <Icon name={icon} size={20} color={tone === 'plain' ? colors.textMuted : colors.accent} />
      <Text
        style={[
          styles.text,
          tone === 'plain' ? type.body : type.bodyStrong,
          { color: tone === 'news' ? colors.accent : colors.text },
        ]}
      >
        {text}
      </Text>
    </>
  );
  if (!onPress) return <View style={styles.fact}>{content}</View>;
  return (
    <PressableScale role="link" aria-label={text} onPress={onPress} style={[styles.fact, styles.link]}>
      {content}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  fact: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  link: { minHeight: control.heightCompact },
  text: { flex: 1 },
});
