import { useRoute } from '@react-navigation/native';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, type TextInput as TextInputHandle, View } from 'react-native';
import { useStore } from 'zustand';
import { Button } from '../ui/Button';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';
import { AuthOutcome } from './AuthOutcome';
import { AuthButton, AuthField, AuthFrame, MessageLine, PasswordField, useGoBack } from './authForm';
import { CodeField } from './CodeField';
import { canContinue, createForgotPassword, type ForgotPassword, readForgotPasswordParams } from './forgotPassword';
import { FORGOT_PASSWORD_TEXTS } from './forgotPasswordTexts';
import { PasswordRulesChecklist } from './PasswordRulesChecklist';
import { SelfieProgress } from './SelfieProgress';
import { UsernameRecoveryCamera } from './UsernameRecoveryCamera';
import { useHardwareBack } from './useHardwareBack';

/** A new password for a member who forgot the old one, has none yet, or has no address to send a code to. */
export function ForgotPasswordScreen() {
  const { mode, email } = readForgotPasswordParams(useRoute().params);
  const [flow] = useState(() => createForgotPassword(mode, email));
  const { step, busy } = useStore(flow.store);
  const leave = useGoBack();
  const onBack = () => {
    if (!flow.handleBack()) leave();
  };
  useHardwareBack(() => {
    onBack();
    return true;
  });
  useEffect(() => {
    if (email) flow.setFields({ email });
  }, [flow, email]);

  const texts = FORGOT_PASSWORD_TEXTS[flow.mode];
  const parts = { flow, onBack };
  switch (step.name) {
    case 'request':
      return flow.mode === 'username_recovery' ? <RecoveryDetailsStep {...parts} /> : <EmailStep {...parts} />;
    case 'verify':
      return <CodeStep {...parts} />;
    case 'camera':
      return <UsernameRecoveryCamera flow={flow} step={step} busy={busy} />;
    case 'processing':
      return (
        <SelfieProgress
          title="Checking your selfie"
          text="The camera is closed while we compare your selfie with saved face evidence."
        />
      );
    case 'manual_review':
      return (
        <AuthOutcome icon="person-outline" title="Recovery not completed" subtitle={step.message} onBack={onBack}>
          <Button label="Check details and try again" onPress={flow.handleBack} />
          <Button label="Back to login" variant="secondary" onPress={leave} />
        </AuthOutcome>
      );
    case 'password':
      return <NewPasswordStep {...parts} />;
    case 'done':
      return (
        <AuthOutcome icon="checkmark-circle-outline" tone="success" {...texts.done} onBack={onBack}>
          <Button label={texts.done.button} onPress={leave} />
        </AuthOutcome>
      );
  }
}

interface StepProps {
  flow: ForgotPassword;
  onBack: () => void;
}

function StepButton({ flow, label, onPress }: { flow: ForgotPassword; label: string; onPress: () => void }) {
  const state = useStore(flow.store);
  return (
    <>
      <MessageLine text={state.error} />
      <AuthButton label={label} disabled={!canContinue(state, flow.mode)} loading={state.busy} onPress={onPress} />
    </>
  );
}

function EmailStep({ flow, onBack }: StepProps) {
  const { button, ...head } = FORGOT_PASSWORD_TEXTS[flow.mode].request;
  const { email } = useStore(flow.store).fields;
  return (
    <AuthFrame {...head} keepSubtitle onBack={onBack}>
      {flow.mode === 'set_password' ? (
        <KnownEmail email={email} />
      ) : (
        <AuthField
          label="Email address"
          autoFocus
          value={email}
          onChangeText={(text) => flow.setFields({ email: text })}
          onSubmit={flow.handleSendCode}
          keyboardType="email-address"
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="email"
        />
      )}
      <StepButton flow={flow} label={button} onPress={flow.handleSendCode} />
    </AuthFrame>
  );
}

function KnownEmail({ email }: { email: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.notice, { backgroundColor: colors.surfaceAccent }]}>
      <Text style={[type.label, { color: colors.textMuted }]}>Verification email</Text>
      <Text style={[type.bodyStrong, { color: colors.text }]}>
        {email || "We'll use the email already linked to this account."}
      </Text>
    </View>
  );
}

function CodeStep({ flow, onBack }: StepProps) {
  const { code } = useStore(flow.store).fields;
  return (
    <AuthFrame
      icon="key-outline"
      title="Enter verification code"
      subtitle={FORGOT_PASSWORD_TEXTS[flow.mode].verifySubtitle}
      keepSubtitle
      onBack={onBack}
    >
      <CodeField
        autoFocus
        placeholder="6-digit code"
        value={code}
        onChange={flow.setCode}
        onSubmit={flow.handleVerifyCode}
      />
      <StepButton flow={flow} label="Verify code" onPress={flow.handleVerifyCode} />
    </AuthFrame>
  );
}

function RecoveryDetailsStep({ flow, onBack }: StepProps) {
  const { button, ...head } = FORGOT_PASSWORD_TEXTS[flow.mode].request;
  const { username, contact, phrase } = useStore(flow.store).fields;
  const contactField = useRef<TextInputHandle>(null);
  const phraseField = useRef<TextInputHandle>(null);
  return (
    <AuthFrame {...head} keepSubtitle onBack={onBack}>
      <AuthField
        label="Username"
        autoFocus
        value={username}
        onChangeText={(text) => flow.setFields({ username: text })}
        next={contactField}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="username"
      />
      <AuthField
        ref={contactField}
        label="Recovery contact you saved"
        value={contact}
        onChangeText={(text) => flow.setFields({ contact: text })}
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
        onChangeText={(text) => flow.setFields({ phrase: text })}
        onSubmit={flow.openUsernameRecoveryCamera}
        autoComplete="off"
        returnKeyType="done"
      />
      <StepButton flow={flow} label={button} onPress={flow.openUsernameRecoveryCamera} />
    </AuthFrame>
  );
}

function NewPasswordStep({ flow, onBack }: StepProps) {
  const { button, ...head } = FORGOT_PASSWORD_TEXTS[flow.mode].password;
  const { newPassword, confirmation } = useStore(flow.store).fields;
  const confirmationField = useRef<TextInputHandle>(null);
  return (
    <AuthFrame icon="shield-checkmark-outline" {...head} keepSubtitle onBack={onBack}>
      <PasswordField
        label="New password"
        autoFocus
        value={newPassword}
        onChangeText={(text) => flow.setFields({ newPassword: text })}
        next={confirmationField}
        autoComplete="new-password"
      />
      <PasswordRulesChecklist password={newPassword} />
      <PasswordField
        ref={confirmationField}
        label="Confirm new password"
        value={confirmation}
        onChangeText={(text) => flow.setFields({ confirmation: text })}
        onSubmit={flow.handleResetPassword}
        autoComplete="new-password"
      />
      <StepButton flow={flow} label={button} onPress={flow.handleResetPassword} />
    </AuthFrame>
  );
}

const styles = StyleSheet.create({
  notice: { gap: space.xs, padding: space.lg, borderRadius: radius.row },
});
