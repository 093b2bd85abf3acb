import { useState } from 'react';
import { BirthdayStep } from '../../answers/BirthdayStep';
import {
  type BirthdayValue,
  birthdayAge,
  isEligibleBirthday,
  parseEligibleBirthday,
  serializeBirthday,
} from '../../answers/birthdayRules';
import { isHeightInRange, parseHeightCmInput } from '../../answers/heightRules';
import { showAlert } from '../../device/alert';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import type { SectionProps } from './EditAnswer';
import { HeightField } from './EditHeight';
import { EditSection } from './EditSection';
import { formatHeightLabel } from './editMenuRows';
import { useEditor } from './useEditor';
import { useExplicitSave } from './useExplicitSave';

const CORRECTION_TEXT = 'You can correct your birthday once. Your age, not your birth date, is shown to other people.';
const COMPLETION_TEXT =
  'Confirm these profile details together. You can keep using Discover, Daily, and messaging while you update them. Your age, not your birth date, is shown to other people.';

/** The birthday, and the height where it is missing. */
export function EditBirthday({ editor, onBack }: SectionProps) {
  const { colors } = useAppTheme();
  const profile = useEditor(editor, (state) => state.profile);
  const stored = parseEligibleBirthday(profile?.dob);
  const storedHeight = isHeightInRange(profile?.heightCm) ? profile.heightCm : null;
  const [birthday, setBirthday] = useState<BirthdayValue | null>(stored);
  const [heightText, setHeightText] = useState('');
  const { isSaving, save } = useExplicitSave({ title: "Couldn't update birthday", usual: 'Please try again.' });

  const mayCorrect = profile?.dobChangeAvailable === true;
  // Where the height is missing, the birthday may stay as it is.
  const isCorrection = stored !== null && mayCorrect && storedHeight !== null;
  const dob = birthday && isEligibleBirthday(birthday) ? serializeBirthday(birthday) : null;
  const isChanged = dob !== (profile?.dob?.trim() ?? '');
  const heightCm = parseHeightCmInput(heightText);
  const isHeightFine = storedHeight !== null || heightCm !== null;

  const submit = () => {
    if (!dob || !isHeightFine) return;
    // A height that is fine is no part of this page: another phone may have changed it meanwhile.
    const changes = storedHeight === null && heightCm !== null ? { dob, heightCm } : { dob };
    const persist = () => save(() => editor.saves.onSaveProfile(changes), onBack);
    if (!stored || !isChanged) return persist();
    if (!mayCorrect) {
      showAlert({
        title: 'Birthday change unavailable',
        message: 'You have already used your birthday correction. Contact Support if it still needs to be changed.',
      });
      return;
    }
    showAlert({
      title: 'Use your one birthday correction?',
      message: 'After you save this birthday, only Support can change it again.',
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Save birthday', onPress: persist },
      ],
    });
  };
  return (
    <EditSection
      title={isCorrection ? 'Correct birthday' : 'Finish profile'}
      text={isCorrection ? CORRECTION_TEXT : COMPLETION_TEXT}
      onBack={onBack}
    >
      <BirthdayStep compact dob={birthday} dobAge={birthday ? birthdayAge(birthday) : 0} onChange={setBirthday} />
      {isCorrection && (
        <Text style={[type.label, { color: colors.textMuted }]}>
          After saving, contact Support for any further correction.
        </Text>
      )}
      {storedHeight === null ? (
        <>
          <Text style={[type.labelStrong, { color: colors.textMuted }]}>Height in centimetres</Text>
          <HeightField text={heightText} onChange={setHeightText} />
        </>
      ) : (
        <Card style={{ gap: space.xs }}>
          <Text style={[type.bodyStrong, { color: colors.text }]}>{formatHeightLabel(profile)}</Text>
          <Text style={[type.label, { color: colors.textMuted }]}>Your current valid height will be kept.</Text>
        </Card>
      )}
      <Button
        label={isSaving ? 'Saving...' : isCorrection ? 'Save birthday' : 'Save required details'}
        disabled={isSaving || !dob || !isHeightFine || (isCorrection && !isChanged)}
        onPress={submit}
      />
    </EditSection>
  );
}
