import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, { ReduceMotion, useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { announce } from '../device/accessibility';
import { FONT } from './fonts';
import { Icon } from './Icon';
import { noticeRoom } from './noticeRoom';
import { createOfflineNotice } from './offlineNotice';
import { Pressable } from './Pressable';
import { Text } from './Text';
import { control, radius, space } from './tokens';
import { useReducedMotion } from './useReducedMotion';

const GAP = 10;
const SLIDE_DISTANCE = 80;
const SLIDE = { damping: 25, stiffness: 230, mass: 1, reduceMotion: ReduceMotion.Never };
const CONTENT = '#F5E6D3';
const MESSAGE = 'No internet connection';

export function OfflineBanner() {
  const [notice] = useState(createOfflineNotice);
  const visible = useStore(notice.connection, ({ offline, dismissedAt }) => offline && dismissedAt === null);
  useEffect(() => notice.start(), [notice]);
  return visible ? <Banner onDismiss={notice.dismiss} /> : null;
}

function Banner({ onDismiss }: { onDismiss: () => void }) {
  const { top } = useSafeAreaInsets();
  const reducedMotion = useReducedMotion();
  const offset = useSharedValue(reducedMotion ? 0 : -SLIDE_DISTANCE);
  const slid = useAnimatedStyle(() => ({ transform: [{ translateY: offset.get() }] }));

  useEffect(() => announce(MESSAGE), []);
  useEffect(() => () => noticeRoom.setState(0), []);
  useEffect(() => {
    offset.set(withSpring(0, SLIDE));
  }, [offset]);

  return (
    <View
      onLayout={({ nativeEvent }) => noticeRoom.setState(GAP + nativeEvent.layout.height)}
      style={[styles.layer, { top: top + GAP }]}
    >
      <Animated.View style={[styles.pill, slid]}>
        <Icon name="cloud-offline" size={18} color={CONTENT} />
        <Text accessibilityRole="alert" style={styles.text}>
          {MESSAGE}
        </Text>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Dismiss"
          hitSlop={8}
          onPress={onDismiss}
          style={styles.close}
        >
          <Icon name="close" size={16} color={CONTENT} />
        </Pressable>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    left: 0,
    right: 0,
    zIndex: 1000,
    elevation: 1000,
    alignItems: 'center',
    // On a narrow phone the way back stays free beside it.
    paddingHorizontal: space.sm + control.icon + space.xs,
    // Of an animated view, a browser doesn't know this.
    pointerEvents: 'box-none',
  },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingVertical: space.sm,
    paddingLeft: 14,
    paddingRight: space.sm,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(179,102,179, 0.92)',
  },
  text: { flexShrink: 1, fontFamily: FONT.medium, fontSize: 13, lineHeight: 18, color: CONTENT },
  close: { width: 28, height: 28, borderRadius: 14, alignItems: 'center', justifyContent: 'center' },
});
