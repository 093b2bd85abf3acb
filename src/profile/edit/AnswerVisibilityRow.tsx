import { StyleSheet } from 'react-native';
import { isProfileAnswerVisible, type ProfileVisibilityFlag } from '../../answers/answerVisibility';
import { haptic } from '../../ui/haptic';
import { Icon } from '../../ui/Icon';
import { Pressable } from '../../ui/Pressable';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { control, radius, space, type } from '../../ui/tokens';
import { type ProfileEditor, toggleAnswerVisibility } from './profileEditor';
import { useEditor } from './useEditor';

interface AnswerVisibilityRowProps {
  editor: ProfileEditor;
  flag: ProfileVisibilityFlag;
  /** Nothing is answered yet. */
  disabled: boolean;
}

/** Whether others see an answer; saved at once. */
export function AnswerVisibilityRow({ editor, flag, disabled }: AnswerVisibilityRowProps) {
  const { colors } = useAppTheme();
  const isVisible = useEditor(editor, ({ profile }) => isProfileAnswerVisible(profile, flag));
  const tone = isVisible ? colors.accent : colors.textMuted;
  return (
    <Pressable
      role="switch"
      aria-checked={isVisible}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => {
        haptic.select();
        void toggleAnswerVisibility(editor, flag);
      }}
      style={({ pressed }) => [
        styles.row,
        isVisible
          ? { backgroundColor: colors.accentSoft, borderColor: colors.accent }
          : { backgroundColor: colors.surface, borderColor: colors.border },
        (pressed || disabled) && styles.dimmed,
      ]}
    >
      <Icon name={isVisible ? 'eye-outline' : 'eye-off-outline'} size={20} color={tone} />
      <Text style={[type.bodyStrong, { color: isVisible ? colors.text : colors.textMuted }]}>
        {isVisible ? 'Visible on profile' : 'Hidden on profile'}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    minHeight: control.height,
    paddingHorizontal: space.lg,
    borderWidth: 1,
    borderRadius: radius.control,
  },
  dimmed: { opacity: 0.5 },
});
