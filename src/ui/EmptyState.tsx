/*
 * Stacks an emblem, a title and, where given, a text, further content and a button in the middle
 * of the free room. It growing rather than having a fixed height lets it fill a tall parent and
 * still become taller with its content.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button, type ButtonProps } from './Button';
import { CentredText, CentredTitle, Emblem } from './CentredWords';
import type { IconName } from './Icon';
import { useAppTheme } from './ThemeProvider';
import { space } from './tokens';

interface EmptyStateProps {
  icon: IconName;
  title: string;
  text?: string;
  /**
   * Only what the button says and does can be given. It is spread after the fixed props, so a
   * wider type here would let a caller replace the secondary, compact look.
   */
  action?: Pick<ButtonProps, 'label' | 'icon' | 'onPress' | 'loading'>;
  /** What stands between the text and the button. */
  children?: ReactNode;
}

/** What a place says that has nothing to show: why, and one way on. */
export function EmptyState({ icon, title, text, action, children }: EmptyStateProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.state}>
      <Emblem icon={icon} iconSize={32} color={colors.accent} fill={colors.accentSoft} />
      <CentredTitle text={title} />
      {text && <CentredText text={text} />}
      {children}
      {action && <Button variant="secondary" compact style={styles.action} {...action} />}
    </View>
  );
}

const styles = StyleSheet.create({
  state: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    paddingHorizontal: space.xxl,
    paddingVertical: space.xxxl,
  },
  action: { marginTop: space.lg },
});
