/*
 * Lets the member name a place in a text field or tap one on offer. Both ways write to the same
 * value, which the parent holds: a tap sets id and name together, while typing sets the text and
 * clears the id. The component itself remembers just whether the full list was asked for.
 */
import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import type { DatePlace, PlaceChoice } from '../services/api/dateRecords';
import { Button } from '../ui/Button';
import { ChoiceChip } from '../ui/ChoiceChip';
import { TextField } from '../ui/TextField';
import { space } from '../ui/tokens';
import { PLACE_TEXT_MAX, visiblePicks } from './dateRules';

interface PlaceInputProps {
  value: PlaceChoice;
  onChange: (value: PlaceChoice) => void;
  quickPicks: readonly DatePlace[];
  autoFocus?: boolean;
}

/** Takes the place to meet: one of those on offer, or any other in the member's own words. */
export function PlaceInput({ value, onChange, quickPicks, autoFocus = false }: PlaceInputProps) {
  const [showsAll, setShowsAll] = useState(false);
  // Worked out anew at each render, with the current value as an input, so what is on offer can
  // change while the member types.
  const { shown, isShortened } = visiblePicks(quickPicks, value, showsAll);
  const pick = ({ id, name }: DatePlace) => {
    // The place is settled by the tap, so the keyboard needn't cover the screen any longer.
    Keyboard.dismiss();
    // The name goes into the field as its text, and the id marks the chip.
    onChange({ placeId: id, text: name });
  };
  // Changing one letter after a tap sets placeId to null. The chip then loses its mark, and it
  // stays unmarked even if the old name is typed again, because chips are matched by id and not by
  // name.
  return (
    <View style={styles.input}>
      <TextField
        label="Place"
        placeholder="A café, restaurant or park"
        value={value.text}
        onChangeText={(text) => onChange({ placeId: null, text })}
        maxLength={PLACE_TEXT_MAX}
        autoCapitalize="words"
        autoFocus={autoFocus}
        returnKeyType="done"
      />
      {shown.length > 0 && (
        <View style={styles.picks}>
          {shown.map((place) => (
            <ChoiceChip
              key={place.id}
              role="button"
              aria-selected={place.id === value.placeId}
              label={place.name}
              isChosen={place.id === value.placeId}
              onPress={() => pick(place)}
            />
          ))}
          {isShortened && (
            <Button label="More places" variant="ghost" compact style={styles.more} onPress={() => setShowsAll(true)} />
          )}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  input: { gap: space.md },
  picks: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  /** Begins where the places above it do. */
  more: { paddingHorizontal: 0 },
});
