import { millimetresPerPoint } from '../../common/base/constants/units'
import { UserInfoParser } from '../../common/base/user-info-parser'
import { registerCommands, type CommandMethods, type RestrictedCommandMethods } from '../../common/editor/command-table'
import { firstDirection } from '../../common/libfont/bidi-queue'
import type { Point } from '../../common/graphics/matrix-2d'
import {
  type CommentDisplayCommands,
  registerCommentDisplayCommands,
} from '../../common/editor/comments/comment-commands'
import { zyl_CCommentData } from '../../common/editor/comments/comment-data'
import { CPdfAnnotation } from '../annotations/annotation'
import { CPdfComment } from '../annotations/annotation-props'
import {
  addNote,
  changeComment,
  findAnnotation,
  isOnlyText,
  removeComment,
  spaceForNote,
} from '../annotations/comment-changes'
import { selectAnnotations } from '../annotations/select-annotations'
import { setMouseDownObject } from '../document/active-object'
import { areaOnPage, turnInMillimetres, turnOf } from '../document/page-transforms'
import type { CPdfPage } from '../document/pdf-page'
import type { CPdfFile } from '../file/pdf-file'
import { PdfAnnotationType } from '../module/pdf-codes'
import { PdfEditor } from './pdf-editor'

/**
 * Selects the annotation of a comment and scrolls to it. Returns false if it doesn't exist or the user may not see it.
 */
function showComment(editor: PdfEditor, id: string): boolean {
  const { document, viewer } = editor
  const annotation = findAnnotation(document, id)
  const { page, comment } = annotation ?? {}
  if (!annotation || !page || !UserInfoParser.canViewComment(comment?.userName ?? '')) return false
  // The Delete key would remove a selected note even if it is hidden.
  selectAnnotations(document, annotation.isShown('screen') ? [annotation] : [])
  document.active.chosen = annotation
  viewer.showArea(page, annotation.bounds)
  return true
}

/** Whether the selected text on a page ends on the left, because it is written from right to left. */
function endsOnLeft(file: CPdfFile, page: number): boolean {
  const plain = { text: '' }
  file.getSelectedTextHtml(page, plain)
  const line = plain.text.trimEnd().split('\n').at(-1) ?? ''
  return firstDirection(Array.from(line, letter => letter.codePointAt(0)!)) === 'rtl'
}

/**
 * Returns the position of a new note, in points of the page as it is shown: after the selected text, at the last long
 * press, beside the selected object, or else in the middle of the visible page. Returns undefined if there is no page.
 */
function placeForNote({ viewer, document, longPressPoint }: PdfEditor): (Point & { page: CPdfPage }) | undefined {
  const { file, pages, active } = document
  const selected = file?.selectionQuads.findLast(({ quads }) => quads.length > 0)
  if (file && selected) {
    const page = pages[selected.page]!
    const size = spaceForNote(page)
    const isOnLeft = endsOnLeft(file, selected.page)
    const [left = 0, upperLeft = 0, right = 0, upperRight = 0] = selected.quads.at(-1) ?? []
    const [x, y] = isOnLeft ? [left, upperLeft] : [right, upperRight]
    const turn = turnOf(page)
    return { page, x: turn.mapX(x, y) - (isOnLeft ? size : 0), y: turn.mapY(x, y) - size / 2 }
  }
  const { current } = active
  const isNote = current instanceof CPdfAnnotation && current.type === PdfAnnotationType.Text
  if (current?.page && !isNote && !longPressPoint) {
    const { page, bounds } = current
    const { right, top } = areaOnPage(page, bounds)
    return { page, x: right / millimetresPerPoint, y: top / millimetresPerPoint - spaceForNote(page) / 2 }
  }
  const index = longPressPoint?.page ?? viewer.currentPage
  const page = pages[index]
  if (!page) return undefined
  const { x, y } = longPressPoint ?? viewer.getCenterPosition(index)
  const turn = turnInMillimetres(page)
  const before = longPressPoint ? 0 : spaceForNote(page) / 2
  return {
    page,
    x: turn.mapX(x, y) / millimetresPerPoint - before,
    y: turn.mapY(x, y) / millimetresPerPoint - before,
  }
}

const unrestricted = {
  zyl_canAddComment: (editor: PdfEditor): boolean => editor.document.pages.length > 0,
  zyl_selectComment: (editor: PdfEditor, id: string): void => void showComment(editor, id),

  zyl_showComment(editor: PdfEditor, id: string, _flag?: boolean): void {
    if (showComment(editor, id)) editor.comments.tellWhatIsHere(id)
  },
  /** Whether the annotation of a comment is nothing but its text. It can be removed even if it is empty. */
  zyl_isOnlyText(editor: PdfEditor, id: string): boolean {
    const annotation = findAnnotation(editor.document, id)
    return annotation !== undefined && isOnlyText(annotation)
  },
  /**
   * Returns the position for a window with the comment, beside its annotation, in layout pixels of the view. Returns
   * undefined if there is no such comment.
   */
  zyl_getCommentAnchor(editor: PdfEditor, id: string): Point | undefined {
    const { document, viewer } = editor
    const { page, bounds } = findAnnotation(document, id) ?? {}
    if (!page || !bounds) return undefined
    const { right: x, top, bottom } = areaOnPage(page, bounds)
    return viewer.toScreen({ page: page.index, x, y: (top + bottom) / 2 })
  },
}

const commands = {
  /** Adds a note to the page. Returns false if it was refused. */
  zyl_addComment(editor: PdfEditor, data: zyl_CCommentData): boolean {
    const { document, comments } = editor
    const place = placeForNote(editor)
    const comment = data.toRecord(CPdfComment).share()
    const note = place && comments.write(() => addNote(document, place.page, place, comment))
    if (note) setMouseDownObject(document, note)
    else editor.refuse()
    return note !== undefined
  },

  zyl_changeComment(editor: PdfEditor, id: string, data: zyl_CCommentData): boolean {
    const { document, user } = editor
    const annotation = findAnnotation(document, id)
    if (!annotation) return false
    const { comment: before } = annotation.props
    const comment = data.toRecord(CPdfComment, before)
    // The first comment on a mark can be by somebody else than the mark.
    if (!before.text && comment.text) {
      Object.assign(comment, { userId: user.id, userName: user.name, utcTime: String(Date.now()) })
    }
    return changeComment(document, annotation, comment.share())
  },

  zyl_removeComment(editor: PdfEditor, id: string): boolean {
    const { document } = editor
    const annotation = findAnnotation(document, id)
    if (!annotation || !removeComment(document, annotation)) return false
    if (!annotation.page) return true
    setMouseDownObject(document, undefined)
    editor.raise('zyl_onRemoveComment', id)
    // The annotation is still there, and can get a new comment.
    editor.raise('zyl_onAddComments', [new zyl_CCommentData(annotation.props.comment, id)])
    return true
  },
}

registerCommands(PdfEditor, 'none', unrestricted)
registerCommands(PdfEditor, 'comment', commands)
registerCommentDisplayCommands(PdfEditor)
declare module './pdf-editor' {
  interface PdfEditor
    extends CommandMethods<typeof unrestricted>, RestrictedCommandMethods<typeof commands>, CommentDisplayCommands {}
}
