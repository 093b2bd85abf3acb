import { type RouteProp, useRoute } from '@react-navigation/native';
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ALREADY_REPORTED_MESSAGE, type ReportResult, type ReportTopic, submitReport } from '../services/api/safetyApi';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { settle } from '../services/session/sameMember';
import { Button } from '../ui/Button';
import { FormScroll } from '../ui/FormScroll';
import { Icon } from '../ui/Icon';
import { Notice } from '../ui/Notice';
import { Section } from '../ui/Section';
import { Text } from '../ui/Text';
import { TextArea } from '../ui/TextArea';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, space, type } from '../ui/tokens';
import { useAskBeforeLeaving } from '../ui/useAskBeforeLeaving';
import { useCloseScreen } from '../ui/useCloseScreen';
import { useOneAtATime } from '../ui/useOneAtATime';
import { useTellFailure } from '../ui/useTellFailure';
import { type Reason, ReasonList } from './ReasonList';

const BY_TOPIC: Readonly<Record<ReportTopic, Omit<Reason<string>, 'key'> | null>> = {
  harassment: { label: 'Harassment or abuse', icon: 'warning' },
  fake: { label: 'Fake profile / catfishing', icon: 'person-remove' },
  contact_info: { label: 'Contact information in profile', icon: 'call' },
  scam: { label: 'Scam or fraud', icon: 'card' },
  safety: { label: 'Feeling unsafe on a date', icon: 'shield' },
  inappropriate: { label: 'Inappropriate content', icon: 'eye-off' },
  underage: null,
  song: { label: 'Their song', icon: 'musical-notes' },
  other: { label: 'Other concern', icon: 'chatbox-ellipses' },
};
const CATEGORIES = Object.entries(BY_TOPIC).flatMap(([key, reason]) => (reason ? [{ key, ...reason }] : []));
const WITHOUT_SONG = CATEGORIES.filter(({ key }) => key !== 'song');

const IN_DANGER = 'If you are in immediate danger, please contact your local emergency services.';

const RESULTS: Readonly<Record<ReportResult, { title: string; text: string }>> = {
  submitted: {
    title: 'Report Submitted',
    text: `Our safety team will review your report within 24 hours. ${IN_DANGER}`,
  },
  already_reported: { title: 'Already reported', text: `${ALREADY_REPORTED_MESSAGE} ${IN_DANGER}` },
};

type ReportParams = { reportedUserId?: number; hasSong?: boolean } | undefined;

/**
 * Tells the moderators about a member, or about something that names nobody. What is written here is never stored: the
 * person it is about may get hold of the phone.
 */
export function SOSReportScreen() {
  const { colors } = useAppTheme();
  const { reportedUserId = null, hasSong } = useRoute<RouteProp<{ SOSReport: ReportParams }>>().params ?? {};
  const [reason, setReason] = useState('');
  const [details, setDetails] = useState('');
  const [result, setResult] = useState<ReportResult | null>(null);
  const { running, run } = useOneAtATime<'send'>();
  useAskBeforeLeaving({
    isUnsent: details.trim() !== '' && result === null,
    isSending: running !== null,
    name: 'report',
  });
  const tellFailure = useTellFailure();

  const send = () =>
    settle(submitReport(reportedUserId, reason, details.trim()), {
      done: setResult,
      failed(error) {
        if (isAccountUnavailableError(error)) return;
        const why = getErrorMessage(error) || 'Failed to submit report. Please try again.';
        tellFailure({ why, what: 'Your report' });
      },
    });
  const reasons = hasSong === true ? CATEGORIES : WITHOUT_SONG;
  if (result) return <Received {...RESULTS[result]} />;
  return (
    <FormScroll>
      <View style={styles.head}>
        <Icon name="alert-circle" size={48} color={colors.danger} />
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          Report an Issue
        </Text>
        <Text style={[styles.text, { color: colors.textSoft }]}>
          Your safety matters. Tell us what happened and our team will take action.
        </Text>
      </View>
      <Section title="What is the issue?">
        <ReasonList label="What is the issue?" reasons={reasons} value={reason} onChange={setReason} />
      </Section>
      <Section title="Describe what happened">
        <TextArea
          label="Describe what happened"
          placeholder="Please provide as much detail as possible..."
          lines={4}
          isLast
          editable={running === null}
          value={details}
          onChangeText={setDetails}
        />
      </Section>
      <Notice icon="lock-closed" text="Your report is confidential and will be reviewed by our moderation team." />
      <Button
        label="Submit Report"
        variant="danger"
        loading={running !== null}
        disabled={!reason || !details.trim()}
        onPress={() => run('send', send)}
      />
    </FormScroll>
  );
}

function Received({ title, text }: { title: string; text: string }) {
  const { colors } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  const close = useCloseScreen('Explore');
  return (
    <ScrollView contentContainerStyle={[styles.received, { paddingBottom: bottom + space.xxl }]}>
      <View role="status" aria-live="polite" style={styles.outcome}>
        <Icon name="checkmark-circle" size={72} color={colors.success} />
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        <Text style={[styles.text, { color: colors.textSoft }]}>{text}</Text>
      </View>
      <Button label="Go Back" onPress={close} />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: space.sm },
  title: { ...type.display, textAlign: 'center' },
  text: { ...type.body, maxWidth: 320, textAlign: 'center' },
  received: { flexGrow: 1, gap: space.xxl, paddingHorizontal: GUTTER },
  outcome: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.md },
});
