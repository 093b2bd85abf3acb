import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { BirthdayStep } from '../answers/BirthdayStep';
import { type BirthdayValue, birthdayAge, isEligibleBirthday, serializeBirthday } from '../answers/birthdayRules';
import { HeightInput } from '../answers/HeightInput';
import { formatHeightFromCm, HEIGHT_MAX_CM, HEIGHT_MIN_CM, parseHeightCmInput } from '../answers/heightRules';
import type { IdentityRepairField } from '../answers/identityRepair';
import { getErrorMessage } from '../services/requests/errorText';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useOneAtATime } from '../ui/useOneAtATime';
import { PromptCloseButton } from './PromptCloseButton';
import { PromptWords } from './PromptWords';

interface IdentityValues {
  dob?: string;
  heightCm?: number;
}

interface IdentityRepairProps {
  visible: boolean;
  fields: readonly IdentityRepairField[];
  onDismiss: () => void;
  onSubmit: (values: IdentityValues) => Promise<void>;
}

/** Asks a member of long ago for what profiles have today. What is typed stays while the same is asked, also under the lock. */
export function LegacyIdentityRepairPrompt(props: IdentityRepairProps) {
  return props.fields.length > 0 && <IdentitySheet key={props.fields.join()} {...props} />;
}

const MISSING = { dob: 'your birthday', height_cm: 'your height' };

function IdentitySheet({ visible, fields, onDismiss, onSubmit }: IdentityRepairProps) {
  const { colors } = useAppTheme();
  const [birthday, setBirthday] = useState<BirthdayValue | null>(null);
  const [heightText, setHeightText] = useState('');
  const [error, setError] = useState('');
  const { running, run } = useOneAtATime<'save'>();
  const asksBirthday = fields.includes('dob');
  const asksHeight = fields.includes('height_cm');
  const age = birthday ? birthdayAge(birthday) : 0;
  const heightCm = parseHeightCmInput(heightText);
  const isSavable =
    (!asksBirthday || (birthday !== null && isEligibleBirthday(birthday))) && (!asksHeight || heightCm !== null);

  const dismiss = () => {
    if (!running) onDismiss();
  };
  const save = () =>
    run('save', async () => {
      setError('');
      const values: IdentityValues = {};
      if (asksBirthday && birthday) values.dob = serializeBirthday(birthday);
      if (asksHeight && heightCm !== null) values.heightCm = heightCm;
      await onSubmit(values).catch((reason: unknown) =>
        setError(getErrorMessage(reason) || "We couldn't save these details. Please try again."),
      );
    });
  const missing = asksBirthday && asksHeight ? 'your birthday and height' : MISSING[asksBirthday ? 'dob' : 'height_cm'];
  return (
    <BottomSheet visible={visible} onClose={dismiss} closeLabel="Dismiss profile details prompt">
      <PromptCloseButton label="Not now" disabled={running !== null} onPress={dismiss} />
      <PromptWords
        icon="person-outline"
        title="A couple of profile details"
        body={`Please add ${missing}. You can keep using every part of Livoza, and your full birth date is never shown.`}
      />
      {asksBirthday && (
        <View style={styles.answer}>
          <Text style={[type.labelStrong, { color: colors.text }]}>Birthday</Text>
          <BirthdayStep
            compact
            dob={birthday}
            dobAge={age}
            onChange={(chosen) => {
              setBirthday(chosen);
              setError('');
            }}
          />
          {birthday && (
            <View style={styles.chosen}>
              <Icon name="checkmark-circle" size={18} color={colors.success} />
              <Text style={[type.label, { color: colors.success }]}>Birthday selected</Text>
            </View>
          )}
        </View>
      )}
      {asksHeight && (
        <View style={styles.answer}>
          <Text aria-hidden style={[type.labelStrong, { color: colors.text }]}>
            Height in centimetres
          </Text>
          <HeightInput
            placeholder="Enter height"
            text={heightText}
            onChange={(typed) => {
              setHeightText(typed);
              setError('');
            }}
          />
          <Text style={[type.label, { color: colors.textMuted }]}>
            {heightCm === null
              ? `Enter a whole number from ${HEIGHT_MIN_CM} to ${HEIGHT_MAX_CM} cm.`
              : `${formatHeightFromCm(heightCm, 'ft')} · ${formatHeightFromCm(heightCm)}`}
          </Text>
        </View>
      )}
      {error !== '' && (
        <Text role="alert" style={[type.label, { color: colors.danger }]}>
          {error}
        </Text>
      )}
      <View style={styles.buttons}>
        <Button label="Save details" disabled={!isSavable} loading={running !== null} onPress={save} />
        <Button label="Not now" variant="ghost" disabled={running !== null} onPress={dismiss} />
      </View>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  answer: { gap: space.sm },
  chosen: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: space.xs },
  buttons: { gap: space.xs, marginTop: space.sm },
});
