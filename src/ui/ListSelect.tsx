import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { FONT } from './fonts';
import { haptic } from './haptic';
import { Icon } from './Icon';
import { Pressable } from './Pressable';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space } from './tokens';
import { useSteady } from './useSteady';

export interface ListSelectOption {
  label: string;
  /** The label, when absent. */
  value?: string;
  subtitle?: string;
}

interface SingleChoice {
  multi?: false;
  value: string | null | undefined;
  onChange: (value: string) => void;
}

interface MultipleChoice {
  multi: true;
  value: string | readonly string[] | null | undefined;
  onChange: (values: string[]) => void;
  maximum?: number;
}

type ListSelectProps = { options: readonly ListSelectOption[] } & (SingleChoice | MultipleChoice);

const toList = (value: ListSelectProps['value']): readonly string[] => {
  if (!value) return [];
  return typeof value === 'string' ? [value] : value;
};

export function ListSelect(props: ListSelectProps) {
  const chosen = toList(props.value);

  const press = useSteady((value: string) => {
    const isChosen = chosen.includes(value);
    if (props.multi && !isChosen && chosen.length >= (props.maximum ?? Number.POSITIVE_INFINITY)) return;
    haptic.select();
    if (!props.multi) props.onChange(value);
    else props.onChange(isChosen ? chosen.filter((other) => other !== value) : [...chosen, value]);
  });

  return (
    <View role={props.multi ? 'group' : 'radiogroup'}>
      {props.options.map(({ label, value = label, subtitle }, index) => (
        <Choice
          key={value}
          value={value}
          label={label}
          subtitle={subtitle}
          multi={props.multi ?? false}
          checked={chosen.includes(value)}
          last={index === props.options.length - 1}
          onPress={press}
        />
      ))}
    </View>
  );
}

interface ChoiceProps {
  value: string;
  label: string;
  subtitle?: string;
  multi: boolean;
  checked: boolean;
  last: boolean;
  onPress: (value: string) => void;
}

/** A choice draws only the rows that it changes. */
const Choice = memo(function Choice({ value, label, subtitle, multi, checked, last, onPress }: ChoiceProps) {
  const { colors } = useAppTheme();
  return (
    <Pressable
      accessibilityRole={multi ? 'checkbox' : 'radio'}
      aria-checked={checked}
      onPress={() => onPress(value)}
      style={({ pressed }) => [
        styles.row,
        !last && { borderBottomWidth: 1, borderBottomColor: colors.border },
        pressed && styles.pressed,
      ]}
    >
      <View style={styles.texts}>
        <Text style={[styles.label, checked && styles.checkedLabel, { color: colors.text }]}>{label}</Text>
        {subtitle && <Text style={[styles.subtitle, { color: colors.textMuted }]}>{subtitle}</Text>}
      </View>
      <View
        style={[
          styles.mark,
          { borderRadius: multi ? 8 : 13, borderColor: `${colors.textMuted}CC`, backgroundColor: colors.inputBg },
          checked && { borderColor: colors.accent, backgroundColor: multi ? colors.accent : colors.surface },
        ]}
      >
        {checked && multi && <Icon name="checkmark" size={16} color={colors.onAccent} />}
        {checked && !multi && <View style={[styles.dot, { backgroundColor: colors.accent }]} />}
      </View>
    </Pressable>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg, minHeight: 56, paddingVertical: space.md },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, gap: 2 },
  label: { fontFamily: FONT.medium, fontSize: 17, lineHeight: 23 },
  checkedLabel: { fontFamily: FONT.bold },
  subtitle: { fontFamily: FONT.regular, fontSize: 13, lineHeight: 18 },
  mark: { width: 26, height: 26, borderWidth: 2, alignItems: 'center', justifyContent: 'center' },
  dot: { width: 14, height: 14, borderRadius: 7 },
});
