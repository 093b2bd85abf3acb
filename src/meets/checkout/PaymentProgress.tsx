import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { announce } from '../../device/accessibility';
import { Button } from '../../ui/Button';
import { CentredText, CentredTitle } from '../../ui/CentredWords';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { space, type } from '../../ui/tokens';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { CheckoutState, CheckoutStep } from './checkoutContext';

const TITLES = {
  restoring: 'Checking payment',
  initiating: 'Setting up payment',
  reconciling: 'Checking your payment',
  awaiting_authorization: 'Check your phone',
  awaiting_web_payment: 'Complete payment',
  processing: 'Checking payment',
};

type ProgressStep = keyof typeof TITLES;

export const isProgressStep = (step: CheckoutStep): step is ProgressStep => step in TITLES;

interface PaymentProgressProps {
  step: ProgressStep;
  state: CheckoutState;
  onOpenPage: () => void;
  onClose: () => void;
}

/** A payment is under way: what the member has to do, or is waited for. */
export function PaymentProgress({ step, state, onOpenPage, onClose }: PaymentProgressProps) {
  const { colors } = useAppTheme();
  const { method, reference, redirectUrl, page } = state;
  const isPageOpen = page === 'open';
  const isRestoring = step === 'restoring';
  const title = TITLES[step];
  const message = isRestoring ? 'Looking for a pending Paynow payment.' : state.message || 'Checking payment...';
  useEffect(() => announce(`${title}. ${message}`), [title, message]);
  return (
    <>
      <View style={styles.middle}>
        <ProgressDots color={step === 'awaiting_authorization' ? colors.gold : colors.accent} />
        <CentredTitle text={title} />
        <CentredText text={message} color="textSoft" />
        {reference && <Text style={[type.label, { color: colors.textMuted }]}>Reference {reference}</Text>}
      </View>
      {!isRestoring && (
        <View style={styles.actions}>
          {method === 'web' && redirectUrl && (
            <Button
              label={isPageOpen ? 'One moment...' : 'Resume secure checkout'}
              icon="open-outline"
              variant="secondary"
              disabled={isPageOpen}
              onPress={onOpenPage}
            />
          )}
          <Button label="Close" variant="ghost" onPress={onClose} />
        </View>
      )}
    </>
  );
}

const DOTS = [0, 1, 2];
const STEP_MS = 520;

/** A light that goes from dot to dot. */
function ProgressDots({ color }: { color: string }) {
  const reducedMotion = useReducedMotion();
  const rest = { opacity: 0.28, transform: [{ scale: 1 }] };
  const lit = { opacity: 1, transform: [{ scale: reducedMotion ? 1 : 1.25 }] };
  return (
    <View role="progressbar" aria-label="Payment in progress" style={styles.dots}>
      {DOTS.map((dot) => (
        <Animated.View
          key={dot}
          style={[
            styles.dot,
            { backgroundColor: color },
            {
              animationName: { from: rest, '10%': lit, '33%': lit, '43%': rest, to: rest },
              animationDuration: STEP_MS * DOTS.length,
              animationDelay: STEP_MS * dot,
              animationIterationCount: 'infinite',
            },
          ]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: space.sm, paddingVertical: space.lg },
  actions: { gap: space.sm },
  dots: { flexDirection: 'row', gap: space.md, marginBottom: space.lg },
  dot: { width: 12, height: 12, borderRadius: 6, opacity: 0.28 },
});
