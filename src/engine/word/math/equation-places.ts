import { isTextRun } from '../text/cursor/content-pos'
import type { TextPlace } from '../text/cursor/text-walk'
import type { Direction } from '../text/item-contract'
import type { LinePiece, PieceBox, PiecePoint } from '../text/layout/self-laid-item'
import { textHeights } from '../text/layout/text-measuring'
import { compiledRunProps } from '../text/paragraph/compiled-props'
import type { CTextRun } from '../text/run/text-run'
import type { CEquation } from './equation'
import type { MathPoint } from './math-layout'
import type { CMathObject } from './objects/math-object'
import type { CMathSlot } from './slot/math-slot'
import { objectAround, slotEdge, slotOf } from './slot/slot-cursor'
import { isObject } from './slot/slot-layout'
import { argumentSizeFactor } from './text/math-font'
import { CMathElement } from './text/math-elements'
import { MathPiece } from './text/math-piece'
import { mathPartOf } from './text/math-run-props'

// Conversion between places in the text of an equation and points on the page. Lengths are in mm, from the left end of
// a piece and from its baseline downwards.

export function pointOf({ run, position }: TextPlace): PiecePoint | undefined {
  const slot = slotOf(run)
  const part = mathPartOf(run)
  if (!slot || !part) return undefined
  const [before, behind] = [run.elements[position - 1], run.elements[position]]
  // A place between two pieces belongs to the second one.
  const isNewPiece = behind instanceof CMathElement && before instanceof CMathElement && behind.piece !== before.piece
  const { x, piece } =
    isNewPiece || !(before instanceof CMathElement)
      ? behind instanceof CMathElement
        ? behind
        : part
      : { x: before.x + before.width, piece: before.piece }
  if (!piece) return undefined
  const { textAscent, textDescent } = textHeights(compiledRunProps(run))
  const factor = argumentSizeFactor(slot.compiledArgumentSize)
  return { piece, x, top: slot.y - textAscent * factor, height: (textAscent + textDescent) * factor }
}

/** Returns the place in the innermost slot at the point, or in the nearest one. */
export function nearestPlace(equation: CEquation, piece: LinePiece, point: MathPoint): TextPlace | undefined {
  if (!(piece instanceof MathPiece)) return undefined
  const { runs, objects, extras } = piece
  const object = nearestTo(objects, point.x)
  if (object && distanceTo(object, point.x) === 0) return placeInObject(object, point)
  for (const { slots } of extras) {
    const slot = slots.find(candidate => candidate.x <= point.x && point.x <= candidate.x + candidate.width)
    if (slot) return placeInSlot(slot, point)
  }
  return placeInRuns(runs, point.x) ?? slotEdge(equation.root, 'end')
}

interface RunStretch {
  readonly run: CTextRun
  readonly from: number
  readonly to: number
}

/**
 * Returns the place nearest to `x`, which is before a character if the point is on its left half. Empty runs also
 * count, because they are beside objects.
 */
function placeInRuns(runs: readonly RunStretch[], x: number): TextPlace | undefined {
  let nearest: TextPlace | undefined
  let least = Infinity
  const consider = (run: CTextRun, position: number, at: number): void => {
    const distance = Math.abs(at - x)
    if (distance >= least) return
    nearest = { run, position }
    least = distance
  }
  for (const { run, from, to } of runs) {
    if (from === to && run.elements.length === 0) consider(run, 0, mathPartOf(run)?.x ?? 0)
    for (let index = from; index < to; index++) {
      const element = run.elements[index]
      if (!(element instanceof CMathElement)) continue
      consider(run, index, element.x)
      consider(run, index + 1, element.x + element.width)
    }
  }
  return nearest
}

function placeInSlot(slot: CMathSlot, point: MathPoint): TextPlace | undefined {
  const object = nearestTo(slot.content.filter(isObject), point.x)
  if (object && distanceTo(object, point.x) === 0) return placeInObject(object, point)
  const runs = slot.content.filter(isTextRun).map(run => ({ run, from: 0, to: run.elements.length }))
  return placeInRuns(runs, point.x)
}

function placeInObject(object: CMathObject, point: MathPoint): TextPlace | undefined {
  let nearest: CMathSlot | undefined
  let least = Infinity
  for (const slot of object.arguments) {
    if (object.isArgumentHidden(slot)) continue
    const top = slot.y - slot.ascent
    const beside = Math.max(slot.x - point.x, point.x - slot.x - slot.width, 0)
    const above = Math.max(top - point.y, point.y - top - slot.height, 0)
    const distance = Math.hypot(beside, above)
    if (distance >= least) continue
    nearest = slot
    least = distance
  }
  return nearest && placeInSlot(nearest, point)
}

/**
 * Returns the place in the argument above or below, in the innermost object that has one there. Undefined if there is
 * none.
 */
export function placeBeyond(place: TextPlace, direction: Direction): TextPlace | undefined {
  const x = pointOf(place)?.x
  let slot = slotOf(place.run)
  for (let object = slot && objectAround(slot); slot && object && x !== undefined;) {
    const from = middleOf(slot)
    const [start, end] = [slot.x, slot.x + slot.width]
    const ahead = object.arguments.filter(
      other => !object?.isArgumentHidden(other) && (middleOf(other) - from) * direction > leastStep,
    )
    // The upper limit of a sum is reached from the lower one before the summed expression.
    const isBeside = ({ x: left, width }: CMathSlot): number => (left < end && left + width > start ? 0 : 1)
    const [next] = ahead.toSorted(
      (a, b) => isBeside(a) - isBeside(b) || (middleOf(a) - middleOf(b)) * direction || awayFrom(a, x) - awayFrom(b, x),
    )
    if (next) return placeInSlot(next, { x, y: middleOf(next) })
    slot = slotOf(object)
    object = slot && objectAround(slot)
  }
  return undefined
}

/**
 * Smallest vertical distance in mm at which an argument counts as above or below. Arguments in a row aren't at exactly
 * the same height.
 */
const leastStep = 0.8

function middleOf({ y, ascent, height }: CMathSlot): number {
  return y - ascent + height / 2
}

function awayFrom({ x: left, width }: CMathSlot, x: number): number {
  return Math.max(left - x, x - left - width, 0)
}

function nearestTo(objects: readonly CMathObject[], x: number): CMathObject | undefined {
  return objects.find(object => distanceTo(object, x) === 0)
}

/**
 * Returns the horizontal distance between the object and `x`. Gaps beside the object belong to the neighbouring runs.
 */
function distanceTo({ x: left, leftGap, innerWidth }: CMathObject, x: number): number {
  return Math.max(left + leftGap - x, x - left - leftGap - innerWidth, 0)
}

/** Returns the boxes of the selected parts of a piece, or undefined if the whole equation is selected. */
export function selectedBoxes(equation: CEquation, piece: LinePiece): readonly PieceBox[] | undefined {
  if (equation.isSelected) return undefined
  const boxes: PieceBox[] = []
  const addSlot = (slot: CMathSlot): void => {
    if (!slot.selection.isUsed) return
    for (const item of slot.content) {
      if (isObject(item)) {
        if (!item.isSelected || !item.piece) item.arguments.forEach(addSlot)
        else if (item.piece === piece) boxes.push({ x: item.x, top: item.y, width: item.width, height: item.height })
      } else if (isTextRun(item)) {
        const [start, end] = item.getSelectedRange()
        const selected = item.elements
          .slice(start, end)
          .filter(element => element instanceof CMathElement)
          .filter(element => element.piece === piece)
        const [first, last] = [selected[0], selected.at(-1)]
        if (!first || !last) continue
        const box = { x: first.x, width: last.x + last.width - first.x }
        boxes.push({ ...box, top: slot.y - slot.ascent, height: slot.height })
      }
    }
  }
  addSlot(equation.root)
  return boxes
}
