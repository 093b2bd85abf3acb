/*
 * Holds what the chooser screens share: the logic of the social sign-ins and the frame that shows
 * it. useSocialSignIn works out which providers to offer and runs the pressed one through
 * useSubmission. ChooserFrame takes the hook's whole result and draws a button per provider, the
 * terms, the message and the caller's other ways in. The hook is called by the screen and not by
 * the frame, so the screen's own buttons can use the same disabled flag.
 */
import { StackActions, useNavigation } from '@react-navigation/native';
import { type ReactNode, useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { FONT } from '../ui/fonts';
import { Icon } from '../ui/Icon';
import { MessageLine } from '../ui/MessageLine';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, radius, space, type } from '../ui/tokens';
import { useGoBack } from '../ui/wayBack';
import { AuthFrame } from './AuthFrame';
import { DIMMED, TermsLine } from './authForm';
import { GoogleGLogo } from './brandImages';
import { isGoogleSignInAvailable } from './googleProvider';
import { isAppleSignInAvailable, isSocialAuthCancelledError, type SocialSignInOptions } from './socialAuth';
import { useSubmission } from './useSubmission';

type Provider = 'Google' | 'Apple';

type SocialSignIn = (options: SocialSignInOptions) => Promise<void>;

/** What the shell gives the two screens that offer the ways in. */
export interface SocialSignInProps {
  /**
   * Disables the buttons while the shell is busy, without putting a spinner in one of them.
   */
  authBusy?: boolean;
  /**
   * A provider whose callback is missing isn't offered, whatever the device supports.
   */
  onGoogleLogin?: SocialSignIn;
  onAppleLogin?: SocialSignIn;
}

/** The sign-ins with an account of another house: which there are, and the one that runs. */
export function useSocialSignIn({ authBusy = false, onGoogleLogin, onAppleLogin }: SocialSignInProps) {
  const { isRunning, message, submit, forgetMessage } = useSubmission();
  // The running flag alone doesn't tell which button gets the spinner, so the provider pressed
  // last is kept here. The initial value doesn't show, because running stays null until a sign-in
  // starts.
  const [pressed, setPressed] = useState<Provider>('Google');
  const [hasApple, setHasApple] = useState(false);

  useEffect(() => {
    // Drops a late answer once the screen is gone or onAppleLogin has changed.
    let isCurrent = true;
    // The answer comes asynchronously, so the Apple button is absent from the first render and
    // appears when the check succeeds.
    if (onAppleLogin) void isAppleSignInAvailable().then((available) => isCurrent && setHasApple(available));
    return () => {
      isCurrent = false;
    };
  }, [onAppleLogin]);

  // Spreading false or undefined adds no key, so only usable providers end up here. The keys keep
  // their insertion order, which puts Google above Apple when both are present.
  const signIns: Partial<Record<Provider, SocialSignIn>> = {
    ...(onGoogleLogin && isGoogleSignInAvailable() && { Google: onGoogleLogin }),
    ...(onAppleLogin && hasApple && { Apple: onAppleLogin }),
  };
  return {
    providers: Object.keys(signIns) as Provider[],
    running: isRunning ? pressed : null,
    disabled: isRunning || authBusy,
    message,
    forgetMessage,
    // Sends acceptedTerms as true without asking. That rests on ChooserFrame, which shows the
    // terms line whenever it lists a provider, so the two have to change together.
    signIn(provider: Provider): void {
      setPressed(provider);
      const work = async () =>
        signIns[provider]?.({ acceptedTerms: true }).catch((error: unknown) => {
          // A cancelled sign-in ends like a finished one, without an error; anything else is
          // rethrown so that it reaches submit.
          if (!isSocialAuthCancelledError(error)) throw error;
        });
      void submit(work, `Unable to continue with ${provider} right now.`);
    },
  };
}

interface ChooserFrameProps {
  title: string;
  subtitle: string;
  /**
   * Typed from the hook itself, so a change to its result is checked here without a second
   * declaration.
   */
  social: ReturnType<typeof useSocialSignIn>;
  /** Shows the terms even where no button of another company stands above them. */
  alwaysShowsTerms?: boolean;
  /** What stands below the card. */
  links: ReactNode;
  /** The other ways in. */
  children: ReactNode;
}

/**
 * With no screen to go back to, leave replaces this one instead of pushing, so the chooser doesn't
 * remain beneath WelcomeIntro. The links stand in the footer, outside the card, while the children
 * follow the divider inside it.
 */
export function ChooserFrame({ title, subtitle, social, alwaysShowsTerms, links, children }: ChooserFrameProps) {
  const { providers, running, disabled, message, forgetMessage, signIn } = social;
  const navigation = useNavigation();
  const goBack = useGoBack();
  // After a sign-out or an invitation there is no screen below this one.
  const leave = () => (navigation.canGoBack() ? goBack() : navigation.dispatch(StackActions.replace('WelcomeIntro')));
  return (
    <AuthFrame title={title} subtitle={subtitle} onBack={leave} disabled={disabled} lowCard footer={links}>
      {providers.map((provider) => (
        <SocialButton
          key={provider}
          provider={provider}
          running={running === provider}
          disabled={disabled}
          onPress={() => signIn(provider)}
        />
      ))}
      {(alwaysShowsTerms || providers.length > 0) && <TermsLine disabled={disabled} />}
      <MessageLine text={message} onOutdated={forgetMessage} />
      <OrDivider />
      {children}
    </AuthFrame>
  );
}

/** Google's rules for the button: its mark untouched on a plain ground, Roboto, and these colours. */
const GOOGLE_LOOKS = {
  light: { fill: '#FFFFFF', edge: '#747775', text: '#1F1F1F' },
  dark: { fill: '#131314', edge: '#8E918F', text: '#E3E3E3' },
};

interface SocialButtonProps {
  provider: Provider;
  running: boolean;
  disabled: boolean;
  onPress: () => void;
}

/**
 * Both providers take the same look, so the Apple button matches Google's in either theme. While
 * running, the spinner replaces the mark and the words, but the aria-label still names the button
 * and the minimum height keeps it from collapsing.
 */
function SocialButton({ provider, running, disabled, onPress }: SocialButtonProps) {
  const look = GOOGLE_LOOKS[useAppTheme().isDark ? 'dark' : 'light'];
  const label = `Continue with ${provider}`;
  return (
    <PressableScale
      accessibilityRole="button"
      aria-label={label}
      aria-disabled={disabled}
      aria-busy={running}
      disabled={disabled}
      onPress={onPress}
      style={[styles.social, { backgroundColor: look.fill, borderColor: look.edge }, disabled && styles.dimmed]}
    >
      {running ? (
        <ActivityIndicator color={look.text} />
      ) : (
        <>
          {provider === 'Google' ? <GoogleGLogo /> : <Icon name="logo-apple" size={24} color={look.text} />}
          <Text style={[styles.socialLabel, { color: look.text }]}>{label}</Text>
          <View style={styles.counterweight} />
        </>
      )}
    </PressableScale>
  );
}

function OrDivider() {
  const { colors } = useAppTheme();
  // One element placed on both sides of the word; React mounts a separate view for each place.
  const line = <View style={[styles.line, { backgroundColor: colors.border }]} />;
  return (
    <View style={styles.divider}>
      {line}
      <Text style={[type.eyebrow, { color: colors.textMuted }]}>OR</Text>
      {line}
    </View>
  );
}

/**
 * The counterweight claims nearly all spare width because it grows 1000 times as fast as the
 * label, but it is capped at 24. With 50 to spare it would take about 49.95, stops at 24, and the
 * label gets the other 26. With a long label nothing is spare, so it stays at its basis of 0.
 */
const styles = StyleSheet.create({
  social: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    minHeight: control.height,
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.control,
  },
  socialLabel: {
    flexGrow: 1,
    flexShrink: 1,
    fontFamily: FONT.google,
    fontSize: 16,
    lineHeight: 20,
    textAlign: 'center',
  },
  // As wide as the mark, so that the label stays in the button's middle; gives way to a long one.
  counterweight: { flexGrow: 1000, flexBasis: 0, maxWidth: 24 },
  divider: { flexDirection: 'row', alignItems: 'center', gap: space.md },
  line: { flex: 1, height: 1 },
  dimmed: { opacity: DIMMED },
});
