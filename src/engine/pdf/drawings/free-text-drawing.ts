/** Free text annotations: a box with text, and optionally a callout line to what the text is about. */
import {
  HorizontalOverflow,
  TextAnchor,
  VerticalOverflow,
  VerticalText,
} from '../../common/base/constants/drawing-codes'
import { distanceBack } from '../../common/drawing/control/text/keep-on-page'
import { CTextBodyProps } from '../../common/drawing/format/text-body-properties'
import { CConnectorShape } from '../../common/drawing/objects/shape/connector-shape'
import { setLock } from '../../common/drawing/objects/drawing-locks'
import { drawingFields } from '../../common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { addToGroup, CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { CShapeTextBody, CShapeTextBodyProps, textBodyFields } from '../../common/drawing/shape-text/shape-text-body'
import { getTextFrame } from '../../common/drawing/shape-text/text-frame'
import type { Point } from '../../common/graphics/matrix-2d'
import type { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields, PdfRichTextSegment } from '../annotations/annotation-props'
import { cloudReach } from '../annotations/cloudy-border'
import { plainTextOf, segmentsOfText, textOfSegments } from '../annotations/rich-contents'
import { readTextAppearance } from '../annotations/text-appearance'
import { PdfAlignment } from '../module/pdf-codes'
import { boxGeometry, cloudOf, innerBox } from './annotation-box'
import { black, fillOf, lineOf, pointerLineOf } from './annotation-look'
import {
  boxAround,
  cornersOf,
  framePlaces,
  inPoints,
  mm,
  numbersOf,
  placeDrawing,
  placeLine,
  placesOf,
  type Box,
} from './places'

/** Distance between the text and its box on all sides, in mm. */
const textInset = 0.5
/** Text size of annotations that don't define one, in points. */
const usualTextSize = 12

export function fillFreeText(annotation: CPdfAnnotation, drawing: GraphicObjectBase): void {
  const { props } = annotation
  const { opacity = 1, callout = [] } = props
  const box = innerBox(annotation)
  const [textBox = drawing, pointer, link] = drawing instanceof CShapeGroup ? membersOf(drawing, callout) : []
  placeDrawing(textBox, box, {
    geometry: boxGeometry(annotation, box, 'rect'),
    fill: fillOf(props.interiorColor, opacity),
    ln: lineOf(annotation),
  })
  if (textBox instanceof Shape) fillText(annotation, textBox)
  if (!(drawing instanceof CShapeGroup)) return
  const [tip, knee, end = knee] = placesOf(callout)
  if (tip && knee && end && pointer) {
    placeLine(pointer, knee, tip, pointerLineOf(annotation))
    if (link) placeLine(link, end, knee, lineOf(annotation, true))
  }
  const all = boxAround([...cornersOf(box), ...placesOf(callout)])
  const space = { chOffX: all.x, chOffY: all.y, chExtX: all.width, chExtY: all.height }
  placeDrawing(drawing, all, {}, space)
}

/**
 * Returns the parts of a callout, and creates missing ones: the text box, the line from the knee to the tip, and the
 * line from the box to the knee.
 */
function membersOf(group: CShapeGroup, callout: readonly number[]): readonly GraphicObjectBase[] {
  const count = callout.length >= 6 ? 3 : 2
  while (group.spTree.length < count) {
    const member = group.spTree.length === 0 ? new Shape() : new CConnectorShape()
    setLock(member, 'noRot', true)
    drawingFields.deleted.put(member, false)
    addToGroup(group, member)
  }
  return group.spTree
}

/** Returns the formatting that the annotation defines for text without formatting of its own. */
function usualLook({ props }: CPdfAnnotation): Readonly<PdfRichTextSegment> {
  const { defaultAppearance, justification: alignment = PdfAlignment.Left } = props
  const { size = usualTextSize, textColor: color = black, font: actual } = readTextAppearance(defaultAppearance)
  return new PdfRichTextSegment({ size, color, alignment, actual })
}

/** Text of each shape, as its annotation stores it. */
const knownTexts = new WeakMap<Shape, readonly Readonly<PdfRichTextSegment>[]>()

/** Converts all line breaks to paragraph breaks, and removes a break at the end. */
const inParagraphs = (text = ''): string => text.replaceAll(/\r\n|\n/g, '\r').replace(/\r$/, '')

function fillText(annotation: CPdfAnnotation, shape: Shape): void {
  const { props } = annotation
  const words = inParagraphs(props.comment.text)
  const { rotation = 0 } = props
  const bodyPr = new CTextBodyProps({
    lIns: textInset,
    tIns: textInset,
    rIns: textInset,
    bIns: textInset,
    horzOverflow: HorizontalOverflow.clip,
    vertOverflow: VerticalOverflow.clip,
    vert: rotation === 90 ? VerticalText.vert270 : rotation === 270 ? VerticalText.vert : undefined,
    ...(rotation === 180 && { rot: halfTurn, anchor: TextAnchor.t }),
  })
  const { textBody, textContent } = shape
  // A text with the same words is kept, so that it stays the same object.
  if (textBody && textContent && inParagraphs(plainTextOf(segmentsOfText(textContent))) === words) {
    if (!textBody.props.bodyPr.isEqual(bodyPr)) textBodyFields.bodyPr.put(textBody, bodyPr.share())
    return
  }
  const segments = props.richContents ?? [new PdfRichTextSegment({ text: words }).share()]
  const content = textOfSegments(segments, usualLook(annotation))
  drawingFields.txBody.put(shape, new CShapeTextBody(new CShapeTextBodyProps({ bodyPr, content })))
  knownTexts.set(shape, segmentsOfText(content))
}

/**
 * Copies the text of the shape to the annotation. Must be called in an action. Returns whether the text or its
 * formatting has changed.
 */
function copyText(annotation: CPdfAnnotation, shape: Shape): boolean {
  if (!shape.textContent) return false
  const segments = segmentsOfText(shape.textContent)
  const known = knownTexts.get(shape) ?? []
  if (segments.length === known.length && segments.every((segment, index) => segment.isEqual(known[index]!)))
    return false
  knownTexts.set(shape, segments)
  const comment = annotation.props.comment.copy()
  const text = plainTextOf(segments)
  if (inParagraphs(text) !== inParagraphs(comment.text)) {
    comment.text = text
    comment.utcTime = String(Date.now())
    annotationFields.comment.set(annotation, comment.share())
  }
  annotationFields.richContents.set(annotation, segments)
  return true
}

/**
 * Returns the frame of the text box, enlarged if its text needs more room. It grows on the side where the text ends.
 */
function frameForText({ props }: CPdfAnnotation, box: Shape): Box {
  const frame = boxAround(framePlaces(box))
  const { measured } = box.shownText ?? {}
  if (!measured || measured.fits) return frame
  const more = measured.height - getTextFrame(box).height
  const { x, y, width, height } = frame
  if (props.rotation === 90) return { ...frame, width: width + more }
  if (props.rotation === 180) return { ...frame, y: y - more, height: height + more }
  if (props.rotation === 270) return { ...frame, x: x - more, width: width + more }
  return { ...frame, height: height + more }
}

/** Returns the place of a text box that has grown. Text outside of the page couldn't be seen. */
function movedOntoPage({ page }: CPdfAnnotation, before: Box, grown: Box): Box {
  if (!page) return grown
  const { x, y, width, height } = grown
  const moveX = distanceBack([x, x + width], [before.x, before.x + before.width], mm(page.width))
  const moveY = distanceBack([y, y + height], [before.y, before.y + before.height], mm(page.height))
  return { ...grown, x: x + moveX, y: y + moveY }
}

/** Rotation of upside-down text, in 1/60,000 degree. */
const halfTurn = -10_800_000

/**
 * Returns the points of a callout after its text box was moved or resized. The tip stays where it is, and the other
 * points move with the side of the box at which the line ends.
 */
export function calloutOfMovedBox([tip, ...line]: readonly Point[], before: Box, box: Box): readonly Point[] {
  const end = line.at(-1)
  if (!tip || !end) return []
  const partOf = (distance: number, length: number): number => (length > 0 ? distance / length : 0)
  const x = box.x + partOf(end.x - before.x, before.width) * box.width - end.x
  const y = box.y + partOf(end.y - before.y, before.height) * box.height - end.y
  return [tip, ...line.map(point => ({ x: point.x + x, y: point.y + y }))]
}

/** Room for the arrow at the tip of a callout, in widths of its line. */
const arrowReach = 4

/** Enlarges the text box so that all of its changed text is visible. Must be called in an action. */
export function fitFreeText(annotation: CPdfAnnotation): void {
  const { drawing } = annotation
  annotation.layOut()
  const box = drawing instanceof CShapeGroup ? drawing.spTree[0] : drawing
  if (box instanceof Shape) growTextBox(annotation, box, placesOf(annotation.props.callout))
}

/** Applies changes of the text and its box to the annotation. Must be called in the action that has changed them. */
export function applyTextBox(annotation: CPdfAnnotation, box: GraphicObjectBase, callout: readonly Point[] = []): void {
  if (box instanceof Shape && copyText(annotation, box)) growTextBox(annotation, box, callout)
  else setTextBox(annotation, boxAround(framePlaces(box)), callout)
}

/** Largest distance between a side of the text box and a callout that ends there, in mm. */
const sideReach = 0.01

const isAtSide = ({ x, y }: Point, box: Box): boolean =>
  [x - box.x, box.x + box.width - x, y - box.y, box.y + box.height - y].some(distance => Math.abs(distance) < sideReach)

/** Enlarges the text box if its text needs more room. A callout that ends at the side that moves follows it. */
function growTextBox(annotation: CPdfAnnotation, box: Shape, callout: readonly Point[]): void {
  const before = boxAround(framePlaces(box))
  const frame = movedOntoPage(annotation, before, frameForText(annotation, box))
  const end = callout.at(-1)
  const moved = !end || isAtSide(end, frame) ? callout : calloutOfMovedBox(callout, before, frame)
  if (moved !== callout) annotationFields.callout.set(annotation, numbersOf(moved))
  setTextBox(annotation, frame, moved)
}

/** Sets the rectangle of the annotation, which includes the border of the text box and the callout line. */
function setTextBox(annotation: CPdfAnnotation, frame: Box, callout: readonly Point[]): void {
  const { border, startEnding } = annotation.props
  const width = mm(border?.width ?? 1)
  const outside = width / 2 + mm(cloudReach(cloudOf(annotation)))
  const around = ({ x, y }: Point, reach: number): readonly Point[] => [
    { x: x - reach, y: y - reach },
    { x: x + reach, y: y + reach },
  ]
  const all = boxAround([
    ...cornersOf(frame).flatMap(corner => around(corner, outside)),
    ...callout.flatMap((point, index) => around(point, index === 0 && startEnding ? width * arrowReach : width)),
  ])
  annotationFields.rect.set(annotation, numbersOf([all, { x: all.x + all.width, y: all.y + all.height }]))
  annotationFields.differences.set(annotation, [
    inPoints(frame.x - all.x),
    inPoints(frame.y - all.y),
    inPoints(all.x + all.width - frame.x - frame.width),
    inPoints(all.y + all.height - frame.y - frame.height),
  ])
}
