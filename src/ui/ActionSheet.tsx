import { Modal, Pressable, StyleSheet, View } from 'react-native';
import { Button } from './Button';
import type { IconName } from './Icon';
import { useOpenSheet } from './openSheets';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { elevation, radius, space, type } from './tokens';

export interface ActionSheetProps {
  visible: boolean;
  title: string;
  /** Each closes the sheet first. */
  actions: readonly { label: string; icon: IconName; onPress: () => void }[];
  onClose: () => void;
}

/** A few things that can be done with what is on the screen. */
export function ActionSheet({ visible, title, actions, onClose }: ActionSheetProps) {
  const { colors } = useAppTheme();
  useOpenSheet(visible);
  return (
    <Modal visible={visible} transparent animationType="fade" statusBarTranslucent onRequestClose={onClose}>
      <View style={styles.screen}>
        <Pressable
          accessible={false}
          tabIndex={-1}
          onPress={onClose}
          style={[StyleSheet.absoluteFill, { backgroundColor: colors.scrim }]}
        />
        <View style={[styles.card, { backgroundColor: colors.surfaceElevated }]}>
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
                onClose();
                onPress();
              }}
            />
          ))}
          <Button label="Cancel" variant="ghost" onPress={onClose} />
        </View>
      </View>
    </Modal>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: {
    width: '85%',
    maxWidth: 380,
    gap: space.sm,
    padding: space.xl,
    borderRadius: radius.hero,
    ...elevation.float,
  },
  title: { ...type.heading, marginBottom: space.sm, textAlign: 'center' },
});
