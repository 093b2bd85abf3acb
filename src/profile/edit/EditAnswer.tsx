import type { ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { withLegacyOption } from '../../answers/profileOptions';
import { useProfileOptions } from '../../answers/useProfileOptions';
import { ListSelect } from '../../ui/ListSelect';
import { AnswerVisibilityRow } from './AnswerVisibilityRow';
import { EditSection } from './EditSection';
import { changeAnswers, type ProfileEditor } from './profileEditor';
import { useAnswer } from './useEditor';

export interface SectionProps {
  editor: ProfileEditor;
  onBack: () => void;
}

interface EditAnswerProps extends SectionProps {
  title: string;
  field: 'intent' | 'relationshipType' | 'children' | 'familyPlans' | 'religion' | 'drinking';
  flag?: ProfileVisibilityFlag;
}

/** One answer out of a list. */
export function EditAnswer({ editor, title, field, flag, onBack }: EditAnswerProps) {
  const answer = useAnswer(editor, field);
  const options = useProfileOptions();
  return (
    <EditSection
      title={title}
      text="Choose one"
      onBack={onBack}
      footer={flag && <AnswerVisibilityRow editor={editor} flag={flag} disabled={!answer} />}
    >
      <ListSelect
        options={withLegacyOption(options[field], answer).map((label) => ({ label }))}
        value={answer}
        onChange={(choice) => changeAnswers(editor, { [field]: choice })}
      />
    </EditSection>
  );
}

export function EditEthnicity({ editor, onBack }: SectionProps) {
  const [chosen] = useAnswer(editor, 'ethnicity');
  const options = useProfileOptions();
  return (
    <EditSection
      title="Ethnicity"
      text="Choose how you describe your ethnicity."
      onBack={onBack}
      footer={<AnswerVisibilityRow editor={editor} flag="showEthnicity" disabled={!chosen} />}
    >
      <ListSelect
        options={options.ethnicity.map((label) => ({ label }))}
        value={chosen}
        onChange={(choice) => changeAnswers(editor, { ethnicity: [choice] })}
      />
    </EditSection>
  );
}
