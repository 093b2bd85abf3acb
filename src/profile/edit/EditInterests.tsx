import { useState } from 'react';
import { PROFILE_MAX_INTERESTS, PROFILE_MIN_INTERESTS } from '../../answers/profileCompletion';
import { withLegacyOptions } from '../../answers/profileOptions';
import { useProfileOptions } from '../../answers/useProfileOptions';
import { ChipSelect } from '../../ui/ChipSelect';
import type { SectionProps } from './EditAnswer';
import { EditIssue, EditSection } from './EditSection';
import { changeAnswers } from './profileEditor';
import { acceptInterestSelection, PROFILE_EDIT_MIN_INTERESTS_MESSAGE } from './profileEditRules';
import { useAnswer, useIssue } from './useEditor';

export function EditInterests({ editor, onBack }: SectionProps) {
  const interests = useAnswer(editor, 'interests');
  const issue = useIssue(editor, 'interests');
  const options = useProfileOptions();
  const [isRefused, setIsRefused] = useState(false);
  const change = (next: string[]) => {
    const isAccepted = acceptInterestSelection(interests, next);
    setIsRefused(!isAccepted);
    if (isAccepted) changeAnswers(editor, { interests: next });
  };
  return (
    <EditSection
      title="Interests"
      text={`Choose ${PROFILE_MIN_INTERESTS} to ${PROFILE_MAX_INTERESTS} interests.`}
      onBack={onBack}
    >
      <EditIssue
        message={isRefused || interests.length < PROFILE_MIN_INTERESTS ? PROFILE_EDIT_MIN_INTERESTS_MESSAGE : issue}
      />
      <ChipSelect
        options={withLegacyOptions(options.interests, interests)}
        value={interests}
        maximum={PROFILE_MAX_INTERESTS}
        onChange={change}
      />
    </EditSection>
  );
}
