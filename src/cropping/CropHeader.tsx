import { StyleSheet, View } from 'react-native';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';

interface HeaderAction {
  label: string;
  disabled: boolean;
  onPress: () => void;
}

interface CropHeaderProps {
  title: string;
  subtitle: string | null;
  back: HeaderAction;
  next: HeaderAction;
}

export function CropHeader({ title, subtitle, back, next }: CropHeaderProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.header}>
      <HeaderButton {...back} color={colors.text} align="flex-start" />
      <View style={styles.titles}>
        <Text accessibilityRole="header" numberOfLines={1} style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        {subtitle && <Text style={[type.caption, { color: colors.textMuted }]}>{subtitle}</Text>}
      </View>
      <HeaderButton {...next} color={next.disabled ? colors.textMuted : colors.accent} align="flex-end" />
    </View>
  );
}

interface HeaderButtonProps extends HeaderAction {
  color: string;
  align: 'flex-start' | 'flex-end';
}

const HeaderButton = ({ label, disabled, onPress, color, align }: HeaderButtonProps) => (
  <PressableScale
    accessibilityRole="button"
    aria-label={label}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    style={[styles.button, { alignItems: align }]}
  >
    <Text style={[type.button, { color }]}>{label}</Text>
  </PressableScale>
);

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', minHeight: 56, paddingHorizontal: space.lg },
  titles: { flex: 1, alignItems: 'center' },
  title: type.subheading,
  button: { minWidth: 72, height: control.icon, justifyContent: 'center' },
});
