import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { FormScroll } from '../ui/FormScroll';
import { ScreenHeader } from '../ui/ScreenHeader';
import { Text } from '../ui/Text';
import { useAppTheme } from '../ui/ThemeProvider';
import { type } from '../ui/tokens';

interface EditSectionProps {
  title: string;
  text?: string;
  onBack: () => void;
  children: ReactNode;
}

/** One thing of the profile, on a page of its own. */
export function EditSection({ title, text, onBack, children }: EditSectionProps) {
  const { colors } = useAppTheme();
  return (
    <>
      <ScreenHeader title={title} onBack={onBack} />
      <FormScroll>
        {text && <Text style={[type.body, { color: colors.textMuted }]}>{text}</Text>}
        {children}
      </FormScroll>
    </>
  );
}

/** What keeps a section from being saved, read out when it appears. */
export function EditIssue({ message }: { message: string | null }) {
  const { colors } = useAppTheme();
  return (
    <Text aria-live="polite" style={[type.label, { color: colors.danger }, !message && styles.nothing]}>
      {message}
    </Text>
  );
}

const styles = StyleSheet.create({ nothing: { display: 'none' } });
