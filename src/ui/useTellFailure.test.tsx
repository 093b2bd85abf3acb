import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { showAlert } from '../device/alert';
import { steerPhone } from '../device/steering';
import { type TellFailure, useTellFailure } from './useTellFailure';

jest.mock('../device/alert', () => ({ ...jest.requireActual('../device/alert'), showAlert: jest.fn() }));

const Stack = createNativeStackNavigator<{ Password: undefined; Other: undefined }>();
const navigation = createNavigationContainerRef<{ Password: undefined; Other: undefined }>();
let tellFailure: TellFailure;

function Password() {
  tellFailure = useTellFailure();
  return null;
}

const Other = () => null;

const Main = () => (
  <NavigationContainer key="main" ref={navigation}>
    <Stack.Navigator>
      <Stack.Screen name="Password" component={Password} />
      <Stack.Screen name="Other" component={Other} />
    </Stack.Navigator>
  </NavigationContainer>
);

const noSizes = class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

test('a failure names what it was to whoever no longer has its screen before them', async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true, ResizeObserver: noSizes });
  const root = createRoot(document.createElement('div'));
  const titleAfter = async (change: () => void) => {
    await act(async () => change());
    tellFailure({ why: 'No network.', what: 'Change Password' });
    return jest.mocked(showAlert).mock.lastCall?.[0].title;
  };
  expect([
    await titleAfter(() => root.render(<Main />)),
    await titleAfter(() => steerPhone('appState', 'background')),
    await titleAfter(() => steerPhone('appState', 'active')),
    await titleAfter(() => navigation.navigate('Other')),
    await titleAfter(() => navigation.goBack()),
    // A gate takes the place of all screens.
    await titleAfter(() => root.render(<NavigationContainer key="gate">{null}</NavigationContainer>)),
  ]).toEqual(['Error', 'Change Password', 'Error', 'Change Password', 'Error', 'Change Password']);
  await act(async () => root.unmount());
});
