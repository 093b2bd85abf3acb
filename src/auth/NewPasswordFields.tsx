/*
 * Asks for a new password twice, with the checklist of rules between the two fields. The parent
 * owns both values; kept here are only the focus and what is needed to scroll the rules into view.
 * Focus in the first field together with an open keyboard starts that scroll.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { type TextInput, View } from 'react-native';
import { useForm } from '../ui/form';
import { PasswordField, type TextFieldProps } from '../ui/TextField';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';
import { PasswordRulesChecklist } from './PasswordRulesChecklist';

interface NewPasswordFieldsProps extends Pick<TextFieldProps, 'label' | 'autoFocus' | 'next' | 'onSubmit'> {
  ref?: RefObject<TextInput | null>;
  password: string;
  onChangePassword: (text: string) => void;
  confirmation: string;
  onChangeConfirmation: (text: string) => void;
}

/**
 * A fixed figure, not a measured one: it tells `reveal` how much to show along with the first
 * field, so it does not follow a checklist that grows.
 */
const RULES_HEIGHT = 140;
/** Until then the keyboard moves the form, and the head above it shrinks. */
const SHOW_RULES_AFTER_MS = 250;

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
  // There may be no surrounding form, hence the `form?.` below; the fields then work without the
  // scroll.
  const form = useForm();
  const field = useRef<View>(null);
  const [isFocused, setFocused] = useState(false);
  const isTyping = useKeyboardVisible();
  useEffect(() => {
    // Both are needed: focus can come before the keyboard is up, and the keyboard may be open for
    // the other field.
    if (!isFocused || !isTyping) return;
    // A button that is pinned on the keyboard would cover the last rules.
    const showRules = () => field.current && form?.reveal(field.current, RULES_HEIGHT);
    const timer = setTimeout(showRules, SHOW_RULES_AFTER_MS);
    // Leaving the field or closing the keyboard within the delay cancels the scroll, so the form
    // does not jump afterwards.
    return () => clearTimeout(timer);
  }, [isFocused, isTyping, form]);
  return (
    <>
      <View ref={field} collapsable={false}>
        <PasswordField
          ref={ref}
          label={label}
          autoFocus={autoFocus}
          autoComplete="new-password"
          value={password}
          onChangeText={onChangePassword}
          next={confirmationField}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
        />
      </View>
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
