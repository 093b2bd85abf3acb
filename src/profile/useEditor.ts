import { useStore } from 'zustand';
import type { AnswerField, EditorState, ProfileAnswers, ProfileEditor } from './profileEditor';
import { findProfileEditIssue, type ProfileEditIssue } from './profileEditRules';

export const useEditor = <Value>({ state }: ProfileEditor, select: (state: EditorState) => Value): Value =>
  useStore(state, select);

/** Draws again only for this one. */
export const useAnswer = <Field extends AnswerField>(editor: ProfileEditor, field: Field): ProfileAnswers[Field] =>
  useEditor(editor, ({ answers }) => answers[field]);

/** What keeps a section's answer from being saved. */
export const useIssue = (editor: ProfileEditor, section: ProfileEditIssue['section']): string | null =>
  useEditor(editor, ({ answers }) => {
    const issue = findProfileEditIssue(answers);
    return issue?.section === section ? issue.message : null;
  });
