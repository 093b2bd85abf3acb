/*
 * Sums up the answers before launch and leads the member back to what is missing. Everything is
 * derived from one reading of the wizard's store: completionOf gives the missing items,
 * photoCounts the state of the uploads, and summaryOf turns the answers into rows. Missing items
 * go through mendStep and photo trouble through reviewPhotos, so this step changes no answer
 * itself.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { birthdayAge, serializeBirthday } from '../../../answers/birthdayRules';
import { formatHeightFromCm, parseHeightCmInput } from '../../../answers/heightRules';
import type { PhotoCounts } from '../../../answers/photoList';
import { PROFILE_MIN_PHOTOS } from '../../../answers/profileCompletion';
import { StepTitle } from '../../../answers/StepTitle';
import { getDisplayLocation } from '../../../services/structuredLocation';
import { Button } from '../../../ui/Button';
import { Card } from '../../../ui/Card';
import { Icon } from '../../../ui/Icon';
import { PressableScale } from '../../../ui/PressableScale';
import { Text } from '../../../ui/Text';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { control, space, type } from '../../../ui/tokens';
import { genderLabel } from '../genderOptions';
import type { Wizard } from '../wizard';
import type { WizardAnswers } from '../wizardAnswers';
import { completionOf, photoCounts, reviewPhotos } from '../wizardLaunch';
import { WIZARD_STEPS } from '../wizardSteps';
import { mendStep } from '../wizardWalk';
import type { StepProps } from './stepProps';

/**
 * Birthday may be unset here, since the review can be drawn with answers missing; both helpers are
 * called with a real date alone.
 */
function birthdayText({ birthday }: WizardAnswers): string {
  return birthday ? `${serializeBirthday(birthday)} (age ${birthdayAge(birthday)})` : 'Not set';
}

/**
 * The answer is typed text, so it is parsed again here. Text that gives no height becomes an empty
 * string, which the row shows as a dash. "180", if accepted, starts with "180 cm", followed by the
 * feet and the default format.
 */
function heightText({ height }: WizardAnswers): string {
  const centimetres = parseHeightCmInput(height);
  if (centimetres === null) return '';
  return `${centimetres} cm · ${formatHeightFromCm(centimetres, 'ft')} · ${formatHeightFromCm(centimetres)}`;
}

/**
 * With 2 saved and 1 pending this reads "2 saved (1 still uploading)"; with none pending the
 * bracket is left out. Failed photos aren't counted here, as PhotoNotice deals with them.
 */
const photosText = ({ saved, pending }: PhotoCounts): string =>
  `${saved} saved${pending > 0 ? ` (${pending} still uploading)` : ''}`;

/**
 * The order of the pairs is the order on screen, and each label is also the React key of its row,
 * so labels must stay unique. Some answers bring their own word for empty, such as 'Skipped' or
 * 'None'; the others may come out as an empty string, for which ReviewStep draws a dash. An empty
 * list of ethnicities, for example, joins to '' and shows as '—'.
 */
const summaryOf = (
  answers: WizardAnswers,
  photos: PhotoCounts,
): readonly (readonly [label: string, text: string])[] => [
  ['Name', answers.name],
  ['Birthday', birthdayText(answers)],
  ['Gender', genderLabel(answers.gender)],
  ['Dating preferences', answers.datingPrefs.join(', ')],
  ['Location', getDisplayLocation(answers.location) ?? 'Skipped'],
  ['Relationship type', answers.relationshipType],
  ['Ethnicity', answers.ethnicity.join(', ')],
  ['Children', answers.children],
  ['Family plans', answers.familyPlans],
  ['Religion', answers.religion],
  ['Drinking', answers.drinking],
  ['Intent', answers.intent],
  ['Height', heightText(answers)],
  ['School / institution', answers.university || 'Skipped'],
  ['Bio', answers.bio || 'Not set'],
  ['Interests', answers.interests.join(', ') || 'None'],
  ['Photos', photosText(photos)],
  ['Prompts', `${answers.prompts.length} added`],
];

/**
 * Draws the photo notice first, then the missing items if there are some, then the full summary.
 * The summary is shown whether or not anything is missing.
 */
export function ReviewStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  // Read without a selector, because the helpers below take the whole state. The price is a redraw
  // at each change in the store, including changes that don't show here.
  const state = useStore(wizard.state);
  // The key of a missing item doubles as the name of the step that mends it. It is looked up in
  // WIZARD_STEPS, and a key that matches no step leads to 'name', so a press still has somewhere
  // to go.
  const { missingItems } = completionOf(state);
  return (
    <View style={styles.step}>
      <StepTitle title="Review and launch" subtitle="Confirm details before going live." />
      <PhotoNotice wizard={wizard} counts={photoCounts(state)} hasFailed={state.launch === 'photo_error'} />
      {missingItems.length > 0 && (
        <Card style={styles.missing}>
          <Text role="heading" style={[type.subheading, { color: colors.text }]}>
            Finish these details
          </Text>
          <Text style={[type.label, { color: colors.textMuted }]}>
            Tap an item to jump straight to the missing step.
          </Text>
          {missingItems.map(({ key, label }) => (
            <PressableScale
              key={key}
              role="button"
              aria-label={`${label}. Fix this detail.`}
              onPress={() => mendStep(wizard, WIZARD_STEPS.find((step) => step === key) ?? 'name')}
              style={styles.item}
            >
              <Text style={[type.body, styles.label, { color: colors.text }]}>{label}</Text>
              <Text style={[type.bodyStrong, { color: colors.accent }]}>Fix</Text>
              <Icon name="arrow-forward" size={16} color={colors.accent} />
            </PressableScale>
          ))}
        </Card>
      )}
      <Card>
        {summaryOf(state.answers, photoCounts(state)).map(([label, text]) => (
          <View key={label} style={styles.row}>
            <Text style={[type.label, styles.name, { color: colors.textMuted }]}>{label}</Text>
            <Text style={[type.labelStrong, styles.label, { color: colors.text }]}>{text || '—'}</Text>
          </View>
        ))}
      </Card>
    </View>
  );
}

/**
 * Kept apart from the store: the parent hands in counts it has already worked out, and the wizard
 * serves just for the button's action.
 */
interface PhotoNoticeProps {
  wizard: Wizard;
  counts: PhotoCounts;
  /**
   * Tells that the launch itself ended in 'photo_error'. It is separate from counts.failed, which
   * counts single photos.
   */
  hasFailed: boolean;
}

/**
 * Shows one of four outcomes: a card asking for action, nothing, a line about photos still saving,
 * or a line asking to wait for enough of them. The checks run in that order, and the first that
 * fits wins.
 */
function PhotoNotice({ wizard, counts: { saved, pending, failed }, hasFailed }: PhotoNoticeProps) {
  const { colors } = useAppTheme();
  // A failed photo matters here while too few are saved. If the minimum were 2, then 2 saved and 1
  // failed would show no card, but 1 saved and 1 failed would. A launch that ended in a photo
  // error shows the card whatever the counts say.
  if (hasFailed || (saved < PROFILE_MIN_PHOTOS && failed > 0)) {
    return (
      <Card style={styles.missing}>
        <Text role="heading" style={[type.subheading, { color: colors.text }]}>
          One or more photos need attention
        </Text>
        <Text role="alert" style={[type.label, { color: colors.textMuted }]}>
          Review the failed photos, then replace or remove them before launching your profile.
        </Text>
        <Button compact label="Review photos" onPress={() => reviewPhotos(wizard)} />
      </Card>
    );
  }
  // Past this line there are too few saved photos and none has failed, so the only question left
  // is whether some are still on their way.
  if (saved >= PROFILE_MIN_PHOTOS) return null;
  return (
    <Text role="status" style={[type.label, { color: colors.textMuted }]}>
      {pending > 0
        ? 'Your photos are still saving. Tap Finish once and Livoza will launch your profile automatically when two are ready.'
        : `Wait for at least ${PROFILE_MIN_PHOTOS} photos to finish saving before you finish.`}
    </Text>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  missing: { gap: space.sm },
  item: { flexDirection: 'row', alignItems: 'center', gap: space.sm, minHeight: control.icon },
  label: { flex: 1 },
  row: { flexDirection: 'row', gap: space.md },
  name: { width: '36%' },
});
