import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showAlert } from '../device/alert';
import { ALREADY_REPORTED_MESSAGE, type ReportTopic, submitReport } from '../services/api/safetyApi';
import { settle } from '../services/session/sameMember';
import { BottomSheet } from '../ui/BottomSheet';
import { Button } from '../ui/Button';
import { haptic } from '../ui/haptic';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from '../ui/tokens';
import { useAskBeforeLeaving } from '../ui/useAskBeforeLeaving';
import { useOneAtATime } from '../ui/useOneAtATime';
import { useTellFailure } from '../ui/useTellFailure';

const REASONS: Readonly<Record<ReportTopic, string | null>> = {
  inappropriate: 'Inappropriate photos',
  fake: 'Fake profile / catfish',
  contact_info: 'Contact information in profile',
  harassment: 'Harassment or abuse',
  scam: 'Spam or scam',
  underage: 'Underage user',
  safety: null,
  song: 'Their song',
  other: 'Other',
};
const WITHOUT_SONG = { ...REASONS, song: null };

interface ReportSheetProps {
  visible: boolean;
  userId: number;
  name: string;
  hasSong?: boolean;
  onClose: () => void;
}

/** Reports somebody. What was chosen and written stays until it is sent. */
export function ReportSheet({ visible, userId, name, hasSong = false, onClose }: ReportSheetProps) {
  const { colors } = useAppTheme();
  const { running, run } = useOneAtATime<'report'>();
  const [reason, setReason] = useState('');
  const [details, setDetails] = useState('');
  useAskBeforeLeaving({ isUnsent: details.trim() !== '', isSending: running !== null, name: 'report' });
  const tellFailure = useTellFailure();

  const labels = Object.values(hasSong ? REASONS : WITHOUT_SONG).filter((label) => label !== null);
  const submit = () =>
    run('report', () =>
      settle(submitReport(userId, reason, details || undefined), {
        done(result) {
          onClose();
          setReason('');
          setDetails('');
          showAlert(
            result === 'already_reported'
              ? { title: 'Already reported', message: ALREADY_REPORTED_MESSAGE }
              : { title: 'Reported', message: 'Thank you for helping keep our community safe.' },
          );
        },
        failed: () => tellFailure({ why: 'Failed to submit report. Please try again.', what: `Report ${name}` }),
      }),
    );

  return (
    <BottomSheet visible={visible} onClose={onClose} title={`Report ${name}`}>
      <Text style={[type.body, { color: colors.textMuted }]}>Why are you reporting this person?</Text>
      <View role="radiogroup" aria-label="Reason">
        {labels.map((label) => {
          const isChosen = label === reason;
          return (
            <PressableScale
              key={label}
              role="radio"
              aria-label={label}
              aria-checked={isChosen}
              pressScale={0.985}
              onPress={() => {
                haptic.select();
                setReason(label);
              }}
              style={styles.reason}
            >
              <Icon
                name={isChosen ? 'radio-button-on' : 'radio-button-off'}
                size={22}
                color={isChosen ? colors.accent : colors.textMuted}
              />
              <Text style={[isChosen ? type.bodyStrong : type.body, styles.label, { color: colors.text }]}>
                {label}
              </Text>
            </PressableScale>
          );
        })}
      </View>
      <TextInput
        multiline
        // What would be written now is in no report.
        editable={running === null}
        value={details}
        onChangeText={setDetails}
        placeholder="Add more details (optional)"
        placeholderTextColor={colors.textMuted}
        aria-label="Add more details (optional)"
        cursorColor={INPUT_CURSOR}
        selectionColor={INPUT_SELECTION}
        style={[styles.details, { color: colors.text, backgroundColor: colors.inputBg }]}
      />
      <Button label="Submit Report" disabled={!reason} loading={running !== null} onPress={submit} />
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  reason: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: control.icon },
  label: { flex: 1 },
  details: {
    ...type.body,
    minHeight: 88,
    maxHeight: 160,
    padding: space.lg,
    borderRadius: radius.row,
    textAlignVertical: 'top',
  },
});
