import { StyleSheet, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { ms } from '../../ui/scaling';
import { Text } from '../../ui/Text';
import { radius, space, type } from '../../ui/tokens';
import { MeetCover } from '../MeetCover';

/** The number of letters from which on a title is drawn smaller: it would fill a small screen. */
const LONG_TITLE = 48;

interface MeetHeroProps {
  cover: string | null | undefined;
  host: string;
  title: string;
  place: string;
}

/** The event's picture with its name on it; the picture grows with a long name. */
export function MeetHero({ cover, host, title, place }: MeetHeroProps) {
  return (
    <View style={styles.hero}>
      <MeetCover uri={cover} />
      {!cover && <Icon name="sparkles" size={ms(140)} color="rgba(255,255,255,0.08)" style={styles.ornament} />}
      <Text style={styles.host}>{host}</Text>
      <Text role="heading" style={[styles.title, title.length > LONG_TITLE && styles.longTitle]}>
        {title}
      </Text>
      <View style={styles.line}>
        <Icon name="location" size={15} color="#FFFFFF" />
        <Text style={styles.place}>{place}</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  hero: {
    minHeight: ms(270),
    justifyContent: 'flex-end',
    gap: space.sm,
    padding: space.xl,
    paddingTop: ms(96),
    borderRadius: radius.hero,
    overflow: 'hidden',
  },
  ornament: { position: 'absolute', top: ms(14), right: ms(10) },
  host: { ...type.eyebrow, color: 'rgba(255,255,255,0.86)' },
  title: { ...type.name, color: '#FFFFFF' },
  longTitle: { fontSize: 24, lineHeight: 29 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  place: { ...type.label, flexShrink: 1, color: '#FFFFFF' },
});
