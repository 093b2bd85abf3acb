/*
 * Draws the one shelf that the address asks for, inside the fonts, safe area and theme that the
 * components need. It also tells the window around it which shelves there are, so that window
 * needs no list of its own.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { useFonts } from 'expo-font';
import type { ComponentType } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { BRAND_FONT_ASSETS } from '../src/ui/fonts';
import { ThemeProvider, useAppTheme } from '../src/ui/ThemeProvider';
import { AccountScreens } from './AccountScreens';
import { AuthScreens } from './AuthScreens';
import { Bars } from './Bars';
import { Buttons } from './Buttons';
import { Choices } from './Choices';
import { Lists } from './Lists';
import { Photos } from './Photos';
import { Profile } from './Profile';
import { Sheets } from './Sheets';
import { States } from './States';
import { Typography } from './Typography';
import { Wheels } from './Wheels';

/**
 * A key is what the address gives as `shelf` and what the parent window receives, in this order;
 * an entry here is enough for both.
 */
const SHELVES: Record<string, ComponentType> = {
  Typography,
  Buttons,
  Choices,
  Lists,
  Sheets,
  Wheels,
  Bars,
  Photos,
  Profile,
  States,
  AuthScreens,
  AccountScreens,
};

const query = new URLSearchParams(location.search);
// Runs once as the module loads, before the fonts are there and whichever shelf is asked for.
parent.postMessage(Object.keys(SHELVES), '*');

export function Gallery() {
  const [fontsLoaded] = useFonts({ ...BRAND_FONT_ASSETS, ...Ionicons.font });
  // No `shelf` in the address means Typography. A name that isn't in the table gives undefined,
  // and the page then stays blank.
  const Shelf = SHELVES[query.get('shelf') || 'Typography'];
  if (!fontsLoaded || !Shelf) return null;
  return (
    <SafeAreaProvider>
      <ThemeProvider lockedMode={query.get('theme') === 'dark' ? 'dark' : 'light'}>
        <Background>
          <Shelf />
        </Background>
      </ThemeProvider>
    </SafeAreaProvider>
  );
}

/**
 * A component of its own because `useAppTheme` has to run below the ThemeProvider that Gallery
 * draws. On the web the `nativeID` becomes the element's id; it appears only after the fonts have
 * loaded, so its presence tells that the shelf is drawn.
 */
function Background({ children }: { children: React.ReactNode }) {
  const { colors } = useAppTheme();
  return (
    <View nativeID="ready" style={[styles.background, { backgroundColor: colors.background }]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ background: { flex: 1 } });
