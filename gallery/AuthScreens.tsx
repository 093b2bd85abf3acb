import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { useState } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { EmailLoginScreen } from '../src/auth/EmailLoginScreen';
import { EmailSignupScreen } from '../src/auth/EmailSignupScreen';
import { LoginScreen } from '../src/auth/LoginScreen';
import { SignupScreen } from '../src/auth/SignupScreen';
import { SocialAuthCancelledError } from '../src/auth/socialAuth';
import { TermsScreen } from '../src/auth/TermsScreen';
import { UsernameLoginScreen } from '../src/auth/UsernameLoginScreen';
import { UsernameSignupScreen } from '../src/auth/UsernameSignupScreen';
import { WelcomeIntroScreen } from '../src/auth/WelcomeIntroScreen';

const query = new URLSearchParams(location.search);
const Stack = createNativeStackNavigator();

/**
 * The address can name a first `screen`, a `keyboard` height, and what the service says to whoever asks to come in:
 * an `answer` of "slow", "cancelled" or any refusal.
 */
export function AuthScreens() {
  const [authBusy, setAuthBusy] = useState(query.has('busy'));
  const answer = query.get('answer') ?? 'Incorrect email or password.';
  const enter = async () => {
    setAuthBusy(true);
    await new Promise((resolve) => setTimeout(resolve, answer === 'slow' ? 600_000 : 600));
    setAuthBusy(false);
    throw answer === 'cancelled' ? new SocialAuthCancelledError('google') : new Error(answer);
  };
  const social = { authBusy, onGoogleLogin: enter, onAppleLogin: enter };
  const keyboard = Number(query.get('keyboard'));
  return (
    <KeyboardProvider>
      <View style={[styles.phone, { height: window.innerHeight - keyboard }]}>
        <NavigationContainer documentTitle={{ enabled: false }}>
          <Stack.Navigator
            initialRouteName={query.get('screen') ?? 'WelcomeIntro'}
            screenOptions={{ headerShown: false }}
          >
            <Stack.Screen name="WelcomeIntro" component={WelcomeIntroScreen} />
            <Stack.Screen name="Login">{() => <LoginScreen {...social} />}</Stack.Screen>
            <Stack.Screen name="Signup">{() => <SignupScreen {...social} />}</Stack.Screen>
            <Stack.Screen name="EmailLogin">
              {() => <EmailLoginScreen authBusy={authBusy} onLogin={enter} />}
            </Stack.Screen>
            <Stack.Screen name="UsernameLogin" initialParams={{ username: query.get('username') }}>
              {() => <UsernameLoginScreen authBusy={authBusy} onLogin={enter} />}
            </Stack.Screen>
            <Stack.Screen name="EmailSignup">
              {() => <EmailSignupScreen authBusy={authBusy} onSignup={enter} />}
            </Stack.Screen>
            <Stack.Screen name="UsernameSignup">
              {() => <UsernameSignupScreen authBusy={authBusy} onSignup={enter} />}
            </Stack.Screen>
            <Stack.Screen name="Terms" component={TermsScreen} />
          </Stack.Navigator>
        </NavigationContainer>
      </View>
    </KeyboardProvider>
  );
}

// A browser has no keyboard on the screen: this one is only the room that it takes.
if (query.has('keyboard')) {
  Keyboard.addListener = (name, listener) => {
    if (name === 'keyboardDidShow') setTimeout(listener as () => void);
    return { remove() {} } as ReturnType<typeof Keyboard.addListener>;
  };
}

const styles = StyleSheet.create({ phone: { overflow: 'hidden' } });
