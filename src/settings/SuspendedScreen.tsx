import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { openUrl } from '../device/links';
import type { AccountAppeal, AccountStatus } from '../services/session/accountStatus';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { FormScroll } from '../ui/FormScroll';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { TextArea } from '../ui/TextArea';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { useHardwareBack } from '../ui/wayBack';
import { openSuspension, type Suspension, sendAppeal, takeAccountStatus, watchSuspension } from './suspension';
import { APPEAL_LIMIT, APPEAL_MIN_LENGTH, describeSuspension, isLocked } from './suspensionRules';

interface SuspendedScreenProps {
  accountStatus: AccountStatus;
  onStatusChanged: (status: AccountStatus) => void;
  onLogout: () => void;
}

/** Stands in the app's place while the account can't be used, and gives way by itself when it can again. */
export function SuspendedScreen({ accountStatus, onStatusChanged, onLogout }: SuspendedScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const [suspension] = useState(() => openSuspension(accountStatus));
  const { status, isAppealPending, isAppealSent } = useStore(suspension.state);
  const locked = isLocked(status);
  const view = describeSuspension(status);
  const tone = colors[view.tone];

  useHardwareBack(() => {});
  useEffect(() => takeAccountStatus(suspension, accountStatus), [suspension, accountStatus]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an appeal, or a decision on one, is a reason to ask at once.
  useEffect(
    () => (locked ? undefined : watchSuspension(suspension, onStatusChanged)),
    [suspension, locked, isAppealPending, onStatusChanged],
  );
  return (
    <View style={[styles.screen, { paddingTop: insets.top, backgroundColor: colors.background }]}>
      <FormScroll style={styles.content}>
        <View style={styles.head}>
          <View style={[styles.emblem, { backgroundColor: `${tone}1F` }]}>
            <Icon name={view.icon} size={40} color={tone} />
          </View>
          <Text role="heading" style={[styles.title, { color: colors.text }]}>
            {view.title}
          </Text>
          <View style={styles.pills}>
            <Pill text={status.status.toUpperCase()} color={colors.text} fill={`${tone}1F`} />
            {view.category !== '' && <Pill text={view.category} color={colors.textMuted} fill={colors.surfaceMuted} />}
          </View>
          <Text style={[styles.text, { color: colors.textSoft }]}>{view.text}</Text>
        </View>
        {view.reason && (
          <Card style={{ borderColor: `${colors.danger}40`, backgroundColor: `${colors.danger}14` }}>
            <Fact label="Reason" text={view.reason} />
          </Card>
        )}
        {view.warning && (
          <Card style={[styles.warning, { borderColor: `${colors.gold}40`, backgroundColor: `${colors.gold}14` }]}>
            <Icon name="alert-circle" size={20} color={colors.gold} />
            <Text style={[styles.warningText, { color: colors.text }]}>{view.warning}</Text>
          </Card>
        )}
        <Card>
          {view.guidance.map((fact) => (
            <Fact key={fact.label} {...fact} />
          ))}
        </Card>
        {!locked && (isAppealPending || isAppealSent ? <AppealPending /> : <AppealForm suspension={suspension} />)}
        <View style={styles.support}>
          <Button
            label="Contact Support via Email"
            icon="mail-outline"
            variant="secondary"
            onPress={() => void openUrl(view.mailLink).catch(() => {})}
          />
          {/* For a phone without a mail app. */}
          <Text selectable style={[styles.address, { color: colors.textMuted }]}>
            {view.supportEmail}
          </Text>
        </View>
        {status.appeal_history.length > 0 && <AppealHistory appeals={status.appeal_history} />}
        <Button label="Log Out" variant="ghost" onPress={onLogout} />
      </FormScroll>
    </View>
  );
}

function Pill({ text, color, fill }: { text: string; color: string; fill: string }) {
  return (
    <View style={[styles.pill, { backgroundColor: fill }]}>
      <Text style={[type.labelStrong, { color }]}>{text}</Text>
    </View>
  );
}

function Fact({ label, text }: { label: string; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.fact}>
      <Text style={[type.eyebrow, { color: colors.textMuted }]}>{label}</Text>
      <Text style={[type.body, { color: colors.text }]}>{text}</Text>
    </View>
  );
}

function AppealPending() {
  const { colors } = useAppTheme();
  return (
    <Card style={styles.warning}>
      <Icon name="time-outline" size={20} color={colors.accent} />
      <Text style={[styles.warningText, { color: colors.text }]}>
        Your appeal is under review. We'll notify you once a decision is made.
      </Text>
    </Card>
  );
}

function AppealForm({ suspension }: { suspension: Suspension }) {
  const { colors } = useAppTheme();
  const { isSending } = useStore(suspension.state);
  const { appeal } = useStore(suspension.draft.state);
  return (
    <Card>
      <Text role="heading" style={[type.subheading, { color: colors.text }]}>
        Submit an Appeal
      </Text>
      <Text style={[type.body, { color: colors.textSoft }]}>
        If you believe this was a mistake, explain why your account should be restored.
      </Text>
      <TextArea
        label="Your appeal"
        placeholder="Explain why you believe this action was taken in error..."
        lines={5}
        limit={APPEAL_LIMIT}
        isLast
        value={appeal}
        onChangeText={(text) => suspension.draft.change({ appeal: text })}
      />
      <Button
        label="Submit Appeal"
        loading={isSending}
        disabled={appeal.trim().length < APPEAL_MIN_LENGTH}
        onPress={() => void sendAppeal(suspension)}
      />
    </Card>
  );
}

function AppealHistory({ appeals }: { appeals: readonly AccountAppeal[] }) {
  const { colors } = useAppTheme();
  return (
    <Card>
      <Text role="heading" style={[type.subheading, { color: colors.text }]}>
        Appeal History
      </Text>
      {appeals.map(({ id, status, reason, admin_response }) => (
        <View key={id} style={styles.fact}>
          <Text style={[type.eyebrow, { color: colors.accent }]}>{status}</Text>
          <Text style={[type.body, { color: colors.text }]}>{reason}</Text>
          {admin_response && <Text style={[type.body, { color: colors.textMuted }]}>{admin_response}</Text>}
        </View>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { paddingTop: space.xxl },
  head: { alignItems: 'center', gap: space.md },
  emblem: { width: 88, height: 88, borderRadius: 44, alignItems: 'center', justifyContent: 'center' },
  title: { ...type.display, textAlign: 'center' },
  pills: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.sm },
  pill: { paddingHorizontal: space.md, paddingVertical: space.xs, borderRadius: radius.pill },
  text: { ...type.body, maxWidth: 320, textAlign: 'center' },
  warning: { flexDirection: 'row', alignItems: 'center' },
  warningText: { ...type.body, flex: 1 },
  fact: { gap: space.xs },
  support: { gap: space.sm },
  address: { ...type.label, textAlign: 'center' },
});
