import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { FlatList, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';
import { isRecent } from '../../device/isRecent';
import { getStickers, type Sticker, type StickerState, stickerCache } from '../../services/api/stickers';
import { haptic } from '../../ui/haptic';
import { LoadingSpinner } from '../../ui/LoadingSpinner';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import { useOneAtATime } from '../../ui/useOneAtATime';
import { chooseStickerPicture, makeOwnSticker, openOwnStickerMenu, takeInterruptedStickerPicture } from './ownStickers';
import { liveRecent, loadRecentStickers, type RecentSticker, rememberRecentSticker } from './recentStickers';
import { MakeCell, StickerCell, StickerImage } from './StickerCell';
import { StickerTabs } from './StickerTabs';

const COLUMNS = 4;
const SIDE = space.md;
/** How soon after the last one a press is the second half of a double tap. */
const SECOND_TAP_MS = 450;
const NO_STICKERS = 'No stickers here yet.';

/** Stands for the first place of the own stickers, where another one is made. */
const MAKE = 'make';
type Place = Sticker | typeof MAKE;

/** Lies under the field of a chat. A sticker is sent as soon as it is pressed. */
export function StickerPanel({ onPick }: { onPick: (sticker: Sticker) => void }) {
  const { colors } = useAppTheme();
  const size = Math.floor((useWindowDimensions().width - 2 * SIDE) / COLUMNS);
  const { state, problem } = useStickers();
  const [recent, setRecent] = useState<readonly RecentSticker[] | null>(null);
  const [chosenTab, setTab] = useState<string | null>(null);
  const [preview, setPreview] = useState<Sticker | null>(null);
  const pickedAt = useRef(0);
  const { isMaking, make } = useMaking(() => setTab('mine'));
  useEffect(() => void loadRecentStickers().then(setRecent), []);

  if (!state || !recent) {
    return (
      <View style={styles.middle}>
        {problem ? (
          <Text role="alert" style={[styles.text, { color: colors.textMuted }]}>
            {problem}
          </Text>
        ) : (
          <LoadingSpinner color={colors.accent} />
        )}
      </View>
    );
  }

  const sent = liveRecent(recent, state);
  const [firstPack] = state.packs;
  const tab = chosenTab ?? (sent.length === 0 && firstPack ? firstPack.slug : 'recent');
  const pick = (sticker: Sticker) => {
    if (isRecent(pickedAt.current, SECOND_TAP_MS)) return;
    pickedAt.current = Date.now();
    haptic.soft();
    // Else the first sticker sent would call up the recent ones under the finger.
    setTab(tab);
    onPick(sticker);
    void rememberRecentSticker(sticker).then(setRecent);
  };
  const hold = (sticker: Sticker) => {
    haptic.select();
    const own = tab === 'mine' && state.mine.find(({ id }) => id === sticker.id);
    if (own) openOwnStickerMenu(own);
    else setPreview(sticker);
  };
  return (
    <View style={styles.panel}>
      <StickerTabs packs={state.packs} selected={tab} onSelect={setTab} />
      <FlatList<Place>
        key={tab}
        data={placesOf(tab, state, sent)}
        numColumns={COLUMNS}
        keyboardShouldPersistTaps="always"
        keyExtractor={(place) => (place === MAKE ? MAKE : String(place.id))}
        contentContainerStyle={styles.grid}
        renderItem={({ item }) =>
          item === MAKE ? (
            <MakeCell size={size} isMaking={isMaking} onPress={make} />
          ) : (
            <StickerCell
              sticker={item}
              size={size}
              onPress={() => pick(item)}
              onHold={() => hold(item)}
              onRelease={() => setPreview(null)}
            />
          )
        }
        ListEmptyComponent={tab === 'mine' ? null : <EmptyText tab={tab} />}
        ListFooterComponent={
          tab === 'mine' && state.mine.length === 0 ? (
            <Text style={[styles.text, { color: colors.textMuted }]}>
              Make stickers from your own pictures. Only you can send them, unless you offer one to everyone.
            </Text>
          ) : null
        }
      />
      {preview && (
        <View style={[styles.cover, { backgroundColor: `${colors.background}D9` }]}>
          <View style={styles.preview}>
            <StickerImage uri={preview.url} />
          </View>
        </View>
      )}
    </View>
  );
}

function EmptyText({ tab }: { tab: string }) {
  const { colors } = useAppTheme();
  return (
    <Text style={[styles.text, { color: colors.textMuted }]}>
      {tab === 'recent' ? 'Stickers you send show here.' : NO_STICKERS}
    </Text>
  );
}

function placesOf(tab: string, { packs, mine, can_make }: StickerState, sent: readonly Sticker[]): readonly Place[] {
  if (tab === 'recent') return sent;
  if (tab === 'mine') return can_make ? [MAKE, ...mine] : mine;
  return packs.find(({ slug }) => slug === tab)?.stickers ?? [];
}

/** The stickers: those that the app has show at once, and each opening of the panel asks for them anew. */
function useStickers() {
  const state = useStore(stickerCache, (cache) => cache.state);
  const [problem, setProblem] = useState<string | null>(null);
  useEffect(() => {
    let isWanted = true;
    getStickers(true).then(
      (loaded) => isWanted && !loaded && setProblem(NO_STICKERS),
      (error: Error) => isWanted && setProblem(error.message),
    );
    return () => {
      isWanted = false;
    };
  }, []);
  return { state, problem };
}

function useMaking(onInterrupted: () => void) {
  const { running, run } = useOneAtATime<'make'>();
  const make = () =>
    run('make', async () => {
      const picture = await chooseStickerPicture();
      if (picture) await makeOwnSticker(picture);
    });
  const goOn = useEffectEvent((picture: string | undefined) => {
    if (!picture) return;
    onInterrupted();
    run('make', () => makeOwnSticker(picture));
  });
  useEffect(() => void takeInterruptedStickerPicture().then((picture) => goOn(picture)), []);
  return { isMaking: running !== null, make };
}

const styles = StyleSheet.create({
  panel: { flex: 1 },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  grid: { paddingHorizontal: SIDE, paddingBottom: space.md },
  text: { ...type.label, padding: space.xl, textAlign: 'center' },
  cover: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.row,
    pointerEvents: 'none',
  },
  preview: { width: 200, height: 200 },
});
