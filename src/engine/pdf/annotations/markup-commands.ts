/** Adds marks to the selected text. */
import { doAction, markingRight } from '../document/history-actions'
import type { CPdfDocument } from '../document/pdf-document'
import { pageObjectLists } from '../document/pdf-page'
import type { Quad } from '../file/text-selection'
import { PdfAnnotationType } from '../module/pdf-codes'
import { AnnotationAction } from './annotation-dfh'
import type { CPdfAnnotation } from './annotation'
import { createAnnotation } from './new-annotation'

/** Colour with parts from 0 to 255. `a` is the opacity in percent. If it isn't a number, the colour is opaque. */
export interface MarkupColor {
  readonly r: number
  readonly g: number
  readonly b: number
  readonly a?: number | boolean | undefined
}

export interface PageQuads {
  readonly page: number
  readonly quads: readonly Quad[]
}

/** Space around the marked text, in points. */
const margins = { x: 3, y: 1 }

/** Returns the edges of an annotation that marks these pieces of text. */
export function rectAround(quads: readonly Quad[]): readonly number[] {
  const points = quads.flat()
  const xs = points.filter((_, index) => index % 2 === 0)
  const ys = points.filter((_, index) => index % 2 === 1)
  const [left, top] = [xs.reduce(least, Infinity), ys.reduce(least, Infinity)]
  const [right, bottom] = [xs.reduce(most, -Infinity), ys.reduce(most, -Infinity)]
  return [left - margins.x, top - margins.y, right + margins.x, bottom + margins.y]
}

const least = (a: number, b: number): number => Math.min(a, b)
const most = (a: number, b: number): number => Math.max(a, b)

/** Adds an annotation to each page with marked text. Returns the new annotations. */
function addQuads(
  document: CPdfDocument,
  type: PdfAnnotationType,
  pages: readonly PageQuads[],
  look: Parameters<typeof createAnnotation>[2],
): readonly CPdfAnnotation[] {
  return pages.flatMap(({ page: index, quads }) => {
    const page = document.pages[index]
    if (!page || quads.length === 0) return []
    const annotation = createAnnotation(document, type, { rect: rectAround(quads), quads, ...look })
    pageObjectLists.annotations.insert(page, page.objects.annotations.length, [annotation])
    return [annotation]
  })
}

/** Marks the selected text on all its pages in one undo step. Returns the new annotations. */
export function addMarkup(
  document: CPdfDocument,
  type: PdfAnnotationType,
  { r, g, b, a = 100 }: MarkupColor,
  selected: readonly PageQuads[] = document.file?.selectionQuads ?? [],
): readonly CPdfAnnotation[] {
  if (selected.every(({ quads }) => quads.length === 0)) return []
  const opacity = typeof a === 'number' ? a / 100 : 1
  const look = { strokeColor: [r / 255, g / 255, b / 255], opacity }
  const add = (): readonly CPdfAnnotation[] => addQuads(document, type, selected, look)
  return doAction(document, AnnotationAction.AddMarkup, add, { right: markingRight(document) }) || []
}

export const redactionLook = { interiorColor: [0, 0, 0], strokeColor: [1, 0, 0], opacity: 1 } as const

/** Marks text for redaction. Must be called within an undo step. */
export const insertRedactMarks = (document: CPdfDocument, pages: readonly PageQuads[]): readonly CPdfAnnotation[] =>
  addQuads(document, PdfAnnotationType.Redact, pages, redactionLook)

/** Marks text for redaction. The text is removed only after a confirmation. */
export function addRedactMarks(document: CPdfDocument, pages: readonly PageQuads[]): readonly CPdfAnnotation[] {
  if (pages.every(({ quads }) => quads.length === 0)) return []
  const add = (): readonly CPdfAnnotation[] => insertRedactMarks(document, pages)
  const added = doAction(document, AnnotationAction.AddRedaction, add) || []
  document.file?.clearSelection()
  return added
}
