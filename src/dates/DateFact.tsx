import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';

interface DateFactProps {
  icon: IconName;
  text: string;
  /** News of the other member. */
  isAccent?: boolean;
  onPress?: () => void;
}

export function DateFact({ icon, text, isAccent = false, onPress }: DateFactProps) {
  const { colors } = useAppTheme();
  const content = (
    <>
      <Icon name={icon} size={20} color={isAccent ? colors.accent : colors.textMuted} />
      <Text style={[styles.text, isAccent ? [type.bodyStrong, { color: colors.accent }] : { color: colors.text }]}>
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
  text: { ...type.body, flex: 1 },
});
