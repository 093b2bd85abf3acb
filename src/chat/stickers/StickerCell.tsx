import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import Animated, { FadeIn } from 'react-native-reanimated';
import { CachedImage } from '../../media/CachedImage';
import type { OwnSticker, Sticker } from '../../services/api/stickers';
import { Icon, type IconName } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, type } from '../../ui/tokens';

interface StickerCellProps {
  sticker: Sticker | OwnSticker;
  size: number;
  onPress: () => void;
  onHold: () => void;
  onRelease?: () => void;
}

const INSET = 6;
const HOLD_MS = 280;

export function StickerCell({ sticker, size, onPress, onHold, onRelease }: StickerCellProps) {
  const offerStatus = 'offer_status' in sticker ? sticker.offer_status : null;
  return (
    <PressableScale
      role="button"
      aria-label={sticker.words ? `Send sticker: ${sticker.words}` : 'Send sticker'}
      onPress={onPress}
      onLongPress={onHold}
      delayLongPress={HOLD_MS}
      onPressOut={onRelease}
      style={[styles.cell, { width: size, height: size }]}
    >
      <StickerImage uri={sticker.url} />
      {offerStatus && <OfferBadge status={offerStatus} />}
    </PressableScale>
  );
}

/** How soon a sticker comes that the phone has: nothing needs to stand in its place. */
const KNOWN_MS = 200;

/** The image view keeps stickers itself: the same few show again and again. */
export function StickerImage({ uri }: { uri: string }) {
  const [isLoading, setIsLoading] = useState(true);
  return (
    <View style={styles.image}>
      {isLoading && (
        <Animated.View entering={FadeIn.delay(KNOWN_MS)} style={StyleSheet.absoluteFill}>
          <Skeleton height="100%" />
        </Animated.View>
      )}
      <CachedImage
        uri={uri}
        contentFit="contain"
        cachePolicy="memory-disk"
        transition={120}
        style={styles.image}
        onLoadEnd={() => setIsLoading(false)}
      />
    </View>
  );
}

const OFFER_ICONS: Readonly<Record<string, IconName>> = { approved: 'people', rejected: 'alert-circle' };

function OfferBadge({ status }: { status: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.badge, { backgroundColor: colors.surfaceElevated }]}>
      <Icon
        name={OFFER_ICONS[status] ?? 'time-outline'}
        size={13}
        color={status === 'rejected' ? colors.danger : colors.textMuted}
      />
    </View>
  );
}

interface MakeCellProps {
  size: number;
  isMaking: boolean;
  onPress: () => void;
}

export function MakeCell({ size, isMaking, onPress }: MakeCellProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.cell, { width: size, height: size }]}>
      <PressableScale
        role="button"
        aria-label="Make a sticker"
        aria-busy={isMaking}
        disabled={isMaking}
        onPress={onPress}
        style={[styles.make, { backgroundColor: colors.accentSoft }]}
      >
        {isMaking ? (
          <ActivityIndicator color={colors.accent} />
        ) : (
          <>
            <Icon name="add" size={24} color={colors.accent} />
            <Text style={[type.labelStrong, { color: colors.info }]}>Make</Text>
          </>
        )}
      </PressableScale>
    </View>
  );
}

const styles = StyleSheet.create({
  cell: { padding: INSET },
  image: { width: '100%', height: '100%' },
  badge: {
    position: 'absolute',
    right: 2,
    bottom: 2,
    width: 22,
    height: 22,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
  },
  make: { flex: 1, alignItems: 'center', justifyContent: 'center', borderRadius: radius.row },
});
