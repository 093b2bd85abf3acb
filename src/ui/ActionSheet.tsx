/*
 * Shows a small card in a modal window with a title, one button for each action and a Cancel
 * button. The caller owns `visible`: a press only calls back, and the sheet goes when the caller
 * changes that value.
 */
import { StyleSheet } from 'react-native';
import { Button } from './Button';
import { CentredCard } from './CentredCard';
import type { IconName } from './Icon';
import { ModalWindow } from './ModalWindow';
import { useOpenSheet } from './openSheets';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { radius, space, type } from './tokens';

interface ActionSheetProps {
  visible: boolean;
  title: string;
  /** Each closes the sheet first. */
  actions: readonly { label: string; icon: IconName; onPress: () => void }[];
  /**
   * Called for Cancel, for the window's close request and before an action too, so it can't tell
   * whether something was chosen.
   */
  onClose: () => void;
}

/** A few things that can be done with what is on the screen. */
export function ActionSheet({ visible, ...content }: ActionSheetProps) {
  useOpenSheet(visible);
  return (
    <ModalWindow visible={visible} transparent animationType="fade" onRequestClose={content.onClose}>
      <SheetContent {...content} />
    </ModalWindow>
  );
}

/** A component of its own, so that a sheet that nobody opened costs its screen nothing. */
function SheetContent({ title, actions, onClose }: Omit<ActionSheetProps, 'visible'>) {
  const { colors } = useAppTheme();
  // The label is also the React key, so the actions of one sheet need different labels.
  return (
    <CentredCard onClose={onClose} style={styles.card}>
      <Text role="heading" style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      {actions.map(({ label, icon, onPress }) => (
        <Button
          key={label}
          label={label}
          icon={icon}
          variant="secondary"
          onPress={() => {
            // The order matters to callers: whatever state onClose sets is set before the action
            // runs, so an action can open something else without onClose undoing it afterwards.
            onClose();
            onPress();
          }}
        />
      ))}
      <Button label="Cancel" variant="ghost" onPress={onClose} />
    </CentredCard>
  );
}

/**
 * The card stops growing at 380: a parent 400 wide gives 340, one 500 wide would give 425 and is
 * held at 380.
 */
const styles = StyleSheet.create({
  card: {
    width: '85%',
    maxWidth: 380,
    padding: space.xl,
    borderRadius: radius.hero,
  },
  title: { ...type.heading, marginBottom: space.sm, textAlign: 'center' },
});
