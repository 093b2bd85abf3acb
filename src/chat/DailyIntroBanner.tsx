/*
 * Draws a card that names the person and offers two buttons, one to decline the intro and one to
 * reply. It keeps no state: ChatScreen mounts it while the offer stands and the chat hasn't ended,
 * and supplies both actions. Replying from here only focuses the message field; it is sending
 * something that makes the screen end the offer.
 */
import { StyleSheet, View } from 'react-native';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { radius, space, type } from '../ui/tokens';

interface DailyIntroBannerProps {
  name: string;
  /**
   * Disables the decline button alone, against a second press; replying stays possible.
   */
  isDeclining: boolean;
  onDecline: () => void;
  onReply: () => void;
}

/** Stands above a conversation that Daily began and the member may still turn down. */
export function DailyIntroBanner({ name, isDeclining, onDecline, onReply }: DailyIntroBannerProps) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.banner, { backgroundColor: colors.surfaceAccent }]}>
      <View style={styles.title}>
        <Icon name="calendar-outline" size={18} color={colors.accent} />
        <Text
          numberOfLines={1}
          style={[type.bodyStrong, styles.words, { color: colors.text }]}
        >{`Daily intro from ${name}`}</Text>
      </View>
      <Text numberOfLines={2} style={[type.label, { color: colors.textMuted }]}>
        Reply when it feels right, or remove this intro quietly.
      </Text>
      <View style={styles.actions}>
        <Button
          compact
          variant="secondary"
          label="Not interested"
          disabled={isDeclining}
          onPress={onDecline}
          style={styles.action}
        />
        <Button compact label="Reply" onPress={onReply} style={styles.action} />
      </View>
    </View>
  );
}

/**
 * Both buttons have flex 1 and so share the width equally. The zero bottom margin overrides the
 * margin set before it.
 */
const styles = StyleSheet.create({
  banner: { zIndex: 1, gap: 2, margin: space.md, marginBottom: 0, padding: space.md, borderRadius: radius.row },
  title: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  words: { flexShrink: 1 },
  actions: { flexDirection: 'row', gap: space.sm, marginTop: space.sm },
  action: { flex: 1, paddingHorizontal: space.sm },
});
