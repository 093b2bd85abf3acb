import { NavigationContainer } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { Keyboard, View } from 'react-native';
import { KeyboardProvider } from 'react-native-keyboard-controller';

const query = new URLSearchParams(location.search);
const height = (Number(query.get('height')) || 844) - Number(query.get('keyboard'));

interface PhonesProps {
  names: readonly string[];
  draw: (name: string) => ReactNode;
}

/**
 * A phone for each screen, below each other, or only for the one that the address names as its `screen`. It can also
 * give the phones' `height`, and that of their `keyboard`.
 */
export const Phones = ({ names, draw }: PhonesProps) => (
  <KeyboardProvider>
    {names
      .filter((name) => [null, name].includes(query.get('screen')))
      .map((name) => (
        <View key={name} style={{ height, overflow: 'hidden' }}>
          <NavigationContainer documentTitle={{ enabled: false }}>{draw(name)}</NavigationContainer>
        </View>
      ))}
  </KeyboardProvider>
);

// A browser has no keyboard on the screen: this one is only the room that it takes.
if (query.has('keyboard')) {
  Keyboard.addListener = (name, listener) => {
    if (name === 'keyboardDidShow') setTimeout(listener as () => void);
    return { remove() {} } as ReturnType<typeof Keyboard.addListener>;
  };
}
