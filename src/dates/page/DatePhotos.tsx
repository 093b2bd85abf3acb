import { useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { CachedImage } from '../../media/CachedImage';
import type { DateSlot } from '../../services/api/dateRecords';
import { HeroOverlay } from '../../ui/HeroOverlay';
import { Icon } from '../../ui/Icon';
import { PhotoPlaceholder } from '../../ui/PhotoPlaceholder';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, radius, space } from '../../ui/tokens';
import { nameOn } from '../dateRules';

const NOBODY = ['#1A0F1A', '#3D2B3D'] as const;

/** A question leaves less room for the photo than a fact does. Any lower, the name would lie on the face. */
const heightShare = ({ stage }: DateSlot): number => (stage === 'answer' ? 0.46 : 0.56);

/** Shows whom the date is with. */
export function DatePhotos({ date }: { date: DateSlot }) {
  const { colors } = useAppTheme();
  const window = useWindowDimensions();
  const [index, setIndex] = useState(0);
  const { them } = date;
  if (!them) return null;
  const width = window.width - 2 * GUTTER;
  const size = { width, height: Math.round(Math.min(width * 1.3, window.height * heightShare(date))) };
  return (
    <View style={[styles.frame, size, { backgroundColor: colors.surfaceMuted }]}>
      {them.photos.length === 0 && (
        <PhotoPlaceholder colors={NOBODY}>
          <Icon name="person" size={72} color="rgba(255,255,255,0.3)" />
        </PhotoPlaceholder>
      )}
      <ScrollView
        horizontal
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={({ nativeEvent }) => setIndex(Math.round(nativeEvent.contentOffset.x / width))}
        style={StyleSheet.absoluteFill}
      >
        {them.photos.map((photo) => (
          <CachedImage
            key={photo}
            uri={photo}
            accessible
            accessibilityLabel={`Photo of ${nameOn(date)}`}
            draggable={false}
            cachePolicy="memory-disk"
            contentFit="cover"
            // A low frame cuts off more below the face than above it, and the name lies under the eyes.
            contentPosition={{ top: '35%', left: '50%' }}
            transition={200}
            style={size}
          />
        ))}
      </ScrollView>
      {them.photos.length > 1 && (
        <View style={styles.dots}>
          {them.photos.map((photo, dot) => (
            <View key={photo} style={[styles.dot, dot === index && styles.currentDot]} />
          ))}
        </View>
      )}
      <HeroOverlay name={nameOn(date)} age={them.age} verified={them.is_verified} />
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { alignItems: 'center', justifyContent: 'center', borderRadius: radius.card, overflow: 'hidden' },
  dots: {
    position: 'absolute',
    top: space.md,
    flexDirection: 'row',
    gap: 6,
    padding: 5,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(20,10,20,0.34)',
    pointerEvents: 'none',
  },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: 'rgba(255,255,255,0.55)' },
  currentDot: { width: 18, backgroundColor: '#FFFFFF' },
});
