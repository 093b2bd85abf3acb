import { View } from 'react-native';
import { withLegacyOptions } from '../../../answers/profileOptions';
import { StepTitle } from '../../../answers/StepTitle';
import { useProfileOptions } from '../../../answers/useProfileOptions';
import { ListSelect } from '../../../ui/ListSelect';
import { answer } from '../wizard';
import type { WizardAnswers } from '../wizardAnswers';
import type { StepProps } from './stepProps';
import { useAnswer } from './useAnswer';

interface ChoiceQuestion {
  field: 'relationshipType' | 'ethnicity' | 'children' | 'familyPlans' | 'religion' | 'drinking' | 'intent';
  title: string;
  subtitle: string;
  /** A member who keeps this answer to themselves is seen by fewer people. */
  limitsReach?: boolean;
}

const KEPT_PRIVATE = 'Prefer not to say';

const toOptions = (labels: readonly string[], limitsReach: boolean) =>
  labels.map((label) =>
    limitsReach && label === KEPT_PRIVATE ? { label, subtitle: 'This will limit who sees your profile' } : { label },
  );

interface ChoiceStepProps extends StepProps {
  question: ChoiceQuestion;
}

/** A step with one answer out of a list. */
function ChoiceStep({ wizard, question }: ChoiceStepProps) {
  const { field, title, subtitle, limitsReach = false } = question;
  const stored = useAnswer(wizard, field);
  const options = useProfileOptions();
  const chosen = typeof stored === 'string' ? [stored] : stored;
  const choose = (choice: string) => {
    const change: Partial<WizardAnswers> = { [field]: field === 'ethnicity' ? [choice] : choice };
    answer(wizard, change);
  };
  return (
    <View>
      <StepTitle title={title} subtitle={subtitle} />
      <ListSelect
        options={toOptions(withLegacyOptions(options[field], chosen), limitsReach)}
        value={chosen[0]}
        onChange={choose}
      />
    </View>
  );
}

const RELATIONSHIP_TYPE: ChoiceQuestion = {
  field: 'relationshipType',
  title: "What's your relationship style?",
  subtitle: 'So that you meet people who want the same.',
};

export const RelationshipTypeStep = (props: StepProps) => <ChoiceStep {...props} question={RELATIONSHIP_TYPE} />;

const ETHNICITY: ChoiceQuestion = {
  field: 'ethnicity',
  title: 'How do you describe your ethnicity?',
  subtitle: 'A part of your story. You decide whether others see it.',
};

export const EthnicityStep = (props: StepProps) => <ChoiceStep {...props} question={ETHNICITY} />;

const CHILDREN: ChoiceQuestion = {
  field: 'children',
  title: 'Do you have children?',
  subtitle: 'Good to know early, for you and for them.',
  limitsReach: true,
};

export const ChildrenStep = (props: StepProps) => <ChoiceStep {...props} question={CHILDREN} />;

const FAMILY_PLANS: ChoiceQuestion = {
  field: 'familyPlans',
  title: 'What are your family plans?',
  subtitle: 'We look for people whose plans go with yours.',
  limitsReach: true,
};

export const FamilyPlansStep = (props: StepProps) => <ChoiceStep {...props} question={FAMILY_PLANS} />;

const RELIGION: ChoiceQuestion = {
  field: 'religion',
  title: 'What are your religious beliefs?',
  subtitle: 'Many members look for somebody who shares them.',
};

export const ReligionStep = (props: StepProps) => <ChoiceStep {...props} question={RELIGION} />;

const DRINKING: ChoiceQuestion = {
  field: 'drinking',
  title: 'Do you drink?',
  subtitle: 'It helps to find company for your kind of evening.',
  limitsReach: true,
};

export const DrinkingStep = (props: StepProps) => <ChoiceStep {...props} question={DRINKING} />;

const INTENT: ChoiceQuestion = {
  field: 'intent',
  title: 'What are you looking for?',
  subtitle: 'Be clear to get better matches.',
};

export const IntentStep = (props: StepProps) => <ChoiceStep {...props} question={INTENT} />;
