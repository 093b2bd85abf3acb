/*
 * Edits the school and the year that goes with it. The school is a single string in the editor,
 * set either by a pick from the list or by typing, and whether it counts as the member's own words
 * is worked out by comparing it with the list. Both ways go through write, which drops the year
 * along with the school. Without a school, the year chips and the visibility row can't be used.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useProfileOptions } from '../../answers/useProfileOptions';
import { Card } from '../../ui/Card';
import { ChipSelect } from '../../ui/ChipSelect';
import { IconButton } from '../../ui/IconButton';
import { Labelled } from '../../ui/Labelled';
import { ListSelect } from '../../ui/ListSelect';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { AnswerVisibilityRow } from './AnswerVisibilityRow';
import type { SectionProps } from './EditAnswer';
import { EditIssue, EditSection } from './EditSection';
import { isSchoolSet } from './editMenuRows';
import { changeAnswers } from './profileEditor';
import { useAnswer, useIssue } from './useEditor';

export function EditSchool({ editor, onBack }: SectionProps) {
  const { colors } = useAppTheme();
  const school = useAnswer(editor, 'university');
  // A single string, though ChipSelect deals in lists. Its maximum lets a second chip be chosen,
  // and the last entry is then taken: ["Year 1", "Year 2"] becomes "Year 2", and an empty list
  // clears the year.
  const classYear = useAnswer(editor, 'classYear');
  const issue = useIssue(editor, 'university');
  const options = useProfileOptions();
  /** What the member is writing: on its way to a longer name, the text may be that of a listed school. */
  const [ownWords, setOwnWords] = useState<string | null>(null);
  // Serves as the key of EditSection, so each pick or clearing mounts the page afresh. The state
  // here lives above that key and survives it.
  const [picks, setPicks] = useState(0);
  // "Other" is taken out because isSchoolSet treats it as no school, so picking it would leave the
  // page looking unanswered.
  const listed = options.universities.filter((name) => name !== 'Other');
  const isSet = isSchoolSet(school);
  // The comparison is exact. A listed name typed with a space after it counts as own words.
  const isOwnWords = isSet && !listed.includes(school);

  // A blank school also empties the year in the same change, so no year is left without a school.
  // Otherwise the year is not touched.
  const write = (university: string) =>
    changeAnswers(editor, university.trim() ? { university } : { university, classYear: '' });
  // Letting go of ownWords first matters: the text field prefers it to the school, and would go on
  // showing what was typed before the pick.
  const pick = (university: string) => {
    setOwnWords(null);
    write(university);
    setPicks(picks + 1);
  };
  // Clearing is a pick of the empty string, so it empties the text field, the school and the year
  // together.
  const clear = (
    <IconButton name="close" variant="plain" accessibilityLabel="Clear institution" onPress={() => pick('')} />
  );
  return (
    <EditSection
      // Who picks out of the long list is back at its top, where the choice stands with its year.
      key={picks}
      title="School / institution"
      text="Pick from the list or enter a school, college, polytechnic, or university."
      onBack={onBack}
      footer={<AnswerVisibilityRow editor={editor} flag="showUniversity" disabled={!isSet} />}
    >
      <EditIssue message={issue} />
      {isSet && !isOwnWords && (
        <Card style={styles.chosen}>
          <Text style={[type.bodyStrong, styles.words, { color: colors.text }]}>{school}</Text>
          {clear}
        </Card>
      )}
      <Labelled label={isOwnWords ? 'Your institution' : 'Other institution'}>
        <View style={styles.own}>
          <View style={styles.words}>
            <TextField
              label={isOwnWords ? 'Your institution' : 'Other institution'}
              placeholder="Enter your school, college, or polytechnic"
              returnKeyType="done"
              value={ownWords ?? (isOwnWords ? school : '')}
              onChangeText={(text) => {
                // Keeps the field's text apart from the school. If "Kent" is listed and typed on
                // the way to "Kent Arts", isOwnWords turns false at "Kent", and without ownWords
                // the field would go blank in the middle of the word.
                setOwnWords(text);
                write(text);
              }}
            />
          </View>
          {isOwnWords && clear}
        </View>
      </Labelled>
      <Labelled label="Year / level (optional)">
        {isSet ? (
          <ChipSelect
            options={options.classYears}
            value={classYear ? [classYear] : []}
            maximum={options.classYears.length}
            onChange={(years) => changeAnswers(editor, { classYear: years.at(-1) ?? '' })}
          />
        ) : (
          <Text style={[type.body, { color: colors.textMuted }]}>
            Add a school or institution first to choose a year / level.
          </Text>
        )}
      </Labelled>
      <ListSelect options={listed.map((name) => ({ label: name }))} value={school} onChange={pick} />
    </EditSection>
  );
}

const styles = StyleSheet.create({
  chosen: { flexDirection: 'row', alignItems: 'center', paddingVertical: space.sm, paddingRight: space.sm },
  own: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  words: { flex: 1 },
});
