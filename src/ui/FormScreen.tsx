import type { ReactNode } from 'react';
import { FormScroll } from './FormScroll';
import { HeadedScreen } from './HeadedScreen';

interface FormScreenProps {
  title: string;
  onBack: () => void;
  children: ReactNode;
}

/** A screen with something to fill in, under a bar of its own. */
export const FormScreen = ({ children, ...header }: FormScreenProps) => (
  <HeadedScreen {...header}>
    <FormScroll>{children}</FormScroll>
  </HeadedScreen>
);
