/*
 * Collects a contact and a recovery phrase, trims both and hands them to onSubmit. The button and
 * the keyboard's submit share one handler, so they obey the same check. useSubmission keeps the
 * running flag and the message, while the two fields are local state. Nothing here navigates after
 * a success; that is left to the parent.
 */
import { useRef, useState } from 'react';
import { StyleSheet, type TextInput } from 'react-native';
import { MessageLine } from '../ui/MessageLine';
import { Notice } from '../ui/Notice';
import { Text } from '../ui/Text';
import { PasswordField, TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';
import { AuthFrame } from './AuthFrame';
import { AuthButton } from './authForm';
import { useSubmission } from './useSubmission';

export interface UsernameRecoverySetupInput {
  contact: string;
  recoveryPhrase: string;
}

interface UsernameRecoverySetupScreenProps {
  onSubmit: (setup: UsernameRecoverySetupInput) => Promise<void>;
  /**
   * Without it the "Back to sign in" button isn't drawn.
   */
  onExit?: () => void;
}

/**
 * Both minimums count characters after trimming: a phrase typed as " abc " has 3 and keeps the
 * button disabled, while "abcd" has 4 and passes.
 */
const MIN_CONTACT_LENGTH = 3;
const MIN_PHRASE_LENGTH = 4;

/** What a member without an email address can be known by later. */
export function UsernameRecoverySetupScreen({ onSubmit, onExit }: UsernameRecoverySetupScreenProps) {
  const phraseField = useRef<TextInput>(null);
  // While the keyboard is open the exit button gives up its place in the pinned area; the main
  // button stays.
  const isTyping = useKeyboardVisible();
  const [contact, setContact] = useState('');
  const [phrase, setPhrase] = useState('');
  const { isRunning, message, submit, forgetMessage } = useSubmission();
  // The length check and the submission use these same trimmed strings, so what passes the check
  // is what gets sent. The fields go on showing the text as typed.
  const setup = { contact: contact.trim(), recoveryPhrase: phrase.trim() };
  const ready =
    !isRunning && setup.contact.length >= MIN_CONTACT_LENGTH && setup.recoveryPhrase.length >= MIN_PHRASE_LENGTH;

  const handleSubmit = () => {
    // Checked here too, because the phrase field can call this from the keyboard while the button
    // is disabled. As ready is false during a submission, a second one can't be started on top of
    // it.
    if (ready) void submit(() => onSubmit(setup), 'Recovery setup failed. Check your connection and try again.');
  };
  return (
    <AuthFrame
      title="Set up account recovery"
      subtitle="Support can use these details if you ever lose access to this username."
      pinned={
        <>
          <MessageLine text={message} onOutdated={forgetMessage} />
          <AuthButton label="Continue to selfie check" disabled={!ready} loading={isRunning} onPress={handleSubmit} />
          {onExit && !isTyping && (
            <AuthButton label="Back to sign in" variant="secondary" disabled={isRunning} onPress={onExit} />
          )}
        </>
      }
    >
      <Question text="What phone number or contact should Support know is yours?" />
      <TextField
        label="Phone, WhatsApp, or another contact"
        value={contact}
        onChangeText={setContact}
        next={phraseField}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="tel"
      />
      <Question text="What short recovery phrase do you want to use?" />
      <PasswordField
        ref={phraseField}
        label="Short phrase"
        value={phrase}
        onChangeText={setPhrase}
        onSubmit={handleSubmit}
        autoComplete="off"
      />
      <Notice
        icon="lock-closed-outline"
        text="Your phrase is stored privately. Support can confirm a match later, but cannot read it."
      />
    </AuthFrame>
  );
}

function Question({ text }: { text: string }) {
  const { colors } = useAppTheme();
  return <Text style={[styles.question, { color: colors.text }]}>{text}</Text>;
}

const styles = StyleSheet.create({ question: { ...type.bodyStrong, paddingHorizontal: space.xs } });
