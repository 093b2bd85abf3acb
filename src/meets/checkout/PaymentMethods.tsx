import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import type { PaymentMethod } from './payment';

export function PaymentMethods({ onChoose }: { onChoose: (method: PaymentMethod) => void }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.methods}>
      <Text role="heading" style={[type.subheading, { color: colors.text }]}>
        Payment method
      </Text>
      <Method
        icon="phone-portrait-outline"
        title="EcoCash"
        badge="Recommended"
        isPrimary
        onPress={() => onChoose('ecocash')}
      />
      <Method icon="card-outline" title="Other" subtitle="Card / Bank" onPress={() => onChoose('web')} />
      <AdmissionNote />
    </View>
  );
}

/** What is bought, and who takes the money. */
export function AdmissionNote() {
  const { colors } = useAppTheme();
  return (
    <Text style={[styles.note, { color: colors.textMuted }]}>
      Admission is for a physical Livoza-hosted event and is processed securely by Paynow.
    </Text>
  );
}

interface MethodProps {
  icon: IconName;
  title: string;
  subtitle?: string;
  badge?: string;
  isPrimary?: boolean;
  onPress: () => void;
}

function Method({ icon, title, subtitle, badge, isPrimary = false, onPress }: MethodProps) {
  const { colors } = useAppTheme();
  return (
    <PressableScale
      accessibilityRole="button"
      aria-label={[title, subtitle ?? badge].join('. ')}
      onPress={onPress}
      pressScale={0.985}
      style={[
        styles.method,
        { backgroundColor: colors.surface, borderColor: isPrimary ? colors.accent : colors.border },
        isPrimary && styles.primary,
      ]}
    >
      <View style={[styles.tile, { backgroundColor: colors.accentSoft }]}>
        <Icon name={icon} size={22} color={colors.accent} />
      </View>
      <View style={styles.texts}>
        {badge && <Text style={[type.labelStrong, { color: colors.accent }]}>{badge}</Text>}
        <Text style={[type.subheading, { color: colors.text }]}>{title}</Text>
        {subtitle && <Text style={[type.label, { color: colors.textMuted }]}>{subtitle}</Text>}
      </View>
      <Icon name="chevron-forward" size={20} color={isPrimary ? colors.accent : colors.textMuted} />
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  methods: { gap: space.md },
  method: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: 76,
    padding: space.lg,
    borderWidth: 1,
    borderRadius: radius.card,
  },
  primary: { minHeight: 92, borderWidth: 1.5 },
  tile: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1 },
  note: { ...type.caption, textAlign: 'center' },
});
