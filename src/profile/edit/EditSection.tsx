import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { FormScroll } from '../../ui/FormScroll';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { GUTTER, space, type } from '../../ui/tokens';

interface EditSectionProps {
  title: string;
  text?: string;
  onBack: () => void;
  /** Stays in sight below the page, however long that is. */
  footer?: ReactNode;
  children: ReactNode;
}

/** One thing of the profile, on a page of its own. */
export function EditSection({ title, text, onBack, footer, children }: EditSectionProps) {
  const { colors } = useAppTheme();
  const { bottom } = useSafeAreaInsets();
  return (
    <>
      <ScreenHeader title={title} onBack={onBack} />
      <FormScroll>
        {text && <Text style={[type.body, { color: colors.textMuted }]}>{text}</Text>}
        {children}
      </FormScroll>
      {footer && (
        <View style={[styles.footer, { paddingBottom: bottom + space.md, borderTopColor: colors.border }]}>
          {footer}
        </View>
      )}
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

const styles = StyleSheet.create({
  footer: { paddingTop: space.md, paddingHorizontal: GUTTER, borderTopWidth: StyleSheet.hairlineWidth },
  nothing: { display: 'none' },
});
