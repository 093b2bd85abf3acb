/*
 * Offers the alternatives to the emailed code: another address, a selfie check or a Support
 * review. The derived `view` decides which of them are offered, while `state.running` blocks a
 * request that is already under way. Presses go to functions that act on the shared `gate`, so the
 * panel keeps no state of its own.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';
import { AuthButton } from './authForm';
import { type EmailGate, type EmailGateState, handleSupportReview, openChangeForm, openSelfie } from './emailGate';
import type { EmailVerificationView } from './emailVerificationRules';

interface DeliveryHelpProps {
  title: string;
  gate: EmailGate;
  state: EmailGateState;
  view: EmailVerificationView;
  /** What stands between the words and the ways out. */
  children?: ReactNode;
}

/** The ways out for a member whose mail does not arrive. */
export function DeliveryHelp({ title, gate, state, view, children }: DeliveryHelpProps) {
  const { colors } = useAppTheme();
  // These flags only disable buttons. Change email and the selfie check leave the panel when
  // `view` rules them out, but the review button stays and is greyed, because its label also
  // reports how the request stands.
  const { changeEmail, review } = state.running;
  return (
    <View style={styles.panel}>
      <View style={styles.words}>
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
        {/* The answer to a request may have said it just now. */}
        {view.helpText !== state.message?.text && (
          <Text style={[styles.text, { color: colors.textMuted }]}>{view.helpText}</Text>
        )}
      </View>
      {children}
      {view.canChangeEmail && (
        <AuthButton
          label="Change email"
          icon="mail-outline"
          variant="secondary"
          disabled={changeEmail}
          onPress={() => openChangeForm(gate)}
        />
      )}
      {view.canUseSelfie && (
        <AuthButton label="Use selfie check" icon="camera-outline" onPress={() => openSelfie(gate)} />
      )}
      <AuthButton
        label={reviewLabel(view.reviewRequested, review)}
        variant="ghost"
        disabled={review || view.reviewRequested || !view.canRequestReview}
        onPress={() => handleSupportReview(gate)}
      />
    </View>
  );
}

/**
 * A finished request wins over a running one: (true, true) gives "Support review requested",
 * (false, true) gives "Requesting...". The footer link of the code view takes its label from here
 * too, so both places use the same words.
 */
export function reviewLabel(isRequested: boolean, isRunning: boolean): string {
  if (isRequested) return 'Support review requested';
  return isRunning ? 'Requesting...' : 'Request Support review';
}

const styles = StyleSheet.create({
  panel: { gap: space.md },
  words: { gap: space.xs, paddingHorizontal: space.sm, paddingVertical: space.xs },
  title: { ...type.subheading, textAlign: 'center' },
  text: { ...type.body, textAlign: 'center' },
});
