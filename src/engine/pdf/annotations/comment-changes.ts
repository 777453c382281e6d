/** Adds, changes and removes comments in a PDF file: notes, and the comments on marks and drawings. */
import type { Point } from '../../common/graphics/matrix-2d'
import { doAction } from '../document/history-actions'
import { shownSize, turnOf } from '../document/page-transforms'
import type { CPdfDocument } from '../document/pdf-document'
import { fitFreeText } from '../drawings/free-text-drawing'
import { fitLine } from '../drawings/line-drawing'
import { pageObjectLists, type CPdfPage } from '../document/pdf-page'
import { PdfAnnotationType } from '../module/pdf-codes'
import { CPdfAnnotation } from './annotation'
import { AnnotationAction } from './annotation-dfh'
import { annotationFields, type CPdfComment } from './annotation-props'
import { createAnnotation } from './new-annotation'
import { noteIcons, noteIconSize } from './note-icons'

export function annotationsOf({ objects }: CPdfPage): readonly CPdfAnnotation[] {
  return objects.annotations.filter(annotation => annotation instanceof CPdfAnnotation)
}

export function findAnnotation(document: CPdfDocument, id: string): CPdfAnnotation | undefined {
  return document.pages.flatMap(annotationsOf).find(annotation => annotation.id === id)
}

const yellow = [1, 0.82, 0]

/**
 * Width and height that are left free for the icon of a note, in points. At a high zoom, the icon is smaller here, but
 * not in other programs.
 */
export function spaceForNote({ zoom }: CPdfPage): number {
  return noteIconSize / Math.min(zoom, 1)
}

/**
 * Returns a position for a note that no other note covers: `point` itself, or else a position below it or, at the end
 * of the page, above it. Returns `point` if there is no free position. The whole icon is on the page. All positions are
 * on the page as it is shown, in points.
 */
function freePlace(page: CPdfPage, point: Point): Point {
  const { width, height } = shownSize(page)
  const turn = turnOf(page)
  const notes = annotationsOf(page).flatMap(({ type, rect: { left, top } }) =>
    type === PdfAnnotationType.Text ? { x: turn.mapX(left, top), y: turn.mapY(left, top) } : [],
  )
  const size = spaceForNote(page)
  const withinPage = ({ x, y }: Point): Point => ({
    x: Math.max(0, Math.min(x, width - size)),
    y: Math.max(0, Math.min(y, height - size)),
  })
  const isFree = ({ x, y }: Point): boolean =>
    notes.every(other => Math.abs(other.x - x) >= size / 2 || Math.abs(other.y - y) >= size / 2)
  const first = withinPage(point)
  for (const step of [size, -size]) {
    for (let count = 0; count <= notes.length; count++) {
      const candidate = withinPage({ x: first.x, y: first.y + count * step })
      if (isFree(candidate)) return candidate
    }
  }
  return first
}

/**
 * Adds a note with the upper left corner of its icon at `point`, in points of the page as it is shown. It is moved if
 * it would be outside the page or on another note. Returns undefined if the action was refused.
 */
export function addNote(
  document: CPdfDocument,
  page: CPdfPage,
  point: Point,
  comment: Readonly<CPdfComment>,
): CPdfAnnotation | undefined {
  const { x, y } = freePlace(page, point)
  const back = turnOf(page).inverse()!
  const [left, top] = [back.mapX(x, y), back.mapY(x, y)]
  const rect = [left, top, left + noteIconSize, top + noteIconSize]
  const look = { rect, interiorColor: yellow, icon: noteIcons.indexOf('Comment') }
  const add = (): CPdfAnnotation => {
    const note = createAnnotation(document, PdfAnnotationType.Text, look, comment.toObject())
    pageObjectLists.annotations.insert(page, page.objects.annotations.length, [note])
    return note
  }
  return doAction(document, AnnotationAction.AddNote, add, { right: 'comment' }) || undefined
}

/**
 * Changes the comment of an annotation. Returns false if the action was refused, for example because of another user's
 * lock.
 */
export function changeComment(
  document: CPdfDocument,
  annotation: CPdfAnnotation,
  comment: Readonly<CPdfComment>,
): boolean {
  const objects = marksSharedWith(annotation, document)
  const change = (): true => {
    for (const mark of objects) putComment(mark, mark === annotation ? comment : withOwnAnswers(comment, mark))
    return true
  }
  return doAction(document, AnnotationAction.ChangeComment, change, { right: 'comment', objects })
}

/**
 * Returns a changed comment for the same mark on another page, which keeps its own new replies and its state. Only one
 * of the pages writes them to the file.
 */
function withOwnAnswers(comment: Readonly<CPdfComment>, mark: CPdfAnnotation): Readonly<CPdfComment> {
  const { replies = [], solved } = mark.props.comment
  const copy = comment.copy()
  copy.replies = [
    ...(comment.replies ?? []).filter(({ objectNumber }) => objectNumber !== undefined),
    ...replies.filter(({ objectNumber }) => objectNumber === undefined),
  ]
  copy.solved = solved
  return copy.share()
}

function putComment(annotation: CPdfAnnotation, comment: Readonly<CPdfComment>): void {
  const isRewritten = comment.text !== annotation.props.comment.text
  annotationFields.comment.set(annotation, comment)
  if (!isRewritten) return
  // The formatted text repeats the old comment, so it is removed.
  annotationFields.richContents.set(annotation, undefined)
  if (annotation.props.isCaptionShown) fitLine(annotation)
  if (annotation.type === PdfAnnotationType.FreeText) fitFreeText(annotation)
}

/** Whether an annotation is nothing but its text, and is removed with its comment. */
export const isOnlyText = ({ type }: CPdfAnnotation): boolean =>
  type === PdfAnnotationType.Text || type === PdfAnnotationType.FreeText

/** Returns a mark together with those on other pages that are the same object in the file. */
function marksSharedWith(mark: CPdfAnnotation, document: CPdfDocument): readonly CPdfAnnotation[] {
  const { objectNumber } = mark.props.comment
  if (objectNumber === undefined) return [mark]
  return document.pages.flatMap(annotationsOf).filter(({ props }) => props.comment.objectNumber === objectNumber)
}

/**
 * Removes a comment with its replies. Marks and drawings stay, but notes and free texts go as a whole. Returns false if
 * the action was refused.
 */
export function removeComment(document: CPdfDocument, annotation: CPdfAnnotation): boolean {
  const isWhole = isOnlyText(annotation)
  const objects = isWhole ? [annotation] : marksSharedWith(annotation, document)
  const emptied = annotation.props.comment.copy()
  emptied.text = emptied.subject = emptied.replies = emptied.solved = emptied.stateNumbers = undefined
  const remove = (): true => {
    if (isWhole) annotation.remove()
    else {
      for (const mark of objects) {
        putComment(mark, emptied.share())
        annotationFields.richContents.set(mark, undefined)
      }
    }
    return true
  }
  return doAction(document, AnnotationAction.Remove, remove, { right: 'comment', objects })
}
