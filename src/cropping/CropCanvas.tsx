import { Image } from 'expo-image';
import { StyleSheet, View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import Animated, { type SharedValue, useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import { files } from '../device/files';
import { clamp, coverLayout, type Offset, type Size } from '../media/cropGeometry';
import type { PreparedPhoto } from '../media/photoCropping';

interface CropCanvasProps {
  photo: PreparedPhoto;
  frame: Size;
  /** How far the photo is dragged; the animation thread moves it, the screen reads it when it cuts. */
  drag: SharedValue<Offset>;
  enabled: boolean;
}

/** A photo that follows the finger inside the frame. */
export function CropCanvas({ photo, frame, drag, enabled }: CropCanvasProps) {
  const { width, height, left, top, maxX, maxY } = coverLayout(photo, frame, { x: 0, y: 0 });
  const start = useSharedValue<Offset>({ x: 0, y: 0 });

  const within = (x: number, y: number): Offset => {
    'worklet';
    return { x: clamp(x, -maxX, maxX), y: clamp(y, -maxY, maxY) };
  };
  const pan = Gesture.Pan()
    .enabled(enabled)
    .minDistance(1)
    .averageTouches(true)
    .onStart(() => start.set(within(drag.get().x, drag.get().y)))
    .onUpdate(({ translationX, translationY }) => {
      drag.set(within(start.get().x + translationX, start.get().y + translationY));
    });
  const moved = useAnimatedStyle(() => {
    // The frame may have changed since the photo was dragged.
    const { x, y } = within(drag.get().x, drag.get().y);
    return { transform: [{ translateX: x }, { translateY: y }] };
  });

  return (
    <GestureDetector gesture={pan}>
      <View style={StyleSheet.absoluteFill} accessible accessibilityRole="image" accessibilityLabel="Your photo">
        <Animated.View style={[styles.photo, { width, height, left, top }, moved]}>
          <Image
            source={{ uri: files.displayUri(photo.uri) }}
            cachePolicy="none"
            contentFit="fill"
            draggable={false}
            style={StyleSheet.absoluteFill}
          />
        </Animated.View>
        <View style={styles.grid}>
          {THIRDS.map((third) => (
            <View key={third} style={[styles.upright, { left: third }]} />
          ))}
          {THIRDS.map((third) => (
            <View key={third} style={[styles.level, { top: third }]} />
          ))}
        </View>
      </View>
    </GestureDetector>
  );
}

const THIRDS = ['33.333%', '66.667%'] as const;
const LINE = 'rgba(255,255,255,0.55)';

const styles = StyleSheet.create({
  photo: { position: 'absolute' },
  grid: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  upright: { position: 'absolute', top: 0, bottom: 0, width: StyleSheet.hairlineWidth, backgroundColor: LINE },
  level: { position: 'absolute', left: 0, right: 0, height: StyleSheet.hairlineWidth, backgroundColor: LINE },
});
