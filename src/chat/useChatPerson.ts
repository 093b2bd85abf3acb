import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { fetchProfile } from '../services/api/profileApi';
import { type ChatPerson, type ChatRouteParams, readChatPerson } from './chatRouteParams';

/** The other person: at once as the phone knows them, then as their profile says. */
export function useChatPerson(matchId: number, params: ChatRouteParams): ChatPerson {
  const navigation = useNavigation();
  // The stored match is read again only when another screen hands over something new.
  const [read, setRead] = useState(() => ({ params, person: readChatPerson(matchId, params) }));
  if (read.params !== params) setRead({ params, person: readChatPerson(matchId, params) });
  const { person } = read;

  const renew = useEffectEvent(({ photo_urls, is_verified }: Awaited<ReturnType<typeof fetchProfile>>) => {
    const [photoUrl] = photo_urls ?? [];
    const news = {
      ...(!params.photoUrl && photoUrl && { photoUrl }),
      ...(Boolean(is_verified) !== Boolean(params.verified) && { verified: Boolean(is_verified) }),
    };
    // In the route it holds also when the member comes back to it.
    if (Object.keys(news).length > 0) navigation.setParams(news as never);
  });
  const { userId } = person;
  useEffect(() => {
    if (!userId) return undefined;
    let isWanted = true;
    fetchProfile(userId).then(
      (profile) => isWanted && renew(profile),
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [userId]);
  return person;
}
