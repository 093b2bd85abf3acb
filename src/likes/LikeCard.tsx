import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet, View } from 'react-native';
import type { SwipeAction } from '../discovery/swipeNews';
import type { LikedYouEntry } from '../services/api/likesApi';
import { IconButton } from '../ui/IconButton';
import { useLastActiveLabel } from '../ui/lastActiveLabel';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { PersonPhoto } from './PersonPhoto';

interface LikeCardProps {
  like: LikedYouEntry;
  onOpen: () => void;
  onAnswer: (action: SwipeAction) => void;
}

const ANSWER_SIZE = 40;

/** Somebody who liked the member, with the two answers within reach. */
export function LikeCard({ like, onOpen, onAnswer }: LikeCardProps) {
  const { colors } = useAppTheme();
  const { name, photo_url, last_active } = like;
  const activity = useLastActiveLabel(last_active);
  return (
    <View style={[styles.card, { backgroundColor: colors.surfaceMuted }]}>
      <PressableScale
        accessibilityRole="button"
        aria-label={`Open ${name}'s profile`}
        pressScale={1}
        onPress={onOpen}
        style={StyleSheet.absoluteFill}
      >
        <PersonPhoto uri={photo_url} iconSize={56} transition={200} style={StyleSheet.absoluteFill} />
      </PressableScale>
      {activity !== '' && (
        <View style={styles.activity}>
          <View style={styles.dot} />
          <Text numberOfLines={1} style={styles.activityText}>
            {activity}
          </Text>
        </View>
      )}
      <LinearGradient colors={['rgba(20,10,20,0)', 'rgba(20,10,20,0.6)']} style={styles.answers}>
        <IconButton
          name="close"
          accessibilityLabel={`Pass on ${name}`}
          variant="overlay"
          size={ANSWER_SIZE}
          iconSize={22}
          onPress={() => onAnswer('pass')}
        />
        <IconButton
          name="heart"
          accessibilityLabel={`Like back ${name}`}
          variant="accent"
          size={ANSWER_SIZE}
          onPress={() => onAnswer('like')}
        />
      </LinearGradient>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { flex: 1, borderRadius: radius.card, overflow: 'hidden' },
  activity: {
    position: 'absolute',
    top: space.sm,
    left: space.sm,
    maxWidth: '80%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: space.sm,
    paddingVertical: space.xs,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(20,10,20,0.5)',
    pointerEvents: 'none',
  },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: '#7FCB92' },
  activityText: { ...type.caption, flexShrink: 1, color: '#FFFFFF' },
  answers: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    height: 72,
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'space-between',
    padding: space.sm,
    // Beside the buttons, the photo below takes the press.
    pointerEvents: 'box-none',
  },
});
