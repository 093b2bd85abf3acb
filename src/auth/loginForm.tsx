import { type ReactNode, useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { MessageLine } from '../ui/MessageLine';
import { PasswordField, TextField, type TextFieldProps } from '../ui/TextField';
import { useGoBack } from '../ui/wayBack';
import { AuthFrame } from './AuthFrame';
import { AuthButton, TextLink } from './authForm';
import { useSubmission } from './useSubmission';

interface LoginFormProps {
  title: string;
  subtitle: string;
  /** The field for who it is. */
  who: Pick<TextFieldProps, 'label' | 'value' | 'onChangeText' | 'keyboardType'>;
  /** What stands in that field will do. */
  whoReady: boolean;
  authBusy: boolean;
  onLogin: (password: string) => Promise<void>;
  /** The way out for whoever forgot the password. */
  recovery: { label: string; onPress: () => void };
  /** What stands between the fields and the button. */
  children?: ReactNode;
}

export function LoginForm({ title, subtitle, who, whoReady, authBusy, onLogin, recovery, children }: LoginFormProps) {
  const goBack = useGoBack();
  const passwordField = useRef<TextInput>(null);
  const [password, setPassword] = useState('');
  const { isRunning, message, submit, forgetMessage } = useSubmission();
  const disabled = isRunning || authBusy;
  const ready = whoReady && password !== '' && !disabled;

  const logIn = () => {
    if (ready) void submit(() => onLogin(password), 'Unable to log in. Please try again.');
  };
  return (
    <AuthFrame title={title} subtitle={subtitle} onBack={goBack} disabled={disabled}>
      <TextField autoCapitalize="none" autoCorrect={false} autoComplete="username" next={passwordField} {...who} />
      <PasswordField
        ref={passwordField}
        label="Password"
        autoComplete="current-password"
        value={password}
        onChangeText={setPassword}
        onSubmit={logIn}
      />
      {children}
      <MessageLine text={message} onOutdated={forgetMessage} />
      <AuthButton label="Log in" disabled={!ready} loading={isRunning} onPress={logIn} />
      <TextLink {...recovery} disabled={disabled} />
    </AuthFrame>
  );
}
