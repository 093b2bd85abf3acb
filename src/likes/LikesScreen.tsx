import { useIsFocused } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Segmented } from '../ui/Segmented';
import { TabHeader } from '../ui/TabHeader';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, space } from '../ui/tokens';
import { LikedYou } from './LikedYou';
import { followReceivedLikes, openReceivedLikes, visitReceivedLikes } from './likesReceived';
import { followSentLikes, openSentLikes, visitSentLikes } from './likesSent';
import { YouLiked } from './YouLiked';

const SEGMENTS = [
  { value: 'likedYou', label: 'Liked You' },
  { value: 'youLiked', label: 'You Liked' },
] as const;

/** The Likes tab: who liked the member, and whom the member liked. */
export function LikesScreen() {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const isFocused = useIsFocused();
  const [segment, setSegment] = useState<(typeof SEGMENTS)[number]['value']>('likedYou');
  const [received] = useState(openReceivedLikes);
  const [sent] = useState(openSentLikes);

  useEffect(() => followReceivedLikes(received), [received]);
  useEffect(() => followSentLikes(sent), [sent]);
  useEffect(() => {
    if (isFocused) return visitReceivedLikes(received);
  }, [received, isFocused]);
  useEffect(() => {
    if (isFocused && segment === 'youLiked') return visitSentLikes(sent);
  }, [sent, isFocused, segment]);

  return (
    <View style={[styles.screen, { backgroundColor: colors.background, paddingTop: insets.top }]}>
      <TabHeader title="Likes" />
      <Segmented options={SEGMENTS} value={segment} onChange={setSegment} style={styles.segments} />
      {segment === 'likedYou' ? <LikedYou likes={received} /> : <YouLiked likes={sent} />}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  segments: { marginHorizontal: GUTTER, marginBottom: space.xs },
});
