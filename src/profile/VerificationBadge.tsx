import { ActivityIndicator, StyleSheet } from 'react-native';
import { Icon, type IconName } from '../ui/Icon';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import type { ThemeColors } from '../ui/themes';
import { radius, space, type } from '../ui/tokens';
import type { VerificationStatus } from './ownProfileDisplay';

interface Look {
  icon: IconName | null;
  label: string;
  tone: keyof ThemeColors;
}

const NOT_VERIFIED: Look = { icon: 'shield-outline', label: 'Not verified', tone: 'textMuted' };

const LOOKS: Readonly<Record<VerificationStatus | 'unknown', Look>> = {
  unknown: { icon: null, label: 'Checking verification...', tone: 'warning' },
  approved: { icon: 'checkmark-circle', label: 'Verified', tone: 'gold' },
  pending: { icon: 'time-outline', label: 'Verification pending', tone: 'warning' },
  rejected: NOT_VERIFIED,
  none: NOT_VERIFIED,
};

interface VerificationBadgeProps {
  status: VerificationStatus | null;
  /** Called by a tap of who isn't verified. */
  onVerify: () => void;
}

export function VerificationBadge({ status, onVerify }: VerificationBadgeProps) {
  const { colors } = useAppTheme();
  const look = LOOKS[status ?? 'unknown'];
  const { icon, label, tone } = look;
  const leadsOn = look === NOT_VERIFIED;
  return (
    <PressableScale
      role={leadsOn ? 'button' : undefined}
      disabled={!leadsOn}
      hitSlop={space.sm}
      onPress={onVerify}
      style={[styles.badge, { backgroundColor: colors.surface, borderColor: colors.border }]}
    >
      {icon ? (
        <Icon name={icon} size={16} color={colors[tone]} />
      ) : (
        <ActivityIndicator size={14} color={colors[tone]} />
      )}
      <Text style={[type.label, { color: tone === 'textMuted' ? colors.textMuted : colors.textSoft }]}>{label}</Text>
      {leadsOn && <Icon name="chevron-forward" size={12} color={colors.textMuted} />}
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 32,
    paddingHorizontal: space.md,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
});
