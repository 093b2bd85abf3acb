import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { type ComponentType, useState } from 'react';
import { Keyboard, View } from 'react-native';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { EmailLoginScreen } from '../src/auth/EmailLoginScreen';
import { EmailSignupScreen } from '../src/auth/EmailSignupScreen';
import { LoginScreen } from '../src/auth/LoginScreen';
import { SignupScreen } from '../src/auth/SignupScreen';
import { TermsScreen } from '../src/auth/TermsScreen';
import { UsernameLoginScreen } from '../src/auth/UsernameLoginScreen';
import { UsernameSignupScreen } from '../src/auth/UsernameSignupScreen';
import { WelcomeIntroScreen } from '../src/auth/WelcomeIntroScreen';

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
const height = (Number(query.get('height')) || 844) - Number(query.get('keyboard'));

/**
 * The first screens below each other, or the one that the address names as its `screen`. It can also give the phone's
 * `height`, that of its `keyboard`, and the `refusal` that every attempt to come in meets; without one it takes forever.
 */
export const AuthScreens = () => (
  <KeyboardProvider>
    {names
      .filter((name) => [null, name].includes(query.get('screen')))
      .map((name) => (
        <View key={name} style={{ height, overflow: 'hidden' }}>
          <SignedOutPhone first={name} />
        </View>
      ))}
  </KeyboardProvider>
);

const Stack = createNativeStackNavigator();

function SignedOutPhone({ first }: { first: string }) {
  const [authBusy, setAuthBusy] = useState(false);
  const enter = async () => {
    setAuthBusy(true);
    await new Promise((resolve) => query.has('refusal') && setTimeout(resolve, 600));
    setAuthBusy(false);
    throw new Error(query.get('refusal') ?? '');
  };
  return (
    <NavigationContainer documentTitle={{ enabled: false }}>
      <Stack.Navigator initialRouteName={first} screenOptions={{ headerShown: false }}>
        {Object.entries(SCREENS).map(([name, Screen]) => (
          <Stack.Screen key={name} name={name}>
            {() => <Screen authBusy={authBusy} onLogin={enter} onSignup={enter} onGoogleLogin={enter} />}
          </Stack.Screen>
        ))}
      </Stack.Navigator>
    </NavigationContainer>
  );
}

// A browser has no keyboard on the screen: this one is only the room that it takes.
if (query.has('keyboard')) {
  Keyboard.addListener = (name, listener) => {
    if (name === 'keyboardDidShow') setTimeout(listener as () => void);
    return { remove() {} } as ReturnType<typeof Keyboard.addListener>;
  };
}
