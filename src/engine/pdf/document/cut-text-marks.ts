/** Cuts blacked-out text out of highlights and other marks of page text. */
import { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields } from '../annotations/annotation-props'
import { rectAround } from '../annotations/markup-commands'
import type { Quad } from '../file/text-selection'
import { hits } from '../module/redaction/mark-hits'
import type { PdfPageObject } from './page-object'
import type { CPdfPage } from './pdf-page'

/** Returns the pieces of page text that an object marks. */
export const markedPieces = (object: PdfPageObject): readonly Quad[] =>
  (object instanceof CPdfAnnotation && object.marksText && object.props.quads) || []

/** Returns what is left of marked pieces of text beside the blacked-out areas. */
export const uncoveredPieces = (pieces: readonly Quad[], areas: readonly Quad[]): readonly Quad[] =>
  areas.reduce((rest, area) => rest.flatMap(piece => (hits(area, piece) ? piecesBeside(piece, area) : [piece])), pieces)

/** Least width of a piece that keeps its mark, as a share of its height. */
const leastWidth = 1 / 3

/** Returns the parts of a piece before and after an area. */
function piecesBeside(piece: Quad, area: Quad): readonly Quad[] {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] = piece
  const [across, down] = [x2 - x1, y2 - y1]
  const width = Math.hypot(across, down)
  const least = (Math.hypot(x3 - x1, y3 - y1) * leastWidth) / width
  // Positions in the line are 0 at its beginning and 1 at its end.
  const positions = [0, 2, 4, 6].map(index => {
    const [right, below] = [area[index]! - x1, area[index + 1]! - y1]
    return (right * across + below * down) / width ** 2
  })
  const parts = [
    [0, Math.min(...positions)],
    [Math.max(...positions), 1],
  ] as const
  const upper = (position: number): readonly number[] => [x1 + across * position, y1 + down * position]
  const lower = (position: number): readonly number[] => [x3 + (x4 - x3) * position, y3 + (y4 - y3) * position]
  return parts
    .filter(([from, to]) => to - from >= least)
    .map(([from, to]) => [upper(from), upper(to), lower(from), lower(to)].flat())
}

/** Removes the blacked-out pieces from the text marks on a page. Must be called in an action. */
export function cutTextMarks(page: CPdfPage, areas: readonly Quad[]): void {
  for (const annotation of page.objects.annotations.filter(object => object instanceof CPdfAnnotation)) {
    const pieces = markedPieces(annotation)
    const quads = uncoveredPieces(pieces, areas)
    if (pieces.every(piece => quads.includes(piece))) continue
    annotationFields.quads.set(annotation, quads)
    annotationFields.rect.set(annotation, rectAround(quads))
  }
}
