/*
 * Draws a full-screen message with one button that calls resetError. ErrorCatcher passes its
 * restart there, which clears the broken flag and draws the children anew; if they throw again,
 * this screen comes back.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { FONT } from '../ui/fonts';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';

/** Stands in for a tree that broke, its themes included: it brings colours of its own. */
export function CrashFallback({ resetError }: { resetError: () => void }) {
  return (
    <View style={styles.screen}>
      <Icon name="alert-circle" size={56} color="#D4AF37" />
      <Text accessibilityRole="header" style={styles.title}>
        Something went wrong
      </Text>
      <Text style={styles.text}>An unexpected error occurred. Tap below to try again.</Text>
      <Pressable accessibilityRole="button" onPress={resetError} style={styles.button}>
        <Text style={styles.label}>Try Again</Text>
      </Pressable>
    </View>
  );
}

/**
 * ThemeProvider sits below ErrorCatcher in AppRoot, so it is gone once this screen shows: a style
 * that read the theme would find no provider here.
 */
const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 12,
    padding: 32,
    backgroundColor: '#050505',
  },
  title: { fontFamily: FONT.bold, fontSize: 22, lineHeight: 28, color: '#F8F6F8', textAlign: 'center' },
  text: { fontFamily: FONT.regular, fontSize: 15, lineHeight: 22, color: '#C8B8C8', textAlign: 'center' },
  button: {
    minHeight: 48,
    marginTop: 12,
    paddingHorizontal: 32,
    justifyContent: 'center',
    borderRadius: 24,
    backgroundColor: '#9A579A',
  },
  label: { fontFamily: FONT.bold, fontSize: 16, lineHeight: 22, color: '#FFFFFF' },
});
