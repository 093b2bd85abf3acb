import { type ComponentProps, type ReactNode, type Ref, type RefObject, useState } from 'react';
import { StyleSheet, type TextInput as TextInputHandle, View } from 'react-native';
import { FONT } from './fonts';
import { useForm } from './form';
import { IconButton } from './IconButton';
import { Text } from './Text';
import { TextInput } from './TextInput';
import { useAppTheme } from './ThemeProvider';
import { control, INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from './tokens';

export interface TextFieldProps extends ComponentProps<typeof TextInput> {
  /** Lies in the empty field and moves above the text; with a placeholder it stands outside the field. */
  label: string;
  ref?: Ref<TextInputHandle>;
  /** The field to which the keyboard's own button leads; in the last one it submits. */
  next?: RefObject<TextInputHandle | null>;
  onSubmit?: () => void;
  /** Lies over the field's right end. */
  right?: ReactNode;
}

export function TextField({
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
}: TextFieldProps) {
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
export function PasswordField(props: Omit<TextFieldProps, 'right' | 'secureTextEntry'>) {
  const { colors } = useAppTheme();
  const [visible, setVisible] = useState(false);
  return (
    <TextField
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
});
