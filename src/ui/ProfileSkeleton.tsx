import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { PROFILE_SIDE_GUTTER, profilePhotoFrameHeight } from './profilePhotoFrame';
import { Skeleton } from './Skeleton';
import { radius, space } from './tokens';

/** Stands in for a profile that is being loaded, in its shape: the first photo, and the words about it. */
export function ProfileSkeleton({ label }: { label: string }) {
  const { width } = useWindowDimensions();
  return (
    <View role="progressbar" aria-label={label} style={styles.skeleton}>
      <Skeleton height={profilePhotoFrameHeight(width)} radius={radius.hero} />
      <Skeleton height={112} radius={radius.card} />
    </View>
  );
}

const styles = StyleSheet.create({ skeleton: { gap: space.md, paddingHorizontal: PROFILE_SIDE_GUTTER } });
