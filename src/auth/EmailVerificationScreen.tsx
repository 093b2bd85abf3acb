/*
 * Shows one of three views over a single gate: the form for a new address, the full-screen
 * delivery help, or the code entry. The gate is made once and holds the state in a store; each
 * render reads that state and derives a `view` from it together with the caller's inputs. Presses
 * and typing call gate functions, which get the latest callbacks through an effect. The views
 * therefore hold no copies of gate state, and a change in the store is what moves the member from
 * one to another.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { useStore } from 'zustand';
import { Card } from '../ui/Card';
import { FONT } from '../ui/fonts';
import { Icon } from '../ui/Icon';
import { MessageLine } from '../ui/MessageLine';
import { Pressable } from '../ui/Pressable';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, radius, space, type } from '../ui/tokens';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';
import { useReducedMotion } from '../ui/useReducedMotion';
import { useHardwareBack } from '../ui/wayBack';
import { AuthFrame } from './AuthFrame';
import { AuthGround } from './AuthGround';
import { AuthButton, TextLink } from './authForm';
import { ChangeEmailForm } from './ChangeEmailForm';
import { CodeField } from './CodeField';
import { DeliveryHelp, reviewLabel } from './DeliveryHelp';
import {
  type EmailGate,
  type EmailGateInputs,
  type EmailGateState,
  forgetMessage,
  handleBack,
  handleResend,
  handleSupportReview,
  handleVerify,
  openChangeForm,
  openEmailGate,
  openSelfie,
  setCode,
  setInputs,
  showCode,
  showEmailGate,
} from './emailGate';
import { CODE_LENGTH, type EmailVerificationView, viewEmailVerification } from './emailVerificationRules';

/**
 * The object is a CSS-style animation for Reanimated and stays outside the component, so each
 * render passes the same one. With reduced motion it is left out and the screen simply stands
 * there.
 */
const arrival = {
  animationName: {
    from: { opacity: 0, transform: [{ translateY: 20 }] },
    to: { opacity: 1, transform: [{ translateY: 0 }] },
  },
  animationDuration: 500,
  animationTimingFunction: 'ease-out',
} as const;

/** Stands before the app until the account's address, or its owner, is confirmed. */
export function EmailVerificationScreen(inputs: EmailGateInputs) {
  // The initializer runs on the first render only, so the gate and its state survive new props.
  // Later props reach it through `setInputs`.
  const [gate] = useState(() => openEmailGate(inputs));
  // `newEmail` is null while no change is open. An empty string still means an open form with
  // nothing typed, so the render below compares with null; a plain truth test would close the form
  // once the field was cleared.
  const state = useStore(gate.state);
  const reducedMotion = useReducedMotion();
  // Without a dependency list this runs after every render, which keeps the gate from calling
  // callbacks of an older one. It has to stand before the next effect: React runs effects in
  // order, so the gate has its inputs when it is shown.
  useEffect(() => setInputs(gate, inputs));
  useEffect(() => showEmailGate(gate), [gate]);
  // Without `onBackToSignIn` there is no handler to give, just as the views then leave out their
  // back links.
  useHardwareBack(inputs.onBackToSignIn && (() => handleBack(gate)));

  // The selfie check exists only where the caller passes a callback for it, so its presence is the
  // switch.
  const canUseSelfie = Boolean(inputs.onUseFaceFallback);
  // `email` and `canUseSelfie` come after the spread and so win over state fields of the same
  // name.
  const view = viewEmailVerification({ ...state, email: inputs.email, canUseSelfie });
  const parts = { gate, state, view, inputs };
  return (
    // The ground stands still while all else arrives.
    <AuthGround>
      <Animated.View style={[styles.screen, !reducedMotion && arrival]}>
        {state.newEmail !== null ? (
          <ChangeEmailForm gate={gate} state={state} address={view.address} />
        ) : view.help === 'instead' ? (
          <HelpView {...parts} />
        ) : (
          <CodeView {...parts} />
        )}
      </Animated.View>
    </AuthGround>
  );
}

/**
 * What both views are given. `view` is computed from `state` and `inputs` in the same render, so
 * the parts always agree with each other.
 */
interface PartProps {
  gate: EmailGate;
  state: EmailGateState;
  view: EmailVerificationView;
  inputs: EmailGateInputs;
}

/** The words, and under them the address that they are about. */
function WordsForAddress({ words, address }: { words: string; address: string }) {
  const { colors } = useAppTheme();
  return (
    <Text style={{ color: colors.textMuted }}>
      {`${words} for\n`}
      <Text style={[styles.address, { color: colors.text }]}>{address}</Text>
    </Text>
  );
}

/**
 * Takes the whole screen when `view.help` is "instead"; with "below", `CodeView` shows the same
 * `DeliveryHelp` in a card under its links. Once a review is requested, the words turn to its
 * status and a button back to the code appears.
 */
function HelpView({ gate, state, view, inputs }: PartProps) {
  const { address, reviewRequested } = view;
  const undelivered = "We couldn't deliver the latest verification email";
  // Without an address the sentence closes with a full stop instead of running on into "for" and
  // an empty line.
  const trouble = address ? <WordsForAddress words={undelivered} address={address} /> : `${undelivered}.`;
  return (
    <AuthFrame
      icon="mail-open-outline"
      title={reviewRequested ? 'Support review requested' : 'Need help with delivery?'}
      subtitle={reviewRequested ? "We'll update your account after review." : trouble}
      footer={inputs.onBackToSignIn && <BackLink label="Back to sign in" onPress={() => handleBack(gate)} />}
    >
      <DeliveryHelp
        title={reviewRequested ? 'Support review requested' : 'Choose another way to verify'}
        gate={gate}
        state={state}
        view={view}
      >
        <MessageLine {...state.message} onOutdated={() => forgetMessage(gate)} />
        {reviewRequested && (
          <AuthButton label="Back to email code" variant="secondary" onPress={() => showCode(gate)} />
        )}
      </DeliveryHelp>
    </AuthFrame>
  );
}

/**
 * Everything about the code stands in the frame's body, and the other ways out in its footer. Both
 * back links call the same `handleBack`; only their words depend on `reviewRequested`. The review
 * link goes away once a review is requested.
 */
function CodeView({ gate, state, view, inputs }: PartProps) {
  const { colors } = useAppTheme();
  // The hint about a fresh code gives up its space while the keyboard is open.
  const isTyping = useKeyboardVisible();
  const { address, reviewRequested } = view;
  // Each action has its own flag, so a running resend disables its own link and leaves the Verify
  // button alone.
  const { verify, resend, changeEmail, review } = state.running;
  return (
    <AuthFrame
      icon="mail-outline"
      title="Verify your email"
      subtitle={
        address ? (
          <WordsForAddress words="Enter the latest 6-digit code" address={address} />
        ) : (
          'Enter the latest 6-digit code from your email.'
        )
      }
      footer={
        <View style={styles.footer}>
          <TextLink
            lead="Wrong email?"
            label="Change email"
            disabled={changeEmail}
            onPress={() => openChangeForm(gate)}
          />
          {view.canUseSelfie && <TextLink label="Having problems receiving email?" onPress={() => openSelfie(gate)} />}
          {inputs.onBackToSignIn &&
            (reviewRequested ? (
              <BackLink label="Back to review" hint="Back to support review status" onPress={() => handleBack(gate)} />
            ) : (
              <BackLink label="Back to sign in" onPress={() => handleBack(gate)} />
            ))}
          {view.canRequestReview && !reviewRequested && (
            <TextLink
              lead="Still can't get it?"
              label={reviewLabel(false, review)}
              disabled={review}
              onPress={() => handleSupportReview(gate)}
            />
          )}
          {view.help === 'below' && (
            <Card style={styles.panel}>
              <DeliveryHelp
                title={reviewRequested ? 'Support review requested' : 'Need help with delivery?'}
                gate={gate}
                state={state}
                view={view}
              />
            </Card>
          )}
        </View>
      }
    >
      {!isTyping && (
        <Text style={[styles.hint, { color: colors.textMuted }]}>Need a fresh code? You can resend one below.</Text>
      )}
      <CodeField value={state.code} onChange={(text) => setCode(gate, text)} onSubmit={() => handleVerify(gate)} />
      <MessageLine {...state.message} onOutdated={() => forgetMessage(gate)} />
      <AuthButton
        label="Verify"
        disabled={verify || state.code.length !== CODE_LENGTH}
        loading={verify}
        onPress={() => handleVerify(gate)}
      />
      <TextLink
        lead="Didn't get the code?"
        label={resendLabel(state.cooldown, resend)}
        disabled={state.cooldown > 0 || resend}
        onPress={() => handleResend(gate)}
      />
    </AuthFrame>
  );
}

/**
 * The countdown comes first: 12 gives "Resend in 12s" even if a request is running. Only at 0 does
 * the running flag choose between the other two labels.
 */
function resendLabel(cooldown: number, isRunning: boolean): string {
  if (cooldown > 0) return `Resend in ${cooldown}s`;
  return isRunning ? 'Sending…' : 'Resend code';
}

/**
 * `hint` is what a screen reader says, and falls back to the visible label. "Back to review" uses
 * it to say more than the link has room for.
 */
function BackLink({ label, hint = label, onPress }: { label: string; hint?: string; onPress: () => void }) {
  const { colors } = useAppTheme();
  return (
    <Pressable role="button" aria-label={hint} onPress={onPress} style={styles.back}>
      <Icon name="chevron-back" size={16} color={colors.textMuted} />
      <Text style={[type.bodyStrong, { color: colors.textMuted }]}>{label}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  address: { fontFamily: FONT.bold },
  hint: { ...type.label, textAlign: 'center' },
  footer: { paddingTop: space.md },
  back: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: space.xs,
    minHeight: control.icon,
    paddingHorizontal: space.md,
  },
  panel: { marginTop: space.md, borderRadius: radius.hero },
});
