import { useNavigation } from '@react-navigation/native';
import { type ComponentProps, type ReactNode, type Ref, type RefObject, useState } from 'react';
import { Pressable, StyleSheet, type TextInput as TextInputHandle, View } from 'react-native';
import { Button, type ButtonProps } from '../ui/Button';
import { FONT } from '../ui/fonts';
import { Icon, type IconName } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from '../ui/tokens';
import { useForm } from './formMessages';

export interface AuthFieldProps extends ComponentProps<typeof TextInput> {
  /** Lies in the empty field and moves above the text; with a placeholder it stands outside the field. */
  label: string;
  ref?: Ref<TextInputHandle>;
  /** Where the keyboard's own button leads; in the last field it submits. */
  next?: RefObject<TextInputHandle | null>;
  onSubmit?: () => void;
  /** Lies over the field's right end. */
  right?: ReactNode;
}

export function AuthField({
  label,
  placeholder,
  next,
  onSubmit,
  right,
  onChangeText,
  onFocus,
  onBlur,
  style,
  ...input
}: AuthFieldProps) {
  const { colors } = useAppTheme();
  const form = useForm();
  const [focused, setFocused] = useState(false);
  const isFilled = Boolean(input.value);
  return (
    <View
      style={[styles.field, { backgroundColor: colors.inputBg, borderColor: focused ? colors.accent : colors.border }]}
    >
      <TextInput
        aria-label={label}
        placeholder={placeholder}
        placeholderTextColor={colors.textMuted}
        cursorColor={INPUT_CURSOR}
        selectionColor={INPUT_SELECTION}
        returnKeyType={next ? 'next' : 'go'}
        submitBehavior={next ? 'submit' : 'blurAndSubmit'}
        {...input}
        onChangeText={(text) => {
          form?.tellEdit();
          onChangeText?.(text);
        }}
        onSubmitEditing={() => (next ? next.current?.focus() : onSubmit?.())}
        onFocus={(event) => {
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
        style={[
          styles.input,
          { color: colors.text },
          isFilled && !placeholder && styles.labelledInput,
          right != null && styles.inputBeside,
          style,
        ]}
      />
      {!placeholder && (
        <View aria-hidden style={[styles.labelBox, right != null && styles.labelBeside]}>
          <Text
            style={[
              isFilled ? styles.smallLabel : styles.label,
              { color: isFilled && focused ? colors.accent : colors.textMuted },
            ]}
          >
            {label}
          </Text>
        </View>
      )}
      {right && <View style={styles.right}>{right}</View>}
    </View>
  );
}

/** Hides what is typed until its eye is pressed. */
export function PasswordField(props: Omit<AuthFieldProps, 'right' | 'secureTextEntry'>) {
  const { colors } = useAppTheme();
  const [visible, setVisible] = useState(false);
  return (
    <AuthField
      autoCapitalize="none"
      autoCorrect={false}
      {...props}
      secureTextEntry={!visible}
      right={
        <IconButton
          name={visible ? 'eye-off-outline' : 'eye-outline'}
          accessibilityLabel={`${visible ? 'Hide' : 'Show'} ${props.label.toLowerCase()}`}
          variant="plain"
          color={colors.textMuted}
          onPress={() => setVisible(!visible)}
        />
      }
    />
  );
}

/** An address that the member has to know of and can't change here. */
export function KnownAddress({ label, text }: { label: string; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.address, { backgroundColor: colors.surfaceAccent }]}>
      <Text style={[type.label, { color: colors.textMuted }]}>{label}</Text>
      <Text style={[type.bodyStrong, { color: colors.text }]}>{text}</Text>
    </View>
  );
}

/** Something to know before going on. */
export function Notice({ icon, text }: { icon: IconName; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.notice, { backgroundColor: colors.surfaceAccent }]}>
      <Icon name={icon} size={18} color={colors.accent} />
      <Text style={[styles.noticeText, { color: colors.textSoft }]}>{text}</Text>
    </View>
  );
}

/** With `loading` it shows that its work runs. */
export const AuthButton = (props: ButtonProps) => <Button {...props} style={props.disabled && styles.dimmed} />;

interface TextLinkProps {
  /** Plain words before the link itself. */
  lead?: string;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

export function TextLink({ lead, label, disabled = false, onPress }: TextLinkProps) {
  const { colors } = useAppTheme();
  return (
    <Pressable
      role="link"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, (disabled || pressed) && styles.dimmed]}
    >
      <Text style={[styles.linkText, { color: colors.textMuted }]}>
        {lead && `${lead} `}
        <Text style={[type.bodyStrong, { color: colors.accent }]}>{label}</Text>
      </Text>
    </Pressable>
  );
}

export function TermsLine({ disabled = false }: { disabled?: boolean }) {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  const link = (label: string) => (
    <Text
      role="link"
      onPress={() => {
        if (!disabled) navigation.navigate('Terms');
      }}
      style={[type.labelStrong, { color: colors.accent }]}
    >
      {label}
    </Text>
  );
  return (
    <Text style={[styles.terms, { color: colors.textMuted }]}>
      By continuing, you agree to the {link('Terms')} and {link('Privacy\u00a0Policy')}.
    </Text>
  );
}

/** How a control looks that takes no presses for now. */
export const DIMMED = 0.55;

const FIELD_HEIGHT = 58;

const styles = StyleSheet.create({
  field: { borderWidth: 1.5, borderRadius: radius.control },
  input: {
    fontFamily: FONT.regular,
    fontSize: 16,
    height: FIELD_HEIGHT,
    paddingVertical: 0,
    paddingHorizontal: space.lg,
    // The browser's own ring: the field has one.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  labelledInput: { paddingTop: 18 },
  inputBeside: { paddingRight: control.icon + space.md },
  // Not the phone's own placeholder, which is cut off where it doesn't fit.
  labelBox: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    pointerEvents: 'none',
  },
  labelBeside: { paddingRight: control.icon + space.md },
  label: { fontFamily: FONT.regular, fontSize: 16, lineHeight: 20 },
  smallLabel: { ...type.caption, position: 'absolute', top: 8, left: space.lg },
  right: { position: 'absolute', right: space.xs, top: 0, bottom: 0, justifyContent: 'center' },
  address: { gap: space.xs, padding: space.lg, borderRadius: radius.row },
  notice: { flexDirection: 'row', gap: space.sm, padding: space.md, borderRadius: radius.row },
  noticeText: { ...type.label, flex: 1 },
  link: { minHeight: control.icon, alignItems: 'center', justifyContent: 'center', alignSelf: 'center' },
  linkText: { ...type.body, textAlign: 'center' },
  terms: { ...type.label, textAlign: 'center' },
  dimmed: { opacity: DIMMED },
});
