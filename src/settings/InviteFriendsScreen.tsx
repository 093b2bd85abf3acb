import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { shareText } from '../device/share';
import { getReferralsMe, type Referrals } from '../services/api/accountApi';
import { settle } from '../services/session/sameMember';
import { Button } from '../ui/Button';
import { Card } from '../ui/Card';
import { CentredText, CentredTitle } from '../ui/CentredWords';
import { EmptyState } from '../ui/EmptyState';
import { Icon } from '../ui/Icon';
import { LoadFailed } from '../ui/LoadFailed';
import { PageScroll } from '../ui/PageScroll';
import { Skeleton } from '../ui/Skeleton';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { useFocusedForegroundRefresh } from '../ui/useFocusedForegroundRefresh';
import { CountTiles } from './CountTiles';

export function InviteFriendsScreen() {
  const { referrals, load } = useReferrals();
  return (
    <PageScroll>
      {referrals === 'loading' && <InvitesSkeleton />}
      {referrals === 'failed' && (
        <LoadFailed
          title="No invite code yet"
          text="We couldn't load your invite code right now. Check your connection and try again."
          onRetry={load}
        />
      )}
      {typeof referrals === 'object' && (referrals.enabled ? <Invites {...referrals} /> : <Closed />)}
    </PageScroll>
  );
}

/** The last answer stays until a newer one comes. */
function useReferrals() {
  const [referrals, setReferrals] = useState<Referrals | 'loading' | 'failed'>('loading');
  const load = useCallback(() => {
    const unlessKnown = (phase: 'loading' | 'failed') =>
      setReferrals((known) => (typeof known === 'object' ? known : phase));
    unlessKnown('loading');
    void settle(getReferralsMe(), { done: setReferrals, failed: () => unlessKnown('failed') });
  }, []);
  useFocusedForegroundRefresh(load);
  return { referrals, load };
}

const Closed = () => (
  <EmptyState
    icon="gift-outline"
    title="Invites are closed"
    text="Invites aren't available right now. Please check back soon."
  />
);

function Invites({ code, link, invited_count, qualified_count, rewarded_count }: Referrals) {
  const { colors } = useAppTheme();
  const share = () => {
    if (!link || !code) return;
    shareText(
      `Join me on Livoza: when you sign up, we both get the referral reward with my invite link: ${link} (or use code ${code})`,
    );
  };
  return (
    <>
      <Card style={[styles.middle, { borderColor: `${colors.accent}40`, backgroundColor: colors.surfaceAccent }]}>
        <Icon name="gift" size={40} color={colors.accent} />
        <CentredTitle text="Invite a friend, you both win" />
        <CentredText
          color="textSoft"
          text="When a friend joins with your invite and launches their profile, you both get the referral reward."
        />
      </Card>
      <Card style={styles.middle}>
        <Text style={[type.eyebrow, { color: colors.textMuted }]}>Your invite code</Text>
        <Text selectable adjustsFontSizeToFit numberOfLines={1} style={[styles.code, { color: colors.text }]}>
          {code}
        </Text>
        <Button label="Share invite link" icon="share-social" style={styles.share} onPress={share} />
        <Text selectable style={[styles.link, { color: colors.textMuted }]}>
          {link}
        </Text>
      </Card>
      <CountTiles
        tiles={[
          { label: 'Invited', value: invited_count },
          { label: 'Joined', value: qualified_count },
          { label: 'Rewarded', value: rewarded_count },
        ]}
      />
      <Text style={[styles.terms, { color: colors.textMuted }]}>
        Rewards unlock once your friend verifies their email and launches their profile. Up to 5 rewarded invites per
        day.
      </Text>
    </>
  );
}

const InvitesSkeleton = () => (
  <View role="progressbar" aria-label="Loading your invite code" style={styles.skeleton}>
    <Skeleton height={190} radius={radius.card} />
    <Skeleton height={190} radius={radius.card} />
    <Skeleton height={72} radius={radius.row} />
  </View>
);

const styles = StyleSheet.create({
  skeleton: { gap: space.lg },
  middle: { alignItems: 'center' },
  code: { ...type.title, letterSpacing: 4 },
  share: { alignSelf: 'stretch' },
  link: { ...type.label, textAlign: 'center' },
  terms: { ...type.caption, textAlign: 'center' },
});
