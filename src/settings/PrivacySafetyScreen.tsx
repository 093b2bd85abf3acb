import { useFocusEffect } from '@react-navigation/native';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import type { PauseDuration, PrivacySettings } from '../services/api/privacyApi';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { CardHead } from '../ui/CardHead';
import { Chip } from '../ui/Chip';
import { LoadingSpinner } from '../ui/LoadingSpinner';
import { MessageLine } from '../ui/MessageLine';
import { PageScroll } from '../ui/PageScroll';
import { Row, type RowProps } from '../ui/Row';
import { RowGroup } from '../ui/RowGroup';
import { Section } from '../ui/Section';
import { useAppTheme } from '../ui/ThemeProvider';
import { formatCalendarDate } from '../ui/timeFormats';
import { space } from '../ui/tokens';
import { useBackOnline } from '../ui/useBackOnline';
import { useFocusedForegroundRefresh } from '../ui/useFocusedForegroundRefresh';
import { AppIconPicker } from './AppIconPicker';
import {
  changePrivacySettings,
  changeStealth,
  forgetProblem,
  openPrivacy,
  pause,
  pausedUntil,
  privacy,
  refreshPrivacy,
  resume,
  SETTING_TITLES,
  shownProblem,
  shownStatus,
  visitPrivacy,
} from './privacy';

const PAUSES: readonly { value: PauseDuration; label: string }[] = [
  { value: '1w', label: '1 Week' },
  { value: '2w', label: '2 Weeks' },
  { value: '1m', label: '1 Month' },
  { value: '3m', label: '3 Months' },
];

const refresh = (): void => void refreshPrivacy();

export interface PrivacySafetyScreenProps {
  biometricLockEnabled: boolean;
  biometricLockSaving: boolean;
  onBiometricLockChange: (enabled: boolean) => Promise<void>;
}

/** What others see of the member, and who can open the app. */
export function PrivacySafetyScreen({
  biometricLockEnabled,
  biometricLockSaving,
  onBiometricLockChange,
}: PrivacySafetyScreenProps) {
  useEffect(openPrivacy, []);
  useFocusEffect(visitPrivacy);
  useFocusedForegroundRefresh(refresh);
  useBackOnline(refresh);
  return (
    <PageScroll gap={space.xxl}>
      <Section title="Privacy">
        <View style={styles.cards}>
          <Visibility />
          <Pause />
        </View>
      </Section>
      <Section title="Stealth Mode">
        <Stealth />
      </Section>
      <Section title="Security">
        <RowGroup
          rows={[
            {
              icon: 'finger-print-outline',
              title: 'Biometric unlock on app open',
              subtitle: 'Use your fingerprint, face or screen lock to open Livoza.',
              // While it is being changed, what the member wants.
              isOn: biometricLockEnabled !== biometricLockSaving,
              disabled: biometricLockSaving,
              onPress: () => void onBiometricLockChange(!biometricLockEnabled),
            },
          ]}
        />
      </Section>
      <AppIconPicker />
    </PageScroll>
  );
}

function Visibility() {
  const { colors } = useAppTheme();
  const state = useStore(privacy);
  const status = shownStatus(state);
  if (state.hasFailed) {
    return (
      <Card>
        <CardHead
          icon="cloud-offline-outline"
          title="Your privacy settings didn't load"
          text="They are as you left them. Check your connection and try again."
        />
        <Button compact variant="secondary" label="Try again" onPress={refresh} />
      </Card>
    );
  }
  const switched = (name: keyof PrivacySettings): Partial<RowProps> =>
    status
      ? {
          isOn: status[name],
          disabled: state.change !== null,
          onPress: () => void changePrivacySettings({ [name]: !status[name] }),
        }
      : { right: <LoadingSpinner color={colors.accent} /> };
  return (
    <>
      <RowGroup
        rows={[
          {
            icon: 'time-outline',
            title: SETTING_TITLES.show_last_active,
            subtitle: 'Other users can see when you were last online.',
            ...switched('show_last_active'),
          },
          {
            icon: 'location-outline',
            title: SETTING_TITLES.show_location,
            subtitle: 'Your city and country will be visible on your profile to others.',
            ...switched('show_location'),
          },
        ]}
      />
      <MessageLine text={shownProblem(state)} onOutdated={forgetProblem} />
    </>
  );
}

function Pause() {
  const { status, change } = useStore(privacy);
  const until = pausedUntil(status);
  const isBusy = change !== null;
  return (
    <Card>
      <CardHead
        icon="pause-circle-outline"
        title="Pause account"
        text={
          until
            ? `Your account is paused until ${formatCalendarDate(until, { includeYear: true })}. You won't appear in discovery.`
            : "Take a break — you won't appear in anyone's discovery feed while paused. You can still chat with existing matches."
        }
      />
      {until ? (
        <Button label="Resume Account" loading={isBusy} onPress={() => void resume()} />
      ) : (
        <View style={styles.pauses}>
          {PAUSES.map((duration) => (
            <Chip
              key={duration.value}
              role="button"
              {...duration}
              disabled={!status || isBusy}
              onPress={(value) => void pause(value)}
            />
          ))}
        </View>
      )}
    </Card>
  );
}

function Stealth() {
  const { stealth, stealthChange } = useStore(privacy);
  const isOn = stealthChange?.enabled ?? stealth ?? false;
  return (
    <Card>
      <CardHead
        icon="eye-off-outline"
        title="Browse privately"
        text="Only profiles you've already liked can discover you while stealth is active."
      />
      <Row
        icon="glasses-outline"
        title="Incognito mode"
        subtitle={isOn ? 'On until you turn it off.' : 'Turn it on when you want a lower-profile discovery session.'}
        isOn={isOn}
        disabled={stealthChange !== null}
        onPress={() => void changeStealth(!isOn)}
      />
    </Card>
  );
}

const styles = StyleSheet.create({
  cards: { gap: space.md },
  pauses: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
});
