/*
 * Takes an email or username with a password and signs the member in. Typing updates the two
 * fields, submit hands them to signIn, and attempt records how far that has come, which decides
 * whether the button spins and whether an error stands above it. A success triggers no navigation
 * here.
 */
import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Text } from '../ui/Text';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from '../ui/tokens';
import { signIn } from './memberSession';

/**
 * Only a failed attempt carries a message, so the compiler demands a look at the phase before the
 * message is read.
 */
type Attempt = { phase: 'idle' } | { phase: 'running' } | { phase: 'failed'; message: string };

export function SignInScreen() {
  const { colors } = useAppTheme();
  const [identifier, setIdentifier] = useState('');
  const [password, setPassword] = useState('');
  const [attempt, setAttempt] = useState<Attempt>({ phase: 'idle' });
  // The identifier is trimmed just for this test: three spaces count as empty, whereas a password
  // of three spaces counts as filled in. signIn gets both as typed.
  const disabled = attempt.phase === 'running' || !identifier.trim() || !password;

  const submit = () => {
    // The keyboard's submit key calls this too and isn't held back by the button's disabled state;
    // without the check it could start a second sign-in while one is running.
    if (disabled) return;
    // Replaces an earlier failure, so its message disappears while the new attempt runs.
    setAttempt({ phase: 'running' });
    // Only a failure ends the running phase. After a success the button stays disabled and
    // spinning for as long as this screen is shown.
    signIn(identifier, password).catch((error: Error) => setAttempt({ phase: 'failed', message: error.message }));
  };

  const input = [styles.input, { backgroundColor: colors.inputBg, color: colors.text, borderColor: colors.border }];
  return (
    <SafeAreaView style={[styles.screen, { backgroundColor: colors.background }]}>
      <Text accessibilityRole="header" style={[type.display, { color: colors.text }]}>
        Livoza
      </Text>
      <View style={styles.form}>
        <TextInput
          accessibilityLabel="Email or username"
          placeholder="Email or username"
          placeholderTextColor={colors.textMuted}
          autoCapitalize="none"
          autoComplete="username"
          autoCorrect={false}
          cursorColor={INPUT_CURSOR}
          selectionColor={INPUT_SELECTION}
          value={identifier}
          onChangeText={setIdentifier}
          style={input}
        />
        <TextInput
          accessibilityLabel="Password"
          placeholder="Password"
          placeholderTextColor={colors.textMuted}
          autoComplete="current-password"
          secureTextEntry
          cursorColor={INPUT_CURSOR}
          selectionColor={INPUT_SELECTION}
          value={password}
          onChangeText={setPassword}
          onSubmitEditing={submit}
          style={input}
        />
        {attempt.phase === 'failed' && (
          <Text accessibilityRole="alert" style={[type.label, { color: colors.danger }]}>
            {attempt.message}
          </Text>
        )}
        <Pressable
          accessibilityRole="button"
          disabled={disabled}
          onPress={submit}
          style={[styles.button, { backgroundColor: colors.accent, opacity: disabled ? 0.5 : 1 }]}
        >
          {attempt.phase === 'running' ? (
            <ActivityIndicator color={colors.onAccent} />
          ) : (
            <Text style={[type.button, { color: colors.onAccent }]}>Log in</Text>
          )}
        </Pressable>
      </View>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', gap: space.xxxl, paddingHorizontal: GUTTER },
  form: { gap: space.md },
  input: {
    ...type.body,
    minHeight: control.height,
    borderWidth: 1,
    borderRadius: radius.control,
    paddingHorizontal: space.lg,
  },
  button: { minHeight: control.height, borderRadius: radius.control, alignItems: 'center', justifyContent: 'center' },
});
