/*
 * Logs a member in by username and password, or sends them to the selfie recovery. The screen owns
 * only the username; LoginForm supplies the password to the callback, which joins the two for
 * onLogin.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { Notice } from '../ui/Notice';
import type { UsernameCredentials } from './credentialRules';
import { LoginForm } from './loginForm';

interface UsernameLoginScreenProps {
  authBusy?: boolean;
  onLogin: (credentials: UsernameCredentials) => Promise<void>;
}

/**
 * The form counts as ready from three characters after trimming, while onLogin receives the
 * username as typed.
 */
export function UsernameLoginScreen({ authBusy = false, onLogin }: UsernameLoginScreenProps) {
  const navigation = useNavigation();
  // The param is checked at run time: a string fills the field, anything else leaves it empty. It
  // only seeds the state, so a later param doesn't overwrite what was typed.
  const given = useRoute<RouteProp<{ UsernameLogin: { username?: unknown } | undefined }>>().params?.username;
  const [username, setUsername] = useState(typeof given === 'string' ? given : '');
  return (
    <LoginForm
      title="Log in with username"
      subtitle="Use this only if you created a Livoza account without an email."
      who={{ label: 'Username', value: username, onChangeText: setUsername }}
      whoReady={username.trim().length >= 3}
      authBusy={authBusy}
      onLogin={(password) => onLogin({ username, password })}
      recovery={{
        label: 'Recover with selfie',
        onPress: () => navigation.navigate('ForgotPassword', { mode: 'username_recovery' }),
      }}
    >
      <Notice
        icon="information-circle-outline"
        text="Forgot password? Recover with a selfie check, using the recovery contact and phrase you saved."
      />
    </LoginForm>
  );
}
