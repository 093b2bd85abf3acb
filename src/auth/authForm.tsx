import { useNavigation } from '@react-navigation/native';
import { LinearGradient } from 'expo-linear-gradient';
import { type ComponentProps, type ReactNode, type Ref, type RefObject, useState } from 'react';
import { Pressable, StyleSheet, type TextInput as TextInputHandle, View } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Button, type ButtonProps } from '../ui/Button';
import { FONT } from '../ui/fonts';
import { Icon, type IconName } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { Text } from '../ui/Text';
import { TextInput } from '../ui/TextInput';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, INPUT_CURSOR, INPUT_SELECTION, radius, space, type } from '../ui/tokens';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';
import { BrandWordmark } from './brandImages';
import { useHardwareBack } from './useHardwareBack';

interface AuthFrameProps {
  title: string;
  subtitle?: ReactNode;
  /** The subtitle stays while the member types: it says what to type. */
  keepSubtitle?: boolean;
  /** Stands in the wordmark's place. */
  icon?: IconName;
  /** Of the icon: how things stand. */
  tone?: 'accent' | 'success' | 'warning' | 'danger';
  wordmarkWidth?: number;
  /** Without it there is no way back. The phone's own back button does the same. */
  onBack?: () => void;
  backLabel?: string;
  /** The way back is closed for now. */
  disabled?: boolean;
  /** Puts the card within the thumb's reach: for screens without fields. */
  lowCard?: boolean;
  /** Below the card. */
  footer?: ReactNode;
  /** The children bring their own cards, or need none. */
  bare?: boolean;
  /** In the card. */
  children: ReactNode;
}

/** Fills the screen. */
export function AuthGround({ children }: { children: ReactNode }) {
  const { colors } = useAppTheme();
  return (
    <LinearGradient colors={[colors.gradientStart, colors.gradientEnd]} style={styles.screen}>
      <LinearGradient
        colors={[`${colors.gold}26`, colors.accentSoft, 'transparent']}
        locations={[0, 0.5, 1]}
        start={{ x: 1, y: 0 }}
        end={{ x: 0.6, y: 0.55 }}
        style={StyleSheet.absoluteFill}
      />
      {children}
    </LinearGradient>
  );
}

/** The ground, the head and the card of every screen that leads into the app. */
export function AuthFrame({
  title,
  subtitle,
  keepSubtitle = false,
  icon,
  tone = 'accent',
  wordmarkWidth = 132,
  onBack,
  backLabel = 'Back',
  disabled = false,
  lowCard = false,
  footer,
  bare = false,
  children,
}: AuthFrameProps) {
  const { colors } = useAppTheme();
  const isTyping = useKeyboardVisible();
  return (
    <AuthGround>
      <SafeAreaView style={styles.screen}>
        <KeyboardAwareScrollView
          // The button below the last field stays in sight too.
          bottomOffset={ROOM_FOR_BUTTON}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode="on-drag"
          showsVerticalScrollIndicator={false}
          contentContainerStyle={styles.content}
        >
          {onBack && <BackArrow label={backLabel} onPress={onBack} disabled={disabled} />}
          {!isTyping && !lowCard && <View style={styles.air} />}
          <View style={[styles.head, lowCard && styles.highHead, isTyping && styles.compactHead]}>
            {!isTyping &&
              (icon ? (
                <View style={[styles.emblem, lowCard && styles.largeEmblem, { backgroundColor: `${colors[tone]}1F` }]}>
                  <Icon name={icon} size={lowCard ? 48 : 32} color={colors[tone]} />
                </View>
              ) : (
                <BrandWordmark width={wordmarkWidth} />
              ))}
            <Text role="heading" style={[isTyping ? styles.compactTitle : styles.title, { color: colors.text }]}>
              {title}
            </Text>
            {subtitle && (keepSubtitle || !isTyping) && (
              <Text style={[styles.subtitle, { color: colors.textMuted }]}>{subtitle}</Text>
            )}
          </View>
          {/* A form to browsers, which then offer to keep the password. */}
          <View
            role="form"
            style={bare ? styles.bare : [styles.card, { backgroundColor: colors.surface, borderColor: colors.border }]}
          >
            {children}
          </View>
          {footer}
        </KeyboardAwareScrollView>
      </SafeAreaView>
    </AuthGround>
  );
}

interface BackArrowProps {
  label: string;
  onPress: () => void;
  disabled: boolean;
}

function BackArrow({ label, onPress, disabled }: BackArrowProps) {
  useHardwareBack(() => {
    if (!disabled) onPress();
    return true;
  });
  return (
    <IconButton
      name="chevron-back"
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={[styles.back, disabled && styles.dimmed]}
    />
  );
}

/** Leaves this screen, and no second one when it is pressed twice. */
export function useGoBack(): () => void {
  const navigation = useNavigation();
  return () => {
    if (navigation.isFocused()) navigation.goBack();
  };
}

export interface AuthFieldProps extends Omit<ComponentProps<typeof TextInput>, 'style'> {
  /** The placeholder, which stays above the text; with another placeholder it stands outside the field. */
  label: string;
  ref?: Ref<TextInputHandle>;
  /** Where the keyboard's own button leads; in the last field it submits. */
  next?: RefObject<TextInputHandle | null>;
  onSubmit?: () => void;
  /** Lies over the field's right end. */
  right?: ReactNode;
}

export function AuthField({ label, placeholder, next, onSubmit, right, onFocus, onBlur, ...input }: AuthFieldProps) {
  const { colors } = useAppTheme();
  const [focused, setFocused] = useState(false);
  const isLabelled = Boolean(input.value) && !placeholder;
  return (
    <View
      style={[styles.field, { backgroundColor: colors.inputBg, borderColor: focused ? colors.accent : colors.border }]}
    >
      <TextInput
        aria-label={label}
        placeholder={placeholder ?? label}
        placeholderTextColor={colors.textMuted}
        cursorColor={INPUT_CURSOR}
        selectionColor={INPUT_SELECTION}
        returnKeyType={next ? 'next' : 'go'}
        submitBehavior={next ? 'submit' : 'blurAndSubmit'}
        {...input}
        onSubmitEditing={() => (next ? next.current?.focus() : onSubmit?.())}
        onFocus={(event) => {
          setFocused(true);
          onFocus?.(event);
        }}
        onBlur={(event) => {
          setFocused(false);
          onBlur?.(event);
        }}
        style={[
          styles.input,
          { color: colors.text },
          isLabelled && styles.labelledInput,
          right != null && styles.inputBeside,
          !input.value && label.length > LONG_LABEL && styles.longLabel,
        ]}
      />
      {isLabelled && (
        <Text aria-hidden style={[styles.fieldLabel, { color: focused ? colors.accent : colors.textMuted }]}>
          {label}
        </Text>
      )}
      {right && <View style={styles.right}>{right}</View>}
    </View>
  );
}

/** Hides what is typed until its eye is pressed. */
export function PasswordField(props: Omit<AuthFieldProps, 'right' | 'secureTextEntry'>) {
  const { colors } = useAppTheme();
  const [visible, setVisible] = useState(false);
  return (
    <AuthField
      autoCapitalize="none"
      autoCorrect={false}
      {...props}
      secureTextEntry={!visible}
      right={
        <IconButton
          name={visible ? 'eye-off-outline' : 'eye-outline'}
          accessibilityLabel={`${visible ? 'Hide' : 'Show'} ${props.label.toLowerCase()}`}
          variant="plain"
          color={colors.textMuted}
          onPress={() => setVisible(!visible)}
        />
      }
    />
  );
}

/** Nothing for an empty text. */
export function MessageLine({ text, tone = 'danger' }: { text: string; tone?: 'danger' | 'success' }) {
  const { colors } = useAppTheme();
  if (!text) return null;
  return (
    <Text role="alert" aria-live="assertive" style={[styles.message, { color: colors[tone] }]}>
      {text}
    </Text>
  );
}

/** Something to know before going on. */
export function Notice({ icon, text }: { icon: IconName; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.notice, { backgroundColor: colors.surfaceAccent }]}>
      <Icon name={icon} size={18} color={colors.accent} />
      <Text style={[styles.noticeText, { color: colors.textSoft }]}>{text}</Text>
    </View>
  );
}

/** With `loading` it shows that its work runs. */
export const AuthButton = (props: ButtonProps) => <Button {...props} style={props.disabled && styles.dimmed} />;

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
  const link = (label: string) => (
    <Text
      role="link"
      onPress={() => {
        if (!disabled) navigation.navigate('Terms');
      }}
      style={[type.labelStrong, { color: colors.accent }]}
    >
      {label}
    </Text>
  );
  return (
    <Text style={[styles.terms, { color: colors.textMuted }]}>
      By continuing, you agree to the {link('Terms')} and {link('Privacy\u00a0Policy')}.
    </Text>
  );
}

/** How a control looks that takes no presses for now. */
export const DIMMED = 0.55;

const FIELD_HEIGHT = 58;

/** In letters: as a placeholder it would be cut off on a narrow phone. */
const LONG_LABEL = 30;

/** With the few lines that may stand above it. */
const ROOM_FOR_BUTTON = 170;

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flexGrow: 1, paddingHorizontal: GUTTER, paddingBottom: space.xl },
  // Above the head, which reaches over the whole width.
  back: { position: 'absolute', zIndex: 1, top: space.sm, left: GUTTER },
  head: { alignItems: 'center', paddingTop: space.xl, paddingBottom: space.xl, gap: space.xs },
  // Tall screens leave some room above the head, and more below the card.
  air: { flexGrow: 1, maxHeight: 56 },
  highHead: { flexGrow: 1, justifyContent: 'center' },
  compactHead: { paddingTop: space.md, paddingBottom: space.md },
  emblem: { width: 72, height: 72, borderRadius: 36, alignItems: 'center', justifyContent: 'center' },
  largeEmblem: { width: 104, height: 104, borderRadius: 52 },
  title: { ...type.display, marginTop: space.xl, textAlign: 'center' },
  compactTitle: { ...type.display, fontSize: 24, lineHeight: 36, paddingHorizontal: control.icon, textAlign: 'center' },
  subtitle: { ...type.body, maxWidth: 256, textAlign: 'center' },
  card: { gap: space.md, padding: space.lg, borderWidth: 1, borderRadius: radius.hero },
  bare: { gap: space.md },
  field: { borderWidth: 1.5, borderRadius: radius.control },
  input: {
    fontFamily: FONT.regular,
    fontSize: 16,
    height: FIELD_HEIGHT,
    paddingVertical: 0,
    paddingHorizontal: space.lg,
    // The browser's own ring: the field has one.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
  longLabel: { fontSize: 14 },
  labelledInput: { paddingTop: 18 },
  inputBeside: { paddingRight: control.icon + space.md },
  fieldLabel: { ...type.caption, position: 'absolute', top: 8, left: space.lg, pointerEvents: 'none' },
  right: { position: 'absolute', right: space.xs, top: 0, bottom: 0, justifyContent: 'center' },
  message: { ...type.label, paddingHorizontal: space.sm, textAlign: 'center' },
  notice: { flexDirection: 'row', gap: space.sm, padding: space.md, borderRadius: radius.row },
  noticeText: { ...type.label, flex: 1 },
  link: { minHeight: control.icon, alignItems: 'center', justifyContent: 'center', alignSelf: 'center' },
  linkText: { ...type.body, textAlign: 'center' },
  terms: { ...type.label, textAlign: 'center' },
  dimmed: { opacity: DIMMED },
});
