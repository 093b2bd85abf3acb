import { StyleSheet } from 'react-native';
import { IconButton } from '../ui/IconButton';
import { space } from '../ui/tokens';

interface PromptCloseButtonProps {
  label: string;
  onPress: () => void;
  disabled?: boolean;
}

/** In the corner above the words, for a prompt whose other way out may lie far below. */
export const PromptCloseButton = ({ label, ...press }: PromptCloseButtonProps) => (
  <IconButton name="close" accessibilityLabel={label} variant="plain" style={styles.corner} {...press} />
);

const styles = StyleSheet.create({
  corner: { alignSelf: 'flex-end', marginTop: -space.md, marginBottom: -space.xl },
});
