/** Comments of PDF files in the form that the screens use. */
import { commentDisplay } from '../../common/base/comment-display'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CommentReporter } from '../../common/editor/comments/comment-reporter'
import { CPdfAnnotation } from '../annotations/annotation'
import type { CPdfComment } from '../annotations/annotation-props'
import { blurActiveObject } from '../document/active-object'
import type { PdfEditor } from './pdf-editor'

type Data = Readonly<CPdfComment>

export function createCommentReporter(editor: PdfEditor): CommentReporter<Data> {
  return new CommentReporter<Data>(editor, {
    getState: () => [editor.document, editor.document.commentChanges],
    *getComments() {
      for (const { objects } of editor.document.pages) {
        for (const annotation of objects.annotations) {
          const comment = annotation instanceof CPdfAnnotation ? annotation.comment : undefined
          if (comment) yield [annotation.id, comment]
        }
      }
    },
    describe: (data, id) => new zyl_CCommentData(withTime(data), id),
    getCommentsHere() {
      const { current } = editor.document.active
      const comment = current instanceof CPdfAnnotation && current.page ? current.comment : undefined
      if (!comment || !commentDisplay.admits(comment)) return []
      // Most marks have no comment. An empty comment is only shown to users who can write one.
      const isSaid = Boolean(comment.text) || Boolean(comment.replies?.length)
      return isSaid || editor.permits('comment') ? [current!.id] : []
    },
    isBusy: () => editor.document.action.depth > 0,
    redraw() {
      const { document } = editor
      const { current } = document.active
      // A hidden note is deselected, because the Delete key would otherwise remove it.
      if (current instanceof CPdfAnnotation && !current.isShown('screen')) blurActiveObject(document)
      editor.redrawPages()
    },
    cursorEvents: [],
  })
}

/**
 * Returns the comment with its time of creation if it has no time of the last change. Some programs don't store the
 * latter.
 */
function withTime(data: Data): Data {
  const { utcTime, created, replies } = data
  const isDated = utcTime !== undefined || created === undefined
  if (isDated && !replies) return data
  const described = data.copy()
  if (!isDated) described.utcTime = String(created)
  described.replies = replies?.map(withTime)
  return described.share()
}
