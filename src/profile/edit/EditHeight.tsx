import { useState } from 'react';
import { HeightInput } from '../../answers/HeightInput';
import { formatHeightFromCm, HEIGHT_RANGE, HEIGHT_WARNING, parseHeightCmInput } from '../../answers/heightRules';
import { Button } from '../../ui/Button';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { type } from '../../ui/tokens';
import type { SectionProps } from './EditAnswer';
import { EditSection } from './EditSection';
import { useEditor } from './useEditor';
import { useExplicitSave } from './useExplicitSave';

interface HeightFieldProps {
  text: string;
  onChange: (text: string) => void;
}

export function HeightField({ text, onChange }: HeightFieldProps) {
  const { colors } = useAppTheme();
  const height = parseHeightCmInput(text);
  return (
    <>
      <HeightInput text={text} onChange={onChange} />
      <Text style={[type.label, { color: colors.textMuted }]}>{HEIGHT_RANGE}</Text>
      {height !== null && (
        <Text style={[type.bodyStrong, { color: colors.text }]}>
          {`${formatHeightFromCm(height, 'ft')} · ${formatHeightFromCm(height)}`}
        </Text>
      )}
      {height === null && text !== '' && (
        <Text role="status" style={[type.label, { color: colors.danger }]}>
          {HEIGHT_WARNING}
        </Text>
      )}
    </>
  );
}

export function EditHeight({ editor, onBack }: SectionProps) {
  const stored = useEditor(editor, ({ profile }) => profile?.heightCm);
  const [text, setText] = useState(stored === undefined ? '' : String(Math.round(stored)));
  const { isSaving, save } = useExplicitSave({ title: "Couldn't update height", usual: 'Please try again.' });
  const heightCm = parseHeightCmInput(text);
  return (
    <EditSection title="Height" text="Enter your height in centimetres." onBack={onBack}>
      <HeightField text={text} onChange={setText} />
      <Button
        label={isSaving ? 'Saving...' : 'Save height'}
        disabled={isSaving || heightCm === null || heightCm === stored}
        onPress={() => heightCm && save(() => editor.saves.onSaveProfile({ heightCm }), onBack)}
      />
    </EditSection>
  );
}
