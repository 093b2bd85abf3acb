import { type RefObject, useRef } from 'react';
import type { TextInput } from 'react-native';
import { PasswordField, type TextFieldProps } from '../ui/TextField';
import { PasswordRulesChecklist } from './PasswordRulesChecklist';

interface NewPasswordFieldsProps extends Pick<TextFieldProps, 'label' | 'autoFocus' | 'next' | 'onSubmit'> {
  ref?: RefObject<TextInput | null>;
  password: string;
  onChangePassword: (text: string) => void;
  confirmation: string;
  onChangeConfirmation: (text: string) => void;
}

/** A new password, what it needs, and the same once more. */
export function NewPasswordFields({
  ref,
  label,
  autoFocus,
  password,
  onChangePassword,
  confirmation,
  onChangeConfirmation,
  next,
  onSubmit,
}: NewPasswordFieldsProps) {
  const confirmationField = useRef<TextInput>(null);
  return (
    <>
      <PasswordField
        ref={ref}
        label={label}
        autoFocus={autoFocus}
        autoComplete="new-password"
        value={password}
        onChangeText={onChangePassword}
        next={confirmationField}
      />
      <PasswordRulesChecklist password={password} />
      <PasswordField
        ref={confirmationField}
        label={`Confirm ${label.toLowerCase()}`}
        autoComplete="new-password"
        value={confirmation}
        onChangeText={onChangeConfirmation}
        next={next}
        onSubmit={onSubmit}
      />
    </>
  );
}
