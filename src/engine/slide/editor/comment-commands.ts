/*
 * Gives the interface its commands for comments on slides and on the whole presentation. Each
 * command finds the comment by id in the model or converts the interface's record into slide
 * comment data, and leaves the actual change to the model. Selecting and showing are registered
 * without a restriction, while adding, changing and removing are registered as `comment` commands.
 */
import { UserInfoParser } from '../../common/base/user-info-parser'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import {
  type CommentDisplayCommands,
  registerCommentDisplayCommands,
} from '../../common/editor/comments/comment-commands'
import type { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import {
  changeComment,
  findComment,
  insertComment,
  removeComment,
  selectComment,
} from '../model/comments/comment-commands'
import { CSlideCommentData } from '../model/comments/slide-comment'
import { showSlide } from '../model/current-page'
import { Slide } from '../model/slide'
import { PresentationEditor } from './presentation-editor'

/** Selects a comment and shows its slide. Returns false if it does not exist or is hidden from the user. */
function showComment({ presentation }: PresentationEditor, id: string): boolean {
  const comment = findComment(presentation, id)
  // Checked before anything moves, so a hidden comment does not change the slide in view. A
  // comment without a user name is checked with an empty name.
  if (!comment || !UserInfoParser.canViewComment(comment.data.userName ?? '')) return false
  const { holder } = comment
  // A comment that is not held by a slide has no slide to go to. Nothing is selected then, but the
  // result is still true.
  if (holder instanceof Slide) {
    showSlide(presentation, holder)
    selectComment(presentation, holder, comment)
  }
  return true
}

const unrestricted = {
  zyl_canAddComment: (editor: PresentationEditor): boolean => editor.presentation.currentSlide !== undefined,
  zyl_selectComment: (editor: PresentationEditor, id: string): void => void showComment(editor, id),

  zyl_showComment(editor: PresentationEditor, id: string, _flag?: boolean): void {
    // Skipped when the comment is missing or hidden, so the interface hears nothing about it.
    if (showComment(editor, id)) editor.comments.tellWhatIsHere(id)
  },
}

const commands = {
  /**
   * Adds a comment to the current slide, or to the whole presentation if the document flag of `record` is set. Returns
   * whether the comment was added.
   */
  zyl_addComment(editor: PresentationEditor, record: zyl_CCommentData): boolean {
    const { presentation, comments } = editor
    const data = record.toRecord(CSlideCommentData).share()
    // The model can decline to insert the comment and then returns undefined, which is reported as
    // a refusal and as false.
    const comment = comments.write(() => insertComment(presentation, data, record.zyl_getDocumentFlag()))
    if (!comment) editor.refuse()
    return comment !== undefined
  },

  zyl_changeComment(editor: PresentationEditor, id: string, record: zyl_CCommentData): boolean {
    // An unknown id gives undefined, and the command returns false without converting the record.
    const before = findComment(editor.presentation, id)?.data
    return (
      before !== undefined && changeComment(editor.presentation, id, record.toRecord(CSlideCommentData, before).share())
    )
  },

  zyl_removeComment: (editor: PresentationEditor, id: string): boolean => removeComment(editor.presentation, id),
}

registerCommands(PresentationEditor, 'none', unrestricted)
registerCommands(PresentationEditor, 'comment', commands)
registerCommentDisplayCommands(PresentationEditor)
declare module './presentation-editor' {
  interface PresentationEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands>, CommentDisplayCommands {}
}
