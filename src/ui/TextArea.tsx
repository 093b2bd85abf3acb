import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { KeyboardEvents } from 'react-native-keyboard-controller';
import { GROWING_FIELD } from '../device/growingField';
import { useForm } from './form';
import { Text } from './Text';
import { TextInput } from './TextInput';
import { useAppTheme } from './ThemeProvider';
import { INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from './tokens';

interface TextAreaProps
  extends Pick<ComponentProps<typeof TextInput>, 'value' | 'onChangeText' | 'placeholder' | 'autoFocus' | 'editable'> {
  label: string;
  /** How many lines the empty field has room for. */
  lines?: number;
  /** The most characters it takes; how many there are stands below it. */
  limit?: number;
  /** The form's buttons follow it: they stay in sight while it is written in. */
  isLast?: boolean;
}

const SHOW_END_AFTER_MS = 250;

/** A field for a few sentences. */
export function TextArea({ label, lines = 2, limit, isLast = false, ...input }: TextAreaProps) {
  const { colors } = useAppTheme();
  const form = useForm();
  const area = useRef<View>(null);
  const [focused, setFocused] = useState(false);
  useEffect(() => {
    if (!focused || !isLast) return;
    const showEnd = () => area.current && form?.showEnd(area.current);
    const timer = setTimeout(showEnd, SHOW_END_AFTER_MS);
    // Until it has arrived, the keyboard moves the form.
    const keyboard = KeyboardEvents.addListener('keyboardDidShow', showEnd);
    return () => {
      clearTimeout(timer);
      keyboard.remove();
    };
  }, [focused, isLast, form]);
  const field = (
    <TextInput
      {...input}
      maxLength={limit}
      aria-label={label}
      multiline
      placeholderTextColor={colors.textMuted}
      cursorColor={INPUT_CURSOR}
      selectionColor={INPUT_SELECTION}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[
        styles.area,
        GROWING_FIELD,
        { minHeight: lines * type.body.lineHeight + FRAME },
        { color: colors.text, backgroundColor: colors.inputBg, borderColor: focused ? colors.accent : colors.border },
      ]}
    />
  );
  return (
    <View ref={area} collapsable={false}>
      {field}
      {limit && (
        <Text style={[styles.count, { color: colors.textMuted }]}>{`${input.value?.length ?? 0}/${limit}`}</Text>
      )}
    </View>
  );
}

/** The height of the area's padding and border, above and below. */
const FRAME = 44;

const styles = StyleSheet.create({
  area: {
    ...type.body,
    fontSize: 16,
    maxHeight: 200,
    padding: space.lg,
    borderWidth: 1.5,
    borderRadius: radius.control,
    textAlignVertical: 'top',
    // The browser's own ring: the field has one.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  count: { ...type.caption, marginTop: space.xs, marginRight: space.xs, textAlign: 'right' },
});
