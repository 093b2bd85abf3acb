import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { KeyboardAwareScrollView } from 'react-native-keyboard-controller';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { FORM_KEYBOARD_DISMISS } from '../device/keyboardDismiss';
import { Card } from '../ui/Card';
import { FormProvider, ROOM_FOR_BUTTONS, useNewForm } from '../ui/form';
import { Icon, type IconName } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { useNoticeRoom } from '../ui/noticeRoom';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, GUTTER, radius, space, type } from '../ui/tokens';
import { useKeyboardVisible } from '../ui/useKeyboardVisible';
import { useIsShort } from '../ui/useRoom';
import { useHardwareBack } from '../ui/wayBack';
import { AuthFooter, AuthGround } from './AuthGround';
import { DIMMED } from './authForm';
import { BrandWordmark } from './brandImages';

export interface AuthFrameProps {
  title: string;
  subtitle?: ReactNode;
  /** Takes the wordmark's place. The subtitle below it then says what to type, and stays while the member does. */
  icon?: IconName;
  /** The icon's colour tells how things stand. */
  tone?: 'accent' | 'success' | 'warning' | 'danger';
  /** The way back, which the phone's own back button takes too. None: there is no way back. */
  onBack?: () => void;
  backLabel?: string;
  /** The way back is closed for now. */
  disabled?: boolean;
  /** Suits screens without fields: the head is larger, and the card within the thumb's reach. */
  lowCard?: boolean;
  /** What stands below the card. */
  footer?: ReactNode;
  /** The way on from what fills a phone: stays in sight below it, and on the keyboard. The head is small then. */
  pinned?: ReactNode;
  /** The children bring their own cards, or need none. */
  bare?: boolean;
  /** What is in the card. */
  children: ReactNode;
}

/** The ground, the head and the card of every screen that leads into the app. */
export function AuthFrame({
  title,
  subtitle,
  icon,
  tone = 'accent',
  onBack,
  backLabel = 'Back',
  disabled = false,
  lowCard = false,
  footer,
  pinned,
  bare = false,
  children,
}: AuthFrameProps) {
  const { colors } = useAppTheme();
  const isTyping = useKeyboardVisible();
  const isShort = useIsShort() || Boolean(pinned);
  const { top, bottom } = useSafeAreaInsets();
  const { form, pinnedForm, scrollProps } = useNewForm();
  const room = useNoticeRoom();
  return (
    <AuthGround>
      {/* A form to browsers, which then offer to keep the password. */}
      <View role="form" style={[styles.screen, { paddingTop: top }]}>
        <KeyboardAwareScrollView
          {...scrollProps}
          // The button below the last field stays in sight too.
          bottomOffset={ROOM_FOR_BUTTONS}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode={FORM_KEYBOARD_DISMISS}
          showsVerticalScrollIndicator={false}
          contentContainerStyle={[
            styles.content,
            { paddingTop: room, paddingBottom: space.xl + (pinned ? 0 : bottom) },
          ]}
        >
          {onBack && <BackArrow label={backLabel} onPress={onBack} disabled={disabled} />}
          {!isTyping && !lowCard && <View style={styles.air} />}
          <View
            style={[
              styles.head,
              lowCard && styles.highHead,
              isShort && styles.shortHead,
              isTyping && styles.compactHead,
            ]}
          >
            {!isTyping &&
              (icon ? (
                <View style={[styles.emblem, lowCard && styles.largeEmblem, { backgroundColor: `${colors[tone]}1F` }]}>
                  <Icon name={icon} size={lowCard ? 48 : 32} color={colors[tone]} />
                </View>
              ) : (
                <BrandWordmark width={isShort ? 72 : lowCard ? 164 : 132} />
              ))}
            <Text
              role="heading"
              style={[
                isTyping ? styles.compactTitle : styles.title,
                isShort && styles.closeTitle,
                { color: colors.text },
              ]}
            >
              {title}
            </Text>
            {subtitle && (icon || !isTyping) && (
              <Text style={[styles.subtitle, isTyping && styles.compactSubtitle, { color: colors.textMuted }]}>
                {subtitle}
              </Text>
            )}
          </View>
          <FormProvider value={form}>
            {bare ? <View style={styles.bare}>{children}</View> : <Card style={styles.card}>{children}</Card>}
          </FormProvider>
          {footer}
        </KeyboardAwareScrollView>
        {pinned && (
          <AuthFooter style={styles.pinned}>
            <FormProvider value={pinnedForm}>{pinned}</FormProvider>
          </AuthFooter>
        )}
      </View>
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

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flexGrow: 1, paddingHorizontal: GUTTER },
  // Above the head, which reaches over the whole width.
  back: { position: 'absolute', zIndex: 1, top: space.sm, left: GUTTER },
  pinned: { gap: space.md, paddingHorizontal: GUTTER, paddingTop: space.sm },
  dimmed: { opacity: DIMMED },
  head: { alignItems: 'center', paddingTop: space.xl, paddingBottom: space.xl, gap: space.xs },
  // Tall screens leave some room above the head, and more below the card.
  air: { flexGrow: 1, maxHeight: 56 },
  highHead: { flexGrow: 1, justifyContent: 'center' },
  shortHead: { paddingTop: space.sm, paddingBottom: space.lg },
  compactHead: { paddingTop: space.md, paddingBottom: space.md },
  emblem: { width: 72, height: 72, borderRadius: 36, alignItems: 'center', justifyContent: 'center' },
  largeEmblem: { width: 104, height: 104, borderRadius: 52 },
  title: { ...type.display, marginTop: space.xl, textAlign: 'center' },
  closeTitle: { marginTop: space.xs },
  compactTitle: { ...type.display, fontSize: 24, lineHeight: 36, paddingHorizontal: control.icon, textAlign: 'center' },
  subtitle: { ...type.body, maxWidth: 256, textAlign: 'center' },
  compactSubtitle: { fontSize: 13, lineHeight: 18 },
  card: { borderRadius: radius.hero },
  bare: { gap: space.md },
});
