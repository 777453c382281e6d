/** Adds, changes and removes comments in a PDF file: notes, and the comments on marks and drawings. */
import type { Point } from '../../common/graphics/matrix-2d'
import { doAction } from '../document/history-actions'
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

function withinPage({ width, height }: CPdfPage, { x, y }: Point): Point {
  return {
    x: Math.max(0, Math.min(x, width - noteIconSize)),
    y: Math.max(0, Math.min(y, height - noteIconSize)),
  }
}

/**
 * Returns a position for a note that no other note covers: `point` itself, or else a position below it or, at the end
 * of the page, above it. Returns `point` if there is no free position.
 */
function freePlace(page: CPdfPage, point: Point): Point {
  const notes = annotationsOf(page).filter(({ type }) => type === PdfAnnotationType.Text)
  const size = notes.reduce((most, { bounds }) => Math.max(most, bounds.right - bounds.left), noteIconSize)
  const isFree = ({ x, y }: Point): boolean =>
    notes.every(({ rect }) => Math.abs(rect.left - x) >= size / 2 || Math.abs(rect.top - y) >= size / 2)
  const first = withinPage(page, point)
  for (const step of [size, -size]) {
    for (let count = 0; count <= notes.length; count++) {
      const candidate = withinPage(page, { x: first.x, y: first.y + count * step })
      if (isFree(candidate)) return candidate
    }
  }
  return first
}

/**
 * Adds a note with its upper left corner at `point`, in points. It is moved if it would be outside the page or on
 * another note.
 * Returns undefined if the action was refused.
 */
export function addNote(
  document: CPdfDocument,
  page: CPdfPage,
  point: Point,
  comment: Readonly<CPdfComment>,
): CPdfAnnotation | undefined {
  const { x: left, y: top } = freePlace(page, point)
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
  const change = (): true => {
    const isRewritten = comment.text !== annotation.props.comment.text
    annotationFields.comment.set(annotation, comment)
    // The formatted text repeats the old comment, so it is removed.
    if (isRewritten) annotationFields.richContents.set(annotation, undefined)
    if (isRewritten && annotation.props.isCaptionShown) fitLine(annotation)
    if (isRewritten && annotation.type === PdfAnnotationType.FreeText) fitFreeText(annotation)
    return true
  }
  return doAction(document, AnnotationAction.ChangeComment, change, { right: 'comment', objects: [annotation] })
}

export function removeAnnotation(document: CPdfDocument, annotation: CPdfAnnotation): boolean {
  const remove = (): true => {
    annotation.remove()
    return true
  }
  return doAction(document, AnnotationAction.Remove, remove, { right: 'comment', objects: [annotation] })
}
