import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { announce } from '../../device/accessibility';
import { Button } from '../../ui/Button';
import { haptic } from '../../ui/haptic';
import { Icon, type IconName } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import type { CheckoutStep } from './checkoutContext';

const OUTCOMES = {
  confirmed: { title: "You're going", icon: 'checkmark', tone: 'success' },
  review: { title: 'Payment needs review', icon: 'time-outline', tone: 'warning' },
  refresh_required: { title: 'Event details changed', icon: 'calendar-outline', tone: 'accent' },
  retry_allowed: { title: 'Ready to try again', icon: 'refresh', tone: 'accent' },
} as const satisfies Partial<Record<CheckoutStep, { title: string; icon: IconName; tone: string }>>;

type OutcomeStep = keyof typeof OUTCOMES;

export const isOutcomeStep = (step: CheckoutStep): step is OutcomeStep => step in OUTCOMES;

interface CheckoutOutcomeProps {
  step: OutcomeStep;
  message: string;
  onOpenTicket: () => void;
  onTryAgain: () => void;
  onClose: () => void;
}

/** How it ended, and the way on. */
export function CheckoutOutcome({ step, message, onOpenTicket, onTryAgain, onClose }: CheckoutOutcomeProps) {
  const { colors } = useAppTheme();
  const { title, icon, tone } = OUTCOMES[step];
  useEffect(() => announce(`${title}. ${message}`), [title, message]);
  useEffect(() => {
    if (step === 'confirmed') haptic.success();
  }, [step]);
  const forward = {
    confirmed: { label: 'Open QR ticket', onPress: onOpenTicket },
    retry_allowed: { label: 'Try again', onPress: onTryAgain },
    review: null,
    refresh_required: null,
  }[step];
  return (
    <>
      <View style={styles.middle}>
        <View style={[styles.emblem, { backgroundColor: colors[tone] }]}>
          <Icon name={icon} size={36} color="#FFFFFF" />
        </View>
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        <Text style={[styles.message, { color: colors.textSoft }]}>{message}</Text>
      </View>
      <View style={styles.actions}>
        {forward && <Button {...forward} />}
        <Button label="Back to event" variant={forward ? 'ghost' : 'primary'} onPress={onClose} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.sm, paddingVertical: space.lg },
  emblem: {
    width: 72,
    height: 72,
    marginBottom: space.sm,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { ...type.display, fontSize: 28, lineHeight: 34, textAlign: 'center' },
  message: { ...type.body, maxWidth: 320, textAlign: 'center' },
  actions: { gap: space.sm },
});
