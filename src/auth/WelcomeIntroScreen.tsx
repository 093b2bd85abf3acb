/*
 * Offers the choice between creating an account and signing in, over a photo that fills the
 * screen. The layers depend on their order: photo, gradient, then content, because later siblings
 * are painted on top. The words and the glass button use fixed light colours instead of the
 * theme's, so they suit the photo in light and dark mode alike.
 */
import { useIsFocused, useNavigation } from '@react-navigation/native';
import { Image } from 'expo-image';
import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { StatusBar } from '../device/statusBar';
import { Button } from '../ui/Button';
import { GlassFill } from '../ui/GlassFill';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { control, radius, space, type } from '../ui/tokens';
import { BrandWordmark } from './brandImages';

/**
 * The bundler turns a required image into a numeric asset id, hence the cast. The path must stay a
 * literal, because it is resolved when the app is bundled.
 */
const hero = require('../../assets/brand/welcome.webp') as number;

/** Light around the two people, dark under the wordmark and the words. */
const SCRIM = ['rgba(20,10,20,0.34)', 'rgba(20,10,20,0)', 'rgba(20,10,20,0.46)', 'rgba(20,10,20,0.8)'] as const;
/**
 * One stop for each colour above, as fractions of the height, so both arrays must keep the same
 * length. The shade fades from 0.34 at the top to nothing at 30 %, then rises to 0.46 at 68 % and
 * 0.8 at the bottom; at 15 % it is halfway down, about 0.17.
 */
const SCRIM_STOPS = [0, 0.3, 0.68, 1] as const;

/**
 * The light status bar is rendered only while this screen has focus. The screen can stay mounted
 * beneath the one it opens, and would otherwise go on asking for light symbols there.
 */
export function WelcomeIntroScreen() {
  const navigation = useNavigation();
  return (
    <View style={styles.screen}>
      {useIsFocused() && <StatusBar style="light" />}
      <Image
        source={hero}
        cachePolicy="memory-disk"
        contentFit="cover"
        // On short screens the two people sit between the wordmark and the words.
        contentPosition={{ top: '35%', left: '50%' }}
        transition={300}
        style={styles.fill}
      />
      <LinearGradient colors={SCRIM} locations={SCRIM_STOPS} style={styles.fill} />
      <SafeAreaView style={styles.content}>
        <View style={styles.brand}>
          <BrandWordmark width={112} light />
        </View>
        <View style={styles.words}>
          <Text role="heading" style={styles.headline}>
            Meet your person.
          </Text>
          <Text style={styles.line}>Connect with people across Southern Africa and the diaspora.</Text>
        </View>
        <Button label="Create account" onPress={() => navigation.navigate('Signup')} />
        <PressableScale accessibilityRole="button" onPress={() => navigation.navigate('Login')} style={styles.glass}>
          <GlassFill onPhoto style={styles.glassFill} />
          <Text style={styles.label}>Sign in</Text>
        </PressableScale>
      </SafeAreaView>
    </View>
  );
}

/**
 * The dark screen colour shows until the photo has loaded and faded in. The brand area takes the
 * spare height, which pushes the words and buttons to the bottom, and it lets touches pass
 * through. The glass button and its fill carry the same radius, so the fill follows the border's
 * corners.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#140A14' },
  fill: { ...StyleSheet.absoluteFill },
  content: { flex: 1, gap: space.md, paddingHorizontal: space.xxl, paddingTop: space.lg, paddingBottom: space.xxl },
  brand: { flex: 1, alignItems: 'flex-start', pointerEvents: 'none' },
  words: { gap: space.sm, marginBottom: space.md },
  headline: { ...type.display, fontSize: 44, lineHeight: 48, color: '#FFFFFF' },
  line: { ...type.body, fontSize: 17, lineHeight: 24, color: 'rgba(255,255,255,0.86)' },
  glass: {
    minHeight: control.height,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.34)',
    borderRadius: radius.control,
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  glassFill: { borderRadius: radius.control },
  label: { ...type.button, color: '#FFFFFF' },
});
