import { StyleSheet, View } from 'react-native';
import { LoadFailed } from '../ui/LoadFailed';
import { Skeleton } from '../ui/Skeleton';
import { TAB_BAR_HEIGHT } from '../ui/tabBarFrame';
import { radius, space } from '../ui/tokens';
import { useCardPhotoSize } from './CardGrid';

const PLACES = ['first', 'second', 'third', 'fourth'];

/** Stands in for likes that are being loaded, in the shape of their cards. */
export function LikesSkeleton({ cardHeight }: { cardHeight: number }) {
  const { width } = useCardPhotoSize();
  return (
    <View role="progressbar" aria-label="Loading likes" style={styles.skeleton}>
      {PLACES.map((place) => (
        <Skeleton key={place} width={width} height={cardHeight} radius={radius.card} />
      ))}
    </View>
  );
}

export const LikesFailed = ({ onRetry }: { onRetry: () => void }) => (
  <View style={styles.failed}>
    <LoadFailed
      title="Couldn't load your likes"
      text="Check your connection and try again."
      isFollowed
      onRetry={onRetry}
    />
  </View>
);

const styles = StyleSheet.create({
  skeleton: { flexDirection: 'row', flexWrap: 'wrap', gap: space.md, padding: space.md },
  failed: { flexGrow: 1, paddingBottom: TAB_BAR_HEIGHT },
});
