/** Applies what the user does to the parts of a free text with a callout: its text box and its lines. */
import type { CLineSpec } from '../../common/drawing/format/lines'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import type { Point } from '../../common/graphics/matrix-2d'
import type { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields } from '../annotations/annotation-props'
import { innerBox } from './annotation-box'
import { endingOf, endOf, lineOf, pointerLineOf, applyLook } from './annotation-look'
import { calloutOfMovedBox, applyTextBox } from './free-text-drawing'
import { boxAround, endsOf, framePlaces, numbersOf, placesOf, type Box } from './places'

/** Largest distance between equal positions, in mm. */
const samePlace = 0.01
/** Distance from the box to a tip that was dragged into it, in mm. */
const leastCallout = 10
const isSame = (one: number, other: number): boolean => Math.abs(one - other) < samePlace
const isAt = (one: Point, other: Point): boolean => isSame(one.x, other.x) && isSame(one.y, other.y)

/**
 * Returns the points of a callout after one of its lines was dragged: the tip, the knee if there is one, and the end at
 * the box. The tip is never inside the box, and the line from the box to the knee stays horizontal or vertical.
 */
function draggedCallout(
  box: Box,
  [tip, ...line]: readonly [Point, Point, ...Point[]],
  [, knee, end]: readonly Point[],
): readonly Point[] {
  const isInside = tip.x > box.x && tip.x < box.x + box.width && tip.y > box.y && tip.y < box.y + box.height
  const isUpper = tip.y < box.y + box.height / 2
  const y = isUpper ? box.y - leastCallout : box.y + box.height + leastCallout
  const outerTip = isInside ? { x: tip.x, y } : tip
  const [moved] = line
  if (!knee || !end || !moved || isAt(moved, knee)) return [outerTip, ...line]
  const isBeside = isSame(end.x, box.x) || isSame(end.x, box.x + box.width)
  return [outerTip, isBeside ? { x: moved.x, y: knee.y } : { x: knee.x, y: moved.y }, end]
}

/**
 * Applies changes of the colours and lines of a callout to the annotation. The box and the lines have the same look, so
 * the part that has changed determines it.
 */
function applyCalloutLook(
  annotation: CPdfAnnotation,
  [box, pointer, link]: readonly [GraphicObjectBase, GraphicObjectBase, GraphicObjectBase | undefined],
): void {
  const { startEnding } = annotation.props
  const hasLine = ({ props }: GraphicObjectBase, line: CLineSpec): boolean => props.spPr.ln?.isEqual(line) === true
  const changedLine = !hasLine(box, lineOf(annotation))
    ? undefined
    : !hasLine(pointer, pointerLineOf(annotation))
      ? pointer
      : link && !hasLine(link, lineOf(annotation, true))
        ? link
        : undefined
  const ending = endingOf(pointer.pen?.tailEnd)
  if (ending !== endingOf(endOf(startEnding))) annotationFields.startEnding.set(annotation, ending)
  applyLook(annotation, { brush: box.brush, pen: (changedLine ?? box).pen }, changedLine !== undefined)
}

/**
 * Applies changes of the text box and the callout lines to the annotation. Must be called in the action that has moved
 * or resized them.
 */
export function applyCallout(annotation: CPdfAnnotation, { spTree }: CShapeGroup): void {
  const [box, pointer, link] = spTree
  const [knee, tip] = pointer ? endsOf(pointer) : []
  const [end, joint] = link ? endsOf(link) : []
  if (!box || !pointer || !knee || !tip) return
  const frame = boxAround(framePlaces(box))
  const before = placesOf(annotation.props.callout)
  const ownBox = innerBox(annotation)
  const isBoxThere = isAt(frame, ownBox) && isSame(frame.width, ownBox.width) && isSame(frame.height, ownBox.height)
  // The knee belongs to both lines, and can have been dragged with either.
  const bend = joint && before[1] && isAt(knee, before[1]) ? joint : knee
  const drawn = [tip, bend, ...(end ? [end] : [])] as const
  const areLinesThere = drawn.every((point, index) => before[index] && isAt(point, before[index]))
  const callout = isBoxThere
    ? draggedCallout(frame, drawn, before)
    : areLinesThere
      ? calloutOfMovedBox(before, ownBox, frame)
      : drawn
  applyCalloutLook(annotation, [box, pointer, link])
  annotationFields.callout.set(annotation, numbersOf(callout))
  applyTextBox(annotation, box, callout)
}
