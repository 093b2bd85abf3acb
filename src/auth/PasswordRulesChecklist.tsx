/*
 * Shows each entry of `PASSWORD_RULES` with a mark for whether the given password meets it. It
 * keeps no state, so the marks follow the password on every render.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { PASSWORD_RULES } from './credentialRules';

interface PasswordRulesChecklistProps {
  password: string;
  style?: StyleProp<ViewStyle>;
}

export function PasswordRulesChecklist({ password, style }: PasswordRulesChecklistProps) {
  const { colors } = useAppTheme();
  return (
    <View role="list" aria-label="Password rules" style={[styles.list, style]}>
      {PASSWORD_RULES.map(({ key, label, met }) => {
        // The rule's own `met` function decides, so a rule added to the list needs no change here.
        // Icon and colour tell a sighted member the result; the spoken label adds ", done",
        // because neither of them is read aloud.
        const isMet = met(password);
        const color = isMet ? colors.success : colors.textMuted;
        return (
          <View key={key} role="listitem" style={styles.rule}>
            <Icon name={isMet ? 'checkmark-circle' : 'ellipse-outline'} size={16} color={color} />
            <Text aria-label={isMet ? `${label}, done` : label} style={[styles.label, { color }]}>
              {label}
            </Text>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: space.xs, paddingHorizontal: space.xs },
  rule: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  label: { ...type.label, flexShrink: 1 },
});
