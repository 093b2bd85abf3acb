/*
 * Leads through password recovery one step at a time, in the order that the flow object decides.
 * The flow is opened once from the route's parameters; its store holds the current step, the typed
 * fields, the error and the busy flag. Each step component reads that store and reports typing and
 * presses to the flow's functions, and a changed `step.name` makes the switch below draw another
 * screen. Texts are looked up by the flow's mode, so the modes can share the same steps.
 */
import { useRoute } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { useStore } from 'zustand';
import { MessageLine } from '../ui/MessageLine';
import { PasswordField, TextField } from '../ui/TextField';
import { useGoBack } from '../ui/wayBack';
import { AuthFrame } from './AuthFrame';
import { AuthOutcome } from './AuthOutcome';
import { AuthButton, KnownAddress } from './authForm';
import { CodeField } from './CodeField';
import {
  canContinue,
  type ForgotPassword,
  forgetError,
  handleBack,
  handleResetPassword,
  handleSendCode,
  handleVerifyCode,
  openForgotPassword,
  openUsernameRecoveryCamera,
  readForgotPasswordParams,
  setCode,
  setFields,
  submitUsernameRecoverySelfie,
} from './forgotPassword';
import { FORGOT_PASSWORD_TEXTS } from './forgotPasswordTexts';
import { NewPasswordFields } from './NewPasswordFields';
import { SelfieCamera } from './SelfieCamera';
import { SelfieProgress } from './SelfieProgress';

/** A new password for a member who forgot the old one, has none yet, or has no address to send a code to. */
export function ForgotPasswordScreen() {
  const { mode, email } = readForgotPasswordParams(useRoute().params);
  // The flow keeps the mode it was opened with, because the initializer does not run again for new
  // parameters. That is why everything below reads `flow.mode` and not `mode`.
  const [flow] = useState(() => openForgotPassword(mode, email));
  const { step, busy } = useStore(flow.state);
  const leave = useGoBack();
  // Back is first offered to the flow, which may handle it by itself. Only when `handleBack`
  // returns something falsy does the screen close.
  const onBack = () => {
    if (!handleBack(flow)) leave();
  };
  useEffect(() => {
    // An address that arrives or changes later is still copied into the fields. The check keeps a
    // missing one from wiping what the member has typed.
    if (email) setFields(flow, { email });
  }, [flow, email]);

  const texts = FORGOT_PASSWORD_TEXTS[flow.mode];
  const parts = { flow, onBack };
  // The first step depends on the mode: recovery by username asks for saved details, the other
  // modes for an address. On the camera step `busy` also serves as `capturing`, which locks the
  // shutter and the ways back.
  switch (step.name) {
    case 'request':
      return flow.mode === 'username_recovery' ? <RecoveryDetailsStep {...parts} /> : <EmailStep {...parts} />;
    case 'verify':
      return <CodeStep {...parts} />;
    case 'camera':
      return (
        <SelfieCamera
          title="Selfie recovery"
          hint="Keep your full face inside the guide and use good lighting."
          retake={step.retake}
          capturing={busy}
          onBack={onBack}
          onTake={(camera) => submitUsernameRecoverySelfie(flow, camera)}
        />
      );
    case 'processing':
      return (
        <SelfieProgress
          title="Checking your selfie"
          text="The camera is closed while we compare your selfie with saved face evidence."
          onBack={onBack}
        />
      );
    // "Check details and try again" calls `handleBack` directly and ignores its result, so this
    // button never leaves the screen. "Back to login" leaves at once, without asking the flow.
    case 'manual_review':
      return (
        <AuthOutcome icon="person-outline" title="Recovery not completed" subtitle={step.message} onBack={onBack}>
          <AuthButton label="Check details and try again" onPress={() => handleBack(flow)} />
          <AuthButton label="Back to login" variant="secondary" onPress={leave} />
        </AuthOutcome>
      );
    case 'password':
      return <NewPasswordStep {...parts} />;
    case 'done':
      return (
        <AuthOutcome icon="checkmark-circle-outline" tone="success" {...texts.done} onBack={onBack}>
          <AuthButton label={texts.done.button} onPress={leave} />
        </AuthOutcome>
      );
  }
}

/**
 * `onBack` is the shared handler from the screen, so every step goes back by the same rule: first
 * within the flow, then out of it.
 */
interface StepProps {
  flow: ForgotPassword;
  onBack: () => void;
}

/**
 * The message and main button that the form steps have in common. It reads the store itself, so a
 * step passes only a label and an action, and `canContinue` judges from the state and mode whether
 * the button may be pressed.
 */
function StepButton({ flow, label, onPress }: { flow: ForgotPassword; label: string; onPress: () => void }) {
  const state = useStore(flow.state);
  return (
    <>
      <MessageLine text={state.error} onOutdated={() => forgetError(flow)} />
      <AuthButton label={label} disabled={!canContinue(state, flow.mode)} loading={state.busy} onPress={onPress} />
    </>
  );
}

/**
 * In `set_password` mode the address is shown but cannot be edited, and a general sentence stands
 * in when it is empty. Otherwise the member types it, and the keyboard's submit does the same as
 * the button.
 */
function EmailStep({ flow, onBack }: StepProps) {
  // `button` is taken out so that the rest can be spread into the frame as its props.
  const { button, ...head } = FORGOT_PASSWORD_TEXTS[flow.mode].request;
  const { email } = useStore(flow.state).fields;
  return (
    <AuthFrame {...head} onBack={onBack}>
      {flow.mode === 'set_password' ? (
        <KnownAddress
          label="Verification email"
          text={email || "We'll use the email already linked to this account."}
        />
      ) : (
        <TextField
          label="Email address"
          autoFocus
          value={email}
          onChangeText={(text) => setFields(flow, { email: text })}
          onSubmit={() => handleSendCode(flow)}
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="email"
        />
      )}
      <StepButton flow={flow} label={button} onPress={() => handleSendCode(flow)} />
    </AuthFrame>
  );
}

/**
 * The placeholder is words, not digits, so `CodeField` draws it in the normal size and spacing
 * while the field is empty. The first typed digit switches to the large, spaced style.
 */
function CodeStep({ flow, onBack }: StepProps) {
  const { code } = useStore(flow.state).fields;
  return (
    <AuthFrame
      icon="key-outline"
      title="Enter verification code"
      subtitle={FORGOT_PASSWORD_TEXTS[flow.mode].verifySubtitle}
      onBack={onBack}
    >
      <CodeField
        autoFocus
        placeholder="6-digit code"
        value={code}
        onChange={(text) => setCode(flow, text)}
        onSubmit={() => handleVerifyCode(flow)}
      />
      <StepButton flow={flow} label="Verify code" onPress={() => handleVerifyCode(flow)} />
    </AuthFrame>
  );
}

/**
 * Collects username, contact and phrase, and then opens the camera; nothing on this step takes the
 * picture itself. All three values live in the flow's fields, not in this component, so they do
 * not depend on it staying mounted.
 */
function RecoveryDetailsStep({ flow, onBack }: StepProps) {
  const { button, ...head } = FORGOT_PASSWORD_TEXTS[flow.mode].request;
  const { username, contact, phrase } = useStore(flow.state).fields;
  // The refs chain the fields: username leads to the contact, the contact to the phrase, and
  // submitting the phrase does the same as the button.
  const contactField = useRef<TextInput>(null);
  const phraseField = useRef<TextInput>(null);
  return (
    <AuthFrame {...head} onBack={onBack}>
      <TextField
        label="Username"
        autoFocus
        value={username}
        onChangeText={(text) => setFields(flow, { username: text })}
        next={contactField}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="username"
      />
      <TextField
        ref={contactField}
        label="Recovery contact you saved"
        value={contact}
        onChangeText={(text) => setFields(flow, { contact: text })}
        next={phraseField}
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="done"
      />
      <PasswordField
        ref={phraseField}
        label="Recovery phrase you saved"
        value={phrase}
        onChangeText={(text) => setFields(flow, { phrase: text })}
        onSubmit={() => openUsernameRecoveryCamera(flow)}
        autoComplete="off"
        returnKeyType="done"
      />
      <StepButton flow={flow} label={button} onPress={() => openUsernameRecoveryCamera(flow)} />
    </AuthFrame>
  );
}

/**
 * Both entries are written to the flow as they are typed, so `canContinue` can judge them for the
 * button. Submitting from the keyboard calls the same `handleResetPassword`.
 */
function NewPasswordStep({ flow, onBack }: StepProps) {
  const { button, ...head } = FORGOT_PASSWORD_TEXTS[flow.mode].password;
  const { newPassword, confirmation } = useStore(flow.state).fields;
  return (
    <AuthFrame icon="shield-checkmark-outline" {...head} onBack={onBack}>
      <NewPasswordFields
        label="New password"
        autoFocus
        password={newPassword}
        onChangePassword={(text) => setFields(flow, { newPassword: text })}
        confirmation={confirmation}
        onChangeConfirmation={(text) => setFields(flow, { confirmation: text })}
        onSubmit={() => handleResetPassword(flow)}
      />
      <StepButton flow={flow} label={button} onPress={() => handleResetPassword(flow)} />
    </AuthFrame>
  );
}
