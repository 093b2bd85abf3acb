import { useState } from 'react';
import { useProfileOptions } from '../onboarding/useProfileOptions';
import { Button } from '../ui/Button';
import { ListSelect } from '../ui/ListSelect';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { type } from '../ui/tokens';
import { AnswerVisibilityRow } from './AnswerVisibilityRow';
import type { SectionProps } from './EditAnswer';
import { EditIssue, EditSection } from './EditSection';
import { isSchoolSet } from './editMenuRows';
import { changeAnswers } from './profileEditor';
import { useAnswer, useIssue } from './useEditor';

export function EditSchool({ editor, onBack }: SectionProps) {
  const { colors } = useAppTheme();
  const school = useAnswer(editor, 'university');
  const classYear = useAnswer(editor, 'classYear');
  const issue = useIssue(editor, 'university');
  const options = useProfileOptions();
  /** While the member writes: on its way to a longer name, the text may be that of a listed school. */
  const [ownWords, setOwnWords] = useState<string | null>(null);
  const listed = options.universities.filter((name) => name !== 'Other');
  const isSet = isSchoolSet(school);
  const isOwnWords = isSet && !listed.includes(school);
  const label = [type.labelStrong, { color: colors.textMuted }];

  const write = (university: string) =>
    changeAnswers(editor, university.trim() ? { university } : { university, classYear: '' });
  const clear = () => {
    setOwnWords(null);
    write('');
  };
  return (
    <EditSection
      title="School / institution"
      text="Pick from the list or enter a school, college, polytechnic, or university."
      onBack={onBack}
    >
      <EditIssue message={issue} />
      <ListSelect
        options={listed.map((name) => ({ label: name }))}
        value={school}
        onChange={(university) => {
          setOwnWords(null);
          changeAnswers(editor, { university });
        }}
      />
      <Text style={label}>{isOwnWords ? 'Your institution' : 'Other institution'}</Text>
      <TextField
        label={isOwnWords ? 'Your institution' : 'Other institution'}
        placeholder="Enter your school, college, or polytechnic"
        returnKeyType="done"
        value={ownWords ?? (isOwnWords ? school : '')}
        onChangeText={(text) => {
          setOwnWords(text);
          write(text);
        }}
      />
      {school !== '' && <Button compact variant="secondary" icon="close" label="Clear institution" onPress={clear} />}
      <AnswerVisibilityRow editor={editor} flag="showUniversity" disabled={!isSet} />
      <Text style={label}>Year / level (optional)</Text>
      {isSet ? (
        <ListSelect
          multi
          options={options.classYears.map((year) => ({ label: year }))}
          value={classYear}
          onChange={(years) => changeAnswers(editor, { classYear: years.at(-1) ?? '' })}
        />
      ) : (
        <Text style={[type.body, { color: colors.textMuted }]}>
          Add a school or institution first to choose a year / level.
        </Text>
      )}
    </EditSection>
  );
}
