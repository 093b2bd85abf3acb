import { useNavigation } from '@react-navigation/native';
import { useStore } from 'zustand';
import { EmptyState } from '../ui/EmptyState';
import { PullableState } from '../ui/PullableState';
import { CardGrid, useCardPhotoSize } from './CardGrid';
import { LikedProfileCard, REACH_OUT_HEIGHT } from './LikedProfileCard';
import { LikesFailed, LikesSkeleton } from './LikesStates';
import {
  closeReachOutComposer,
  loadSentLikes,
  openReachOutComposer,
  pullSentLikes,
  type SentLikes,
  sendReachOut,
} from './likesSent';
import { resolveListLoadState } from './listLoadState';
import { ReachOutSheet } from './ReachOutSheet';
import { useOpenReachOut } from './useOpenReachOut';

/** The people whom the member liked and who haven't answered yet. */
export function YouLiked({ likes }: { likes: SentLikes }) {
  const navigation = useNavigation();
  const openReachOut = useOpenReachOut();
  const { composer, sendingTo } = useStore(likes.state);
  return (
    <>
      <Profiles likes={likes} />
      {composer && (
        <ReachOutSheet
          composer={composer}
          isSending={sendingTo.has(composer.profile.user_id)}
          onSend={() =>
            void sendReachOut(likes, composer, (profile, reachOutId) => {
              // Who closed the sheet meanwhile may be somewhere else.
              if (navigation.isFocused()) openReachOut(profile, reachOutId);
            })
          }
          onClose={() => closeReachOutComposer(likes)}
        />
      )}
    </>
  );
}

function Profiles({ likes }: { likes: SentLikes }) {
  const navigation = useNavigation();
  const openReachOut = useOpenReachOut();
  const state = useStore(likes.state);
  const { profiles } = state;
  const cardHeight = useCardPhotoSize().height + REACH_OUT_HEIGHT;
  const pull = { isRefreshing: state.isRefreshing, onRefresh: () => void pullSentLikes(likes) };
  switch (resolveListLoadState({ ...state, items: profiles })) {
    case 'loading':
      return <LikesSkeleton cardHeight={cardHeight} />;
    case 'failed':
      return <LikesFailed onRetry={() => void loadSentLikes(likes)} />;
    case 'empty':
      return (
        <PullableState {...pull}>
          <EmptyState
            icon="heart-dislike-outline"
            title="No pending likes"
            text="Profiles you like will stay here until they respond or are no longer available."
          />
        </PullableState>
      );
    default:
      return (
        <CardGrid
          cards={profiles ?? []}
          cardHeight={cardHeight}
          drawCard={(profile) => (
            <LikedProfileCard
              profile={profile}
              onOpen={() =>
                navigation.navigate('MatchProfile', {
                  userId: profile.user_id,
                  name: profile.name,
                  source: 'you_liked',
                })
              }
              onReachOut={() => openReachOutComposer(likes, profile)}
              onOpenReachOut={(reachOutId) => openReachOut(profile, reachOutId)}
            />
          )}
          {...pull}
        />
      );
  }
}
