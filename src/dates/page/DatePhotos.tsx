import { type ComponentProps, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import type { DateSlot } from '../../services/api/dateRecords';
import { GUTTER, radius, space } from '../../ui/tokens';
import { useIsShort } from '../../ui/useRoom';
import { DatePerson, DatePhoto, heightForPhotos } from '../DatePerson';
import { nameOn } from '../dateRules';

/** A question leaves less room for the photo than a fact does. */
const heightShare = ({ stage }: DateSlot): number => (stage === 'answer' ? 0.46 : 0.56);

interface DatePhotosProps {
  date: DateSlot;
  /** The height that is left for them. */
  room: number;
}

/** Shows whom the date is with. */
export function DatePhotos({ date, room }: DatePhotosProps) {
  const window = useWindowDimensions();
  const isShort = useIsShort();
  const { them } = date;
  if (!them) return null;
  const width = window.width - 2 * GUTTER;
  // On a low phone they take all the room: what nobody has to see begins below the edge, and isn't cut there.
  const usualHeight = Math.min(width * 1.3, isShort ? room : window.height * heightShare(date));
  return (
    <DatePerson
      size={{ width, height: heightForPhotos(usualHeight, room) }}
      name={nameOn(date)}
      age={them.age}
      verified={them.is_verified}
      photos={(size) => (
        // A phone keeps how far it was turned, which would be between two photos of another width.
        <Pages key={size.width} photos={them.photos} size={size} label={`Photo of ${nameOn(date)}`} />
      )}
    />
  );
}

type PagesProps = Omit<ComponentProps<typeof DatePhoto>, 'uri'> & { photos: readonly string[] };

function Pages({ photos, ...photo }: PagesProps) {
  const { size } = photo;
  const [index, setIndex] = useState(0);
  if (photos.length === 0) return <DatePhoto {...photo} uri={undefined} />;
  return (
    <View style={size}>
      <ScrollView
        horizontal
        pagingEnabled
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={32}
        onScroll={({ nativeEvent }) => setIndex(Math.round(nativeEvent.contentOffset.x / size.width))}
      >
        {photos.map((uri) => (
          <DatePhoto
            key={uri}
            {...photo}
            uri={uri}
            // A low frame cuts off more below the face than above it, and the name lies under the eyes.
            contentPosition={{ top: '35%', left: '50%' }}
          />
        ))}
      </ScrollView>
      {photos.length > 1 && (
        <View style={styles.dots}>
          {photos.map((uri, dot) => (
            <View key={uri} style={[styles.dot, dot === index && styles.currentDot]} />
          ))}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  dots: {
    position: 'absolute',
    top: space.md,
    alignSelf: 'center',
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
