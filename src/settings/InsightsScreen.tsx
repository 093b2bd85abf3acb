import { useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { useVerificationStatus } from '../profile/useVerificationStatus';
import type { PremiumInsights } from '../services/api/accountApi';
import type { UserProfile } from '../services/profileRecords';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { Icon } from '../ui/Icon';
import { NoticeCard } from '../ui/NoticeCard';
import { PageScroll } from '../ui/PageScroll';
import { PressableScale } from '../ui/PressableScale';
import { ProgressBar } from '../ui/ProgressBar';
import { Skeleton } from '../ui/Skeleton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, radius, space, type } from '../ui/tokens';
import { useBackOnline } from '../ui/useBackOnline';
import { useFocusedForegroundRefresh } from '../ui/useFocusedForegroundRefresh';
import { CountTiles } from './CountTiles';
import { loadInsights, openInsights } from './insights';
import { describeProgress, type ProfileCheck } from './insightsRules';
import { TipList } from './TipList';

export interface InsightsScreenProps {
  userProfile: UserProfile | null;
}

/** How complete the member's profile is, how visible, and the next thing to do about it. */
export function InsightsScreen({ userProfile }: InsightsScreenProps) {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  const [insights] = useState(openInsights);
  const live = useStore(insights.state);
  const load = useCallback(() => void loadInsights(insights), [insights]);
  const { score, checks, next, summary } = describeProgress(userProfile, useVerificationStatus());

  useFocusedForegroundRefresh(load);
  useBackOnline(load);
  return (
    <PageScroll>
      <Text style={[type.body, { color: colors.textMuted }]}>{summary}</Text>
      {live.phase === 'failed' && (
        <NoticeCard
          icon={<Icon name="cloud-offline-outline" size={20} color={colors.warning} />}
          title="Refresh unavailable"
          text={live.problem}
          action={{ label: 'Try again', variant: 'secondary', onPress: load }}
        />
      )}
      <Card style={styles.score}>
        <View style={[styles.ring, { borderColor: colors.accent }]}>
          <Text style={[type.title, { color: colors.text }]}>{`${score}%`}</Text>
        </View>
        <ProgressBar percent={score} />
      </Card>
      <Card style={styles.checks}>
        {checks.map((check) => (
          <Check key={check.label} {...check} onPress={() => navigation.navigate(check.route)} />
        ))}
      </Card>
      {next && (
        <Card style={styles.tip}>
          <Icon name="bulb" size={20} color={colors.gold} />
          <View style={styles.tipTexts}>
            <Text style={[type.bodyStrong, { color: colors.text }]}>Tip</Text>
            <Text style={[type.body, { color: colors.textSoft }]}>{next.tip}</Text>
          </View>
        </Card>
      )}
      {live.phase !== 'failed' && (live.insights ? <LiveInsights {...live.insights} /> : <InsightsSkeleton />)}
      {next ? (
        <Button
          label={next.action}
          icon="arrow-forward"
          variant="ghost"
          style={[styles.next, { borderColor: colors.accent }]}
          onPress={() => navigation.navigate(next.route)}
        />
      ) : (
        <AllSet />
      )}
    </PageScroll>
  );
}

function Check({ label, isDone, onPress }: ProfileCheck & { onPress: () => void }) {
  const { colors } = useAppTheme();
  const content = (
    <>
      <Icon
        name={isDone ? 'checkmark-circle' : 'ellipse-outline'}
        size={24}
        color={isDone ? colors.success : colors.textMuted}
      />
      <Text style={[styles.checkLabel, { color: isDone ? colors.text : colors.textMuted }]}>{label}</Text>
      {!isDone && <Icon name="chevron-forward" size={16} color={colors.textMuted} />}
    </>
  );
  if (isDone) {
    return (
      <View accessible aria-label={`${label}. Done`} style={styles.check}>
        {content}
      </View>
    );
  }
  return (
    <PressableScale
      role="button"
      aria-label={`${label}. To do`}
      pressScale={0.985}
      onPress={onPress}
      style={styles.check}
    >
      {content}
    </PressableScale>
  );
}

function LiveInsights({ weekly_visibility: week, priority_window_label, optimization_prompts }: PremiumInsights) {
  const { colors } = useAppTheme();
  const heading = [type.subheading, { color: colors.text }];
  return (
    <>
      {(week || priority_window_label !== '') && (
        <Card>
          {week && (
            <>
              <Text role="heading" style={heading}>
                Last 7 Days
              </Text>
              <CountTiles
                tiles={[
                  { label: 'Incoming likes', value: week.incoming_likes_7d },
                  { label: 'Matches', value: week.matches_7d },
                  { label: 'Profile strength', value: week.profile_score ?? '–' },
                ]}
              />
              <Text style={[type.body, { color: colors.textSoft }]}>{week.summary}</Text>
            </>
          )}
          {priority_window_label !== '' && (
            <View>
              <Text style={[type.labelStrong, { color: colors.textMuted }]}>Visibility Status</Text>
              <Text style={[type.bodyStrong, { color: colors.text }]}>{priority_window_label}</Text>
            </View>
          )}
        </Card>
      )}
      {optimization_prompts.length > 0 && (
        <Card>
          <Text role="heading" style={heading}>
            Profile Tips
          </Text>
          <TipList icon="sparkles-outline" tips={optimization_prompts} />
        </Card>
      )}
    </>
  );
}

const InsightsSkeleton = () => (
  <View role="progressbar" aria-label="Loading your last 7 days">
    <Skeleton height={220} radius={radius.card} />
  </View>
);

function AllSet() {
  const { colors } = useAppTheme();
  return (
    <Card style={styles.tip}>
      <Icon name="checkmark-circle" size={24} color={colors.success} />
      <Text style={[styles.checkLabel, { color: colors.text }]}>You're all set! Your profile is in great shape.</Text>
    </Card>
  );
}

const RING = 104;

const styles = StyleSheet.create({
  score: { alignItems: 'center', gap: space.lg },
  ring: {
    width: RING,
    height: RING,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 6,
    borderRadius: RING / 2,
  },
  checks: { gap: 0, paddingVertical: space.sm },
  check: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: control.icon },
  checkLabel: { ...type.body, flex: 1 },
  tip: { flexDirection: 'row' },
  tipTexts: { flex: 1 },
  next: { borderWidth: 1.5 },
});
