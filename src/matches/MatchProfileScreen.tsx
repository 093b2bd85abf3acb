import { type RouteProp, useIsFocused, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { showAlert } from '../device/alert';
import { buildDetailRows, buildTopPills } from '../discovery/buildProfileCard';
import { ProfileColumn } from '../discovery/ProfileColumn';
import type { ProfileCard } from '../discovery/profileCard';
import { SwipeButtons } from '../discovery/SwipeButtons';
import { useOpenChat } from '../discovery/swipeNews';
import { fetchProfile } from '../services/api/profileApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { isRefusal } from '../services/requests/apiErrors';
import { onSessionCleared } from '../services/session/sessionStore';
import { SongHeaderButton } from '../song/SongHeaderButton';
import { EmptyState } from '../ui/EmptyState';
import { haptic } from '../ui/haptic';
import { IconButton } from '../ui/IconButton';
import { InlineVerifiedBadge } from '../ui/InlineVerifiedBadge';
import { ProfileSkeleton } from '../ui/ProfileSkeleton';
import { ScreenHeader } from '../ui/ScreenHeader';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space } from '../ui/tokens';
import { BackOnline } from '../ui/useBackOnline';
import { useCloseScreen } from '../ui/useCloseScreen';
import { useOneAtATime } from '../ui/useOneAtATime';
import { useTellFailure } from '../ui/useTellFailure';
import { MatchActions } from './MatchActions';
import { answerLike, blockPerson, endMatch, type MatchProfileVisit } from './matchProfileActions';
import { publicProfileToCard } from './publicProfileCard';
import { ReportSheet } from './ReportSheet';

export type MatchProfileParams = {
  userId: number;
  matchId?: number;
  name?: string;
  /** "likes": they like the member, who may like back. */
  source?: string;
  dailyIntroductionId?: number;
  dailyCanReject?: boolean;
  heightDisplayUnit?: 'm' | 'ft';
};

interface MatchProfileScreenProps {
  heightDisplayUnit?: 'm' | 'ft';
}

const HEADER_BUTTON_SIZE = 40;

/** The profile of a match, of somebody who likes the member, or of somebody whom the member likes. */
export function MatchProfileScreen({ heightDisplayUnit }: MatchProfileScreenProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const { params } = useRoute<RouteProp<{ MatchProfile: MatchProfileParams }>>();
  const { userId, matchId, dailyIntroductionId, dailyCanReject } = params;
  const isLike = params.source === 'likes';
  const close = useCloseScreen(isLike ? 'Likes' : 'Matches');
  const { card, hasFailed, load } = useProfile(userId);
  const { running, run } = useOneAtATime<'like' | 'pass' | 'end' | 'block'>();
  const [isReporting, setIsReporting] = useState(false);
  const name = decodeHtmlEntities(params.name).trim() || card?.name || 'Profile';
  const visit: MatchProfileVisit = {
    userId,
    name,
    isLike,
    matchId,
    introductionId: dailyCanReject === true && dailyIntroductionId ? dailyIntroductionId : null,
    // The address that the lists have, too: the chat shows the photo from the phone.
    photoUrl: card?.photoAssets[0]?.url,
    verified: card?.verified ?? false,
    tellFailure: useTellFailure(),
    close,
    goHome: useGoHome(close),
    openChat: useOpenChat(),
  };

  const askToBlock = () =>
    showAlert({
      title: 'Block User',
      message: `Block ${name}? They won't be able to see your profile or contact you.`,
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Block', style: 'destructive', onPress: () => run('block', () => blockPerson(visit)) },
      ],
    });
  const askToEnd = (id: number) => {
    const label = visit.introductionId ? 'Not interested' : 'Unmatch';
    showAlert({
      title: label,
      message: visit.introductionId
        ? `Remove your Daily intro with ${name}? They won't be notified.`
        : `Are you sure you want to unmatch with ${name}? This cannot be undone.`,
      buttons: [
        { text: 'Cancel', style: 'cancel' },
        { text: label, style: 'destructive', onPress: () => run('end', () => endMatch(visit, id)) },
      ],
    });
  };

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <ScreenHeader
        title={card?.name || name}
        onBack={close}
        mark={card?.verified && <InlineVerifiedBadge compact />}
        right={
          card && (
            <>
              <SongHeaderButton song={card.song} active={isFocused && !isReporting} size={HEADER_BUTTON_SIZE} />
              {isLike && (
                <IconButton
                  name="ban-outline"
                  accessibilityLabel="Block"
                  size={HEADER_BUTTON_SIZE}
                  color={colors.danger}
                  disabled={running !== null}
                  onPress={askToBlock}
                />
              )}
            </>
          )
        }
      />
      {hasFailed ? (
        <>
          <BackOnline onOnline={load} />
          <EmptyState
            icon="alert-circle-outline"
            title="Couldn't load profile"
            action={{ label: 'Try again', onPress: load }}
          />
        </>
      ) : (
        <ScrollView
          showsVerticalScrollIndicator={false}
          contentContainerStyle={{ paddingBottom: isLike ? insets.bottom + control.action + 44 : space.lg }}
        >
          {card ? (
            <ProfileColumn
              card={card}
              topPills={buildTopPills(card, {
                heightUnit: heightDisplayUnit ?? params.heightDisplayUnit ?? 'm',
                first: 'age',
              })}
              rows={buildDetailRows(card)}
            />
          ) : (
            <ProfileSkeleton label="Loading profile…" />
          )}
        </ScrollView>
      )}
      {!isLike && (
        <MatchActions
          endLabel={visit.introductionId ? 'Not interested' : 'Unmatch'}
          onEnd={matchId ? () => askToEnd(matchId) : null}
          onReport={card ? () => setIsReporting(true) : null}
          onBlock={askToBlock}
          running={running}
        />
      )}
      {isLike && card && (
        <View style={[styles.swipe, { bottom: Math.max(insets.bottom, space.md) + space.md }]}>
          <SwipeButtons
            disabled={running !== null}
            running={running === 'like' ? 1 : running === 'pass' ? -1 : null}
            onPress={(direction) => {
              const action = direction === 1 ? 'like' : 'pass';
              if (action === 'like') haptic.tap();
              else haptic.soft();
              run(action, () => answerLike(visit, action));
            }}
          />
        </View>
      )}
      {!isLike && card && (
        <ReportSheet
          visible={isReporting}
          userId={userId}
          name={card.name || name}
          hasSong={card.song !== null}
          onClose={() => setIsReporting(false)}
        />
      )}
    </View>
  );
}

/** Leaves the chat beneath as well. Whoever has gone elsewhere meanwhile, or was led there by a notification, stays there. */
function useGoHome(close: () => void): MatchProfileVisit['goHome'] {
  const navigation = useNavigation();
  return (screen) => {
    if (navigation.isFocused()) navigation.navigate('Home', screen && { screen }, { pop: true });
    else close();
  };
}

/** Profiles that were opened since the start of the app. */
const seen = new Map<number, ProfileCard>();
onSessionCleared(() => seen.clear());

/** Asked for anew on each opening, since people change their profiles; until the answer, it is as it was last seen. */
function useProfile(userId: number) {
  const [attempt, setAttempt] = useState(0);
  const [loaded, setLoaded] = useState<{ key: string; card: ProfileCard | null } | null>(null);
  const key = `${userId}:${attempt}`;
  useEffect(() => {
    let isWanted = true;
    const take = (card: ProfileCard | null) => {
      if (!isWanted) return;
      if (card) seen.set(userId, card);
      else seen.delete(userId);
      setLoaded({ key, card });
    };
    fetchProfile(userId).then(
      (profile) => take(publicProfileToCard(userId, profile)),
      (error) => take(isRefusal(error) ? null : (seen.get(userId) ?? null)),
    );
    return () => {
      isWanted = false;
    };
  }, [userId, key]);
  const reply = loaded?.key === key ? loaded : null;
  return {
    card: (reply ? reply.card : seen.get(userId)) ?? null,
    hasFailed: reply?.card === null,
    load: () => setAttempt(attempt + 1),
  };
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  swipe: { position: 'absolute', left: 0, right: 0, pointerEvents: 'box-none' },
});
