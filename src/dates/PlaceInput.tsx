import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { Button } from '../ui/Button';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, radius, space, type } from '../ui/tokens';
import type { DatePlace, PlaceChoice } from './dateRecords';
import { PLACE_TEXT_MAX, visiblePicks } from './dateRules';

interface PlaceInputProps {
  value: PlaceChoice;
  onChange: (value: PlaceChoice) => void;
  quickPicks: readonly DatePlace[];
  autoFocus?: boolean;
}

/** Where to meet: one of the places on offer, or any other in the member's own words. */
export function PlaceInput({ value, onChange, quickPicks, autoFocus = false }: PlaceInputProps) {
  const [showsAll, setShowsAll] = useState(false);
  const { shown, isShortened } = visiblePicks(quickPicks, value, showsAll);
  const pick = ({ id, name }: DatePlace) => {
    Keyboard.dismiss();
    onChange({ placeId: id, text: name });
  };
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
            <QuickPick
              key={place.id}
              name={place.name}
              isPicked={place.id === value.placeId}
              onPress={() => pick(place)}
            />
          ))}
          {isShortened && <Button label="More places" variant="ghost" compact onPress={() => setShowsAll(true)} />}
        </View>
      )}
    </View>
  );
}

function QuickPick({ name, isPicked, onPress }: { name: string; isPicked: boolean; onPress: () => void }) {
  const { colors } = useAppTheme();
  const look = isPicked
    ? { backgroundColor: colors.accent, borderColor: colors.accent }
    : { backgroundColor: colors.surface, borderColor: colors.border };
  return (
    <PressableScale role="button" aria-selected={isPicked} onPress={onPress} style={[styles.pick, look]}>
      <Text numberOfLines={1} style={[type.label, { color: isPicked ? colors.onAccent : colors.text }]}>
        {name}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  input: { gap: space.md },
  picks: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
  pick: {
    maxWidth: '100%',
    minHeight: control.heightCompact,
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
});
