import { useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { showAlert } from '../device/alert';
import { openUrl } from '../device/links';
import {
  getMatchmakerState,
  MATCHMAKER_SAVE_FAILED,
  matchmakerStore,
  setMatchmakerEnabled,
} from '../services/api/matchmakerApi';
import { getErrorMessage } from '../services/requests/errorText';
import { isAccountUnavailableError } from '../services/session/accountErrors';
import { settle } from '../services/session/sameMember';
import { useSongAutoplaySetting } from '../song/SongPlayerProvider';
import { useMySong } from '../song/useMySong';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { PageScroll } from '../ui/PageScroll';
import type { RowProps } from '../ui/Row';
import { RowGroup } from '../ui/RowGroup';
import { Section } from '../ui/Section';
import { Segmented, type SegmentedOption } from '../ui/Segmented';
import { Text } from '../ui/Text';
import { useAppTheme, useThemeMode } from '../ui/ThemeProvider';
import type { ThemeMode } from '../ui/themeMode';
import { space, type } from '../ui/tokens';
import { useOneAtATime } from '../ui/useOneAtATime';
import { AMBERTIN_APPS, ambertinAppLink } from './ambertinApps';
import { appVersion } from './appVersion';

const APPEARANCES: readonly SegmentedOption<ThemeMode>[] = [
  { value: 'light', label: 'Light', icon: 'sunny-outline' },
  { value: 'dark', label: 'Dark', icon: 'moon-outline' },
  { value: 'system', label: 'System', icon: 'phone-portrait-outline' },
];

export interface SettingsScreenProps {
  onLogout: () => void;
}

export function SettingsScreen({ onLogout }: SettingsScreenProps) {
  const navigation = useNavigation();
  const { colors } = useAppTheme();
  const { mode, setMode } = useThemeMode();
  const matchmaker = useMatchmakerRow();
  const sound = useSoundRow();
  return (
    <PageScroll gap={space.xxl}>
      <Section title="Appearance">
        <Segmented options={APPEARANCES} value={mode} onChange={setMode} />
      </Section>
      {sound && (
        <Section title="Sound">
          <RowGroup rows={[sound]} />
        </Section>
      )}
      <Section title="Matching">
        <RowGroup
          rows={[
            {
              icon: 'options-outline',
              title: 'Match preferences',
              subtitle: 'Distance, age range and who you want to meet',
              onPress: () => navigation.navigate('DiscoveryPreferences'),
            },
            ...(matchmaker ? [matchmaker] : []),
          ]}
        />
      </Section>
      <Section title="Privacy and safety">
        <RowGroup
          rows={[
            {
              icon: 'lock-closed-outline',
              title: 'Privacy and security',
              subtitle: 'Last active, location, incognito and app lock',
              onPress: () => navigation.navigate('PrivacySafety'),
            },
            {
              icon: 'shield-checkmark-outline',
              title: 'Safety center',
              subtitle: 'Date safety tips and reporting a concern',
              onPress: () => navigation.navigate('Safety'),
            },
          ]}
        />
      </Section>
      <Section title="Support">
        <RowGroup
          rows={[
            {
              icon: 'bulb-outline',
              title: 'Request a feature',
              subtitle: 'Tell us what would make Livoza better',
              onPress: () => navigation.navigate('Feedback', { category: 'feature_request' }),
            },
            {
              icon: 'bug-outline',
              title: 'Report a bug',
              subtitle: 'Something not working as it should',
              onPress: () => navigation.navigate('Feedback', { category: 'bug_report' }),
            },
          ]}
        />
      </Section>
      <Section title="Account">
        <RowGroup
          rows={[
            {
              icon: 'person-outline',
              title: 'Account and security',
              subtitle: 'Email address, legal and account deletion',
              onPress: () => navigation.navigate('AccountSecurity'),
            },
          ]}
        />
      </Section>
      <Section title="More from Ambertin">
        <RowGroup
          rows={AMBERTIN_APPS.map(({ key, icon, title, subtitle }) => ({
            icon,
            title,
            subtitle,
            accessibilityHint: 'Opens outside Livoza',
            right: <Icon name="open-outline" size={16} color={colors.textMuted} />,
            onPress: () => void openUrl(ambertinAppLink(key, 'settings')).catch(() => {}),
          }))}
        />
      </Section>
      <Button label="Log out" variant="secondary" onPress={onLogout} />
      <Version />
    </PageScroll>
  );
}

/** Null where songs can't be heard. */
function useSoundRow(): RowProps | null {
  const { enabled } = useMySong();
  const [autoplay, setAutoplay] = useSongAutoplaySetting();
  if (!enabled) return null;
  return {
    icon: 'volume-medium-outline',
    title: 'Play profile songs',
    subtitle: "A profile's song starts by itself when you open it",
    isOn: autoplay,
    onPress: () => setAutoplay(!autoplay),
  };
}

const MATCHMAKER = 'Livoza Matchmaker';

/** Stays where the matchmaker is no longer offered, until it is switched off. */
function useMatchmakerRow(): RowProps | null {
  const { matchmaker } = useStore(matchmakerStore);
  const { running, run } = useOneAtATime<'on' | 'off'>();
  useEffect(() => void getMatchmakerState().catch(() => {}), []);
  if (!matchmaker?.available && !matchmaker?.enabled) return null;

  const isOn = running ? running === 'on' : matchmaker.enabled;
  const save = () =>
    settle(setMatchmakerEnabled(!isOn), {
      done() {},
      failed(error) {
        if (isAccountUnavailableError(error)) return;
        showAlert({ title: MATCHMAKER, message: getErrorMessage(error) || MATCHMAKER_SAVE_FAILED });
      },
    });
  return {
    icon: 'heart-outline',
    title: MATCHMAKER,
    subtitle: 'Likes people who suit you, every day',
    isOn,
    disabled: running !== null,
    onPress: () => run(isOn ? 'off' : 'on', save),
  };
}

function Version() {
  const { colors } = useAppTheme();
  const [{ version, update }] = useState(appVersion);
  return (
    <View accessible aria-label={[version, update].filter(Boolean).join('. ')} style={styles.version}>
      <Text selectable style={[type.labelStrong, { color: colors.textSoft }]}>
        {version}
      </Text>
      {update !== '' && (
        <Text selectable style={[type.caption, { color: colors.textMuted }]}>
          {update}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  version: { alignItems: 'center' },
});
