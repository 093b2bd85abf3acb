/*
 * Writes name, age, place, distance and last activity at the bottom of a photo, or in a column of
 * a given width beside it. `besideWidth` decides between the two: it sets the width, the size of
 * the name and whether a dark gradient lies behind the words. Place and distance are turned into
 * text here, and `HeroPlace` arranges them. Without a name nothing is drawn, not even the
 * children.
 */
import { LinearGradient } from 'expo-linear-gradient';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { getDisplayLocation, type StructuredLocation } from '../services/structuredLocation';
import { FONT } from './fonts';
import { HeroPlace } from './HeroPlace';
import { Icon } from './Icon';
import { nameSize } from './nameSize';
import { distanceLabel } from './profilePhotoFrame';
import { ms } from './scaling';
import { Text } from './Text';
import { space } from './tokens';

/**
 * One colour for each of the three `locations`: clear at the top, a light shade at 45 percent of
 * the height, the darkest at the bottom, where the white words stand.
 */
const DARKENING = ['rgba(20,10,20,0)', 'rgba(20,10,20,0.34)', 'rgba(20,10,20,0.82)'] as const;

/** The edges and the mark of a verified member. */
const AROUND_NAME = 62;
/** What a name has over the photo of the narrowest phone. */
const NARROWEST_ROOM = 246;
/**
 * Has three entries as well, since the same `locations` serve both lists.
 */
const CLEAR = ['transparent', 'transparent', 'transparent'] as const;

export interface HeroOverlayProps {
  /**
   * May hold HTML entities, which are decoded before the name is measured and shown.
   */
  name: string | null | undefined;
  age: number | null | undefined;
  location: StructuredLocation | null | undefined;
  distanceKm: number | null | undefined;
  verified: boolean;
  lastActive: string | null | undefined;
  /** Room at the bottom for controls that float over the photo. */
  heroBottomClearance: number;
  /** What the words have beside the photo; 0 where they lie over it. */
  besideWidth: number;
}

/** Tells who this is, over the lower part of a profile's first photo. */
export function HeroOverlay({
  name,
  age,
  location,
  distanceKm,
  verified = false,
  lastActive,
  heroBottomClearance = 0,
  besideWidth = 0,
  children,
}: Partial<HeroOverlayProps> & { children?: ReactNode }) {
  const shownName = decodeHtmlEntities(name);
  if (!shownName) return null;
  // An age that is missing or 0 leaves the name alone, without a comma.
  const title = age ? `${shownName}, ${age}` : shownName;
  // How much room the name has compared with the narrowest photo: a column of 308 gives (308 - 62)
  // / 246 = 1, one of 554 gives 2. Over the photo it stays 1.
  const share = besideWidth ? (besideWidth - AROUND_NAME) / NARROWEST_ROOM : 1;
  // The extra 1 makes up for the overlay reaching one beyond the frame. Floating controls raise
  // the words only if they need more than this minimum.
  const paddingBottom = Math.max(ms(18) + 1, heroBottomClearance);
  return (
    <LinearGradient
      colors={besideWidth ? CLEAR : DARKENING}
      locations={[0, 0.45, 1]}
      style={[styles.overlay, { width: besideWidth || '100%', paddingBottom }]}
    >
      <View style={styles.line}>
        <Text
          accessibilityRole="header"
          numberOfLines={3}
          style={[styles.name, nameSize(title, { fontSize: ms(31), lineHeight: ms(37), share })]}
        >
          {title}
        </Text>
        {verified && (
          <View accessible role="img" aria-label="Verified profile">
            <Icon name="checkmark-circle" size={20} color="#D4AF37" />
          </View>
        )}
      </View>
      <HeroPlace place={getDisplayLocation(location)} distance={distanceLabel(distanceKm)} />
      {lastActive && (
        <View style={styles.activity}>
          <View style={styles.dot} />
          <Text numberOfLines={1} style={styles.lastActive}>
            {lastActive}
          </Text>
        </View>
      )}
      {children}
    </LinearGradient>
  );
}

/**
 * With `pointerEvents` set to none, touches pass through to what lies beneath, and children given
 * to the overlay can't be pressed either. The name may shrink, so that a long one wraps and leaves
 * the mark beside it in view.
 */
const styles = StyleSheet.create({
  overlay: {
    position: 'absolute',
    left: 0,
    // One beyond the frame: rounding would leave a bright line under the shade.
    bottom: -1,
    gap: space.xs,
    paddingTop: ms(84),
    paddingHorizontal: ms(18),
    pointerEvents: 'none',
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: {
    flexShrink: 1,
    minWidth: 0,
    fontFamily: FONT.serif,
    color: '#FFFFFF',
    textShadowColor: 'rgba(20,10,20,0.45)',
    textShadowOffset: { width: 0, height: 1 },
    textShadowRadius: 6,
  },
  activity: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingLeft: 4 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: '#5B8C6A' },
  lastActive: {
    minWidth: ms(120),
    fontFamily: FONT.medium,
    fontSize: ms(12),
    lineHeight: ms(17),
    color: 'rgba(255,255,255,0.8)',
  },
});
