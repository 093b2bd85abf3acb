import { type StyleProp, StyleSheet, Switch, View, type ViewStyle } from 'react-native';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

interface SwitchRowProps {
  label: string;
  isOn: boolean;
  disabled?: boolean;
  onChange: (isOn: boolean) => void;
  style?: StyleProp<ViewStyle>;
}

export function SwitchRow({ label, isOn, disabled = false, onChange, style }: SwitchRowProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.row, { backgroundColor: colors.surface, borderColor: colors.border }, style]}>
      <Text style={[styles.label, { color: colors.text }]}>{label}</Text>
      <Switch
        accessibilityLabel={label}
        value={isOn}
        disabled={disabled}
        onValueChange={onChange}
        trackColor={{ false: colors.surfaceMuted, true: colors.accent }}
        thumbColor="#FFFFFF"
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingLeft: space.lg,
    paddingRight: space.md,
    paddingVertical: space.md,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  label: { ...type.bodyStrong, flex: 1 },
});
