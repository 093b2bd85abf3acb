import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { MissingProfile } from '../answers/MissingProfile';
import { EmptyState } from '../ui/EmptyState';
import { PullableState, type PullableStateProps } from '../ui/PullableState';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { TAB_BAR_HEIGHT } from '../ui/tabBarFrame';
import { formatCalendarDate } from '../ui/timeFormats';
import { space, type } from '../ui/tokens';
import { BackOnline } from '../ui/useBackOnline';
import { NO_MORE_PROFILES, WIDENED_NO_PROFILES } from './deckLoading';

export function Searching() {
  const { colors } = useAppTheme();
  return (
    <View style={styles.searching}>
      <ActivityIndicator size="large" color={colors.accent} />
      <Text style={[type.body, { color: colors.textMuted }]}>Finding people near you…</Text>
    </View>
  );
}

export const Paused = ({ until, onPrivacy }: { until: string; onPrivacy: () => void }) => (
  <View style={styles.paused}>
    <EmptyState
      icon="pause"
      title="Your account is paused"
      text={`You're hidden from new people until ${formatCalendarDate(until, { includeYear: true })}. Resume your account in Privacy & Security when you're ready. You can still chat with existing matches.`}
      action={{ label: 'Open Privacy & Security', icon: 'shield-outline', onPress: onPrivacy }}
    />
  </View>
);

interface StateProps extends Omit<PullableStateProps, 'children'> {
  /** Above the words of the state. */
  notices: ReactNode;
}

interface IncompleteProps extends StateProps {
  missing: readonly string[];
  onOpenProfile: () => void;
}

export const Incomplete = ({ notices, missing, onOpenProfile, ...pull }: IncompleteProps) => (
  <PullableState {...pull}>
    {notices}
    <MissingProfile missing={missing} purpose="For You can show you" onOpenProfile={onOpenProfile} />
  </PullableState>
);

interface NobodyProps extends StateProps {
  problem: string | null;
  onPreferences: () => void;
}

export function Nobody({ notices, problem, onPreferences, ...pull }: NobodyProps) {
  const isEnd = problem === NO_MORE_PROFILES || problem === WIDENED_NO_PROFILES;
  const reason = isEnd ? 'No one new right now' : 'Unable to load profiles';
  return (
    <PullableState {...pull}>
      {notices}
      {problem && !isEnd && <BackOnline onOnline={pull.onRefresh} />}
      <EmptyState
        icon={problem ? 'cloud-offline-outline' : 'heart-outline'}
        title={problem ? reason : 'Finding people for you'}
        text={problem ?? "We're pulling in people nearby. Pull down to refresh if you want a fresh pass."}
        action={{ label: 'Adjust For You filters', icon: 'funnel-outline', onPress: onPreferences }}
      />
    </PullableState>
  );
}

const styles = StyleSheet.create({
  searching: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.lg,
    paddingBottom: TAB_BAR_HEIGHT,
  },
  paused: { flexGrow: 1, paddingBottom: TAB_BAR_HEIGHT },
});
