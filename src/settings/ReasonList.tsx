import { StyleSheet, View } from 'react-native';
import { haptic } from '../ui/haptic';
import { Icon, type IconName } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';

export interface Reason<Key extends string> {
  key: Key;
  label: string;
  icon: IconName;
}

interface ReasonListProps<Key extends string> {
  /** What a screen reader calls the list. */
  label?: string;
  reasons: readonly Reason<Key>[];
  value: string | null;
  onChange: (key: Key) => void;
}

/** One reason out of a few. */
export function ReasonList<Key extends string>({ label: title, reasons, value, onChange }: ReasonListProps<Key>) {
  const { colors } = useAppTheme();
  return (
    <View role="radiogroup" aria-label={title} style={styles.reasons}>
      {reasons.map(({ key, label, icon }) => {
        const isChosen = key === value;
        const color = isChosen ? colors.accent : colors.text;
        return (
          <PressableScale
            key={key}
            role="radio"
            aria-checked={isChosen}
            aria-label={label}
            onPress={() => {
              haptic.select();
              onChange(key);
            }}
            style={[
              styles.reason,
              isChosen
                ? { borderColor: colors.accent, backgroundColor: colors.accentSoft }
                : { borderColor: colors.border, backgroundColor: colors.surface },
            ]}
          >
            <Icon name={icon} size={20} color={isChosen ? colors.accent : colors.textMuted} />
            <Text style={[styles.label, { color }]}>{label}</Text>
            {isChosen && <Icon name="checkmark-circle" size={20} color={colors.accent} />}
          </PressableScale>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  reasons: { gap: space.sm },
  reason: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: 50,
    paddingVertical: space.sm,
    paddingHorizontal: space.lg,
    borderWidth: 1.5,
    borderRadius: radius.row,
  },
  label: { ...type.bodyStrong, flex: 1 },
});
