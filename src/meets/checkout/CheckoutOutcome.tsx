/*
 * Shows how a ticket payment ended, with an emblem, words and one or two buttons. One table names
 * the steps that count as an end, and both the step type and its runtime test derive from it, so a
 * parent can narrow its step before it renders this. Title and look follow from the step, while
 * the message comes from the parent.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { announce } from '../../device/accessibility';
import { Button } from '../../ui/Button';
import { CentredText, CentredTitle, Emblem } from '../../ui/CentredWords';
import { haptic } from '../../ui/haptic';
import type { IconName } from '../../ui/Icon';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space } from '../../ui/tokens';
import type { CheckoutStep } from './checkoutContext';

/**
 * The check against CheckoutStep catches a misspelt step, while the exact tones are kept, so that
 * they can index the theme's colours.
 */
const OUTCOMES = {
  confirmed: { title: "You're going", icon: 'checkmark', tone: 'success' },
  review: { title: 'Payment needs review', icon: 'time-outline', tone: 'warning' },
  refresh_required: { title: 'Event details changed', icon: 'calendar-outline', tone: 'accent' },
  retry_allowed: { title: 'Ready to try again', icon: 'refresh', tone: 'accent' },
} as const satisfies Partial<Record<CheckoutStep, { title: string; icon: IconName; tone: string }>>;

type OutcomeStep = keyof typeof OUTCOMES;

/**
 * A step such as 'method' is no key of the table and gives false.
 */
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
  // Kept apart from the announcement, so that a changed message alone doesn't repeat the haptic.
  useEffect(() => {
    if (step === 'confirmed') haptic.success();
  }, [step]);
  // Null marks an outcome that leaves the member nothing more to do here; going back to the event
  // then becomes the primary button.
  const forward = {
    confirmed: { label: 'Open QR ticket', onPress: onOpenTicket },
    retry_allowed: { label: 'Try again', onPress: onTryAgain },
    review: null,
    refresh_required: null,
  }[step];
  return (
    <>
      <View style={styles.middle}>
        <Emblem icon={icon} iconSize={36} color="#FFFFFF" fill={colors[tone]} />
        <CentredTitle text={title} />
        <CentredText text={message} color="textSoft" />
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
  actions: { gap: space.sm },
});
