import { type ReactNode, useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { getErrorMessage } from '../services/requests/errorText';
import { MessageLine } from '../ui/MessageLine';
import { TextField, type TextFieldProps } from '../ui/TextField';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';
import { useGoBack } from '../ui/wayBack';
import { AuthFrame } from './AuthFrame';
import { AuthButton, TermsLine } from './authForm';
import { passwordProblem } from './credentialRules';
import { NewPasswordFields } from './NewPasswordFields';
import { getPendingReferralCode, isReferralCodeRefusal, offerInviteCode, withdrawInviteCode } from './referralCode';
import { useSubmission } from './useSubmission';

/** The fields, checks and invite code that both sign-ups share; `signUp` sends them. */
export function useSignup() {
  const submission = useSubmission();
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const [typedCode, setTypedCode] = useState('');
  /** What waited before a typed code took its place; undefined while none has. */
  const [displacedCode, setDisplacedCode] = useState<string | null>();

  /** `onRefused` hears the service's refusals of anything but the invite code. */
  function signUp(send: (password: string) => Promise<void>, onRefused?: (message: string) => void): void {
    const problem = passwordProblem(password) ?? (password === confirmation ? null : 'Passwords do not match.');
    if (problem) {
      submission.refuse(problem);
      return;
    }
    void submission.submit(async () => {
      const fromLink = displacedCode === undefined ? await getPendingReferralCode().catch(() => null) : displacedCode;
      const codes = { typed: typedCode, fromLink };
      await offerInviteCode(codes);
      setDisplacedCode(typedCode.trim() ? fromLink : undefined);
      try {
        await send(password);
      } catch (error) {
        const message = getErrorMessage(error);
        if (isReferralCodeRefusal(message)) {
          setTypedCode('');
          setDisplacedCode(undefined);
          throw new Error(await withdrawInviteCode(codes));
        }
        onRefused?.(message);
        throw error;
      }
    }, 'Unable to create account. Please try again.');
  }

  return {
    ...submission,
    hasPasswords: password !== '' && confirmation !== '',
    fields: { password, setPassword, confirmation, setConfirmation, typedCode, setTypedCode },
    signUp,
  };
}

interface SignupFormProps {
  title: string;
  subtitle: string;
  /** The field for who it is. */
  who: Pick<TextFieldProps, 'label' | 'value' | 'onChangeText' | 'keyboardType' | 'autoComplete'>;
  form: ReturnType<typeof useSignup>;
  disabled: boolean;
  ready: boolean;
  submitLabel: string;
  onSubmit: () => void;
  /** What stands between the fields and the terms. */
  notice?: ReactNode;
  /** A way out of what the message says; comes and goes with it. */
  offer?: ReactNode;
}

export function SignupForm({
  title,
  subtitle,
  who,
  form,
  disabled,
  ready,
  submitLabel,
  onSubmit,
  notice,
  offer,
}: SignupFormProps) {
  const goBack = useGoBack();
  const isTyping = useKeyboardVisible();
  const passwordField = useRef<TextInput>(null);
  const codeField = useRef<TextInput>(null);
  const { fields } = form;
  const submit = () => {
    if (ready) onSubmit();
  };
  return (
    <AuthFrame
      title={title}
      subtitle={subtitle}
      onBack={goBack}
      disabled={disabled}
      pinned={
        <>
          {!isTyping && <TermsLine disabled={disabled} />}
          <MessageLine text={form.message} onOutdated={form.forgetMessage} />
          {form.message && offer}
          <AuthButton label={submitLabel} disabled={!ready} loading={form.isRunning} onPress={submit} />
        </>
      }
    >
      <TextField autoCapitalize="none" autoCorrect={false} next={passwordField} {...who} />
      <NewPasswordFields
        ref={passwordField}
        label="Password"
        password={fields.password}
        onChangePassword={fields.setPassword}
        confirmation={fields.confirmation}
        onChangeConfirmation={fields.setConfirmation}
        next={codeField}
      />
      <TextField
        ref={codeField}
        label="Invite code (optional)"
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="off"
        value={fields.typedCode}
        onChangeText={fields.setTypedCode}
        onSubmit={submit}
      />
      {notice}
    </AuthFrame>
  );
}
