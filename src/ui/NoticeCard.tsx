import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button, type ButtonProps } from './Button';
import { Card } from './Card';
import { Text } from './Text';
import { useAppTheme } from './ThemeProvider';
import { space, type } from './tokens';

interface NoticeCardProps {
  icon?: ReactNode;
  title: string;
  text: string;
  children?: ReactNode;
  action: Omit<ButtonProps, 'compact' | 'style'>;
  /** Sends the notice away without a word. */
  dismiss?: Pick<ButtonProps, 'label' | 'onPress'>;
}

/** Something that the app would like to say above a screen's content. */
export function NoticeCard({ icon, title, text, children, action, dismiss }: NoticeCardProps) {
  const { colors } = useAppTheme();
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        {icon}
        <Text role="heading" style={[styles.title, { color: colors.text }]}>
          {title}
        </Text>
      </View>
      <Text style={[styles.text, { color: colors.textSoft }]}>{text}</Text>
      {children}
      <View style={styles.actions}>
        <Button compact style={styles.action} {...action} />
        {dismiss && <Button compact variant="ghost" {...dismiss} />}
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.sm },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  title: { ...type.subheading, flex: 1 },
  text: { ...type.label, lineHeight: 19 },
  actions: { flexDirection: 'row', gap: space.sm, marginTop: space.xs },
  action: { flexGrow: 1 },
});
