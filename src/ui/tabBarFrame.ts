import { useFocusEffect } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { Animated, Easing, Keyboard, type NativeScrollEvent, type NativeSyntheticEvent } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { isScreenReaderOn, subscribeToScreenReader } from '../device/accessibility';
import { HAS_NATIVE_DRIVER } from '../device/nativeDriver';
import { createListeners } from '../services/listeners';
import { AT_TOP, followScroll } from './scrollHideRule';
import { isMotionReduced } from './useReducedMotion';

const BODY_HEIGHT = 64;
const MIN_BOTTOM_PADDING = 8;
const SLIDE_MS = 220;
const SCROLL_EVENT_MS = 16;

/** The bar's height on a phone without a bottom inset. */
export const TAB_BAR_HEIGHT = BODY_HEIGHT + MIN_BOTTOM_PADDING;

/** Takes the place of the navigator's own tab bar or back button, on a platform that has one. */
export const platformTabBar = undefined;
export const platformHeaderLeft = undefined;

// The navigator draws its bar with React Native's own animated view, which only follows React Native's own values.
let slide = new Animated.Value(0);
let hidden = false;
let screenReaderOn = false;

const goneListeners = createListeners<[]>();

/** Tells each time that the bar has given way, until the returned function is called. */
export const onTabBarGone = goneListeners.add;

function noteScreenReader(on: boolean): void {
  screenReaderOn = on;
  if (on) setTabBarHidden(false);
}

isScreenReaderOn().then(noteScreenReader, () => {});
subscribeToScreenReader(noteScreenReader);

export function setTabBarHidden(wanted: boolean): void {
  const next = wanted && !screenReaderOn;
  if (next === hidden) return;
  hidden = next;
  Animated.timing(slide, {
    toValue: hidden ? 1 : 0,
    duration: isMotionReduced() ? 0 : SLIDE_MS,
    easing: Easing.out(Easing.cubic),
    useNativeDriver: HAS_NATIVE_DRIVER,
  }).start(({ finished }) => {
    if (finished && next) goneListeners.tell();
  });
}

export function tabBarSize(bottomInset: number): { paddingBottom: number; height: number } {
  const paddingBottom = Math.max(MIN_BOTTOM_PADDING, bottomInset);
  return { paddingBottom, height: BODY_HEIGHT + paddingBottom };
}

const slideOver = (distance: number) => slide.interpolate({ inputRange: [0, 1], outputRange: [0, distance] });

export function useTabBarFrame() {
  const size = tabBarSize(useSafeAreaInsets().bottom);
  return { ...size, slide: slideOver(size.height + 1) };
}

function beginInPlace(): void {
  // Set to its place, the old value would leave it again: the phone has yet to tell where it was stopped.
  slide = new Animated.Value(0);
  hidden = false;
}

/** For the bar itself. A gate that closes over a hidden one stops it on its way back: the next begins in its place. */
export function useNewTabBar() {
  useState(beginInPlace);
  return useTabBarFrame();
}

/** The vertical offset of a control that floats above the bar and sinks when the bar goes. */
export function useTabBarFollowSlide() {
  const { bottom } = useSafeAreaInsets();
  return slideOver(Math.max(0, tabBarSize(bottom).height - bottom));
}

/** The opacity of what floats over a list and gives way to a reader, as the bar does. */
export const fadeWithTabBar = () => slide.interpolate({ inputRange: [0, 1], outputRange: [1, 0] });

export function useTabBarHideOnScroll() {
  const [list] = useState(createListFollower);
  useFocusEffect(list.whileFocused);
  useEffect(() => {
    const subscription = Keyboard.addListener('keyboardDidHide', list.show);
    return () => subscription.remove();
  }, [list]);
  return { scrollProps: list.scrollProps, resetTabBar: list.reset };
}

function createListFollower() {
  let trail = AT_TOP;
  let focused = false;

  const show = () => {
    trail = { ...trail, travelled: 0 };
    setTabBarHidden(false);
  };

  return {
    show,
    reset: () => {
      trail = AT_TOP;
      if (focused) setTabBarHidden(false);
    },
    whileFocused: () => {
      focused = true;
      return () => {
        focused = false;
        show();
      };
    },
    scrollProps: {
      scrollEventThrottle: SCROLL_EVENT_MS,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
        // A list left while it glides must not hide the bar under the next screen.
        if (!focused) return;
        const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
        const next = followScroll(trail, {
          offset: contentOffset.y,
          range: contentSize.height - layoutMeasurement.height,
        });
        trail = next.trail;
        if (next.bar !== 'stay') setTabBarHidden(next.bar === 'hide');
      },
    },
  };
}
