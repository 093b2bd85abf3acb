/*
 * Lays wheels out in a centred row and draws the band after them, so that it lies on top. The band
 * ignores touches, so a drag that begins on it still reaches the wheel below.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { WHEEL_HEIGHT } from './WheelColumn';
import { WHEEL_ROW_HEIGHT } from './wheelRules';

/** Wheels side by side, with a band over the rows that are chosen. */
export const WheelGroup = ({ children }: { children: ReactNode }) => (
  <View style={styles.wheels}>
    {children}
    <View style={styles.band} />
  </View>
);

/**
 * Absolute, the band takes no room in the row; it covers the stretch from two to three row heights
 * below the top.
 */
const styles = StyleSheet.create({
  wheels: { flexDirection: 'row', justifyContent: 'center', height: WHEEL_HEIGHT },
  band: {
    position: 'absolute',
    top: WHEEL_ROW_HEIGHT * 2,
    left: 0,
    right: 0,
    height: WHEEL_ROW_HEIGHT,
    borderTopWidth: 2,
    borderBottomWidth: 2,
    borderColor: '#9A579A',
    borderRadius: 8,
    backgroundColor: 'rgba(154,87,154,0.06)',
    pointerEvents: 'none',
  },
});
