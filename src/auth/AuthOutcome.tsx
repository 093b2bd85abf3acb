import { useEffect } from 'react';
import { announce } from '../device/accessibility';
import { haptic } from '../ui/haptic';
import { AuthFrame, type AuthFrameProps } from './AuthFrame';

interface AuthOutcomeProps extends Omit<AuthFrameProps, 'lowCard' | 'bare' | 'subtitle'> {
  subtitle: string;
}

/** How something ended, and what the member can do now. A screen reader says it by itself. */
export function AuthOutcome(props: AuthOutcomeProps) {
  const { title, subtitle, tone } = props;
  useEffect(() => announce(`${title}. ${subtitle}`), [title, subtitle]);
  useEffect(() => {
    if (tone === 'success') haptic.success();
  }, [tone]);
  return <AuthFrame {...props} lowCard bare />;
}
