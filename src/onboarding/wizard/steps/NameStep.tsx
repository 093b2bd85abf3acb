/*
 * Takes the first name and an optional phone number, storing both as typed at each keystroke. The
 * phone check here drives a hint and nothing else; whether the wizard moves on is up to
 * pressContinue, called when the phone field is submitted.
 */
import { useRef } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { FIRST_NAME_MAX_LENGTH } from '../../../answers/nameRules';
import { StepTitle } from '../../../answers/StepTitle';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { space, type } from '../../../ui/tokens';
import { answer } from '../wizard';
import { pressContinue } from '../wizardMoves';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

/**
 * Spaces, brackets and hyphens are taken out first, then 7 to 15 digits must remain, with an
 * optional plus and no leading zero. "+263 771 234 567" becomes "+263771234567", 12 digits, and
 * passes; "0771 234 567" fails on its first digit. The stripped text is thrown away, so the stored
 * number keeps its spaces.
 */
const looksLikePhone = (phone: string): boolean => /^\+?[1-9]\d{6,14}$/.test(phone.replace(/[\s()-]/g, ''));

export function NameStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  const name = useAnswer(wizard, 'name');
  // An empty phone is a valid answer, so the hint is held back until something has been typed.
  const phone = useAnswer(wizard, 'phone');
  // Given to the name field as its next field and to the phone field as its ref, which links the
  // two for moving the focus.
  const phoneField = useRef<TextInput>(null);
  return (
    <View style={styles.step}>
      <StepTitle
        title="What's your first name?"
        subtitle="Use your first name only. This is how it'll appear on your profile."
      />
      <TextField
        label="First name"
        placeholder="First name only (required)"
        autoFocus
        autoCapitalize="words"
        autoComplete="given-name"
        maxLength={FIRST_NAME_MAX_LENGTH}
        value={name}
        onChangeText={(text) => answer(wizard, { name: text })}
        next={phoneField}
      />
      <Text style={[styles.label, { color: colors.textMuted }]}>Phone number (optional)</Text>
      <TextField
        ref={phoneField}
        label="Phone number (optional)"
        placeholder="+263 771 234 567"
        keyboardType="phone-pad"
        autoComplete="tel"
        value={phone}
        onChangeText={(text) => answer(wizard, { phone: text })}
        onSubmit={() => void pressContinue(wizard)}
      />
      {phone !== '' && !looksLikePhone(phone) && (
        <Text role="status" style={[type.label, { color: colors.textSoft }]}>
          Enter a valid number with country code
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.sm },
  label: { ...type.label, marginTop: space.sm },
});
