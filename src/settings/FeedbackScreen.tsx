import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { showAlert } from '../device/alert';
import { submitFeedback } from '../services/api/safetyApi';
import { getErrorMessage } from '../services/requests/errorText';
import { settle } from '../services/session/sameMember';
import { Button } from '../ui/Button';
import { FormScreen } from '../ui/FormScreen';
import { Labelled } from '../ui/Labelled';
import { Text } from '../ui/Text';
import { TextArea } from '../ui/TextArea';
import { TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { type } from '../ui/tokens';
import { useAskBeforeLeaving } from '../ui/useAskBeforeLeaving';
import { useCloseScreen } from '../ui/useCloseScreen';
import { useOneAtATime } from '../ui/useOneAtATime';
import { useTellFailure } from '../ui/useTellFailure';
import { useGoBack } from '../ui/wayBack';

const SUBJECT_LIMIT = 200;
const DETAILS_LIMIT = 2000;

const WORDS = {
  feature_request: {
    title: 'Request a Feature',
    hint: "Tell us what you'd love to see in Livoza.",
    subject: 'What feature would you like?',
    details: 'Describe the feature and how it would help you…',
    thanks: 'Your feature request has been submitted. We appreciate your feedback!',
  },
  bug_report: {
    title: 'Report a Bug',
    hint: 'Help us fix issues by describing what went wrong.',
    subject: 'Brief summary of the issue',
    details: 'Describe what happened, what you expected, and steps to reproduce…',
    thanks: "Your bug report has been submitted. We'll look into it.",
  },
} as const;

type Category = keyof typeof WORDS;
type FeedbackParams = { category?: string } | undefined;

const isCategory = (name: string): name is Category => Object.hasOwn(WORDS, name);

/** A wish, or something that doesn't work, told to the makers of the app. */
export function FeedbackScreen() {
  const { colors } = useAppTheme();
  const { category: given = '' } = useRoute<RouteProp<{ Feedback: FeedbackParams }>>().params ?? {};
  const category = isCategory(given) ? given : 'feature_request';
  const words = WORDS[category];
  const [subject, setSubject] = useState('');
  const [details, setDetails] = useState('');
  const { running, run } = useOneAtATime<'send'>();
  const isUnsent = `${subject}${details}`.trim() !== '';
  useAskBeforeLeaving({ isUnsent, isSending: running !== null, name: 'feedback' });
  const tellFailure = useTellFailure();
  const goBack = useGoBack();
  const close = useCloseScreen('Explore');

  const send = () =>
    settle(submitFeedback(category, subject.trim(), details.trim()), {
      done() {
        setSubject('');
        setDetails('');
        showAlert({ title: 'Thank you!', message: words.thanks, buttons: [{ text: 'OK', onPress: close }] });
      },
      failed(error) {
        const why = getErrorMessage(error) || 'Please try again later.';
        tellFailure({ why, what: 'Your feedback', title: "Couldn't submit" });
      },
    });
  const submit = () => {
    if (!subject.trim()) showAlert({ title: 'Subject required', message: 'Please enter a subject.' });
    else if (!details.trim()) showAlert({ title: 'Description required', message: 'Please provide more details.' });
    else run('send', send);
  };
  return (
    <FormScreen title={words.title} onBack={goBack}>
      <Text style={[type.body, { color: colors.textMuted }]}>{words.hint}</Text>
      <Labelled label="Subject">
        <TextField
          label="Subject"
          placeholder={words.subject}
          value={subject}
          maxLength={SUBJECT_LIMIT}
          returnKeyType="done"
          editable={running === null}
          onChangeText={setSubject}
        />
      </Labelled>
      <Labelled label="Details">
        <TextArea
          label="Details"
          placeholder={words.details}
          lines={4}
          limit={DETAILS_LIMIT}
          isLast
          editable={running === null}
          value={details}
          onChangeText={setDetails}
        />
      </Labelled>
      <Button label="Submit" loading={running !== null} loadingLabel="Submitting…" onPress={submit} />
    </FormScreen>
  );
}
