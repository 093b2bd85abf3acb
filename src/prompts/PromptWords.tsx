import { StyleSheet, View } from 'react-native';
import { CentredText, CentredTitle, Emblem } from '../ui/CentredWords';
import type { IconName } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { space, type } from '../ui/tokens';

export interface PromptWordsProps {
  icon: IconName;
  /** Gold is for what makes a member special. */
  tone?: 'accent' | 'gold';
  title?: string;
  /** The reason in a few words, above the rest. */
  claim?: string;
  body?: string;
}

/** The upper half of a prompt: what it is about, and why. */
export function PromptWords({ icon, tone = 'accent', title, claim, body }: PromptWordsProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.words}>
      <Emblem icon={icon} size={64} iconSize={28} color={colors[tone]} fill={colors.accentSoft} />
      {title && <CentredTitle text={title} />}
      {claim && <Text style={[styles.claim, { color: colors.text }]}>{claim}</Text>}
      {body && <CentredText text={body} />}
    </View>
  );
}

const styles = StyleSheet.create({
  words: { alignItems: 'center', gap: space.sm },
  claim: { ...type.bodyStrong, textAlign: 'center' },
});
