/*
 * Shows people side by side, a page for each, with one button below that picks whoever is in
 * sight. Scrolling sets the page, and from the page follow the person, the name on the button and
 * the bright bar at the top. The pick itself is left to the parent, which reports back through
 * busyEntry and disabled.
 */
import { useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import type { AskedPerson } from '../../services/api/dateRecords';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { space, type } from '../../ui/tokens';
import { DatePerson, DatePhoto, widthBesidePhoto } from '../DatePerson';

interface DateAskPeopleProps {
  people: readonly AskedPerson[];
  /** The person's name follows. */
  pickLabel: string;
  /** The entry of the person whose pick is under way. */
  busyEntry: number | null;
  /**
   * Applies to the people whose pick isn't under way; the one who is being picked has a button
   * that shows loading instead.
   */
  disabled: boolean;
  onPick: (person: AskedPerson) => void;
  width: number;
  photoHeight: number;
}

/** People who are free at the same time, one photo each; the button picks the one in sight. */
export function DateAskPeople({
  people,
  pickLabel,
  busyEntry,
  disabled,
  onPick,
  width,
  photoHeight,
}: DateAskPeopleProps) {
  // The page last scrolled to, which can lie beyond the end once the list gets shorter.
  const [page, setPage] = useState(0);
  // On page 4 with three people left, this gives 2, the last of them. With nobody left it gives
  // -1, so no person is found and nothing is drawn.
  const index = Math.min(page, people.length - 1);
  const shown = people[index];
  if (!shown) return null;
  // Pages are exactly as wide as the list. Both the item layout and the page number are worked out
  // from this width, so a margin between the pages would put them off.
  const size = { width, height: photoHeight };
  // The page changes halfway through a swipe: at a width of 360, an offset of 200 is 0.56 pages
  // and rounds to 1. Pulling past the left edge gives a negative offset, which is held at 0. The
  // bars begin to the right of the name when that stands beside the photo, and one person alone
  // has none.
  return (
    <View style={styles.people}>
      <View style={size}>
        <FlatList
          horizontal
          pagingEnabled
          data={people}
          keyExtractor={({ entry_id }) => String(entry_id)}
          renderItem={({ item }) => <Person {...item} size={size} />}
          getItemLayout={(_people, item) => ({ length: width, offset: width * item, index: item })}
          initialNumToRender={2}
          windowSize={3}
          showsHorizontalScrollIndicator={false}
          scrollEventThrottle={32}
          onScroll={({ nativeEvent }) => setPage(Math.max(0, Math.round(nativeEvent.contentOffset.x / width)))}
        />
        {people.length > 1 && (
          <View style={[styles.bars, { left: widthBesidePhoto(size) + space.md }]}>
            {people.map(({ entry_id }, bar) => (
              <View key={entry_id} style={[styles.bar, bar === index && styles.currentBar]} />
            ))}
          </View>
        )}
      </View>
      <Button
        label={`${pickLabel} ${shown.person.name}`}
        loading={busyEntry === shown.entry_id}
        disabled={disabled && busyEntry !== shown.entry_id}
        onPress={() => onPick(shown)}
      />
    </View>
  );
}

/**
 * Just the first letter of the time is lowered, as it now follows a word: "Tonight at 7 PM"
 * becomes "Free tonight at 7 PM". A person without photos passes undefined on, and DatePhoto draws
 * an icon in its place.
 */
const Person = ({ person, when, size }: AskedPerson & { size: { width: number; height: number } }) => (
  <DatePerson
    size={size}
    name={person.name}
    age={person.age}
    verified={person.is_verified}
    photos={(photoSize) => <DatePhoto uri={person.photos[0]} size={photoSize} />}
  >
    <View style={styles.when}>
      <Icon name="calendar-outline" size={14} color={FAINT} />
      <Text numberOfLines={2} style={styles.time}>{`Free ${when.charAt(0).toLowerCase()}${when.slice(1)}`}</Text>
    </View>
  </DatePerson>
);

/**
 * Person can use this although it stands further down, since it is read when a person is drawn and
 * not when the module loads.
 */
const FAINT = 'rgba(255,255,255,0.85)';

/**
 * The bars share the width evenly, however many there are. They let touches through, so that a
 * swipe which begins on them still moves the list.
 */
const styles = StyleSheet.create({
  people: { gap: space.md },
  when: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  time: { ...type.label, flexShrink: 1, color: FAINT },
  bars: {
    position: 'absolute',
    top: space.md,
    right: space.md,
    flexDirection: 'row',
    gap: space.xs,
    pointerEvents: 'none',
  },
  bar: { flex: 1, height: 3, borderRadius: 2, backgroundColor: 'rgba(255,255,255,0.4)' },
  currentBar: { backgroundColor: '#FFFFFF' },
});
