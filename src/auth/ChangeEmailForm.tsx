/*
 * Draws the form for replacing the email address during verification. It keeps no state of its
 * own: the text, message and progress come from the gate's state, and typing, sending and going
 * back are handed to the gate's functions.
 */
import { StyleSheet } from 'react-native';
import { MessageLine } from '../ui/MessageLine';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { AuthFrame } from './AuthFrame';
import { AuthButton, KnownAddress } from './authForm';
import {
  closeChangeForm,
  type EmailGate,
  type EmailGateState,
  forgetMessage,
  handleChangeEmail,
  setNewEmail,
} from './emailGate';

interface ChangeEmailFormProps {
  gate: EmailGate;
  state: EmailGateState;
  /**
   * May be empty; the form then says that the session has no email.
   */
  address: string;
}

export function ChangeEmailForm({ gate, state, address }: ChangeEmailFormProps) {
  const { colors } = useAppTheme();
  // While this is true, the button is disabled and shows that it is loading.
  const isRunning = state.running.changeEmail;
  // The visible "New email" text is hidden from screen readers because the field carries the same
  // label, which would otherwise be read twice.
  return (
    <AuthFrame
      icon="mail-outline"
      title="Change email"
      onBack={() => closeChangeForm(gate)}
      backLabel="Back to email verification"
    >
      <KnownAddress label="Current email" text={address || 'No email on this session'} />
      <Text aria-hidden style={[styles.label, { color: colors.textMuted }]}>
        New email
      </Text>
      <TextField
        label="New email"
        placeholder="you@example.com"
        value={state.newEmail ?? ''}
        onChangeText={(text) => setNewEmail(gate, text)}
        onSubmit={() => handleChangeEmail(gate)}
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="email"
      />
      <MessageLine {...state.message} onOutdated={() => forgetMessage(gate)} />
      <AuthButton label="Send code" disabled={isRunning} loading={isRunning} onPress={() => handleChangeEmail(gate)} />
    </AuthFrame>
  );
}

const styles = StyleSheet.create({
  label: { ...type.eyebrow, marginTop: space.sm, marginLeft: space.xs },
});
