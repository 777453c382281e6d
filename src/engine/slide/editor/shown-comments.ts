/** Reports the comments of a presentation to the screens. */
import { commentDisplay } from '../../common/base/comment-display'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CommentReporter } from '../../common/editor/comments/comment-reporter'
import { getAllComments } from '../model/comments/comment-commands'
import type { CSlideCommentData } from '../model/comments/slide-comment'
import type { PresentationEditor } from './presentation-editor'

type Data = Readonly<CSlideCommentData>

export function createCommentReporter(editor: PresentationEditor): CommentReporter<Data> {
  return new CommentReporter<Data>(editor, {
    // Holds the presentation as well as its commentChanges, so another presentation with an equal
    // commentChanges still gives a different state.
    getState: () => [editor.presentation, editor.presentation.commentChanges],
    getComments: () => getAllComments(editor.presentation).map(({ id, data }) => [id, data] as const),
    describe: (data, id) => new zyl_CCommentData(data, id),
    getCommentsHere() {
      // Without a current slide there is no current comment either, and the result is an empty
      // list.
      const { currentComment, slideComments = [] } = editor.presentation.currentSlide ?? {}
      // Undo may have removed the comment, and can bring it back.
      const isThere = currentComment !== undefined && slideComments.includes(currentComment)
      // Gives one id at most. A current comment that the display settings do not admit counts as
      // none.
      return isThere && commentDisplay.admits(currentComment.data) ? [currentComment.id] : []
    },
    // With nested actions this holds until the outermost one has ended.
    isBusy: () => editor.presentation.action.depth > 0,
    redraw: () => editor.redrawPages(),
    cursorEvents: ['zyl_onFocusObject'],
  })
}
