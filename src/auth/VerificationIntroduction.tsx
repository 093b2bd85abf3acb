/*
 * Explains the selfie check before the camera opens and picks the one main button that fits the
 * member's standing. The mode selects the texts from verificationTexts; the earlier result decides
 * the banner above the cards and, in MainButton, the action offered. The component holds no state
 * of its own, so the parent decides what starting, leaving and going back do. TitledCard, Line and
 * Standing only lay things out.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Card } from '../ui/Card';
import { Icon, type IconName } from '../ui/Icon';
import { LoadingSpinner } from '../ui/LoadingSpinner';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { control, space, type } from '../ui/tokens';
import { AuthFrame } from './AuthFrame';
import { AuthButton } from './authForm';
import type { VerificationState } from './selfieVerification';
import { introductionOf, privacyLinesOf, selfieTextsOf, titleOf, type VerificationMode } from './verificationTexts';

interface VerificationIntroductionProps {
  mode: VerificationMode;
  /**
   * Holds one of "loading", "pending", "approved" or "none". Only "none" gives a button that
   * starts a selfie.
   */
  earlier: VerificationState['earlier'];
  /** None where the member can't get around the selfie. */
  onBack: (() => void) | undefined;
  /**
   * Called by the main button when there is nothing to start. It is separate from onBack, which
   * goes to the frame and may be missing.
   */
  onLeave: () => void;
  onStart: () => void;
}

/**
 * The icon name is also the React key, so each tip needs an icon of its own.
 */
const TIPS: readonly [IconName, string][] = [
  ['sunny-outline', 'Use even lighting and remove sunglasses or hats.'],
  ['scan-outline', 'Keep your full face inside the guide.'],
];

/** What the selfie is for and what becomes of it, before the camera opens. */
export function VerificationIntroduction({ mode, earlier, onBack, onLeave, onStart }: VerificationIntroductionProps) {
  const { colors } = useAppTheme();
  // Steps are numbered by position and keyed by their own text, so two equal steps within one mode
  // would clash.
  const { subtitle, steps } = introductionOf(mode);
  return (
    <AuthFrame
      icon="shield-checkmark-outline"
      title={titleOf(mode)}
      subtitle={subtitle}
      onBack={onBack}
      pinned={<MainButton mode={mode} earlier={earlier} onLeave={onLeave} onStart={onStart} />}
      bare
    >
      {earlier === 'approved' && (
        <Standing
          icon="checkmark-circle"
          color={colors.success}
          title="You're already verified"
          text="You only need to verify again if your profile photos change."
        />
      )}
      {earlier === 'pending' && (
        <Standing
          icon="time"
          color={colors.warning}
          title="Verification pending"
          text="Your previous submission is still under review."
        />
      )}
      <TitledCard title="How it works">
        {steps.map((step, index) => (
          <Line key={step} text={step}>
            <View style={[styles.number, { backgroundColor: colors.accentSoft }]}>
              <Text style={[type.labelStrong, { color: colors.info }]}>{index + 1}</Text>
            </View>
          </Line>
        ))}
      </TitledCard>
      <TitledCard title="Tips">
        {TIPS.map(([icon, text]) => (
          <Line key={icon} text={text}>
            <Icon name={icon} size={20} color={colors.accent} style={styles.mark} />
          </Line>
        ))}
      </TitledCard>
      <TitledCard title="Your privacy">
        {privacyLinesOf(mode).map((text) => (
          <Line key={text} text={text}>
            <Icon name="checkmark" size={20} color={colors.success} style={styles.mark} />
          </Line>
        ))}
      </TitledCard>
    </AuthFrame>
  );
}

/**
 * The switch has no default, so a value added to the earlier result needs a case of its own, or no
 * button is drawn for it.
 */
function MainButton({ mode, earlier, onLeave, onStart }: Omit<VerificationIntroductionProps, 'onBack'>) {
  const { colors } = useAppTheme();
  switch (earlier) {
    // Until the earlier result is known there is no start button, so a selfie can't begin while
    // one may still be under review. The spinner is given the height of a control to hold the
    // button's place.
    case 'loading':
      return <LoadingSpinner accessibilityLabel="Loading" color={colors.accent} style={styles.loading} />;
    case 'pending':
      // A forced member gets a disabled button without a handler and has to wait; anyone else can
      // leave.
      return mode.forced ? (
        <AuthButton label="Waiting for approval" disabled />
      ) : (
        <AuthButton label="Go Back" onPress={onLeave} />
      );
    case 'approved':
      return <AuthButton label={mode.forced ? 'Refreshing status' : 'Done'} onPress={onLeave} />;
    case 'none':
      return <AuthButton label={selfieTextsOf(mode).start} icon="camera-outline" onPress={onStart} />;
  }
}

function TitledCard({ title, children }: { title: string; children: ReactNode }) {
  const { colors } = useAppTheme();
  return (
    <Card>
      <Text role="heading" style={[type.subheading, { color: colors.text }]}>
        {title}
      </Text>
      {children}
    </Card>
  );
}

/**
 * The children are the mark on the left, a numbered badge or an icon. The words take the remaining
 * width, so a long text wraps beside the mark and not beneath it.
 */
function Line({ text, children }: { text: string; children: ReactNode }) {
  const { colors } = useAppTheme();
  return (
    <View style={styles.line}>
      {children}
      <Text style={[styles.words, { color: colors.textSoft }]}>{text}</Text>
    </View>
  );
}

interface StandingProps {
  icon: IconName;
  color: string;
  title: string;
  text: string;
}

/**
 * The given colour tints only the border and the icon; the words keep the theme's text colours.
 * The row layout is the one Line uses, applied to the card itself.
 */
function Standing({ icon, color, title, text }: StandingProps) {
  const { colors } = useAppTheme();
  return (
    <Card style={[styles.line, { borderColor: color }]}>
      <Icon name={icon} size={26} color={color} />
      <View style={styles.words}>
        <Text style={[type.bodyStrong, { color: colors.text }]}>{title}</Text>
        <Text style={[type.label, { color: colors.textMuted }]}>{text}</Text>
      </View>
    </Card>
  );
}

/**
 * Shared width of the numbered badges and the icons, so the words start at the same offset after
 * either. Half of it, 26 / 2 = 13, rounds the badge into a circle.
 */
const MARK = 26;

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: space.md },
  number: {
    width: MARK,
    height: MARK,
    // In the middle of the first line of words.
    marginVertical: -2,
    borderRadius: MARK / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mark: { width: MARK, textAlign: 'center' },
  words: { ...type.body, flex: 1 },
  loading: { height: control.height },
});
