import { Image } from 'expo-image';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, useWindowDimensions, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { showAlert } from '../device/alert';
import { discardFile } from '../device/discardFile';
import { files } from '../device/files';
import type { PickedAsset } from '../device/photoLibraryTypes';
import { cropFrame } from '../media/cropGeometry';
import {
  type CroppedPhoto,
  cutPhoto,
  discardPreparedPhoto,
  type PreparedPhoto,
  preparePhoto,
} from '../media/photoCropping';
import { Icon } from '../ui/Icon';
import { LoadingSpinner } from '../ui/LoadingSpinner';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { useReducedMotion } from '../ui/useReducedMotion';
import { useHardwareBack } from '../ui/wayBack';
import { CropCanvas } from './CropCanvas';
import { CropHeader } from './CropHeader';

interface ProfilePhotoCropperProps {
  asset: PickedAsset;
  /** The photo's place among those picked together, from 0. */
  queueIndex?: number;
  queueTotal?: number;
  onCancel: () => void;
  onDone: (photo: CroppedPhoto) => void | Promise<void>;
}

/** Full screen: the member chooses what a picked photo shows, looks at the result and hands it over. */
export const ProfilePhotoCropper = (props: ProfilePhotoCropperProps) => (
  <Cropper key={`${props.queueIndex} ${props.asset.uri}`} {...props} />
);

type Preparation = { phase: 'preparing' } | { phase: 'ready'; photo: PreparedPhoto } | { phase: 'failed' };

const RETRY_TEXT = 'Please try again or choose a different photo.';

function Cropper({ asset, queueIndex = 0, queueTotal = 1, onCancel, onDone }: ProfilePhotoCropperProps) {
  const { colors } = useAppTheme();
  const insets = useSafeAreaInsets();
  const frame = cropFrame(useWindowDimensions());
  const reducedMotion = useReducedMotion();
  const [preparation, setPreparation] = useState<Preparation>({ phase: 'preparing' });
  const [reviewed, setReviewed] = useState<CroppedPhoto | null>(null);
  const [busy, setBusy] = useState(false);
  const drag = useSharedValue({ x: 0, y: 0 });
  const shown = useRef(true);

  const { uri, width, height } = asset;
  useEffect(() => {
    shown.current = true;
    const preparing = preparePhoto({ uri, width, height });
    preparing.then(
      (photo) => shown.current && setPreparation({ phase: 'ready', photo }),
      () => shown.current && setPreparation({ phase: 'failed' }),
    );
    return () => {
      shown.current = false;
      preparing.then(discardPreparedPhoto, () => {});
    };
  }, [uri, width, height]);

  const runAlone = async <Result,>(
    work: () => Promise<Result>,
    failureTitle: string,
    take: (result: Result) => void = () => {},
  ) => {
    setBusy(true);
    try {
      // Its result shows together with the end of the wait: a way back that is seen can be gone.
      take(await work());
    } catch {
      if (shown.current) showAlert({ title: failureTitle, message: RETRY_TEXT });
    }
    setBusy(false);
  };
  const cut = (photo: PreparedPhoto) =>
    runAlone(() => cutPhoto(photo, frame, drag.get()), "Couldn't edit photo", setReviewed);
  const handOver = (photo: CroppedPhoto) => runAlone(async () => onDone(photo), 'Photo upload failed');

  const photo = preparation.phase === 'ready' ? preparation.photo : null;
  const cropAgain = (cropped: CroppedPhoto) => {
    setReviewed(null);
    discardFile(cropped.uri);
  };
  const goBack = reviewed ? () => cropAgain(reviewed) : onCancel;
  useHardwareBack(() => {
    if (!busy) goBack();
  });
  const place = queueTotal > 1 ? `Photo ${queueIndex + 1} of ${queueTotal}` : null;
  return (
    <GestureHandlerRootView
      style={[
        styles.screen,
        { backgroundColor: colors.background, paddingTop: insets.top, paddingBottom: insets.bottom },
      ]}
    >
      {reviewed ? (
        <CropHeader
          title="Review Photo"
          subtitle={place}
          back={{ label: 'Back', disabled: busy, onPress: goBack }}
          next={{ label: 'Use', disabled: busy, onPress: () => void handOver(reviewed) }}
        />
      ) : (
        <CropHeader
          title="Edit Photo"
          subtitle={place}
          back={{ label: 'Cancel', disabled: busy, onPress: goBack }}
          next={{ label: 'Done', disabled: busy || !photo, onPress: () => photo && void cut(photo) }}
        />
      )}
      <View style={styles.stage}>
        <View style={[styles.frame, frame, { backgroundColor: colors.surfaceMuted }]}>
          {preparation.phase === 'preparing' && <LoadingSpinner size="large" color={colors.accent} />}
          {preparation.phase === 'failed' && (
            <Text style={[styles.failure, { color: colors.textMuted }]}>
              This photo could not be prepared. Please choose a different one.
            </Text>
          )}
          {/* Stays under the result, which looks the same: nothing flashes while that one loads. */}
          {photo && (
            <View aria-hidden={Boolean(reviewed)} style={StyleSheet.absoluteFill}>
              <CropCanvas photo={photo} frame={frame} drag={drag} enabled={!busy && !reviewed} />
            </View>
          )}
          {reviewed && (
            <Image
              source={{ uri: files.displayUri(reviewed.uri) }}
              cachePolicy="none"
              contentFit="cover"
              transition={reducedMotion ? 0 : 120}
              accessible
              accessibilityLabel="Your photo as it will appear"
              style={StyleSheet.absoluteFill}
            />
          )}
          {busy && (
            <View style={styles.busy}>
              <ActivityIndicator size="large" color="#FFFFFF" />
            </View>
          )}
        </View>
        {/* Keeps its room in the review, so that the photo stays where it was. */}
        <View aria-hidden={Boolean(reviewed)} style={[styles.tip, reviewed && styles.hidden]}>
          <Icon name="hand-left-outline" size={20} color={colors.textMuted} />
          <Text style={[styles.tipText, { color: colors.textMuted }]}>
            Drag the photo to choose what appears in your profile.
          </Text>
        </View>
      </View>
    </GestureHandlerRootView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  stage: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.lg, paddingBottom: space.xxl },
  frame: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden', borderRadius: radius.row },
  failure: { ...type.body, textAlign: 'center', paddingHorizontal: space.xxxl },
  busy: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(0,0,0,0.45)',
  },
  tip: { alignItems: 'center', gap: space.xs },
  tipText: { ...type.label, maxWidth: 220, textAlign: 'center' },
  hidden: { opacity: 0 },
});
