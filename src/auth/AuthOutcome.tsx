import { type ComponentProps, useEffect } from 'react';
import { announce } from '../device/accessibility';
import { AuthFrame } from './authForm';

interface AuthOutcomeProps extends Omit<ComponentProps<typeof AuthFrame>, 'lowCard' | 'bare' | 'subtitle'> {
  subtitle: string;
}

/** How something ended, and what the member can do now. A screen reader says it by itself. */
export function AuthOutcome(props: AuthOutcomeProps) {
  const { title, subtitle } = props;
  useEffect(() => announce(`${title}. ${subtitle}`), [title, subtitle]);
  return <AuthFrame {...props} lowCard bare />;
}
