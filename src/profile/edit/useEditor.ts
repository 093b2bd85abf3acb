import { useStore } from 'zustand';
import {
  type AnswerField,
  type EditorState,
  type ProfileEditDraft,
  type ProfileEditor,
  SECTION_FIELDS,
} from './profileEditor';
import { findProfileEditIssue, type ProfileEditIssue } from './profileEditRules';

export const useEditor = <Value>({ state }: ProfileEditor, select: (state: EditorState) => Value): Value =>
  useStore(state, select);

/** Draws again only for this one. */
export const useAnswer = <Field extends AnswerField>(editor: ProfileEditor, field: Field): ProfileEditDraft[Field] =>
  useEditor(editor, ({ answers }) => answers[field]);

/** What keeps a section's answer from being saved, or kept it from it the last time. */
export const useIssue = (editor: ProfileEditor, section: ProfileEditIssue['section']): string | null =>
  useEditor(editor, ({ answers, refusal }) => {
    const issue = findProfileEditIssue(answers);
    if (issue?.section === section) return issue.message;
    return refusal?.fields.includes(SECTION_FIELDS[section]) ? refusal.message : null;
  });
