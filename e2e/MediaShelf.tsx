/*
 * Draws a page for a browser on which the app's photo code can be tried without its screens. The
 * query picks the view: `list` gives a long list of cached images, otherwise photos go from the
 * picker through the cropper, one at a time, into the upload queue, whose events then update the
 * shelf. The same module puts media and sign-in calls on `globalThis.mediaLab`, for scripts that
 * run in the page.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useFonts } from 'expo-font';
import { useEffect, useState } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { ProfilePhotoCropper } from '../src/cropping/ProfilePhotoCropper';
import type { PickedAsset } from '../src/device/photoLibraryTypes';
import { CachedImage } from '../src/media/CachedImage';
import { uploadChatImage, uploadCommunicationAttachment } from '../src/media/chatImageUpload';
import { getCachedImagePathSync, prefetchImages } from '../src/media/imageCache';
import {
  IMAGE_ONLY_MEDIA_TYPES,
  launchImageLibraryWithFallback,
  splitPickedImageAssets,
} from '../src/media/photoPicking';
import { completeUploadedProfilePhoto, enqueueProfilePhoto, retryQueuedProfilePhotos } from '../src/media/photoQueue';
import { getProfilePhotoQueueSnapshot, subscribeProfilePhotoQueue } from '../src/media/photoQueueNews';
import { getSession, saveSession } from '../src/services/session/sessionStore';
import { loginUser } from '../src/services/session/signInCalls';
import { Button } from '../src/ui/Button';
import { BRAND_FONT_ASSETS } from '../src/ui/fonts';
import { Text } from '../src/ui/Text';
import { ThemeProvider, useAppTheme } from '../src/ui/ThemeProvider';

const lab = {
  getCachedImagePathSync,
  prefetchImages,
  retryQueuedProfilePhotos,
  uploadChatImage,
  uploadCommunicationAttachment,
  launchImageLibraryWithFallback,
  signIn: async (email: string, password: string) => saveSession(await loginUser(email, password)),
};

declare global {
  // Must be `var`: a `let` or `const` declared here would not become a property of `globalThis`,
  // and the assignment below would not type-check.
  var mediaLab: typeof lab;
}
globalThis.mediaLab = lab;

/**
 * Read once as the module loads. `list` counts by its presence, whatever its value, and any theme
 * but 'dark' is light.
 */
const query = new URLSearchParams(location.search);

export function MediaShelf() {
  const [fontsLoaded] = useFonts({ ...BRAND_FONT_ASSETS, ...Ionicons.font });
  if (!fontsLoaded) return null;
  return (
    <SafeAreaProvider>
      <ThemeProvider lockedMode={query.get('theme') === 'dark' ? 'dark' : 'light'}>
        {query.has('list') ? <LongList /> : <Photos />}
      </ThemeProvider>
    </SafeAreaProvider>
  );
}

/** What a screen does with the queue: it shows each photo's file until the service has it. */
function Photos() {
  const { colors } = useAppTheme();
  const [picked, setPicked] = useState<PickedAsset[]>([]);
  // The photo in the cropper, as an index into `picked`. With two photos it goes 0, 1, 2, and at 2
  // there is no asset, which brings the shelf back.
  const [place, setPlace] = useState(0);
  const [items, setItems] = useState(getProfilePhotoQueueSnapshot);
  const [hosted, setHosted] = useState<string[]>([]);

  useEffect(() => {
    // Subscribed before the session is asked for, so that no event in between is missed.
    const unsubscribe = subscribeProfilePhotoQueue((event, current) => {
      setItems(current);
      if (event.type !== 'uploaded') return;
      // Built on the latest list: this effect runs once, so `hosted` read here would stay the
      // empty first one.
      setHosted((urls) => [...urls, event.remoteUrl]);
      void completeUploadedProfilePhoto(event.localUri);
    });
    // The queue shows an account its photos once the session has told who is signed in.
    void getSession().then(() => {
      setItems(getProfilePhotoQueueSnapshot());
      return retryQueuedProfilePhotos();
    });
    return unsubscribe;
  }, []);

  const pick = async () => {
    const options = { mediaTypes: IMAGE_ONLY_MEDIA_TYPES, quality: 0.8, allowsMultipleSelection: true };
    const result = await launchImageLibraryWithFallback(options);
    // Back to the first: after a round of two it still stands at 2, and a new choice of one photo
    // would show no cropper.
    setPlace(0);
    setPicked(splitPickedImageAssets(result?.assets).imageAssets);
  };
  const asset = picked[place];
  if (asset) {
    return (
      <ProfilePhotoCropper
        asset={asset}
        queueIndex={place}
        queueTotal={picked.length}
        onCancel={() => setPicked([])}
        onDone={async ({ uri, mimeType }) => {
          // The next photo comes only once this call has ended; if it fails, `place` stays and the
          // cropper keeps the same photo.
          await enqueueProfilePhoto(uri, mimeType);
          setPlace(place + 1);
        }}
      />
    );
  }
  return (
    <View style={[styles.shelf, { backgroundColor: colors.background }]}>
      <Button label="Add photos" onPress={() => void pick()} />
      {items.map(({ localUri, status, progress, errorMessage }) => (
        <View key={localUri}>
          <CachedImage uri={localUri} style={styles.photo} />
          <Text style={{ color: colors.text }}>{`${status} ${progress ?? ''} ${errorMessage ?? ''}`}</Text>
        </View>
      ))}
      {hosted.map((url) => (
        <CachedImage key={url} uri={url} accessibilityLabel="On the service" style={styles.photo} />
      ))}
    </View>
  );
}

/** As the likes and matches draw their people. */
function LongList() {
  // The addresses must differ from each other, as they are the rows' keys; with no entry the list
  // is empty.
  const urls: string[] = JSON.parse(sessionStorage.getItem('list') ?? '[]');
  return (
    <FlatList
      data={urls}
      keyExtractor={(url) => url}
      getItemLayout={(_, index) => ({ length: 72, offset: 72 * index, index })}
      renderItem={({ item, index }) => <Row url={item} name={`Member ${index + 1}`} />}
    />
  );
}

/** A component of its own: the rows that are there already are not drawn again with each new one. */
const Row = ({ url, name }: { url: string; name: string }) => (
  <View style={styles.row}>
    <CachedImage uri={url} contentFit="cover" style={styles.face} />
    <Text>{name}</Text>
  </View>
);

/**
 * A row's height of 72 must match `getItemLayout`, which places the row with index 10 at 720
 * without measuring it.
 */
const styles = StyleSheet.create({
  shelf: { flex: 1, gap: 16, padding: 20 },
  photo: { width: 96, height: 120 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, height: 72, paddingHorizontal: 20 },
  face: { width: 48, height: 48, borderRadius: 24 },
});
