import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { quietly } from '../device/localStore';
import { getMatchSummary, loadNewestUpdate } from '../people/matchesStore';
import { fetchMatchSummaryDelta } from '../services/api/matchesApi';
import { fetchProfile } from '../services/api/profileApi';
import { isRefusal } from '../services/requests/apiErrors';
import { type ChatPerson, type ChatRouteParams, readChatPerson } from './chatRouteParams';
import type { OpenConversation } from './conversation/conversation';

/** The other person, as far as is known by now. */
export function useChatPerson(matchId: number, params: ChatRouteParams): ChatPerson {
  // The stored match is read again only when another screen hands over something new.
  const [read, setRead] = useState(() => ({ params, person: readChatPerson(matchId, params) }));
  if (read.params !== params) setRead({ params, person: readChatPerson(matchId, params) });
  return read.person;
}

type PersonNews = Pick<ChatRouteParams, 'userId' | 'name' | 'photoUrl' | 'verified'>;

async function readProfile(userId: number): Promise<PersonNews> {
  const { name, photo_urls, is_verified } = await fetchProfile(userId);
  return { userId, name, photoUrl: photo_urls[0], verified: is_verified };
}

/** Whom a match is with that the phone hasn't heard of; null when the service doesn't list it. */
async function findMatch(matchId: number): Promise<PersonNews | null> {
  const { matches } = await fetchMatchSummaryDelta(quietly(loadNewestUpdate) ?? null, [matchId]);
  // The list of matches may have asked meanwhile, and so have got the news.
  const match = matches.find(({ match_id }) => match_id === matchId) ?? quietly(() => getMatchSummary(matchId));
  if (!match?.user_id) return null;
  return { userId: match.user_id, name: match.name, photoUrl: match.photo_url, verified: match.is_verified };
}

/**
 * Learns more of the other person: from their profile, or first of all who they are. A notification or a notice of the
 * service may lead to a match that is news to the phone.
 */
export function usePersonNews(
  matchId: number,
  params: ChatRouteParams,
  person: ChatPerson,
  { state, meet }: OpenConversation,
): void {
  const navigation = useNavigation();
  const { userId } = person;
  useEffect(() => meet(person), [meet, person]);

  const isIntroduced = useEffectEvent(() => Boolean(userId && params.name?.trim()));
  const take = useEffectEvent(({ userId: foundId, name, photoUrl, verified = false }: PersonNews) => {
    const news = {
      ...(!userId && { userId: foundId }),
      ...(!isIntroduced() && name && { name }),
      ...(!params.photoUrl && photoUrl && { photoUrl }),
      ...(verified !== Boolean(params.verified) && { verified }),
    };
    // In the route it holds also when the member comes back to it.
    if (Object.keys(news).length > 0) navigation.setParams(news as never);
  });

  const writerId = useStore(state, (conversation) => conversation.writerId);
  useEffect(() => {
    if (writerId && !userId) navigation.setParams({ userId: writerId } as never);
  }, [navigation, writerId, userId]);

  useEffect(() => {
    let isWanted = true;
    let isAsked = false;
    const ask = () => {
      if (isAsked) return;
      isAsked = true;
      (userId ? readProfile(userId) : findMatch(matchId)).then(
        (news) => isWanted && news && take(news),
        (error: unknown) => {
          isAsked = isRefusal(error);
        },
      );
    };
    ask();
    // Nobody can be reported or blocked before it is known who they are: each refresh is another chance.
    const stop = state.subscribe((now, before) => {
      if (before.isAsking && !now.isAsking && !isIntroduced()) ask();
    });
    return () => {
      isWanted = false;
      stop();
    };
  }, [matchId, userId, state]);
}
