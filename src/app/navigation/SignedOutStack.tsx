import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useStore } from 'zustand';
import { EmailLoginScreen } from '../../auth/EmailLoginScreen';
import { EmailSignupScreen } from '../../auth/EmailSignupScreen';
import { ForgotPasswordScreen } from '../../auth/ForgotPasswordScreen';
import { LoginScreen } from '../../auth/LoginScreen';
import { SignupScreen } from '../../auth/SignupScreen';
import { TermsScreen } from '../../auth/TermsScreen';
import { UsernameLoginScreen } from '../../auth/UsernameLoginScreen';
import { UsernameSignupScreen } from '../../auth/UsernameSignupScreen';
import { WelcomeIntroScreen } from '../../auth/WelcomeIntroScreen';
import {
  onAppleLogin,
  onEmailLogin,
  onEmailSignup,
  onGoogleLogin,
  onUsernameLogin,
  onUsernameSignup,
} from '../account/signIn';
import { type ShellState, shellState } from '../shellState';
import { connect, type RouteScreen } from './connect';
import type { SignedOutRoutes } from './routes';

const isBusy = ({ signInAttempt }: ShellState): boolean => signInAttempt !== null;

const socialSignIns = (state: ShellState) => ({ authBusy: isBusy(state), onGoogleLogin, onAppleLogin });

const SCREENS: Readonly<Record<keyof SignedOutRoutes, RouteScreen>> = {
  WelcomeIntro: { getComponent: () => WelcomeIntroScreen },
  Login: connect(() => LoginScreen, socialSignIns),
  Signup: connect(() => SignupScreen, socialSignIns),
  EmailLogin: connect(
    () => EmailLoginScreen,
    (state) => ({ authBusy: isBusy(state), onLogin: onEmailLogin }),
  ),
  UsernameLogin: connect(
    () => UsernameLoginScreen,
    (state) => ({ authBusy: isBusy(state), onLogin: onUsernameLogin }),
  ),
  EmailSignup: connect(
    () => EmailSignupScreen,
    (state) => ({ authBusy: isBusy(state), onSignup: onEmailSignup }),
  ),
  UsernameSignup: connect(
    () => UsernameSignupScreen,
    (state) => ({ authBusy: isBusy(state), onSignup: onUsernameSignup }),
  ),
  ForgotPassword: { getComponent: () => ForgotPasswordScreen },
  Terms: { getComponent: () => TermsScreen },
};

const ROUTE_NAMES = Object.keys(SCREENS) as (keyof SignedOutRoutes)[];

const Stack = createNativeStackNavigator<SignedOutRoutes>();

export function SignedOutStack() {
  const entry = useStore(shellState, ({ authEntryScreen }) => authEntryScreen);
  return (
    <Stack.Navigator initialRouteName={entry} screenOptions={{ headerShown: false, animationTypeForReplace: 'pop' }}>
      {ROUTE_NAMES.map((name) => (
        <Stack.Screen key={name} name={name} {...SCREENS[name]} />
      ))}
    </Stack.Navigator>
  );
}
