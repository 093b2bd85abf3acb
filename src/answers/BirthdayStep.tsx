import { StyleSheet, View } from 'react-native';
import { DateWheelPicker } from '../ui/DateWheelPicker';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { type BirthdayValue, YOUNGEST_MEMBER } from './birthdayRules';
import { StepTitle } from './StepTitle';

interface BirthdayStepProps {
  dob: BirthdayValue | null;
  dobAge: number;
  onChange: (birthday: BirthdayValue) => void;
  /** The caller has a label of its own above it. */
  compact?: boolean;
}

export function BirthdayStep({ dob, dobAge, onChange, compact = false }: BirthdayStepProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.step}>
      {!compact && (
        <StepTitle
          title="When's your birthday?"
          subtitle="You must be at least 18 to use Livoza. Your age will be shown on your profile."
        />
      )}
      <DateWheelPicker value={dob} onValueChange={(year, month, day) => onChange({ year, month, day })} />
      {dob && <Text style={[styles.line, { color: colors.textMuted }]}>{`Age: ${dobAge}`}</Text>}
      {dob && dobAge < YOUNGEST_MEMBER && (
        <Text role="alert" style={[styles.line, { color: colors.danger }]}>
          You must be at least 18 to use Livoza.
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  line: { ...type.body, textAlign: 'center' },
});
