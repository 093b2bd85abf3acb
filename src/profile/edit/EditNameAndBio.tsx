import { StyleSheet, View } from 'react-native';
import { FIRST_NAME_MAX_LENGTH } from '../../answers/nameRules';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { TextArea } from '../../ui/TextArea';
import { TextField } from '../../ui/TextField';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import type { SectionProps } from './EditAnswer';
import { EditIssue, EditSection } from './EditSection';
import { nameHint, nameLockedUntil } from './nameLock';
import { changeAnswers, changeName } from './profileEditor';
import { useAnswer, useEditor, useIssue } from './useEditor';
import { useExplicitSave } from './useExplicitSave';

export function EditNameAndBio({ editor, onBack }: SectionProps) {
  return (
    <EditSection title="Name & Bio" onBack={onBack}>
      <Name editor={editor} />
      <Bio editor={editor} />
    </EditSection>
  );
}

type FieldProps = Pick<SectionProps, 'editor'>;

function Name({ editor }: FieldProps) {
  const { colors } = useAppTheme();
  const name = useEditor(editor, (state) => state.name);
  const profile = useEditor(editor, (state) => state.profile);
  const { isSaving, save } = useExplicitSave({
    title: "Couldn't update name",
    usual: "Your first name wasn't updated. Please try again.",
  });
  const trimmed = name.trim();
  const isNew = trimmed !== '' && trimmed !== profile?.name.trim();
  const lockedUntil = nameLockedUntil(profile);
  return (
    <View style={styles.part}>
      <Text style={[type.labelStrong, { color: colors.textMuted }]}>First name</Text>
      <TextField
        label="First name"
        placeholder="First name"
        autoCapitalize="words"
        autoCorrect={false}
        returnKeyType="done"
        maxLength={FIRST_NAME_MAX_LENGTH}
        value={name}
        onChangeText={(text) => changeName(editor, text)}
      />
      <Text style={[type.label, { color: colors.textMuted }]}>{nameHint(lockedUntil)}</Text>
      <Button
        compact
        label={isSaving ? 'Saving...' : 'Save first name'}
        disabled={isSaving || !isNew || lockedUntil !== null}
        onPress={() => save(() => editor.saves.onSaveProfile({ name: trimmed }))}
      />
    </View>
  );
}

function Bio({ editor }: FieldProps) {
  const { colors } = useAppTheme();
  const bio = useAnswer(editor, 'bio');
  const issue = useIssue(editor, 'name_bio');
  const isEmptied = useEditor(editor, ({ profile }) => Boolean(profile?.bio.trim())) && !bio.trim();
  return (
    <View style={styles.part}>
      <Text style={[type.labelStrong, { color: colors.textMuted }]}>Bio</Text>
      <TextArea
        label="Bio"
        placeholder="Write a short bio…"
        value={bio}
        onChangeText={(text) => changeAnswers(editor, { bio: text })}
      />
      <EditIssue message={issue} />
      {isEmptied && (
        <Text role="status" style={[type.label, { color: colors.textMuted }]}>
          Your profile keeps the bio it has until you write a new one.
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ part: { gap: space.sm, marginBottom: space.sm } });
