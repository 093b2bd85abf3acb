/*
 * Creates an account from a username and a password. useSignup keeps the passwords, the running
 * flag and the message, SignupForm draws them, and this screen adds the username with its checks.
 * If the failure message says that the name is taken, a button offers to log in with that name,
 * which travels along as a route param.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { Notice } from '../ui/Notice';
import { AuthButton } from './authForm';
import { type UsernameCredentials, usernameProblem } from './credentialRules';
import { SignupForm, useSignup } from './signupForm';

interface UsernameSignupScreenProps {
  authBusy?: boolean;
  onSignup: (credentials: UsernameCredentials) => Promise<void>;
}

export function UsernameSignupScreen({ authBusy = false, onSignup }: UsernameSignupScreenProps) {
  const navigation = useNavigation();
  const [username, setUsername] = useState('');
  /** A name that already has an account, which may be the member's own. */
  const [takenUsername, setTakenUsername] = useState('');
  const form = useSignup();
  const disabled = form.isRunning || authBusy;

  const signUp = () => {
    // Cleared before the early return below, so an offer from the last attempt doesn't stand
    // beside an unrelated refusal.
    setTakenUsername('');
    const problem = usernameProblem(username);
    // A problem with the name is shown through the form, and onSignup isn't called.
    if (problem) {
      form.refuse(problem);
      return;
    }
    form.signUp(
      (password) => onSignup({ username, password }),
      (message) => {
        if (message.toLowerCase().includes('already taken')) setTakenUsername(username.trim());
      },
    );
  };
  return (
    <SignupForm
      title="Sign up with username"
      subtitle="For people who genuinely do not have an email account."
      who={{ label: 'Username', value: username, onChangeText: setUsername, autoComplete: 'username' }}
      form={form}
      disabled={disabled}
      ready={username.trim().length >= 3 && form.hasPasswords && !disabled}
      submitLabel="Create username account"
      onSubmit={signUp}
      notice={
        <Notice
          icon="shield-checkmark-outline"
          text="After signup, you'll set recovery details and take a quick selfie check before onboarding. After onboarding, that selfie is reviewed with your profile photos for a verified badge."
        />
      }
      offer={
        takenUsername && (
          <AuthButton
            label={`Log in as @${takenUsername.toLowerCase()}`}
            variant="secondary"
            disabled={disabled}
            onPress={() => navigation.navigate('UsernameLogin', { username: takenUsername })}
          />
        )
      }
    />
  );
}
