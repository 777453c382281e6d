/** Comments of a document, as the screens and the pages show them. */
import { commentDisplay } from '../../common/base/comment-display'
import { zyl_CCommentDataWord } from '../../common/editor/comments/comment-data'
import { CommentReporter } from '../../common/editor/comments/comment-reporter'
import { commentsAtCursor } from '../document/comments-at-cursor'
import { outsidePreview } from '../document/review/review-display'
import type { TextMarks } from '../text/drawing/text-marks'
import type { CCommentsManager } from '../text/marks/comments-manager'
import type { DocCommentData } from '../text/marks/doc-comment'
import type { WordEditor } from './word-editor'

type Data = Readonly<DocCommentData>

/** Whether a comment exists and is shown to the user. */
function isShown(comments: CCommentsManager, id: string): boolean {
  const comment = comments.getComment(id)
  if (!comment) return false
  const { UserName: userName, IsSolved: solved } = comment.data
  return commentDisplay.admits({ userName, solved })
}

/** Returns the id of the current comment, and a function that tells whether a comment is marked in the text. */
export function commentMarks({
  document: { comments },
}: WordEditor): Pick<TextMarks, 'showsComment' | 'currentComment'> {
  return { showsComment: id => isShown(comments, id), currentComment: comments.currentId ?? undefined }
}

export function createCommentReporter(editor: WordEditor): CommentReporter<Data> {
  return new CommentReporter<Data>(editor, {
    getState: () => [editor.document, editor.document.comments.changeCount],
    getComments: () => editor.document.comments.items.map(({ id, data }) => [id, data] as const),
    describe: (data, id) => new zyl_CCommentDataWord(data, id),
    getCommentsHere: () => findCommentsHere(editor),
    setCurrent(id) {
      const { comments } = editor.document
      if (comments.currentId === id) return
      comments.setCurrentId(id)
      editor.redrawPages()
    },
    isBusy: () => editor.document.isReviewPreview || editor.document.action.isStarted,
    outsidePreview: step => outsidePreview(editor.document, step),
    redraw: () => editor.redrawPages(),
    cursorEvents: ['zyl_onCursorMove', 'zyl_onSelectionEnd'],
  })
}

/** Returns the identifiers of the shown comments at the cursor, the current one first. */
function findCommentsHere({ document }: WordEditor): readonly string[] {
  const { comments } = document
  const ids = commentsAtCursor(document).filter(id => isShown(comments, id))
  const isCurrent = (id: string): boolean => id === comments.currentId
  return [...ids.filter(isCurrent), ...ids.filter(id => !isCurrent(id))]
}
