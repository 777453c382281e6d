/**
 * Line annotations. A line can run at a distance from the points that it measures, and have a caption, such as the
 * measured length.
 */
import { TextAnchor, TextWrap } from '../../common/base/constants/drawing-codes'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { objectRegistry } from '../../common/base/object-registry'
import { noFill } from '../../common/drawing/format/fills'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { presetGeometry } from '../../common/drawing/geometry/preset-geometries'
import { CConnectorShape } from '../../common/drawing/objects/shape/connector-shape'
import type { DrawingParent } from '../../common/drawing/objects/drawing-parent'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeTextBody, CShapeTextBodyProps } from '../../common/drawing/shape-text/shape-text-body'
import type { Point } from '../../common/graphics/matrix-2d'
import { getMinMaxContentWidth } from '../../word/blocks/content-widths'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import type { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields, PdfRichTextSegment, type CPdfAnnotationProps } from '../annotations/annotation-props'
import { movedBy, pictureTransform, movementBetween } from '../annotations/moved-picture'
import { textOfSegments } from '../annotations/rich-contents'
import { PdfAlignment, PdfLineEnding } from '../module/pdf-codes'
import { black, endOf, lineOf, noLine } from './annotation-look'
import { boundsInPoints } from './page-drawing'
import { boxAround, endsOf, inPoints, mm, numbersOf, placeDrawing, placeLine, placesOf, type Box } from './places'

type Props = Readonly<CPdfAnnotationProps>

// Position of the line

/** Returns the direction between two points as a vector of length 1. */
function directionOf(from: Point, to: Point): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y)
  return length > 0 ? { x: (to.x - from.x) / length, y: (to.y - from.y) / length } : { x: 1, y: 0 }
}

/**
 * Returns the point `along` mm from the start in the direction of the line, and `aside` mm to its left. The left of a
 * line that goes to the right is above it.
 */
const onLine = ({ x, y }: Point, direction: Point, along: number, aside: number): Point => ({
  x: x + direction.x * along + direction.y * aside,
  y: y + direction.y * along - direction.x * aside,
})

/** Returns the distance from the measured points to the line, in mm. It is negative if the line is on their right. */
function distanceOf({ leaderLength = 0, leaderOffset = 0 }: Props): number {
  return mm(leaderLength + Math.sign(leaderLength) * leaderOffset)
}

/** Returns the points that the annotation measures, in mm, or a corner of its rectangle if it has none. */
function measuredPoints({ points, rect = [] }: Props): readonly [Point, Point] {
  const [from, to] = placesOf(points)
  const [corner = { x: 0, y: 0 }] = placesOf(rect)
  return from && to ? [from, to] : [corner, corner]
}

function lineEnds(props: Props): readonly [Point, Point] {
  const [from, to] = measuredPoints(props)
  const direction = directionOf(from, to)
  const distance = distanceOf(props)
  return [onLine(from, direction, 0, distance), onLine(to, direction, 0, distance)]
}

function lineWithEnds(annotation: CPdfAnnotation) {
  const ln = lineOf(annotation)
  ln.headEnd = endOf(annotation.props.startEnding)
  ln.tailEnd = endOf(annotation.props.endEnding)
  return ln
}

/** Updates the drawing from the annotation's fields. The ends of the drawing are those of the visible line. */
export function fillLine(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  placeLine(drawing, ...lineEnds(annotation.props), lineWithEnds(annotation))
}

/** Applies moved line ends to the annotation. Must be called in the action that has moved them, after `applyLook`. */
export function applyLine(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const { props } = annotation
  const [from, to] = endsOf(drawing)
  const direction = directionOf(from, to)
  const distance = distanceOf(props)
  const measured = [onLine(from, direction, 0, -distance), onLine(to, direction, 0, -distance)]
  annotationFields.points.set(annotation, numbersOf(measured))
  const movement = movementBetween(props.points, annotation.props.points)
  if (movement && props.rect && !hasLineParts(props))
    annotationFields.rect.set(annotation, movedBy(props.rect, movement))
  else fitLine(annotation)
}

/** Sets the annotation's rectangle to the area of everything that the line shows. Must be called in an action. */
export function fitLine(annotation: CPdfAnnotation): void {
  const { props, source } = annotation
  const before = source?.props
  // The picture in the file is still used, and moves with the line.
  const transform = before && source.hasPicture ? pictureTransform(before, props) : undefined
  if (transform && before?.rect) {
    const moved = movedBy(before.rect, { x: transform.e, y: transform.f })
    return annotationFields.rect.set(annotation, moved)
  }
  const { x, y, width, height } = boxOfLine(props)
  const parts = hasLineParts(props) ? createLineParts(annotation).map(boundsInPoints) : []
  annotationFields.rect.set(annotation, [
    Math.min(inPoints(x), ...parts.map(({ left }) => left)),
    Math.min(inPoints(y), ...parts.map(({ top }) => top)),
    Math.max(inPoints(x + width), ...parts.map(({ right }) => right)),
    Math.max(inPoints(y + height), ...parts.map(({ bottom }) => bottom)),
  ])
}

const { None, ROpenArrow, RClosedArrow } = PdfLineEnding

/** Returns the width and height of the box around a line ending, in widths of the line. */
function sizeOfEnding(ending: PdfLineEnding = None): number {
  if (ending === None) return 1
  return ending === ROpenArrow || ending === RClosedArrow ? 8 : 6
}

/** Returns the box around a line and its endings, whose own boxes are rotated with the line. */
function boxOfLine(props: Props): Box {
  const ends = lineEnds(props)
  const { x, y } = directionOf(...ends)
  const width = mm(props.border?.width ?? 1)
  const corners = ends.flatMap((end, index) => {
    const ending = index === 0 ? props.startEnding : props.endEnding
    const reach = (width * (Math.abs(x) + Math.abs(y)) * sizeOfEnding(ending)) / 2
    return [
      { x: end.x - reach, y: end.y - reach },
      { x: end.x + reach, y: end.y + reach },
    ]
  })
  return boxAround(corners)
}

// Captions and leader lines

/** Whether the line has a caption or leader lines. It is then drawn in several parts instead of as its drawing. */
export function hasLineParts({ isCaptionShown, comment, leaderLength }: Props): boolean {
  return Boolean(leaderLength) || (isCaptionShown === true && Boolean(comment.text))
}

/**
 * The visible parts of a line with a caption or leader lines. They are created for the current fields of the
 * annotation.
 */
export class LineParts {
  private readonly annotation: CPdfAnnotation
  private known: readonly GraphicObjectBase[] | undefined = undefined
  private hasFonts = false

  constructor(annotation: CPdfAnnotation) {
    this.annotation = annotation
  }

  get drawings(): readonly GraphicObjectBase[] {
    const { annotation } = this
    if (this.known) return this.known
    this.known = createLineParts(annotation, () => this.fontCame())
    if (!this.hasFonts) annotation.page?.document?.editor?.needFonts(this.paragraphs)
    this.hasFonts = true
    return this.known
  }

  /** Paragraphs of the caption. */
  get paragraphs(): readonly CParagraph[] {
    return (this.known ?? []).flatMap(part => part.getParagraphs?.() ?? [])
  }

  /** Called when the caption's font was loaded, which changes the width of the caption and of the gap in the line. */
  private fontCame(): void {
    if (!this.known) return
    this.known = undefined
    this.annotation.page?.onObjectChanged(this.annotation)
  }
}

function createLineParts(annotation: CPdfAnnotation, onChanged = (): void => {}): readonly GraphicObjectBase[] {
  return runWithoutHistory(() =>
    objectRegistry.withoutRegistration(() => {
      const parts = createParts(annotation, onChanged)
      for (const part of parts) part.recalculate()
      return parts
    }),
  )
}

function createParts(annotation: CPdfAnnotation, onChanged: () => void): readonly GraphicObjectBase[] {
  const { props } = annotation
  const parent = partHolder(annotation, onChanged)
  const [from, to] = lineEnds(props)
  const direction = directionOf(from, to)
  const length = Math.hypot(to.x - from.x, to.y - from.y)
  const piece = (start: Point, end: Point, ln = lineOf(annotation)): GraphicObjectBase => {
    const drawing = new CConnectorShape()
    drawingFields.parent.put(drawing, parent)
    placeLine(drawing, start, end, ln)
    return drawing
  }
  const { leaderLength = 0, leaderOffset = 0, leaderExtension = 0 } = props
  const side = Math.sign(leaderLength)
  const leaders = measuredPoints(props).flatMap((point, index) => {
    const end = index === 0 ? from : to
    const start = onLine(point, direction, 0, side * mm(leaderOffset))
    return side === 0 ? [] : piece(start, onLine(end, direction, 0, side * mm(leaderExtension)))
  })
  const caption = props.isCaptionShown ? createCaption(annotation, parent, length) : undefined
  const { gap } = caption ?? {}
  const ln = lineWithEnds(annotation)
  if (!gap) return [...leaders, piece(from, to, ln), ...(caption ? [caption.shape] : [])]
  const [first, last] = [ln.copy(), ln.copy()]
  first.tailEnd = last.headEnd = undefined
  return [
    ...leaders,
    piece(from, onLine(from, direction, gap.start, 0), first),
    piece(onLine(from, direction, gap.end, 0), to, last),
    caption!.shape,
  ]
}

/** Returns a parent for the parts of a line. They are drawn on the page, but don't belong to its objects. */
function partHolder({ id, page, ownLine }: CPdfAnnotation, onChanged: () => void): DrawingParent {
  return {
    id: `${id} parts`,
    drawingParentKind: 'pdfPage',
    page: page?.index ?? 0,
    document: page?.document,
    colorContext: page?.colorContext,
    getOwnLine: () => ownLine,
    getTextStyle: () => page?.getTextStyle(),
    onDrawingChanged: onChanged,
  }
}

/** Text size of captions that don't define one, in points. */
const captionSize = 9
/** Height of a line of text, as a multiple of the text size. */
const lineHeight = 1.2
/** Space on both sides of a caption within the line, in mm. */
const captionMargin = 0.7

interface Caption {
  readonly shape: Shape
  /**
   * Gap in the line for the caption, in mm from the beginning of the line. Undefined if the caption is not within the
   * line.
   */
  readonly gap: { readonly start: number; readonly end: number } | undefined
}

/**
 * Creates the caption, or returns undefined if it is empty. It follows the line and is never upside down. A caption
 * that is longer than the line is above it.
 */
function createCaption(annotation: CPdfAnnotation, parent: DrawingParent, length: number): Caption | undefined {
  const { props } = annotation
  const { text = '' } = props.comment
  if (text === '') return undefined
  const color = props.strokeColor?.length ? props.strokeColor : black
  const usual = new PdfRichTextSegment({ size: captionSize, color, alignment: PdfAlignment.Center })
  const segments = props.richContents ?? [new PdfRichTextSegment({ text }).share()]
  const content = textOfSegments(segments, usual)
  const bodyPr = new CTextBodyProps({ lIns: 0, tIns: 0, rIns: 0, bIns: 0, wrap: TextWrap.none, anchor: TextAnchor.ctr })
  const shape = new Shape()
  drawingFields.parent.put(shape, parent)
  drawingFields.txBody.put(shape, new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, content })))
  const width = getMinMaxContentWidth(content).maximum
  const size = segments.reduce((most, segment) => Math.max(most, segment.size ?? captionSize), 0)
  const height = mm(size * lineHeight) * content.content.length

  const [from, to] = lineEnds(props)
  const direction = directionOf(from, to)
  const isTurned = direction.x < 0
  const [along = 0, aside = 0] = (props.captionOffset ?? []).map(mm)
  const isAbove = props.isCaptionAbove || width + 2 * captionMargin >= length
  const above = isAbove ? (height + mm(props.border?.width ?? 1)) / 2 : 0
  const middle = onLine(from, direction, length / 2 + along, aside + (isTurned ? -above : above))
  const rot = Math.atan2(direction.y, direction.x) + (isTurned ? Math.PI : 0)
  const box = { x: middle.x - width / 2, y: middle.y - height / 2, width, height }
  placeDrawing(shape, box, { geometry: presetGeometry('rect'), fill: noFill(), ln: noLine() }, { rot })
  const [start, end] = [-1, 1].map(side => length / 2 + along + side * (width / 2 + captionMargin)) as [number, number]
  const isInLine = !isAbove && Math.abs(aside) < height / 2 && start > 0 && end < length
  return { shape, gap: isInLine ? { start, end } : undefined }
}
