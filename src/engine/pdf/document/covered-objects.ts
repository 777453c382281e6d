import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import { isVisible } from '../../common/graphics/shape-painter'
import { CPdfAnnotation, isSameLook } from '../annotations/annotation'
import { pictureInFile } from '../annotations/file-picture'
import type { Quad } from '../file/text-selection'
import { PdfAnnotationType } from '../module/pdf-codes'
import { hits, quadOfRect, quadsOverlap } from '../module/redaction/mark-hits'
import { markedPieces, uncoveredPieces } from './cut-text-marks'
import { boxOf, isTouched, type ObjectLook } from './object-pixels'
import type { PdfPageObject } from './page-object'

/**
 * Whether an object is under one of the marks. It is removed then, because it can contain the same words. A shape
 * without fill and text counts with its lines, and marked text with all its pieces. Redaction marks stay, to show where
 * something was or will be removed.
 */
export function isCovered(object: PdfPageObject, marks: readonly Quad[]): boolean {
  if (object instanceof CPdfAnnotation && object.type === PdfAnnotationType.Redact) return false
  const pieces = markedPieces(object)
  if (pieces.length > 0) return uncoveredPieces(pieces, marks).length === 0
  const isUnder = object.layer === 'fields' || object.marksText ? hits : quadsOverlap
  const areas = areasOf(object)
  if (!marks.some(mark => areas.some(area => isUnder(mark, area)))) return false
  const frame = frameOf(object)
  // Some programs write invisible frames around texts that they draw as lines, so that people can search for them.
  return !frame || isTouched(frame, marks)
}

/**
 * Returns how an object looks if it is a visible shape, or several ones, without fill and text. The picture in the file
 * counts more than the fields, because it can show more, such as the measured size of an area.
 */
function frameOf(object: PdfPageObject): ObjectLook | undefined {
  const { drawing, shownText } = object
  if (!drawing || shownText?.trim() || object.isShown?.('screen') === false) return undefined
  const isHollow = leavesOf(drawing).every(
    ({ isSolid, brush, props }) => !isSolid && !isVisible(brush) && !props.blipFill,
  )
  if (!isHollow) return undefined
  if (!(object instanceof CPdfAnnotation)) return drawing
  const { source, props, rect } = object
  const canvas = source?.hasPicture && isSameLook(props, source.props) ? pictureInFile(object) : undefined
  const bounds = boxOf(object)
  if (canvas) return { bounds, picture: { canvas, ...rect }, draw() {} }
  return { bounds, draw: renderer => object.drawFromFields(renderer) }
}

/**
 * Returns the rectangle of an object. For a note, the area of its icon at 100 % counts too, which is beside the rectangle
 * on rotated pages.
 */
function areasOf(object: PdfPageObject): readonly Quad[] {
  if (!(object instanceof CPdfAnnotation)) return [quadOfRect(object.bounds)]
  return [object.kind.bounds?.(object, 1) ?? object.bounds, object.rect].map(quadOfRect)
}
