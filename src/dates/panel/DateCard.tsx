import { StyleSheet, View } from 'react-native';
import type { DateSlot } from '../../services/api/dateRecords';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { NameAndAge } from '../../ui/NameAndAge';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import { dateCardLine, dateKindLabel } from '../dateRules';
import { isMyTurn } from './datePanelRules';

/** One date of the member: with whom, when, and what it waits for. */
export function DateCard({ date, onPress }: { date: DateSlot; onPress: () => void }) {
  const { colors } = useAppTheme();
  const { them, slot_label, city } = date;
  const name = them?.name || 'Someone new';
  const age = them?.age;
  const facts = [dateKindLabel(date), slot_label, city].filter(Boolean).join(' · ');
  const line = dateCardLine(date);
  return (
    <PressableScale
      role="button"
      aria-label={`${age ? `${name}, ${age}` : name}. ${facts}. ${line}`}
      pressScale={0.985}
      onPress={onPress}
      style={[styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      <Avatar uri={them?.photos[0]} size={60} />
      <View style={styles.words}>
        <NameAndAge name={name} age={age} style={[type.subheading, { color: colors.text }]} />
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
