/*
 * Builds the wizard once and draws the step that its state points to, between a header and a
 * footer. Profile, refusal notice and interrupted photos reach the wizard through effects; after
 * that the parts on the screen read its state by selectors and change it through the functions of
 * the wizard's modules. Photos waiting to be cropped take the place of the whole frame until the
 * round ends. The launch overlay lies over everything and follows the launch phase in the same
 * state.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { KeyboardAwareScrollView, type KeyboardAwareScrollViewRef } from 'react-native-keyboard-controller';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';
import { PROFILE_MIN_PHOTOS } from '../../answers/profileCompletion';
import type { OnboardingStepNotice } from '../../answers/text/profileTextPolicy';
import { AuthFooter, AuthGround } from '../../auth/AuthGround';
import { PhotoCropRound } from '../../cropping/PhotoCropRound';
import { FORM_KEYBOARD_DISMISS } from '../../device/keyboardDismiss';
import type { PickedAsset } from '../../device/photoLibraryTypes';
import { getProfilePhotoQueueSnapshot } from '../../media/photoQueueNews';
import type { UserProfile } from '../../services/profileRecords';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, radius, space, type } from '../../ui/tokens';
import { useKeyboardVisible } from '../../ui/useKeyboardVisible';
import { useReducedMotion } from '../../ui/useReducedMotion';
import { useHardwareBack } from '../../ui/wayBack';
import { AnswerVisibility } from './AnswerVisibility';
import { InterestCount } from './InterestCount';
import { openWizard } from './openWizard';
import { ProfileLaunchOverlay } from './ProfileLaunchOverlay';
import { STEP_VIEWS } from './steps/stepViews';
import { useMoreBelow } from './useMoreBelow';
import { WizardFooter } from './WizardFooter';
import { WizardHeader } from './WizardHeader';
import { createWizard, takeProfile, type Wizard, type WizardShell } from './wizard';
import { photoCounts, retryLaunch, reviewPhotos, takeRefusal } from './wizardLaunch';
import { pressBack, stepMessage } from './wizardMoves';
import { addPhoto, takeInterruptedPhotos } from './wizardPhotos';
import { closePrompt, isWritingPrompt } from './wizardPrompts';
import { stepAt } from './wizardSteps';

/**
 * The props that come from `WizardShell` are gathered as `shell` and handed to the wizard when it
 * is made.
 */
export interface OnboardingScreenProps extends WizardShell {
  initialProfile: UserProfile | null;
  initialStep?: number;
  /** What the service refused, on the step where it can be mended. */
  resumeNotice?: OnboardingStepNotice | null;
  /** Signs the member out; without it there is no way back from the first step. */
  onExit?: () => void;
}

/** The wizard in which a new member makes a profile, one question at a time. */
export function OnboardingScreen({
  initialProfile,
  initialStep = 0,
  resumeNotice = null,
  onExit,
  ...shell
}: OnboardingScreenProps) {
  // Made in the first render and kept: a later `initialStep` changes nothing, while a later
  // profile still arrives through `takeProfile` below.
  const [wizard] = useState(() =>
    createWizard({
      profile: initialProfile,
      step: initialStep,
      queue: getProfilePhotoQueueSnapshot(),
      shell,
    }),
  );
  // Filled from two sides: by a step through `onCrop`, and by photos left over from an interrupted
  // pick.
  const [crops, setCrops] = useState<PickedAsset[]>([]);
  // Before the next press: an answer typed after it would count as older than this profile.
  useLayoutEffect(() => takeProfile(wizard, initialProfile), [wizard, initialProfile]);
  // What `openWizard` returns serves as the clean-up when the screen goes.
  useEffect(() => openWizard(wizard), [wizard]);
  useEffect(() => {
    if (resumeNotice?.message) takeRefusal(wizard, resumeNotice);
  }, [wizard, resumeNotice]);
  useEffect(() => void takeInterruptedPhotos(wizard).then(setCrops), [wizard]);

  // The frame is unmounted during the crop round. The wizard lives above it, so step and answers
  // are still there afterwards, while the frame's own state, such as the scroll position, starts
  // anew.
  if (crops.length > 0)
    return <PhotoCropRound onPhoto={(photo) => addPhoto(wizard, photo)} assets={crops} onEnd={() => setCrops([])} />;
  return <WizardFrame wizard={wizard} onExit={onExit} onCrop={setCrops} />;
}

interface WizardFrameProps {
  wizard: Wizard;
  onExit?: () => void;
  onCrop: (assets: PickedAsset[]) => void;
}

function WizardFrame({ wizard, onExit, onCrop }: WizardFrameProps) {
  const { colors } = useAppTheme();
  const { top } = useSafeAreaInsets();
  const reducedMotion = useReducedMotion();
  // Zero until the footer has been laid out; it changes again when a message or a toggle makes the
  // footer higher.
  const [footerHeight, setFooterHeight] = useState(0);
  const scroll = useRef<KeyboardAwareScrollViewRef>(null);
  const place = useStore(wizard.state, ({ step }) => step);
  const message = useStore(wizard.state, stepMessage);
  const isWriting = useStore(wizard.state, isWritingPrompt);
  // Reads as 'none' outside the school step, so a way left open there can't change the page key or
  // catch the back press on another step.
  const schoolWay = useStore(wizard.state, (state) => (stepAt(state.step) === 'school' ? state.schoolWay : 'none'));
  const isTyping = useKeyboardVisible();
  const step = stepAt(place);
  const StepView = STEP_VIEWS[step];
  // Names what is seen, not just the step: opening a prompt turns `prompts none false` into
  // `prompts none true`. As the key of the scroll view it mounts the content anew, so state that a
  // step view keeps for itself is lost at such a change.
  const page = `${step} ${schoolWay} ${isWriting}`;
  const { hasMore, scrollProps } = useMoreBelow(page);
  // With the keyboard up the mark would cover part of the little room that is left.
  const showsMore = hasMore && !isTyping;
  // Handed to the footer, which calls it through `onIncomplete`. The dob step has no scroll view,
  // so the ref is empty there and the call does nothing.
  const toTop = () => scroll.current?.scrollTo({ y: 0, animated: !reducedMotion });

  // Goes back by the innermost layer first: an open prompt, then a chosen way on the school step,
  // and the step itself last.
  const goBack = () => {
    if (isWriting) closePrompt(wizard);
    else if (schoolWay !== 'none') wizard.state.setState({ schoolWay: 'none' });
    else pressBack(wizard);
  };
  // On the first step no handler is passed, as there is no earlier step to go back to.
  useHardwareBack(place > 0 ? goBack : undefined);

  const content = (
    <Animated.View key={step} style={[styles.step, reducedMotion ? fadeIn : riseIn]}>
      <StepView wizard={wizard} onCrop={onCrop} />
    </Animated.View>
  );
  return (
    <AuthGround>
      <View style={[styles.screen, { paddingTop: top }]}>
        <WizardHeader wizard={wizard} />
        {step === 'dob' ? (
          // The wheels are dragged up and down: nothing around them may scroll.
          <View style={[styles.screen, styles.content]}>{content}</View>
        ) : (
          <KeyboardAwareScrollView
            // What comes in the place of a long list begins at its top.
            key={page}
            ref={scroll}
            // The field that is written in stays above the buttons, which lie on the keyboard.
            bottomOffset={footerHeight + space.lg}
            keyboardShouldPersistTaps="handled"
            keyboardDismissMode={FORM_KEYBOARD_DISMISS}
            showsVerticalScrollIndicator={false}
            {...scrollProps}
            style={styles.screen}
            contentContainerStyle={styles.content}
          >
            {content}
          </KeyboardAwareScrollView>
        )}
        <AuthFooter
          onLayout={({ nativeEvent }) => setFooterHeight(nativeEvent.layout.height)}
          fadeStyle={showsMore && styles.highFade}
        >
          {/* A list that happens to end here with a whole row would look finished. */}
          {showsMore && (
            <View aria-hidden style={[styles.more, { backgroundColor: colors.gradientEnd }]}>
              <View style={[styles.moreMark, { backgroundColor: colors.surface, borderColor: colors.border }]}>
                <Icon name="chevron-down" size={16} color={colors.accent} />
              </View>
            </View>
          )}
          <AnswerVisibility wizard={wizard} />
          <InterestCount wizard={wizard} />
          {message !== '' && (
            <Text role="alert" aria-live="assertive" style={[styles.line, { color: colors.danger }]}>
              {message}
            </Text>
          )}
          <WizardFooter wizard={wizard} onExit={onExit} onIncomplete={toTop} />
        </AuthFooter>
      </View>
      <LaunchOverlay wizard={wizard} />
    </AuthGround>
  );
}

/**
 * A component of its own, so that news about the launch or the saved photos redraws the overlay
 * and not the whole frame.
 */
function LaunchOverlay({ wizard }: { wizard: Wizard }) {
  const launch = useStore(wizard.state, (state) => state.launch);
  const stalled = useStore(wizard.state, (state) => state.isLaunchStalled);
  // Selects the bare number, which compares by value: a state change that leaves the count alone
  // causes no redraw.
  const saved = useStore(wizard.state, (state) => photoCounts(state).saved);
  return (
    <ProfileLaunchOverlay
      visible={launch !== 'idle'}
      phase={launch === 'idle' ? 'submitting' : launch}
      stalled={stalled}
      savedPhotoCount={saved}
      minPhotoCount={PROFILE_MIN_PHOTOS}
      onRetry={() => retryLaunch(wizard)}
      onReviewPhotos={() => reviewPhotos(wizard)}
    />
  );
}

/**
 * Shared by both arrivals, so they last equally long; with reduced motion the step fades in
 * without moving.
 */
const arrival = { animationDuration: 180, animationTimingFunction: 'ease-out' } as const;
const fadeIn = { ...arrival, animationName: { from: { opacity: 0 }, to: { opacity: 1 } } };
const riseIn = {
  ...arrival,
  animationName: {
    from: { opacity: 0, transform: [{ translateY: 12 }] },
    to: { opacity: 1, transform: [{ translateY: 0 }] },
  },
};

/**
 * Height of the strip that holds the mark above the footer. The fade is moved up by the same
 * amount: it starts at -24 less `space.lg` and is `space.lg` high, so it ends at -24, just where
 * the strip begins. Change the two together.
 */
const MORE_HEIGHT = 24;

const styles = StyleSheet.create({
  screen: { flex: 1 },
  content: { flexGrow: 1, paddingHorizontal: GUTTER, paddingBottom: space.xl },
  step: { flexGrow: 1 },
  highFade: { top: -MORE_HEIGHT - space.lg, height: space.lg },
  // On a ground of its own: no word of the last row lies under it.
  more: {
    position: 'absolute',
    top: -MORE_HEIGHT,
    left: 0,
    right: 0,
    height: MORE_HEIGHT,
    alignItems: 'center',
    pointerEvents: 'none',
  },
  moreMark: { padding: 3, borderWidth: 1, borderRadius: radius.pill },
  line: { ...type.label, paddingHorizontal: GUTTER, paddingTop: space.sm, textAlign: 'center' },
});
