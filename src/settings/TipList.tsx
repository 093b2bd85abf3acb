import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';

interface TipListProps {
  /** What stands before each tip; a dot when absent. */
  icon?: IconName;
  tips: readonly string[];
}

export function TipList({ icon, tips }: TipListProps) {
  const { colors } = useAppTheme();
  return tips.map((tip) => (
    <View key={tip} style={styles.tip}>
      {icon ? (
        <Icon name={icon} size={16} color={colors.accent} style={styles.icon} />
      ) : (
        <Text aria-hidden style={[type.body, { color: colors.accent }]}>
          •
        </Text>
      )}
      <Text style={[styles.text, { color: colors.textSoft }]}>{tip}</Text>
    </View>
  ));
}

const styles = StyleSheet.create({
  tip: { flexDirection: 'row', gap: space.sm },
  icon: { marginTop: 3 },
  text: { ...type.body, flex: 1 },
});
