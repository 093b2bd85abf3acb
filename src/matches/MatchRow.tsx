import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { MatchSummary } from '../services/api/matchesApi';
import { decodeHtmlEntities } from '../services/htmlEntities';
import { Avatar } from '../ui/Avatar';
import { CountBadge } from '../ui/CountBadge';
import { MAX_FONT_SCALE } from '../ui/fonts';
import { Pressable } from '../ui/Pressable';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../ui/tokens';
import { DailyMark } from './DailyMark';

export const matchName = ({ name }: MatchSummary): string => decodeHtmlEntities(name).trim() || 'Match';

const AVATAR_SIZE = 56;
const TEXT_HEIGHT = type.bodyStrong.lineHeight + type.body.lineHeight;

/** Known before it is drawn, so that the list never has to measure. */
export const matchRowHeight = (fontScale: number): number =>
  Math.ceil(Math.max(AVATAR_SIZE, TEXT_HEIGHT * Math.min(fontScale, MAX_FONT_SCALE))) + 2 * space.md;

interface MatchRowProps {
  match: MatchSummary;
  time: string;
  height: number;
  /** Both stay the same functions: a row is drawn again only for its own news. */
  onOpen: (match: MatchSummary) => void;
  onOpenProfile: (match: MatchSummary) => void;
}

/** Plain pressables and one image: hundreds of these pass under a flung list. */
export const MatchRow = memo(function MatchRow({ match, time, height, onOpen, onOpenProfile }: MatchRowProps) {
  const { colors } = useAppTheme();
  const { unread, last_message, photo_url, source } = match;
  const name = matchName(match);
  const isUnread = unread > 0;
  return (
    <View style={[styles.row, { height }]}>
      <Pressable
        role="button"
        aria-label={`${name}'s profile`}
        onPress={() => onOpenProfile(match)}
        style={({ pressed }) => [styles.photo, pressed && styles.pressed]}
      >
        <Avatar uri={photo_url} size={AVATAR_SIZE} />
      </Pressable>
      <Pressable
        role="button"
        aria-label={[name, source === 'daily' && 'Daily match', isUnread && `${unread} unread`, last_message, time]
          .filter(Boolean)
          .join(', ')}
        onPress={() => onOpen(match)}
        style={({ pressed }) => [styles.conversation, pressed && styles.pressed]}
      >
        <View style={styles.line}>
          <View style={styles.who}>
            <Text numberOfLines={1} style={[isUnread ? type.bodyStrong : styles.name, { color: colors.text }]}>
              {name}
            </Text>
            {source === 'daily' && <DailyMark label="Daily" />}
          </View>
          {/* Some phones cut off the last letter. */}
          <Text allowFontScaling={false} style={[type.caption, { color: isUnread ? colors.accent : colors.textMuted }]}>
            {`${time} `}
          </Text>
        </View>
        {(last_message !== '' || isUnread) && (
          <View style={styles.line}>
            <Text
              numberOfLines={1}
              style={[styles.preview, isUnread ? [styles.news, { color: colors.text }] : { color: colors.textMuted }]}
            >
              {last_message}
            </Text>
            {isUnread && <CountBadge count={unread} />}
          </View>
        )}
      </Pressable>
    </View>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  photo: { height: '100%', justifyContent: 'center', paddingLeft: GUTTER, paddingRight: space.md },
  conversation: {
    flex: 1,
    justifyContent: 'center',
    height: '100%',
    paddingRight: GUTTER,
    borderRadius: radius.row,
  },
  pressed: { opacity: 0.6 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  who: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.sm },
  name: { ...type.body, fontFamily: type.label.fontFamily, flexShrink: 1 },
  preview: { ...type.body, flex: 1 },
  news: { fontFamily: type.label.fontFamily },
});
