/*
 * Shows the screens of someone who is signed out, each in a phone with a stack of its own. The
 * same table gives the phones their names and every stack its routes, so from any first screen the
 * others can be reached. All ways to come in lead to one function, which never succeeds.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { type ComponentType, useState } from 'react';
import { EmailLoginScreen } from '../src/auth/EmailLoginScreen';
import { EmailSignupScreen } from '../src/auth/EmailSignupScreen';
import { LoginScreen } from '../src/auth/LoginScreen';
import { SignupScreen } from '../src/auth/SignupScreen';
import { TermsScreen } from '../src/auth/TermsScreen';
import { UsernameLoginScreen } from '../src/auth/UsernameLoginScreen';
import { UsernameSignupScreen } from '../src/auth/UsernameSignupScreen';
import { WelcomeIntroScreen } from '../src/auth/WelcomeIntroScreen';
import { Phones } from './Phones';

/**
 * The one set of props that every screen is drawn with; a component that requires any other prop
 * doesn't fit the type of SCREENS.
 */
interface Shell {
  authBusy: boolean;
  onLogin: () => Promise<void>;
  onSignup: () => Promise<void>;
  onGoogleLogin: () => Promise<void>;
}

const SCREENS: Record<string, ComponentType<Shell>> = {
  WelcomeIntro: WelcomeIntroScreen,
  Login: LoginScreen,
  Signup: SignupScreen,
  EmailLogin: EmailLoginScreen,
  UsernameLogin: UsernameLoginScreen,
  EmailSignup: EmailSignupScreen,
  UsernameSignup: UsernameSignupScreen,
  Terms: TermsScreen,
};
const names = Object.keys(SCREENS);

const query = new URLSearchParams(location.search);

/** The address can give the `refusal` that every attempt to come in meets; without one it takes forever. */
export const AuthScreens = () => <Phones names={names} draw={(name) => <SignedOutStack first={name} />} />;

const Stack = createNativeStackNavigator();

function SignedOutStack({ first }: { first: string }) {
  // Lives in the stack, so all screens of one phone are busy together while the other phones stay
  // as they are.
  const [authBusy, setAuthBusy] = useState(false);
  const enter = async () => {
    setAuthBusy(true);
    // Without a `refusal`, `&&` stops before the timer, nothing calls `resolve`, and the screen
    // stays busy. With `?refusal=Closed` the wait ends after 600 ms and the error says "Closed".
    await new Promise((resolve) => query.has('refusal') && setTimeout(resolve, 600));
    // Has to come before the throw, or the screen would show the refusal and still be busy.
    setAuthBusy(false);
    throw new Error(query.get('refusal') ?? '');
  };
  return (
    <Stack.Navigator initialRouteName={first} screenOptions={{ headerShown: false }}>
      {Object.entries(SCREENS).map(([name, Screen]) => (
        <Stack.Screen key={name} name={name}>
          {() => <Screen authBusy={authBusy} onLogin={enter} onSignup={enter} onGoogleLogin={enter} />}
        </Stack.Screen>
      ))}
    </Stack.Navigator>
  );
}
