import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import { MeetCover } from '../MeetCover';
import type { MeetEvent } from '../meetEvent';
import { formatMeetDate, formatMeetPrice } from '../meetLabels';
import { type MeetTone, meetDateBadge, meetHostLine, meetPlaceChip } from './meetCardTexts';

const COVER_HEIGHT = 196;

const TONE_FILLS: Readonly<Record<MeetTone, string>> = {
  danger: 'rgba(208,48,48,0.14)',
  warning: 'rgba(198,154,48,0.16)',
  success: 'rgba(78,138,92,0.14)',
};

interface MeetEventCardProps {
  event: MeetEvent;
  availability: string;
  /** Stays the same function: a card is drawn again only for its own news. */
  onOpen: (event: MeetEvent) => void;
}

export const MeetEventCard = memo(function MeetEventCard({ event, availability, onOpen }: MeetEventCardProps) {
  const { colors } = useAppTheme();
  const { title, city, public_location, cover_image_url } = event;
  const date = formatMeetDate(event);
  const price = formatMeetPrice(event);
  const place = public_location || city;
  const host = meetHostLine(event);
  const chip = meetPlaceChip(event);
  const badge = meetDateBadge(event);
  return (
    <PressableScale
      role="button"
      aria-label={`View ${title}`}
      accessibilityHint={[date, place, price, host, chip?.label, availability].filter(Boolean).join(', ')}
      pressScale={0.985}
      onPress={() => onOpen(event)}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <View style={styles.cover}>
        <MeetCover uri={cover_image_url} />
        <View style={styles.badges}>
          <View style={[styles.day, { backgroundColor: colors.surface }]}>
            <Text style={[styles.dayNumber, { color: colors.text }]}>{badge.day}</Text>
            <Text style={[styles.month, { color: colors.accent }]}>{badge.month}</Text>
          </View>
          {place !== '' && (
            <View style={styles.place}>
              <Icon name="location" size={13} color="#FFFFFF" />
              <Text numberOfLines={1} style={styles.placeName}>
                {place}
              </Text>
            </View>
          )}
        </View>
        <View>
          <Text numberOfLines={2} style={styles.title}>
            {title}
          </Text>
          <Text style={styles.date}>{date}</Text>
        </View>
      </View>
      <View style={styles.footer}>
        <View style={styles.chips}>
          <Chip label={price} color={colors.info} fill={colors.accentSoft} />
          {host && <Chip icon="person" label={host} color={colors.textSoft} fill={colors.surfaceMuted} />}
          {chip && (
            <Chip
              isStatus
              icon="ellipse"
              iconColor={colors[chip.tone]}
              label={chip.label}
              color={colors.text}
              fill={TONE_FILLS[chip.tone]}
            />
          )}
        </View>
        <View style={styles.availability}>
          <Text style={[type.label, { color: colors.textMuted }]}>{availability}</Text>
          <Icon name="chevron-forward" size={15} color={colors.textMuted} />
        </View>
      </View>
    </PressableScale>
  );
});

interface ChipProps {
  label: string;
  color: string;
  fill: string;
  icon?: IconName;
  iconColor?: string;
  isStatus?: boolean;
}

const Chip = ({ label, color, fill, icon, iconColor = color, isStatus = false }: ChipProps) => (
  <View style={[styles.chip, { backgroundColor: fill }]}>
    {icon && <Icon name={icon} size={isStatus ? 8 : 12} color={iconColor} />}
    <Text numberOfLines={1} style={[styles.chipLabel, isStatus && styles.status, { color }]}>
      {label}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  card: { overflow: 'hidden', marginBottom: space.lg, borderWidth: 1, borderRadius: radius.card },
  cover: {
    minHeight: COVER_HEIGHT,
    justifyContent: 'space-between',
    gap: space.lg,
    padding: space.md,
  },
  badges: { flexDirection: 'row', alignItems: 'flex-start', justifyContent: 'space-between', gap: space.md },
  day: {
    minWidth: 48,
    alignItems: 'center',
    paddingHorizontal: space.sm,
    paddingVertical: 6,
    borderRadius: radius.chip,
  },
  dayNumber: type.heading,
  month: { ...type.eyebrow, letterSpacing: 0.8 },
  place: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: 10,
    paddingVertical: 5,
    borderRadius: radius.pill,
    backgroundColor: 'rgba(20,10,20,0.5)',
  },
  placeName: { ...type.label, flexShrink: 1, color: '#FFFFFF' },
  title: { ...type.name, fontSize: 26, lineHeight: 31, color: '#FFFFFF' },
  date: { ...type.label, marginTop: 2, color: 'rgba(255,255,255,0.88)' },
  footer: { flexDirection: 'row', alignItems: 'center', gap: space.md, padding: space.md },
  chips: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  chip: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: 10,
    paddingVertical: space.xs,
    borderRadius: radius.pill,
  },
  chipLabel: { ...type.labelStrong, flexShrink: 1, fontSize: 12 },
  status: { textTransform: 'capitalize' },
  availability: { flexDirection: 'row', alignItems: 'center', gap: 2 },
});
