import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { CachedImage } from '../../media/CachedImage';
import type { StickerPack } from '../../services/api/stickers';
import { haptic } from '../../ui/haptic';
import { Icon, type IconName } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, radius, space } from '../../ui/tokens';

interface StickerTabsProps {
  packs: readonly StickerPack[];
  /** "recent", "mine" or a pack's slug. */
  selected: string;
  onSelect: (tab: string) => void;
}

export function StickerTabs({ packs, selected, onSelect }: StickerTabsProps) {
  const { colors } = useAppTheme();
  const tab = (name: string, label: string, children: ReactNode) => (
    <PressableScale
      key={name}
      role="tab"
      aria-label={label}
      aria-selected={name === selected}
      onPress={() => {
        haptic.select();
        onSelect(name);
      }}
      style={[styles.tab, name === selected && { backgroundColor: colors.accentSoft }]}
    >
      {children}
    </PressableScale>
  );
  const icon = (name: string, drawn: IconName) => (
    <Icon name={drawn} size={22} color={name === selected ? colors.accent : colors.textMuted} />
  );
  return (
    <ScrollView
      horizontal
      role="tablist"
      keyboardShouldPersistTaps="always"
      showsHorizontalScrollIndicator={false}
      style={styles.bar}
      contentContainerStyle={styles.tabs}
    >
      {tab('recent', 'Recent', icon('recent', 'time-outline'))}
      {packs.map(({ slug, name, icon_url }) =>
        tab(
          slug,
          name,
          <CachedImage uri={icon_url} contentFit="contain" cachePolicy="memory-disk" style={styles.packIcon} />,
        ),
      )}
      {tab('mine', 'Your stickers', icon('mine', 'happy-outline'))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0 },
  tabs: { gap: space.xs, paddingHorizontal: space.md, paddingVertical: 2 },
  tab: {
    width: control.icon,
    height: control.icon,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.chip,
  },
  packIcon: { width: 30, height: 30 },
});
