import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button, type ButtonProps } from './Button';
import { Icon, type IconName } from './Icon';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

export interface EmptyStateProps {
  icon: IconName;
  title: string;
  text?: string;
  action?: Pick<ButtonProps, 'label' | 'icon' | 'onPress' | 'loading'>;
  /** Between the text and the button. */
  children?: ReactNode;
}

/** What a place says that has nothing to show: why, and one way on. */
export function EmptyState({ icon, title, text, action, children }: EmptyStateProps) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.state}>
      <View style={[styles.emblem, { backgroundColor: colors.accentSoft }]}>
        <Icon name={icon} size={32} color={colors.accent} />
      </View>
      <Text role="heading" style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      {text && <Text style={[styles.text, { color: colors.textMuted }]}>{text}</Text>}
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
  emblem: {
    width: 72,
    height: 72,
    marginBottom: space.sm,
    borderRadius: 36,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { ...type.display, fontSize: 28, lineHeight: 34, textAlign: 'center' },
  text: { ...type.body, maxWidth: 320, textAlign: 'center' },
  action: { marginTop: space.lg },
});
