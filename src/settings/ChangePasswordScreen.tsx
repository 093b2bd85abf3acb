import { useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { PasswordRulesChecklist } from '../auth/PasswordRulesChecklist';
import { showAlert } from '../device/alert';
import { settle } from '../services/session/sameMember';
import { emailAddressOf } from '../services/session/session';
import { getSession } from '../services/session/sessionStore';
import { Button } from '../ui/Button';
import { FormScreen } from '../ui/FormScreen';
import { Labelled } from '../ui/Labelled';
import { Text } from '../ui/Text';
import { PasswordField } from '../ui/TextField';
import { useAppTheme } from '../ui/ThemeProvider';
import { type } from '../ui/tokens';
import { useCloseScreen } from '../ui/useCloseScreen';
import { useOneAtATime } from '../ui/useOneAtATime';
import { useTellFailure } from '../ui/useTellFailure';
import { useGoBack } from '../ui/wayBack';
import { canChangePassword, changePassword, newPasswordProblem, type PasswordChange } from './changePassword';

export function ChangePasswordScreen() {
  const { colors } = useAppTheme();
  const goBack = useGoBack();
  const { running, run } = useOneAtATime<'change'>();
  const [passwords, setPasswords] = useState<PasswordChange>({ current: '', next: '', confirmation: '' });
  const nextField = useRef<TextInput>(null);
  const confirmationField = useRef<TextInput>(null);
  const { current, next, confirmation } = passwords;
  const set = (change: Partial<PasswordChange>) => setPasswords({ ...passwords, ...change });
  const send = useSendPassword();

  const submit = () => {
    if (!canChangePassword(passwords)) return;
    const problem = newPasswordProblem(next);
    if (problem) showAlert({ title: 'Weak Password', message: problem });
    else run('change', () => send(passwords));
  };
  return (
    <FormScreen title="Change Password" onBack={goBack}>
      <Text style={[type.body, { color: colors.textMuted }]}>Enter your current password, then choose a new one.</Text>
      <Labelled label="Current Password">
        <PasswordField
          label="Current Password"
          placeholder="Enter current password"
          autoComplete="current-password"
          value={current}
          onChangeText={(text) => set({ current: text })}
          next={nextField}
        />
      </Labelled>
      <Labelled label="New Password">
        <PasswordField
          ref={nextField}
          label="New Password"
          placeholder="At least 8 characters"
          autoComplete="new-password"
          value={next}
          onChangeText={(text) => set({ next: text })}
          next={confirmationField}
        />
        {next !== '' && <PasswordRulesChecklist password={next} />}
      </Labelled>
      <Labelled label="Confirm New Password">
        <PasswordField
          ref={confirmationField}
          label="Confirm New Password"
          placeholder="Re-enter new password"
          autoComplete="new-password"
          value={confirmation}
          onChangeText={(text) => set({ confirmation: text })}
          onSubmit={submit}
        />
        {confirmation !== '' && confirmation !== next && (
          <Text aria-live="polite" style={[type.label, { color: colors.danger }]}>
            Passwords do not match
          </Text>
        )}
      </Labelled>
      <Button
        label="Change Password"
        loadingLabel="Changing your password…"
        loading={running !== null}
        disabled={!canChangePassword(passwords)}
        onPress={submit}
      />
    </FormScreen>
  );
}

/** Sends the change and tells what came of it, also when the member has left the screen. */
function useSendPassword(): (passwords: PasswordChange) => Promise<void> {
  const navigation = useNavigation();
  const close = useCloseScreen('Explore');
  const tellFailure = useTellFailure();
  const fail = (why: string) => tellFailure({ why, what: 'Change Password' });
  const addPassword = async () => {
    const session = await getSession().catch(() => null);
    navigation.navigate('ForgotPassword', { mode: 'set_password', prefillEmail: emailAddressOf(session) ?? undefined });
  };
  return (passwords) =>
    settle(changePassword(passwords), {
      done(outcome) {
        if (outcome.kind === 'changed') {
          showAlert({
            title: 'Success',
            message: 'Your password has been changed.',
            buttons: [{ text: 'OK', onPress: close }],
          });
        } else if (outcome.kind === 'noPassword') {
          showAlert({
            title: 'Add a password',
            message:
              "This account currently signs in with Google. We'll verify your email first, then you can create a password without losing Google sign-in.",
            buttons: [
              { text: 'Not now', style: 'cancel' },
              { text: 'Send code', onPress: () => void addPassword() },
            ],
          });
        } else fail(outcome.message);
      },
      failed: () =>
        tellFailure({
          title: 'Password not confirmed',
          what: 'Change Password',
          why: "It may have changed. Try again once you're online. If you have to log in, use the new password first.",
        }),
    });
}
