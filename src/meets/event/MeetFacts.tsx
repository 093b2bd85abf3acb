import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card } from '../../ui/Card';
import { Icon, type IconName } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';

export interface MeetFact {
  icon: IconName;
  /** What the fact answers. */
  label: string;
  value: string;
  /** Nothing that the member has to remember. */
  isAside?: boolean;
  onPress?: () => void;
}

/** What a member wants to know first, one line each. */
export function MeetFacts({ facts }: { facts: readonly MeetFact[] }) {
  const { colors } = useAppTheme();
  return (
    <Card style={styles.card}>
      {facts.map((fact, index) => (
        <View key={fact.label} style={index > 0 && [styles.line, { borderTopColor: colors.border }]}>
          <Fact {...fact} />
        </View>
      ))}
    </Card>
  );
}

function Fact({ icon, label, value, isAside = false, onPress }: MeetFact) {
  const { colors } = useAppTheme();
  const content: ReactNode = (
    <>
      <View style={[styles.chip, { backgroundColor: colors.accentSoft }]}>
        <Icon name={icon} size={18} color={colors.accent} />
      </View>
      <View style={styles.texts}>
        <Text style={[type.eyebrow, { color: colors.textMuted }]}>{label}</Text>
        <Text style={isAside ? [type.label, { color: colors.textSoft }] : [type.bodyStrong, { color: colors.text }]}>
          {value}
        </Text>
      </View>
      {onPress && <Icon name="open-outline" size={18} color={colors.textMuted} />}
    </>
  );
  if (!onPress) return <View style={styles.fact}>{content}</View>;
  return (
    <PressableScale
      accessibilityRole="link"
      accessibilityHint="Opens the map"
      aria-label={`${label}. ${value}`}
      onPress={onPress}
      pressScale={0.985}
      style={styles.fact}
    >
      {content}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  card: { gap: 0, padding: 0, overflow: 'hidden' },
  line: { borderTopWidth: StyleSheet.hairlineWidth },
  fact: { flexDirection: 'row', alignItems: 'center', gap: space.md, padding: space.lg },
  chip: { width: 40, height: 40, borderRadius: 20, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 3 },
});
