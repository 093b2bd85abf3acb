/*
 * Draws the first page of the profile editor: a header, a status area and groups of rows that lead
 * to the sections. The rows come from editMenuGroups, which gets the profile, the answers and a
 * completion state worked out here from the editor and the photo queue. Nothing is changed here. A
 * tap reports its section through onOpen, and the parent decides which page is drawn.
 */
import { StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { getProfileCompletionState } from '../../answers/profileCompletion';
import type { MySongState } from '../../song/mySong';
import { Icon, type IconName } from '../../ui/Icon';
import { PageScroll } from '../../ui/PageScroll';
import { RowGroup } from '../../ui/RowGroup';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { Text } from '../../ui/Text';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import { type EditMenuItem, type EditProfileSection, editMenuGroups } from './editMenuRows';
import type { PhotoEditor } from './photoEditor';
import type { ProfileEditor } from './profileEditor';
import { findProfileEditIssue } from './profileEditRules';
import { useEditor } from './useEditor';

interface EditProfileMenuProps {
  editor: ProfileEditor;
  photos: PhotoEditor;
  mySong: MySongState;
  onOpen: (section: EditProfileSection) => void;
  onBack: () => void;
}

/**
 * Shown only while changes are waiting and no problem stands. The "Not saved yet" banner takes
 * precedence, so the two never appear together.
 */
const KEPT = "Your latest changes are kept on this phone, and go out as soon as you're back online.";

export function EditProfileMenu({ editor, photos, mySong, onOpen, onBack }: EditProfileMenuProps) {
  const { colors } = useAppTheme();
  const { profile, answers, name, refusal, isWaiting } = useEditor(editor, (state) => state);
  const queue = useStore(photos.state, (state) => state.queue);
  // A name of nothing but blanks gives way to the profile's own, so emptying the field does not by
  // itself turn the name into a missing item in this menu.
  const shownName = name.trim() ? name : profile?.name;
  // Later spreads win: an answer replaces the profile field of the same name, and shownName
  // replaces both. A null profile spreads to nothing, so this also works before there is one.
  const completion = getProfileCompletionState({ ...profile, ...answers, name: shownName }, queue);
  // An issue found in the current answers comes before a refusal, whose message shows only once
  // the answers pass findProfileEditIssue.
  const problem = findProfileEditIssue(answers)?.message ?? refusal?.message;

  // Draws the right end of a row. An item without a section gets a lock instead of a chevron, in
  // step with its onPress, which is then undefined.
  const mark = ({ section, isRequired }: EditMenuItem) => (
    <>
      {isRequired && <Text style={[type.eyebrow, { color: colors.danger }]}>Required</Text>}
      <Icon name={section ? 'chevron-forward' : 'lock-closed'} size={16} color={colors.textMuted} />
    </>
  );
  return (
    <>
      <ScreenHeader title="Edit Profile" onBack={onBack} />
      <PageScroll>
        <View aria-live="polite" style={styles.top}>
          {problem && <Banner icon="alert-circle" tone={colors.danger} text={`Not saved yet: ${problem}`} />}
          {!problem && isWaiting && <Banner icon="cloud-offline-outline" tone={colors.accent} text={KEPT} />}
          <View style={styles.note}>
            <Icon name="lock-closed" size={14} color={colors.textMuted} />
            <Text style={[type.label, styles.words, { color: colors.textMuted }]}>
              Confirmed birthday stays protected. First name updates are available every 7 days.
            </Text>
          </View>
        </View>
        {editMenuGroups({ profile, answers, completion, mySong }).map((items) => (
          <RowGroup
            key={items[0]?.label}
            rows={items.map((item) => ({
              icon: item.icon,
              title: item.label,
              subtitle: item.value,
              accessibilityHint: item.isRequired ? 'Required' : undefined,
              right: mark(item),
              onPress: item.section ? () => item.section && onOpen(item.section) : undefined,
            }))}
          />
        ))}
      </PageScroll>
    </>
  );
}

function Banner({ icon, tone, text }: { icon: IconName; tone: string; text: string }) {
  const { colors } = useAppTheme();
  return (
    <View style={[styles.banner, { backgroundColor: colors.surface, borderColor: tone }]}>
      <Icon name={icon} size={20} color={tone} />
      <Text style={[type.label, styles.words, { color: colors.text }]}>{text}</Text>
    </View>
  );
}

/**
 * The flex in words gives text the width left beside an icon, so that a long message wraps within
 * its row.
 */
const styles = StyleSheet.create({
  top: { gap: space.md },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    padding: space.md,
    borderWidth: 1,
    borderRadius: radius.row,
  },
  note: { flexDirection: 'row', gap: space.sm, paddingHorizontal: space.xs },
  words: { flex: 1 },
});
