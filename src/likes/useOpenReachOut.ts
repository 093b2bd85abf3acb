import { useNavigation } from '@react-navigation/native';

interface Person {
  user_id: number;
  name: string;
  photo_url: string | null;
}

export function useOpenReachOut(): (person: Person, reachOutId: number) => void {
  const navigation = useNavigation();
  return ({ user_id: userId, name, photo_url }, reachOutId) =>
    navigation.navigate('GoldReachOut', { reachOutId, userId, name, photoUrl: photo_url ?? undefined });
}
