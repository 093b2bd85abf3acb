/*
 * Keeps the typed address and leaves the password to `LoginForm`, which passes it to the callback
 * where the two become one `EmailCredentials` object.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import type { EmailCredentials } from './credentialRules';
import { LoginForm } from './loginForm';

interface EmailLoginScreenProps {
  authBusy?: boolean;
  onLogin: (credentials: EmailCredentials) => Promise<void>;
}

export function EmailLoginScreen({ authBusy = false, onLogin }: EmailLoginScreenProps) {
  const navigation = useNavigation();
  // The trim serves the readiness check alone: three spaces leave `whoReady` false, while
  // `onLogin` gets the address just as it was typed.
  const [email, setEmail] = useState('');
  return (
    <LoginForm
      title="Log in with email"
      subtitle="Use the email and password on your Livoza account."
      who={{ label: 'Email address', value: email, onChangeText: setEmail, keyboardType: 'email-address' }}
      whoReady={email.trim() !== ''}
      authBusy={authBusy}
      onLogin={(password) => onLogin({ email, password })}
      recovery={{ label: 'Forgot password?', onPress: () => navigation.navigate('ForgotPassword') }}
    />
  );
}
