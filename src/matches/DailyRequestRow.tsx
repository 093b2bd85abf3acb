import { StyleSheet, View } from 'react-native';
import type { IncomingDailyRequest } from '../services/api/dailyApi';
import { getIncomingDailyRequestExpiryStatus } from '../services/incomingRequestExpiry';
import { Avatar } from '../ui/Avatar';
import { Icon } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../ui/tokens';
import { DailyMark } from './DailyMark';
import { requestFacts, requestMessage, requestName, requestPhoto } from './dailyRequestTexts';

interface DailyRequestRowProps {
  request: IncomingDailyRequest;
  now: number;
  onReview: () => void;
}

/** Somebody who reached out, and the time that is left for an answer. */
export function DailyRequestRow({ request, now, onReview }: DailyRequestRowProps) {
  const { colors } = useAppTheme();
  const { label, urgent } = getIncomingDailyRequestExpiryStatus(request, now);
  const name = requestName(request);
  const message = requestMessage(request);
  const facts = requestFacts(request);
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityHint="Opens the request"
      aria-label={[name, 'Daily request', message, facts, label].filter(Boolean).join(', ')}
      pressScale={0.985}
      onPress={onReview}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <View>
        <Avatar uri={requestPhoto(request)} size={56} />
        <View style={[styles.heart, { backgroundColor: colors.accent, borderColor: colors.surface }]}>
          <Icon name="heart" size={12} color={colors.onAccent} />
        </View>
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={[type.bodyStrong, styles.name, { color: colors.text }]}>
            {name}
          </Text>
          <DailyMark label="Daily request" />
        </View>
        <Text numberOfLines={2} style={[type.bodyStrong, { color: colors.textSoft }]}>{`Message: ${message}`}</Text>
        {facts !== '' && (
          <Text numberOfLines={1} style={[type.label, { color: colors.textMuted }]}>
            {facts}
          </Text>
        )}
        {label && (
          <View style={styles.time}>
            <Icon
              name={urgent ? 'timer-outline' : 'time-outline'}
              size={14}
              color={urgent ? colors.danger : colors.accent}
            />
            <Text allowFontScaling={false} style={[type.label, { color: urgent ? colors.danger : colors.accent }]}>
              {`${label} `}
            </Text>
          </View>
        )}
      </View>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    marginHorizontal: GUTTER,
    marginBottom: space.md,
    padding: space.md,
    borderWidth: 1,
    borderRadius: radius.card,
  },
  words: { flex: 1, gap: 1 },
  // A long name keeps its line, and the mark goes below.
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.sm },
  name: { flexShrink: 1 },
  time: { flexDirection: 'row', alignItems: 'center', gap: space.xs, marginTop: 2 },
  heart: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderRadius: 12,
  },
});
