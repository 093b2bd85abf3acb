/*
 * Draws the gates of an account in the gallery's phones, once a made-up session has been saved.
 * Some screens are ready elements with their props filled in; the others are routes that need a
 * navigator around them. Phones hands each name to `draw`, which takes the ready element if there
 * is one and otherwise starts a stack at the route of that name.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { type ReactNode, useEffect, useState } from 'react';
import { EmailVerificationScreen } from '../src/auth/EmailVerificationScreen';
import { ForgotPasswordScreen } from '../src/auth/ForgotPasswordScreen';
import { UsernameRecoverySetupScreen } from '../src/auth/UsernameRecoverySetupScreen';
import { VerificationScreen } from '../src/auth/VerificationScreen';
import { buildAuthSession } from '../src/services/session/session';
import { saveSession } from '../src/services/session/sessionStore';
import { Phones } from './Phones';

const query = new URLSearchParams(location.search);
const Stack = createNativeStackNavigator();

const later = () => new Promise<void>((resolve) => setTimeout(resolve, 600));
/**
 * Waits 600 ms and then fails, so that the screen shows its busy state first and the refusal after
 * it.
 */
const setUp = async () => {
  await later();
  throw new Error('That contact belongs to another account.');
};

const emailGate = (
  <EmailVerificationScreen
    email="chipo.dube@mail.example"
    onVerified={() => {}}
    onEmailChanged={later}
    onUseFaceFallback={() => {}}
    onBackToSignIn={() => {}}
  />
);

const SCREENS: Readonly<Record<string, ReactNode>> = {
  email: emailGate,
  recoverySetup: <UsernameRecoverySetupScreen onSubmit={setUp} onExit={() => {}} />,
  beforeOnboarding: <VerificationScreen forced preOnboarding onPrecheckAccepted={later} />,
  insteadOfEmail: <VerificationScreen forced emailFallback usernameAccount onCancel={() => {}} />,
  required: <VerificationScreen forced />,
};

/**
 * Each stack holds both of these, so one can lead to the other. A name that also stood in SCREENS
 * would never reach its route, because `draw` looks there first.
 */
const ROUTES = { ForgotPassword: ForgotPasswordScreen, Verification: VerificationScreen };

const names = [...Object.keys(SCREENS), ...Object.keys(ROUTES)];

/**
 * The gates and the ways back into an account; the address can give the `mode` of a route. What the service says is up
 * to whoever looks, by answering the page's requests; without that, nothing reaches it.
 */
export function AccountScreens() {
  const [isSignedIn, setSignedIn] = useState(false);
  useEffect(() => {
    const tokens = { access_token: 'e30.e30.sign', refresh_token: 'refresh' };
    const session = buildAuthSession({ ...tokens, email: 'chipo.dube@mail.example' }, 'gallery', '');
    // The phones wait for the save, so a screen that reads the stored session as it mounts finds
    // one. Until then the component draws nothing.
    void saveSession(session).then(() => setSignedIn(true));
  }, []);
  if (!isSignedIn) return null;
  return <Phones names={names} draw={(name) => SCREENS[name] ?? <Routes first={name} />} />;
}

/**
 * Both routes get the same first parameters. A parameter that the address leaves out arrives as
 * null, not as undefined.
 */
const Routes = ({ first }: { first: string }) => (
  <Stack.Navigator initialRouteName={first} screenOptions={{ headerShown: false }}>
    {Object.entries(ROUTES).map(([route, component]) => (
      <Stack.Screen
        key={route}
        name={route}
        component={component}
        initialParams={{ mode: query.get('mode'), prefillEmail: query.get('email') }}
      />
    ))}
  </Stack.Navigator>
);
