import { StyleSheet, View } from 'react-native';
import { Icon, type IconName } from '../ui/Icon';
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
      <View style={[styles.emblem, { backgroundColor: colors.accentSoft }]}>
        <Icon name={icon} size={28} color={colors[tone]} />
      </View>
      {title && (
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
      )}
      {claim && <Text style={[styles.claim, { color: colors.text }]}>{claim}</Text>}
      {body && <Text style={[styles.body, { color: colors.textMuted }]}>{body}</Text>}
    </View>
  );
}

const styles = StyleSheet.create({
  words: { alignItems: 'center', gap: space.sm },
  emblem: {
    width: 64,
    height: 64,
    marginBottom: space.sm,
    borderRadius: 32,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { ...type.display, fontSize: 28, lineHeight: 34, textAlign: 'center' },
  claim: { ...type.bodyStrong, textAlign: 'center' },
  body: { ...type.body, maxWidth: 320, textAlign: 'center' },
});
