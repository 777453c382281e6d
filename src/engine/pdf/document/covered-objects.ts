/** What a redaction does to the objects on its pages: it removes those under its marks, and hides words in the others. */
import type { TexturedDrawing } from '../../common/drawing/objects/picture/render-to-texture'
import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import { isVisible } from '../../common/graphics/shape-painter'
import { CPdfAnnotation, isSameLook, showsText } from '../annotations/annotation'
import { annotationFields, type CPdfComment } from '../annotations/annotation-props'
import { annotationsOf } from '../annotations/comment-changes'
import { pictureInFile } from '../annotations/file-picture'
import { plainTextOf } from '../annotations/rich-contents'
import { PdfAnnotationType } from '../module/pdf-codes'
import { hits, quadOfRect, quadsOverlap } from '../module/redaction/mark-hits'
import { type PagePicture, paintsIn } from './cut-drawings'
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
  return covering.length > 0 && (!isHollow(object) || paintsIn(lookOf(object), covering, pictureOf(object)))
}

/** Whether an object consists only of visible lines, without fill and text. */
function isHollow({ drawing, shownText }: PdfPageObject): boolean {
  if (!drawing || shownText?.trim()) return false
  return leavesOf(drawing).every(
    ({ isSolid, brush, pen, props }) => !isSolid && !isVisible(brush) && isVisible(pen?.fill) && !props.blipFill,
  )
}

/** Returns how a drawing or annotation looks when it is drawn from its fields. */
const lookOf = (object: PdfPageObject): TexturedDrawing => ({
  bounds: object.drawing!.bounds,
  draw(renderer) {
    if (object instanceof CPdfAnnotation) object.drawFromFields(renderer)
    else object.drawing?.draw(renderer)
  },
})

/**
 * Returns the picture that the file keeps of an annotation. It can show more than the fields, such as the measured size of
 * an area. Undefined if there is none.
 */
function pictureOf(object: PdfPageObject): PagePicture | undefined {
  if (!(object instanceof CPdfAnnotation)) return undefined
  const { source, props, rect } = object
  const canvas = source && isSameLook(props, source.props) ? pictureInFile(object) : undefined
  return canvas && { canvas, ...rect }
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
