import { StyleSheet, View } from 'react-native';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import type { DateSlot } from '../dateRecords';
import { dateCardLine, dateKindLabel } from '../dateRules';
import { isMyTurn } from './datePanelRules';

/** One date of the member: with whom, when, and what it waits for. */
export function DateCard({ date, onPress }: { date: DateSlot; onPress: () => void }) {
  const { colors } = useAppTheme();
  const { them, slot_label, city } = date;
  const name = them ? [them.name, them.age].filter(Boolean).join(', ') : 'Someone new';
  const facts = [dateKindLabel(date), slot_label, city].filter(Boolean).join(' · ');
  const line = dateCardLine(date);
  return (
    <PressableScale
      role="button"
      aria-label={`${name}. ${facts}. ${line}`}
      pressScale={0.985}
      onPress={onPress}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <Avatar uri={them?.photos[0]} size={60} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={[type.subheading, { color: colors.text }]}>
          {name}
        </Text>
        <Text style={[type.label, { color: colors.textMuted }]}>{facts}</Text>
        <Text
          numberOfLines={2}
          style={
            isMyTurn(date) ? [type.labelStrong, { color: colors.accent }] : [type.label, { color: colors.textSoft }]
          }
        >
          {line}
        </Text>
      </View>
      <Icon name="chevron-forward" size={16} color={colors.textMuted} />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    padding: space.md,
    borderWidth: 1,
    borderRadius: radius.card,
  },
  words: { flex: 1, gap: 2 },
});
