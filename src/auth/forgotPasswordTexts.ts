import type { IconName } from '../ui/Icon';
import type { ForgotPasswordMode } from './forgotPassword';

interface Head {
  icon: IconName;
  title: string;
  subtitle: string;
}

interface ModeTexts {
  request: Head & { button: string };
  verifySubtitle: string;
  password: Omit<Head, 'icon'> & { button: string };
  done: Omit<Head, 'icon'> & { button: string };
}

const RESET: ModeTexts = {
  request: {
    icon: 'mail-outline',
    title: 'Reset your password',
    subtitle: "Enter your email and we'll send you a verification code.",
    button: 'Send verification code',
  },
  verifySubtitle: 'Check your email for a 6-digit code and enter it below.',
  password: {
    title: 'Choose a new password',
    subtitle: 'Choose your new password and confirm it to finish resetting your account.',
    button: 'Reset password',
  },
  done: {
    title: 'Password reset!',
    subtitle: 'You can now log in with your new password.',
    button: 'Back to login',
  },
};

export const FORGOT_PASSWORD_TEXTS: Readonly<Record<ForgotPasswordMode, ModeTexts>> = {
  reset_password: RESET,
  set_password: {
    request: {
      icon: 'lock-closed-outline',
      title: 'Add a password',
      subtitle:
        "We'll send a verification code to the email associated with this account before you create a password.",
      button: 'Send verification code',
    },
    verifySubtitle: 'We sent a 6-digit code to the email associated with this account. Enter it to continue.',
    password: {
      title: 'Create your password',
      subtitle: 'Set a password for this account. Google sign-in will still work after setup.',
      button: 'Set password',
    },
    done: {
      title: 'Password added!',
      subtitle: 'You can now sign in with your email and password too. Google sign-in will still work.',
      button: 'Back to security',
    },
  },
  username_recovery: {
    ...RESET,
    request: {
      icon: 'camera-outline',
      title: 'Username recovery',
      subtitle:
        'Enter your username and the recovery contact and phrase you saved when you signed up. Then take a fresh selfie.',
      button: 'Start selfie check',
    },
    password: { ...RESET.password, subtitle: 'Selfie matched. Choose a new password to finish recovery.' },
  },
};
