/*
 * Joins an address kept here with the passwords kept by `useSignup`, whose `signUp` hands the
 * password to the callback that builds the credentials.
 */
import { useState } from 'react';
import type { EmailCredentials } from './credentialRules';
import { SignupForm, useSignup } from './signupForm';

interface EmailSignupScreenProps {
  authBusy?: boolean;
  onSignup: (credentials: EmailCredentials) => Promise<void>;
}

export function EmailSignupScreen({ authBusy = false, onSignup }: EmailSignupScreenProps) {
  const [email, setEmail] = useState('');
  const form = useSignup();
  // Either the form's own request or outside auth work locks the form. `ready` includes this flag
  // as well, so filled fields alone do not make the form ready while something runs.
  const disabled = form.isRunning || authBusy;
  return (
    <SignupForm
      title="Sign up with email"
      subtitle="Create your account and start meeting people on Livoza."
      who={{
        label: 'Email address',
        value: email,
        onChangeText: setEmail,
        keyboardType: 'email-address',
        autoComplete: 'email',
      }}
      form={form}
      disabled={disabled}
      ready={email.trim() !== '' && form.hasPasswords && !disabled}
      submitLabel="Create account"
      onSubmit={() => form.signUp((password) => onSignup({ email, password }))}
    />
  );
}
