/*
 * Shows a few suggested first messages as chips in a sideways rail and reports the one pressed. It
 * sends nothing itself: ChatComposer puts the chosen text in the field for editing, and mounts the
 * rail only while the field is empty and nobody has written. Taps reach the chips even with the
 * keyboard up.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { type Opener, openerIcon } from './openers';
import { TYPING_HEIGHT } from './TypingLine';

interface OpenersRailProps {
  openers: readonly Opener[];
  onPick: (opener: Opener) => void;
}

/**
 * Takes the first ones in the order given: of five openers, the last two have no chip, though
 * typing their exact text still matches them in ChatComposer.
 */
const SHOWN = 3;
/**
 * Also sets the snap distance, this width plus the gap between chips, so scrolling rests at the
 * start of a chip.
 */
const CHIP_WIDTH = 216;

/** First words for two who haven't written yet. */
export function OpenersRail({ openers, onPick }: OpenersRailProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.rail}>
      <Text style={[styles.label, { color: colors.textMuted }]}>Break the ice</Text>
      <ScrollView
        horizontal
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="always"
        snapToInterval={CHIP_WIDTH + space.sm}
        decelerationRate="fast"
        contentContainerStyle={styles.chips}
      >
        {openers.slice(0, SHOWN).map((opener) => (
          <PressableScale
            key={opener.id}
            role="button"
            aria-label={`Use opener: ${opener.text}`}
            onPress={() => onPick(opener)}
            style={[styles.chip, { backgroundColor: colors.surfaceElevated, borderColor: colors.border }]}
          >
            <Icon name={openerIcon(opener)} size={18} color={colors.accent} />
            <Text numberOfLines={3} style={[styles.text, { color: colors.text }]}>
              {opener.text}
            </Text>
          </PressableScale>
        ))}
      </ScrollView>
    </View>
  );
}

/**
 * The bottom padding keeps room for the typing line, which ChatScreen passes as the composer's
 * children and which follows the rail.
 */
const styles = StyleSheet.create({
  rail: { gap: space.sm, paddingBottom: TYPING_HEIGHT },
  label: { ...type.eyebrow, paddingHorizontal: space.lg },
  chips: { gap: space.sm, paddingHorizontal: space.lg },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    width: CHIP_WIDTH,
    minHeight: 64,
    padding: space.md,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  text: { ...type.label, flex: 1 },
});
