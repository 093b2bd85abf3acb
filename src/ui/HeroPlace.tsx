/*
 * Shows a place and a distance on one line, or on two if they don't fit. To find out, it lays out
 * the joined text once, unseen, at the width that the line has, and keeps the result in state. If
 * only one of the two is known, there is nothing to measure and it gets a single line.
 */
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { FONT } from './fonts';
import { Icon } from './Icon';
import { profilePhotoFrameWidth } from './profilePhotoFrame';
import { ms } from './scaling';
import { Text } from './Text';

const ICON = 14;
const GAP = 4;
/**
 * Also the yardstick for wrapping: where it comes to 20, one line measures 20 and two measure 40,
 * and the limit of 1.5 lines, 30, lies between them.
 */
const LINE_HEIGHT = ms(20);
const COLOR = 'rgba(255,255,255,0.85)';

interface HeroPlaceProps {
  place: string | null;
  distance: string | null;
}

/** Place and distance side by side where they fit, else one under the other. */
export function HeroPlace({ place, distance }: HeroPlaceProps) {
  const { width } = useWindowDimensions();
  const frameWidth = Math.round(profilePhotoFrameWidth(width));
  const joined = `${place} • ${distance}`;
  // Names what a measurement holds for. After a change of width or text the stored one no longer
  // matches, so the words go back to one line and are measured anew.
  const measuredFor = `${frameWidth} ${joined}`;
  // Stands before the early returns because hooks must run in the same order at each render.
  const [measured, setMeasured] = useState({ for: '', wraps: false });
  if (!place && !distance) return null;

  const pin = <Icon name="location" size={ICON} color={COLOR} style={styles.pin} />;
  if (!place || !distance) {
    return (
      <View style={styles.line}>
        {pin}
        <Text numberOfLines={1} style={[styles.text, styles.shrinks]}>
          {place ?? distance}
        </Text>
      </View>
    );
  }
  const stacked = measured.for === measuredFor && measured.wraps;
  return (
    <View>
      <View style={styles.line}>
        {pin}
        <Text numberOfLines={stacked ? undefined : 1} style={[styles.text, styles.shrinks]}>
          {place}
        </Text>
        {!stacked && <Text style={styles.text}>• {distance}</Text>}
      </View>
      {stacked && (
        <View style={styles.line}>
          <Text style={[styles.text, styles.bullet]}>•</Text>
          <Text style={[styles.text, styles.shrinks]}>{distance}</Text>
        </View>
      )}
      {measured.for !== measuredFor && (
        <Text
          aria-hidden
          onLayout={({ nativeEvent }) =>
            setMeasured({ for: measuredFor, wraps: nativeEvent.layout.height > LINE_HEIGHT * 1.5 })
          }
          style={[styles.text, styles.measurer, { width: Math.max(0, frameWidth - 2 * ms(18) - ICON - GAP) }]}
        >
          {joined}
        </Text>
      )}
    </View>
  );
}

/**
 * The bullet is as wide as the pin, so a distance on its own line starts exactly below the place.
 * The measured text is positioned absolutely, far to the left, and so takes no room in the layout.
 * Its width leaves out the overlay's padding on both sides, the pin and the gap: with `ms(18)` at
 * 18, a frame of 390 leaves 336.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: GAP },
  pin: { lineHeight: LINE_HEIGHT },
  text: { fontFamily: FONT.medium, fontSize: ms(14), lineHeight: LINE_HEIGHT, color: COLOR },
  shrinks: { flexShrink: 1 },
  bullet: { width: ICON, textAlign: 'center' },
  measurer: { position: 'absolute', top: 0, left: -10_000, opacity: 0 },
});
