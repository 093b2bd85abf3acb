import { StyleSheet, View } from 'react-native';
import { Text } from '../src/ui/Text';
import { TextInput } from '../src/ui/TextInput';
import { useAppTheme } from '../src/ui/ThemeProvider';
import { control, INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from '../src/ui/tokens';
import { Section, Shelf } from './Section';

export function Typography() {
  const { colors } = useAppTheme();
  return (
    <Shelf>
      <Section title="Text styles">
        {Object.entries(type).map(([name, style]) => (
          <Text key={name} style={[style, { color: colors.text }]}>
            {name}: Tinashe, 27
          </Text>
        ))}
      </Section>
      <Section title="Text colours">
        {(['text', 'textSoft', 'textMuted', 'accent', 'accentMuted', 'danger', 'success', 'gold'] as const).map(
          (role) => (
            <Text key={role} style={[type.body, { color: colors[role] }]}>
              {role}: three new people near Bulawayo
            </Text>
          ),
        )}
      </Section>
      <Section title="Palette" inline>
        {Object.entries(colors).map(([role, color]) => (
          <View key={role} style={styles.swatch}>
            <View style={[styles.colour, { backgroundColor: color, borderColor: colors.border }]} />
            <Text numberOfLines={1} style={[type.caption, { color: colors.textMuted }]}>
              {role}
            </Text>
          </View>
        ))}
      </Section>
      <Section title="Text field">
        <TextInput
          accessibilityLabel="Message"
          placeholder="Write a message"
          placeholderTextColor={colors.textMuted}
          cursorColor={INPUT_CURSOR}
          selectionColor={INPUT_SELECTION}
          style={[styles.field, { backgroundColor: colors.inputBg, borderColor: colors.border, color: colors.text }]}
        />
      </Section>
    </Shelf>
  );
}

const styles = StyleSheet.create({
  swatch: { width: 76, gap: space.xs },
  colour: { height: 40, borderWidth: 1, borderRadius: radius.chip },
  field: {
    ...type.body,
    minHeight: control.height,
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.control,
  },
});
