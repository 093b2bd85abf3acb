/*
 * Lists the profile's prompts and, while writing is set, shows a picker in the list's place. The
 * picker has two steps, choosing a question and writing its answer, told apart by whether
 * writing.question is null. The draft belongs to the parent: each choice and keystroke goes up
 * through onWrite and comes back as writing. The editor's prompts change only on saving or
 * removing, and setting writing to null leads back to the list.
 */
import { StyleSheet, View } from 'react-native';
import { OpenPrompts, useOpenPrompts } from '../../answers/OpenPrompts';
import { PROFILE_MAX_PROMPTS } from '../../answers/profileCompletion';
import type { PromptAnswer } from '../../services/profileRecords';
import { Button } from '../../ui/Button';
import { Card } from '../../ui/Card';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextArea } from '../../ui/TextArea';
import { useAppTheme } from '../../ui/ThemeProvider';
import { radius, space, type } from '../../ui/tokens';
import type { SectionProps } from './EditAnswer';
import { EditIssue, EditSection } from './EditSection';
import { changeAnswers } from './profileEditor';
import { NEW_PROMPT, type PromptWriting, withPrompt } from './promptDraft';
import { useAnswer, useIssue } from './useEditor';

interface EditPromptsProps extends SectionProps {
  /** The phone's back button leads out of the prompt first. */
  writing: PromptWriting | null;
  /**
   * Takes the whole next draft, or null to close the prompt and show the list again.
   */
  onWrite: (writing: PromptWriting | null) => void;
}

export function EditPrompts({ editor, writing, onWrite, onBack }: EditPromptsProps) {
  const { colors } = useAppTheme();
  const prompts = useAnswer(editor, 'prompts');
  const issue = useIssue(editor, 'prompts');
  // Replaces the whole list in the editor, so callers pass all the prompts that are to remain, not
  // just the one that changed.
  const change = (next: PromptAnswer[]) => changeAnswers(editor, { prompts: next });
  // Prompts are told apart by their question, which is also their React key, so two with the same
  // question would both be dropped here.
  const without = (question: string | null) => prompts.filter((prompt) => prompt.question !== question);
  if (writing) {
    const { rewrites } = writing;
    // False for a new prompt, whose rewrites is null, and for one that is no longer in the list.
    // In both cases there is nothing to remove, and the picker gets no onRemove. With a known
    // prompt it still takes at least two in the list, which keeps the last one on the profile.
    const isKnown = prompts.some(({ question }) => question === rewrites);
    return (
      <PromptPicker
        prompts={prompts}
        writing={writing}
        onWrite={onWrite}
        onSave={(prompt) => {
          // Here rewrites is the question the prompt had when it was opened. It still points to
          // the old entry after the member has picked a different question.
          change(withPrompt(prompts, prompt, rewrites));
          onWrite(null);
        }}
        onRemove={
          isKnown && prompts.length > 1
            ? () => {
                // Removes by the question as it stands in the list, not by the one in the draft,
                // which may have been changed since.
                change(without(rewrites));
                onWrite(null);
              }
            : undefined
        }
      />
    );
  }
  // The list keeps to the same lower limit as the picker: with two prompts each card has a remove
  // button, with one it has none. The add button goes once PROFILE_MAX_PROMPTS is reached.
  return (
    <EditSection
      title="Prompts"
      text="Tap any prompt to change the question or update the answer. Keep at least one on your profile."
      onBack={onBack}
    >
      <EditIssue message={issue} />
      {prompts.map(({ question, answer }) => (
        <Card key={question} style={styles.card}>
          <PressableScale
            role="button"
            aria-label={`Edit: ${question}`}
            pressScale={0.985}
            onPress={() => onWrite({ rewrites: question, question, answer })}
            style={styles.prompt}
          >
            <Text style={[type.label, { color: colors.textMuted }]}>{question}</Text>
            <Text style={[styles.answer, { color: colors.text }]}>{answer}</Text>
            <Text style={[type.labelStrong, { color: colors.accent }]}>Edit</Text>
          </PressableScale>
          {prompts.length > 1 && (
            <IconButton
              name="close"
              variant="plain"
              accessibilityLabel={`Remove prompt: ${question}`}
              onPress={() => change(without(question))}
            />
          )}
        </Card>
      ))}
      {prompts.length < PROFILE_MAX_PROMPTS && (
        <Button variant="secondary" icon="add" label="Add a prompt" onPress={() => onWrite(NEW_PROMPT)} />
      )}
    </EditSection>
  );
}

interface PromptPickerProps {
  prompts: readonly PromptAnswer[];
  writing: PromptWriting;
  onWrite: (writing: PromptWriting | null) => void;
  onSave: (prompt: PromptAnswer) => void;
  /**
   * Undefined when the prompt may not be removed, which hides the button.
   */
  onRemove: (() => void) | undefined;
}

function PromptPicker({ prompts, writing, onWrite, onSave, onRemove }: PromptPickerProps) {
  const { colors } = useAppTheme();
  const { question, answer } = writing;
  // Called before the early return below, although only the choosing step uses it, because hooks
  // must run on every render.
  const open = useOpenPrompts(prompts);
  // Goes by rewrites and not by question, so an existing prompt sent back to choose another
  // question is still titled "Edit prompt".
  const title = writing.rewrites === null ? 'Choose a prompt' : 'Edit prompt';
  // Closes the prompt without onSave, so the editor's list stays as it was.
  const onBack = () => onWrite(null);
  // Choosing spreads the draft and sets only the question, so the answer already written and
  // rewrites are kept. "Change question" leads here the same way, by setting the question back to
  // null.
  if (question === null) {
    return (
      <EditSection
        title={title}
        text={
          open.length > 0 ? 'Pick a question your matches will see' : 'All prompts used! Remove one to pick a new one.'
        }
        onBack={onBack}
      >
        <OpenPrompts questions={open} onChoose={(chosen) => onWrite({ ...writing, question: chosen })} />
      </EditSection>
    );
  }
  // Blanks around the answer are dropped on saving: " Tea " is saved as "Tea", and "   " leaves
  // the button disabled. The draft itself keeps them, so that spaces can be typed.
  return (
    <EditSection title={title} onBack={onBack}>
      <View style={[styles.question, { backgroundColor: colors.accentSoft }]}>
        <Text style={[type.subheading, { color: colors.text }]}>{question}</Text>
      </View>
      <TextArea
        label="Your answer"
        placeholder="Write your answer…"
        autoFocus
        value={answer}
        onChangeText={(text) => onWrite({ ...writing, answer: text })}
      />
      <Button
        label="Save prompt"
        disabled={!answer.trim()}
        onPress={() => onSave({ question, answer: answer.trim() })}
      />
      <Button variant="ghost" label="Change question" onPress={() => onWrite({ ...writing, question: null })} />
      {onRemove && <Button variant="ghost" label="Remove this prompt" onPress={onRemove} />}
    </EditSection>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'flex-start', gap: 0, padding: 0, paddingRight: space.xs },
  prompt: { flex: 1, gap: space.xs, padding: space.lg },
  answer: { ...type.display, fontSize: 22, lineHeight: 28 },
  question: { padding: space.lg, borderRadius: radius.row },
});
