import { StyleSheet } from 'react-native';
import { IconButton } from '../ui/IconButton';
import { control, space } from '../ui/tokens';

interface PromptCloseButtonProps {
  label: string;
  onPress: () => void;
  disabled?: boolean;
}

/** Closes a prompt from the corner above its words, where the other way out may lie far below. */
export const PromptCloseButton = ({ label, ...press }: PromptCloseButtonProps) => (
  <IconButton name="close" accessibilityLabel={label} variant="plain" style={styles.corner} {...press} />
);

const styles = StyleSheet.create({
  // Beside the first words, not above them: a small phone has no line to give away.
  corner: {
    zIndex: 1,
    alignSelf: 'flex-end',
    marginTop: -space.md,
    marginRight: -space.md,
    marginBottom: -control.icon,
  },
});
