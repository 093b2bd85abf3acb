import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { showAlert } from '../device/alert';
import { openUrl } from '../device/links';
import { openRatingCard, ratingCardAvailable } from '../prompts/happyMoments';
import { deleteMyAccount } from '../services/api/accountApi';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { settle } from '../services/session/sameMember';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { FormScreen } from '../ui/FormScreen';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Row } from '../ui/Row';
import { Section } from '../ui/Section';
import { Text } from '../ui/Text';
import { TextArea } from '../ui/TextArea';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { useOneAtATime } from '../ui/useOneAtATime';
import { useTellFailure } from '../ui/useTellFailure';
import { useGoBack } from '../ui/wayBack';
import { AMBERTIN_APPS, ambertinAppLink } from './ambertinApps';
import { forgetAccount, LEAVING_REASONS, type LeavingReason } from './leaving';
import { ReasonList } from './ReasonList';

const NOTE_LIMIT = 500;

export interface DeleteAccountScreenProps {
  onLogout: () => void;
}

/** The way out, with the pause beside it for those who only need a rest. */
export function DeleteAccountScreen({ onLogout }: DeleteAccountScreenProps) {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  const goBack = useGoBack();
  const tellFailure = useTellFailure();
  const { running, run } = useOneAtATime<'delete'>();
  const [reason, setReason] = useState<LeavingReason | null>(null);
  const [note, setNote] = useState('');

  const remove = () =>
    settle(deleteMyAccount(reason, note.trim()), {
      done() {
        void forgetAccount();
        sayGoodbye(reason, onLogout);
      },
      failed(error) {
        if (isAccountUnavailableError(error)) return onLogout();
        const why = getErrorMessage(error) || 'Could not delete your account. Please try again.';
        tellFailure({ why, what: 'Delete Account' });
      },
    });
  const confirm = () =>
    showAlert({
      title: 'Delete Account',
      message: 'This action is permanent and removes your profile from Livoza.',
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Delete My Account', style: 'destructive', onPress: () => run('delete', remove) },
      ],
    });
  return (
    <FormScreen title="Delete Account" onBack={goBack}>
      <View style={styles.warning}>
        <Icon name="warning" size={24} color={colors.danger} />
        <Text style={[styles.warningText, { color: colors.text }]}>
          Deleting removes your profile from Livoza. This action is permanent.
        </Text>
      </View>
      <Section title="Why are you leaving? (optional)">
        <ReasonList reasons={LEAVING_REASONS} value={reason} onChange={setReason} />
      </Section>
      {reason === 'met_someone' && <Congratulations />}
      <Section title="Anything else you'd like to share? (optional)">
        <TextArea
          label="Anything else you'd like to share?"
          placeholder="Tell us more..."
          lines={4}
          limit={NOTE_LIMIT}
          isLast
          value={note}
          onChangeText={setNote}
        />
      </Section>
      <PauseInstead isWanted={reason === 'took_a_break'} onPress={() => navigation.navigate('PrivacySafety')} />
      <Button label="Delete My Account" variant="danger" loading={running !== null} onPress={confirm} />
      <Button label="Nevermind, keep my account" variant="ghost" onPress={goBack} />
    </FormScreen>
  );
}

function sayGoodbye(reason: LeavingReason | null, leave: () => void): void {
  if (reason === 'met_someone' && ratingCardAvailable()) {
    showAlert({
      title: 'Congratulations 💜',
      message: "We're so happy for you. Would you rate Livoza so others can find someone too?",
      buttons: [
        { text: 'Not now', style: 'cancel', onPress: leave },
        { text: 'Rate Livoza', onPress: () => void openRatingCard().then(leave) },
      ],
    });
    return;
  }
  showAlert({
    title: 'Account Deleted',
    message: "Your account has been successfully deleted. We're sorry to see you go.",
    buttons: [{ text: 'OK', onPress: leave }],
  });
}

function Congratulations() {
  const { colors } = useAppTheme();
  return (
    <Card>
      <Text role="heading" style={[type.subheading, { color: colors.text }]}>
        Congratulations!
      </Text>
      <Text style={[type.body, { color: colors.textSoft }]}>
        We're happy for you both. Our apps for couples go on from here.
      </Text>
      {AMBERTIN_APPS.map(({ key, icon, title, subtitle }) => (
        <Row
          key={key}
          icon={icon}
          title={title}
          subtitle={subtitle}
          accessibilityHint="Opens outside Livoza"
          right={<Icon name="open-outline" size={16} color={colors.textMuted} />}
          onPress={() => void openUrl(ambertinAppLink(key, 'met_someone')).catch(() => {})}
        />
      ))}
    </Card>
  );
}

/** Stands out for whoever only wants a break. */
function PauseInstead({ isWanted, onPress }: { isWanted: boolean; onPress: () => void }) {
  const { colors } = useAppTheme();
  const color = isWanted ? colors.onAccent : colors.info;
  return (
    <PressableScale
      role="button"
      onPress={onPress}
      style={[
        styles.pause,
        { borderColor: colors.accent, backgroundColor: isWanted ? colors.accent : colors.accentSoft },
      ]}
    >
      <Icon name="pause-circle" size={22} color={color} />
      <View style={styles.pauseTexts}>
        <Text style={[type.bodyStrong, { color }]}>Pause my account instead</Text>
        {isWanted && <Text style={[type.label, { color }]}>Hide from discovery and keep your chats.</Text>}
      </View>
      <Icon name="chevron-forward" size={16} color={color} />
    </PressableScale>
  );
}

const row = { flexDirection: 'row', alignItems: 'center', gap: space.md } as const;

const styles = StyleSheet.create({
  warning: row,
  warningText: { ...type.bodyStrong, flex: 1 },
  pause: { ...row, minHeight: 54, padding: space.md, borderWidth: 1.5, borderRadius: radius.control },
  pauseTexts: { flex: 1 },
});
