import { useState } from 'react';
import { useProfileOptions } from '../../answers/useProfileOptions';
import { showAlert } from '../../device/alert';
import { ListSelect } from '../../ui/ListSelect';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { type } from '../../ui/tokens';
import type { SectionProps } from './EditAnswer';
import { EditSection } from './EditSection';
import { useEditor } from './useEditor';
import { useExplicitSave } from './useExplicitSave';

export function EditGender({ editor, onBack }: SectionProps) {
  const { colors } = useAppTheme();
  const gender = useEditor(editor, ({ profile }) => profile?.gender.trim() ?? '');
  const options = useProfileOptions();
  const { isSaving, save } = useExplicitSave({ title: "Couldn't update gender", usual: 'Please try again.' });
  const [chosen, setChosen] = useState(gender);
  const update = (choice: string) => {
    setChosen(choice);
    save(
      () => editor.saves.onSaveGender(choice),
      () => {
        showAlert({
          title: 'Gender updated',
          message: 'You can review who you want to date in Match Preferences.',
        });
        onBack();
      },
    );
  };
  const choose = (choice: string) => {
    if (isSaving || choice === gender) return;
    showAlert({
      title: 'Update gender?',
      message: 'Your dating preferences will stay the same, so review them after this change.',
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Update', onPress: () => update(choice) },
      ],
    });
  };
  return (
    <EditSection title="Gender" text="Your dating preferences will not change automatically." onBack={onBack}>
      <ListSelect
        options={options.gender.map((label) => ({ label }))}
        value={isSaving ? chosen : gender}
        onChange={choose}
      />
      {isSaving && (
        <Text role="status" style={[type.label, { color: colors.textMuted }]}>
          Saving...
        </Text>
      )}
    </EditSection>
  );
}
