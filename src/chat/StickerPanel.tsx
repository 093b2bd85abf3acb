/*
 * Loads the stickers once on mount and shows them in a scrolling grid, handing the pressed one to
 * onPick. Until they arrive the grid is empty.
 */
import { useEffect, useState } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { CachedImage } from '../media/CachedImage';
import { getStickers, type Sticker } from '../services/stickers';
import { PressableScale } from '../ui/PressableScale';
import { space } from '../ui/tokens';

interface StickerPanelProps {
  onPick: (sticker: Sticker) => void;
  onClose: () => void;
}

/**
 * Sets both the number of columns and the width of a cell, 100 / 4 = 25%, so the two can't drift
 * apart.
 */
const COLUMNS = 4;

export function StickerPanel({ onPick }: StickerPanelProps) {
  const [stickers, setStickers] = useState<readonly Sticker[]>([]);
  useEffect(() => {
    // Joins the packs in their order and puts the member's own stickers last: packs of 2 and 3
    // with 1 own give 6 cells. No state gives an empty grid.
    getStickers(true).then(
      (state) => setStickers(state ? [...state.packs.flatMap((pack) => pack.stickers), ...state.mine] : []),
      () => {},
    );
  }, []);
  return (
    <FlatList
      data={stickers}
      numColumns={COLUMNS}
      keyboardShouldPersistTaps="always"
      keyExtractor={({ id }) => String(id)}
      contentContainerStyle={styles.content}
      renderItem={({ item }) => (
        <PressableScale
          role="button"
          aria-label={item.words || 'Sticker'}
          onPress={() => onPick(item)}
          style={styles.place}
        >
          <CachedImage uri={item.url} contentFit="contain" style={styles.sticker} backgroundCache />
        </PressableScale>
      )}
    />
  );
}

const styles = StyleSheet.create({
  content: { padding: space.sm },
  place: { width: `${100 / COLUMNS}%`, padding: space.sm },
  sticker: { width: '100%', aspectRatio: 1 },
});
