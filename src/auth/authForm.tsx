import { useNavigation } from '@react-navigation/native';
import { StyleSheet, View } from 'react-native';
import { Button, type ButtonProps } from '../ui/Button';
import { useInSightAfterTyping } from '../ui/form';
import { Pressable } from '../ui/Pressable';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, radius, space, type } from '../ui/tokens';

/** An address that the member has to know of and can't change here. */
export function KnownAddress({ label, text }: { label: string; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.address, { backgroundColor: colors.surfaceAccent }]}>
      <Text style={[type.label, { color: colors.textMuted }]}>{label}</Text>
      <Text style={[type.bodyStrong, { color: colors.text }]}>{text}</Text>
    </View>
  );
}

/**
 * The button of a form that leads into the app. With `loading` it shows that its work runs. Once everything is filled in
 * and the keyboard gone, it comes into sight.
 */
export function AuthButton(props: ButtonProps) {
  const isNext = !props.disabled && !props.variant;
  return (
    <View ref={useInSightAfterTyping(isNext)} collapsable={false}>
      <Button {...props} style={props.disabled && styles.dimmed} />
    </View>
  );
}

interface TextLinkProps {
  /** Plain words before the link itself. */
  lead?: string;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

export function TextLink({ lead, label, disabled = false, onPress }: TextLinkProps) {
  const { colors } = useAppTheme();
  return (
    <Pressable
      role="link"
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, (disabled || pressed) && styles.dimmed]}
    >
      <Text style={[styles.linkText, { color: colors.textMuted }]}>
        {lead && `${lead} `}
        <Text style={[type.bodyStrong, { color: colors.accent }]}>{label}</Text>
      </Text>
    </Pressable>
  );
}

export function TermsLine({ disabled = false }: { disabled?: boolean }) {
  const { colors } = useAppTheme();
  const navigation = useNavigation();
  const open = () => {
    if (!disabled) navigation.navigate('Terms');
  };
  const link = (label: string) => (
    <Text role="link" onPress={open} style={[type.labelStrong, { color: colors.accent }]}>
      {label}
    </Text>
  );
  return (
    // The links are low, and both lead to the same page: a finger may miss them.
    <Pressable accessible={false} tabIndex={-1} hitSlop={space.md} onPress={open}>
      <Text style={[styles.terms, { color: colors.textMuted }]}>
        By continuing, you agree to the {link('Terms')}
        {'\u00a0and\u00a0'}
        {link('Privacy\u00a0Policy')}.
      </Text>
    </Pressable>
  );
}

/** How a control looks that takes no presses for now. */
export const DIMMED = 0.55;

const styles = StyleSheet.create({
  address: { gap: space.xs, padding: space.lg, borderRadius: radius.row },
  link: {
    minHeight: control.icon,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    // Into the card's padding, for one more word in the line on a narrow phone.
    marginHorizontal: -space.sm,
  },
  linkText: { ...type.body, fontVariant: ['tabular-nums'], textAlign: 'center' },
  terms: { ...type.label, textAlign: 'center' },
  dimmed: { opacity: DIMMED },
});
