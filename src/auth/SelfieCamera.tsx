/*
 * Shows the front camera with a face guide and a shutter, and hands the camera to the caller when
 * the shutter is pressed. The component itself neither takes nor keeps the picture: `onTake` gets
 * the handle, and the caller reports progress through `capturing`. Its own state is whether the
 * preview is starting, ready or failed, and this decides between camera and error text and whether
 * the shutter works. The guide is drawn over the preview from its measured size.
 */
import { useRef, useState } from 'react';
import { ActivityIndicator, type LayoutRectangle, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import Svg, { Path } from 'react-native-svg';
import { FrontCamera } from '../device/camera';
import type { FrontCameraHandle } from '../device/cameraTypes';
import { StatusBar } from '../device/statusBar';
import { Button } from '../ui/Button';
import { IconButton } from '../ui/IconButton';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { control, radius, space, type } from '../ui/tokens';
import { useHardwareBack } from '../ui/wayBack';

interface SelfieCameraProps {
  title: string;
  /** What makes a good picture. */
  hint: string;
  /** Why another picture is needed; in the hint's place. */
  retake?: string;
  /**
   * While true, the shutter, the header's back button and the hardware back are all locked, so the
   * screen is not left in the middle of a picture.
   */
  capturing: boolean;
  onBack: () => void;
  onTake: (camera: FrontCameraHandle) => Promise<void>;
}

/** The front camera with a guide for the face, on the whole screen. */
export function SelfieCamera({ title, hint, retake = '', capturing, onBack, onTake }: SelfieCameraProps) {
  const camera = useRef<FrontCameraHandle>(null);
  // "failed" takes the camera out of the tree. Trying again sets "starting", which mounts a new
  // one, and that one has to report ready before the shutter works.
  const [preview, setPreview] = useState<'starting' | 'ready' | 'failed'>('starting');
  const canTake = preview === 'ready' && !capturing;
  // The handler is registered during a capture too and then does nothing, in line with the
  // disabled button in the header.
  useHardwareBack(() => {
    if (!capturing) onBack();
  });

  return (
    <SafeAreaView style={styles.screen}>
      <StatusBar style="light" />
      <View style={styles.preview}>
        {preview === 'failed' ? (
          <NoCamera onRetry={() => setPreview('starting')} />
        ) : (
          <>
            <FrontCamera
              ref={camera}
              style={StyleSheet.absoluteFill}
              onReady={() => setPreview('ready')}
              onError={() => setPreview('failed')}
            />
            <FaceGuide />
          </>
        )}
        <View style={styles.header}>
          <IconButton
            name="chevron-back"
            accessibilityLabel="Back"
            variant="overlay"
            disabled={capturing}
            onPress={onBack}
          />
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
          <View style={styles.counterweight} />
        </View>
      </View>
      <View style={styles.band}>
        {retake ? (
          <Text role="alert" aria-live="assertive" style={[styles.hint, styles.retake]}>
            {retake}
          </Text>
        ) : (
          <Text aria-live="polite" style={styles.hint}>
            {preview !== 'failed' && hint}
          </Text>
        )}
        <PressableScale
          accessibilityRole="button"
          aria-label="Take selfie"
          aria-disabled={!canTake}
          aria-busy={capturing}
          disabled={!canTake}
          onPress={() => {
            // The ref is empty whenever no camera is mounted, so it is checked before use. `void`
            // marks that the promise is not awaited here; the caller tracks the work.
            if (camera.current) void onTake(camera.current);
          }}
          style={[styles.shutter, !canTake && styles.dimmed]}
        >
          <View style={styles.shutterCore}>{capturing && <ActivityIndicator color={NIGHT} />}</View>
        </PressableScale>
      </View>
    </SafeAreaView>
  );
}

function NoCamera({ onRetry }: { onRetry: () => void }) {
  return (
    <View style={styles.noCamera}>
      <Text role="alert" style={styles.hint}>
        The camera did not open. Close other apps that use it, then try again.
      </Text>
      <Button label="Try again" variant="secondary" compact onPress={onRetry} />
    </View>
  );
}

/**
 * Used for the header's style and for the guide's position, so the oval stays clear of the title
 * if the height changes.
 */
const HEADER = control.icon + 2 * space.sm;
const GUIDE = { width: 248, height: 332 };
/** The room between the two lines of the guide. */
const LINE_GAP = 16;

/** The outline of a face: an oval that is narrower at the chin. */
function faceOutline(centre: { x: number; y: number }, { width, height }: { width: number; height: number }): string {
  // Turns units into pixels: -1 to 1 spans the full width or height around the centre. With the
  // centre at 200, 300 and a guide of 248 by 332, `at(1, -0.1)` gives "324 283.4", the widest
  // point on the right, a little above the middle.
  const at = (x: number, y: number) => `${centre.x + (x * width) / 2} ${centre.y + (y * height) / 2}`;
  return [
    `M${at(0, -1)}`,
    `C${at(0.57, -1)} ${at(1, -0.62)} ${at(1, -0.1)}`,
    `C${at(1, 0.5)} ${at(0.6, 1)} ${at(0, 1)}`,
    `C${at(-0.6, 1)} ${at(-1, 0.5)} ${at(-1, -0.1)}`,
    `C${at(-1, -0.62)} ${at(-0.57, -1)} ${at(0, -1)}Z`,
  ].join('');
}

/** Darkens all but the face. */
function FaceGuide() {
  // The size is 0 by 0 until the first `onLayout`, and nothing is drawn before the width is known.
  const [{ width, height }, setLayout] = useState<Pick<LayoutRectangle, 'width' | 'height'>>({ width: 0, height: 0 });
  // Half the header is added so that the oval sits in the middle of the room below it: with a
  // height of 500 and a header of 60 the centre is at 280, halfway between 60 and 500.
  const centre = { x: width / 2, y: (height + HEADER) / 2 };
  // A low screen has less room between the title and the words below.
  const scale = Math.min(1, Math.max(0, height - HEADER - space.md) / GUIDE.height);
  // Both sides shrink by the same factor and the shape is kept. With 249 left for the height the
  // scale is 0.75 and the guide 186 by 249; with 332 or more it stays at full size.
  const guide = { width: GUIDE.width * scale, height: GUIDE.height * scale };
  // The dark path joins this outline to a rectangle over the whole preview, and the even-odd rule
  // leaves the doubly enclosed oval unfilled. The dashed line is the same shape made smaller by
  // twice the gap, 216 by 300 at full size, which leaves 16 on each side.
  const outline = faceOutline(centre, guide);
  return (
    <View aria-hidden style={styles.guide} onLayout={({ nativeEvent }) => setLayout(nativeEvent.layout)}>
      {width > 0 && (
        <Svg width={width} height={height}>
          <Path d={`M0 0H${width}V${height}H0Z${outline}`} fill="rgba(10,5,12,0.62)" fillRule="evenodd" />
          <Path d={outline} fill="none" stroke="#FFFFFF" strokeWidth={3} />
          <Path
            d={faceOutline(centre, { width: guide.width - 2 * LINE_GAP, height: guide.height - 2 * LINE_GAP })}
            fill="none"
            stroke="rgba(255,255,255,0.45)"
            strokeWidth={1.5}
            strokeDasharray="6 8"
            strokeLinecap="round"
          />
        </Svg>
      )}
    </View>
  );
}

// Dark in both themes: the member looks at their own face, not at the app.
const NIGHT = '#0C070E';
/**
 * Half of this is the corner radius, which makes the square button a circle.
 */
const SHUTTER = 76;

/**
 * `counterweight` balances the back button so that the title stays centred. The guide lets touches
 * through, since it covers the whole preview. The hint's minimum height keeps the shutter in place
 * when the text is short or empty.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: NIGHT },
  header: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    flexDirection: 'row',
    alignItems: 'center',
    height: HEADER,
    paddingHorizontal: space.md,
  },
  title: { ...type.subheading, flex: 1, color: '#FFFFFF', textAlign: 'center' },
  counterweight: { width: control.icon },
  preview: { flex: 1, borderRadius: radius.hero, overflow: 'hidden', backgroundColor: '#1A121D' },
  guide: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  noCamera: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.lg, padding: space.xxxl },
  band: { alignItems: 'center', gap: space.md, paddingHorizontal: space.xxl, paddingVertical: space.lg },
  hint: { ...type.body, minHeight: 44, color: 'rgba(255,255,255,0.82)', textAlign: 'center' },
  retake: { ...type.bodyStrong, color: '#FF9A9A' },
  shutter: {
    width: SHUTTER,
    height: SHUTTER,
    padding: 5,
    borderWidth: 3,
    borderColor: '#FFFFFF',
    borderRadius: SHUTTER / 2,
  },
  shutterCore: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: SHUTTER / 2,
    backgroundColor: '#FFFFFF',
  },
  dimmed: { opacity: 0.5 },
});
