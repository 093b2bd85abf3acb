/*
 * Lets the member pick a school from a list, type one in, or skip the question. The store's
 * schoolWay chooses the view: 'none' shows the options and the current school, 'select' the list,
 * 'other' the text field. Both ways write to the same university answer and return to 'none'. The
 * class year hangs on the school and is cleared whenever the school is emptied or picked from the
 * list.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { withLegacyOption } from '../../../answers/profileOptions';
import { StepTitle } from '../../../answers/StepTitle';
import { useProfileOptions } from '../../../answers/useProfileOptions';
import { Card } from '../../../ui/Card';
import { Icon } from '../../../ui/Icon';
import { ListSelect } from '../../../ui/ListSelect';
import { Row } from '../../../ui/Row';
import { Text } from '../../../ui/Text';
import { TextField } from '../../../ui/TextField';
import { useAppTheme } from '../../../ui/ThemeProvider';
import { space, type } from '../../../ui/tokens';
import { answer, type SchoolWay } from '../wizard';
import { hasSchool, NOT_LISTED } from '../wizardAnswers';
import { skipStep } from '../wizardWalk';
import { BackLink } from './BackLink';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

export function SchoolStep({ wizard }: StepProps) {
  const { colors } = useAppTheme();
  // Kept in the store, so the view outlives this component and can be read or changed by other
  // parts of the wizard.
  const way = useStore(wizard.state, (state) => state.schoolWay);
  // Zustand merges the object into the state, so the rest of the store stays as it is.
  const setWay = (schoolWay: SchoolWay) => wizard.state.setState({ schoolWay });
  const university = useAnswer(wizard, 'university');
  const classYear = useAnswer(wizard, 'classYear');
  const options = useProfileOptions();
  // Trimmed for showing and for matching against the list, where a trailing space would otherwise
  // hide a match. The stored answer keeps the text as typed.
  const school = university.trim();
  // Decides whether the summary card and the year list appear, and whether the first row offers to
  // choose or to change.
  const isSet = hasSchool({ university });
  // On its way to a longer name, the text may be that of a listed school.
  const [ownWords, setOwnWords] = useState(options.universities.includes(school) ? '' : university);
  // False without a school, since a year means nothing on its own. The same element serves the
  // options view and the manual view, so a year can be picked in either.
  const years = isSet && (
    <View>
      <Text style={[type.labelStrong, { color: colors.textMuted }]}>Year / level (optional)</Text>
      <ListSelect
        options={withLegacyOption(options.classYears, classYear).map((label) => ({ label }))}
        value={classYear}
        onChange={(choice) => answer(wizard, { classYear: choice })}
      />
    </View>
  );
  // Changes the view and nothing else: what was typed has already been stored at each keystroke,
  // so going back doesn't undo it.
  const back = <BackLink label="Back to options" onPress={() => setWay('none')} />;

  return (
    <View style={styles.step}>
      <StepTitle
        title="Add your school or institution"
        subtitle="Optional. Choose a university, polytechnic, college, or skip this."
      />
      {way === 'none' && isSet && (
        <Card style={styles.summary}>
          <View style={styles.texts}>
            <Text style={[type.caption, { color: colors.textMuted }]}>School / institution</Text>
            <Text style={[type.bodyStrong, { color: colors.text }]}>{school}</Text>
          </View>
          <Icon name="checkmark-circle" size={22} color={colors.accent} />
        </Card>
      )}
      {way === 'none' && years}
      {way === 'none' && (
        <>
          <Row
            icon="school-outline"
            title={isSet ? 'Change from list' : 'Choose from list'}
            subtitle="Universities, polytechnics, colleges, and institutes."
            onPress={() => setWay('select')}
          />
          <Row
            icon="create-outline"
            title="Enter manually"
            subtitle="Use this if your school is not listed."
            onPress={() => setWay('other')}
          />
          <Row
            icon="arrow-forward"
            title="Skip this"
            subtitle="No school or institution will be shown."
            onPress={() => skipStep(wizard, 'school', { university: '', classYear: '' })}
          />
        </>
      )}
      {way === 'select' && (
        <>
          {back}
          <Text style={[type.labelStrong, { color: colors.textMuted }]}>Choose a school or institution</Text>
          <ListSelect
            options={options.universities.filter((name) => name !== NOT_LISTED).map((label) => ({ label }))}
            value={school}
            onChange={(choice) => {
              // School and year are written in one call, so a year chosen for the former school
              // never stands beside the new one.
              answer(wizard, { university: choice, classYear: '' });
              // Goes back to the options, where the summary card now shows the choice and the year
              // can be picked.
              setWay('none');
            }}
          />
        </>
      )}
      {way === 'other' && (
        <>
          {back}
          <TextField
            label="School / institution name"
            placeholder="Enter your school, college, or polytechnic"
            autoFocus
            returnKeyType="done"
            value={ownWords}
            onChangeText={(text) => {
              // Both copies must be set. The field draws ownWords, while the summary, the year
              // list and the rest of the wizard read the stored answer; without this line the
              // typed text wouldn't show up in the field.
              setOwnWords(text);
              // Blank text also clears the year: for "  " the spread adds classYear: '', while for
              // "Har" it spreads false, which adds nothing, and the year stays. Correcting a typo
              // therefore doesn't cost the member the chosen year.
              answer(wizard, { university: text, ...(!text.trim() && { classYear: '' }) });
            }}
            onSubmit={() => setWay('none')}
          />
          {years}
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space.md },
  summary: { flexDirection: 'row', alignItems: 'center' },
  texts: { flex: 1, gap: 2 },
});
