import { NO_FACE_DETECTED } from '../services/api/verificationApi';

/** How the selfie screen is used; the first that is set decides its texts. */
export interface VerificationMode {
  emailFallback?: boolean;
  recoverySetup?: boolean;
  preOnboarding?: boolean;
  forced?: boolean;
  usernameAccount?: boolean;
}

/** Whether a visible face is all that is asked for; otherwise the selfie is compared with the profile's photos. */
export const isSelfieCheck = ({ emailFallback, recoverySetup, preOnboarding }: VerificationMode): boolean =>
  Boolean(emailFallback || recoverySetup || preOnboarding);

interface Introduction {
  subtitle: string;
  steps: readonly string[];
}

const FIRST_STEP = 'Take a selfie with your full face visible.';

const introduction = (subtitle: string, secondStep: string, thirdStep: string): Introduction => ({
  subtitle,
  steps: [FIRST_STEP, secondStep, thirdStep],
});

const INTRODUCTIONS = {
  emailFallback: introduction(
    'Take a quick selfie. If a face is detected, you can continue.',
    'We use the face check to unlock your account.',
    'Continue setting up your profile after the check.',
  ),
  recoverySetup: introduction(
    'Take a bright selfie to finish securing account recovery.',
    'We use the face check to finish account recovery setup.',
    'After this, you can continue using Livoza.',
  ),
  preOnboarding: introduction(
    'Take a quick selfie before onboarding. If a face is detected, you can set up your profile.',
    'If a face is detected, continue into onboarding.',
    'After onboarding, we compare this selfie with your profile photos for admin approval.',
  ),
  forced: introduction(
    'Face verification is required before this account can use Livoza.',
    'We compare it with your profile photos.',
    'Once approved, your profile gets a verified badge and higher Discover priority.',
  ),
  chosen: introduction(
    'Take a quick selfie so we can confirm you match your profile photos.',
    'We compare it with your profile photos.',
    'Once approved, your profile gets a verified badge and higher Discover priority.',
  ),
};

const MODES = ['emailFallback', 'recoverySetup', 'preOnboarding', 'forced'] as const;

export const introductionOf = (mode: VerificationMode): Introduction =>
  INTRODUCTIONS[MODES.find((name) => mode[name]) ?? 'chosen'];

export const titleOf = ({ preOnboarding, emailFallback }: VerificationMode): string =>
  preOnboarding || emailFallback ? 'Selfie Check' : 'Face Verification';

export function privacyLinesOf(mode: VerificationMode): string[] {
  const always = ['Other members never see your selfie', 'Kept in private, encrypted storage'];
  if (!isSelfieCheck(mode)) {
    return [
      ...always,
      'Deleted when your check is decided, and after 30 days at the latest',
      'We keep a face match record, not the photo, to check photos you add later',
      'A person on our team reviews it when the automatic check is not sure',
    ];
  }
  const keepsRecord = mode.preOnboarding || mode.recoverySetup || mode.usernameAccount;
  return [
    ...always,
    'Deleted after 30 days at the latest',
    ...(keepsRecord
      ? [
          'We keep a face match record, not the photo, to check photos you add later and to help you get back into your account',
        ]
      : []),
  ];
}

interface SelfieTexts {
  start: string;
  cameraHint: string;
  processingTitle: string;
  processingText: string;
  failedTitle: string;
  failedText: string;
}

const CHECK_TEXTS: SelfieTexts = {
  start: 'Start selfie check',
  cameraHint: "Keep your full face inside the guide. If no face is detected, you'll retake it.",
  processingTitle: 'Checking your selfie',
  processingText: 'The camera is closed while we check that your face is visible.',
  failedTitle: 'Selfie check failed',
  failedText: NO_FACE_DETECTED,
};

const SUBMISSION_TEXTS: SelfieTexts = {
  start: 'I agree to face verification',
  cameraHint: 'Capture the pose that looks most like your real profile photos.',
  processingTitle: 'Submitting your selfie',
  processingText: 'The camera is closed while we upload your selfie for verification.',
  failedTitle: 'Could not submit selfie',
  failedText: 'Verification submission failed. Please try again.',
};

export const selfieTextsOf = (mode: VerificationMode): SelfieTexts =>
  isSelfieCheck(mode) ? CHECK_TEXTS : SUBMISSION_TEXTS;
