import { useNavigation } from '@react-navigation/native';
import { useSyncExternalStore } from 'react';
import { StyleSheet } from 'react-native';
import { useStore } from 'zustand';
import { useOpenChat } from '../discovery/swipeNews';
import type { LikedYouEntry } from '../services/api/likesApi';
import { getProfileStatusBundleSnapshot, subscribeProfileStatusBundle } from '../services/api/statusBundle';
import { EmptyState } from '../ui/EmptyState';
import { PressableScale } from '../ui/PressableScale';
import { PullableState } from '../ui/PullableState';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, type } from '../ui/tokens';
import { CardGrid, useCardPhotoSize } from './CardGrid';
import { LikeCard } from './LikeCard';
import { LikesFailed, LikesSkeleton } from './LikesStates';
import { answerLike } from './likeAnswers';
import { pullLikes, type ReceivedLikes, refreshLikes, shownLikes } from './likesReceived';
import { resolveListLoadState } from './listLoadState';
import { useOpenReachOut } from './useOpenReachOut';

/** The people who liked the member and wait for an answer. */
export function LikedYou({ likes }: { likes: ReceivedLikes }) {
  const navigation = useNavigation();
  const openChat = useOpenChat();
  const openReachOut = useOpenReachOut();
  const state = useStore(likes.state);
  const items = shownLikes(state)?.likes ?? null;
  const cardHeight = useCardPhotoSize().height;
  const pull = { isRefreshing: state.isRefreshing, onRefresh: () => void pullLikes(likes) };

  const open = (like: LikedYouEntry) => {
    if (like.gold_reach_out_id !== null) openReachOut(like, like.gold_reach_out_id);
    else navigation.navigate('MatchProfile', { userId: like.user_id, name: like.name, source: 'likes' });
  };
  switch (resolveListLoadState({ ...state, items })) {
    case 'loading':
      return <LikesSkeleton cardHeight={cardHeight} />;
    case 'failed':
      return <LikesFailed onRetry={() => void refreshLikes(likes)} />;
    case 'empty':
      return (
        <PullableState {...pull}>
          <EmptyState
            icon="heart-outline"
            title="No likes yet"
            text="When someone likes your profile, they'll appear here."
          >
            <VerificationTip />
          </EmptyState>
        </PullableState>
      );
    default:
      return (
        <CardGrid
          cards={items ?? []}
          cardHeight={cardHeight}
          drawCard={(like) => (
            <LikeCard
              like={like}
              onOpen={() => open(like)}
              onAnswer={(action) => {
                // Whoever wrote gets an answer in words.
                if (action === 'like' && like.gold_reach_out_id !== null) open(like);
                else void answerLike(likes, { like, action, openChat });
              }}
            />
          )}
          {...pull}
        />
      );
  }
}

function isVerified(): boolean {
  const bundle = getProfileStatusBundleSnapshot();
  return bundle === null || bundle.verification_status === 'approved';
}

function VerificationTip() {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  if (useSyncExternalStore(subscribeProfileStatusBundle, isVerified)) return null;
  return (
    <PressableScale accessibilityRole="link" onPress={() => navigation.navigate('Verification')} style={styles.tip}>
      <Text style={[type.label, styles.tipText, { color: colors.textMuted }]}>
        Tip: verified profiles get 2x more matches.{' '}
        <Text style={[type.labelStrong, { color: colors.accent }]}>Get{'\u00a0'}verified</Text>
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  tip: { maxWidth: 320, minHeight: control.heightCompact, justifyContent: 'center' },
  tipText: { textAlign: 'center' },
});
