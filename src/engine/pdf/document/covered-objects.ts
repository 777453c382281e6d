/** What a redaction does to the objects on its pages: it removes those under its marks, and hides words in the others. */
import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import { isVisible } from '../../common/graphics/shape-painter'
import { CPdfAnnotation, isSameLook, showsText } from '../annotations/annotation'
import { annotationFields, type CPdfComment } from '../annotations/annotation-props'
import { annotationsOf } from '../annotations/comment-changes'
import { pictureInFile } from '../annotations/file-picture'
import { plainTextOf } from '../annotations/rich-contents'
import { PdfAnnotationType } from '../module/pdf-codes'
import { hits, quadOfRect, quadsOverlap } from '../module/redaction/mark-hits'
import { boxOf, isTouched, type ObjectLook } from './cut-drawings'
import { markedPieces, uncoveredPieces } from './cut-text-marks'
import type { PdfPageObject } from './page-object'
import type { CPdfPage } from './pdf-page'

type Quad = readonly number[]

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
  const covering = marks.filter(mark => areasOf(object).some(area => isUnder(mark, area)))
  if (covering.length === 0 || !isHollow(object)) return covering.length > 0
  // Some programs write invisible frames around texts that they draw as lines, so that people can search for them.
  return looksOf(object).some(look => isTouched(look, covering))
}

/** Whether an object is a visible shape, or several ones, without fill and text. */
function isHollow(object: PdfPageObject): boolean {
  const { drawing, shownText } = object
  if (!drawing || shownText?.trim() || object.isShown?.('screen') === false) return false
  return leavesOf(drawing).every(({ isSolid, brush, props }) => !isSolid && !isVisible(brush) && !props.blipFill)
}

/**
 * Returns how a drawing or annotation looks when it is drawn from its fields, and the picture that the file keeps of it.
 * This can show more, such as the measured size of an area.
 */
function looksOf(object: PdfPageObject): readonly ObjectLook[] {
  const bounds = boxOf(object)
  if (!(object instanceof CPdfAnnotation)) return [{ bounds, draw: renderer => object.drawing?.draw(renderer) }]
  const { source, props, rect } = object
  const canvas = source?.hasPicture && isSameLook(props, source.props) ? pictureInFile(object) : undefined
  const drawn: ObjectLook = { bounds, draw: renderer => object.drawFromFields(renderer) }
  return canvas ? [drawn, { bounds, picture: { canvas, ...rect }, draw() {} }] : [drawn]
}

/**
 * Returns the pieces of text that an object marks, or else its rectangle. For a note, the area of its icon at 100 %
 * counts too, which is beside the rectangle on rotated pages.
 */
function areasOf(object: PdfPageObject): readonly Quad[] {
  if (!(object instanceof CPdfAnnotation)) return [quadOfRect(object.bounds)]
  const { quads = [] } = object.props
  return quads.length > 0 ? quads : [object.kind.bounds?.(object, 1) ?? object.bounds, object.rect].map(quadOfRect)
}

/**
 * Hides blacked-out words in the comments of a page. `hide` returns a text without them. Texts that the page shows stay,
 * because people see them and can black them out. Must be called in an action.
 */
export function hideInComments(page: CPdfPage, hide: (text: string) => string): void {
  const cover = (comment: Readonly<CPdfComment>, isOnPage = false): Readonly<CPdfComment> => {
    const { text, subject, replies } = comment
    const covered = comment.copy()
    if (text !== undefined && !isOnPage) covered.text = hide(text)
    if (subject !== undefined) covered.subject = hide(subject)
    covered.replies = replies?.map(reply => cover(reply))
    return covered.share()
  }
  for (const annotation of annotationsOf(page)) {
    const { comment, richContents = [] } = annotation.props
    const isOnPage = showsText(annotation.props)
    annotationFields.comment.set(annotation, cover(comment, isOnPage))
    const formatted = plainTextOf(richContents)
    if (!isOnPage && hide(formatted) !== formatted) annotationFields.richContents.set(annotation, undefined)
  }
}
