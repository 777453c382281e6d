import { MathElementKind, type CMathElement } from './math-elements'
import { mathOperatorClasses, OperatorClass } from './operator-classes'

/** An object between runs, with what is needed to set its gaps. */
interface GapObject {
  readonly itemKind: 'mathObject'
  leftGap: number
  rightGap: number
  getGapUnits(side: 'left' | 'right'): number
}

type GapElement = CMathElement | GapObject

/**
 * Gaps beside operators, relations and commas, in 18ths of an em. They come from published tables of mathematical
 * typesetting.
 */
const GapUnits = { Relation: 5, Operator: 4, Comma: 3 } as const

/** The product of this factor, `unitLength` and a font size in points is an 18th of an em, in mm. */
const emFactor = 0.1295
const unitLength = 0.1513

const commas = new Set(Array.from(',;', sign => sign.charCodeAt(0)))
const openingBrackets = new Set(Array.from('([{⟨⌈⌊⟦', sign => sign.codePointAt(0)!))

interface Entered {
  readonly element: GapElement
  /** The element if it is an object. */
  readonly object: GapObject | undefined
  readonly sizeFactor: number
  /** Code point if the element is a character. */
  readonly code: number | undefined
  readonly operatorClass: OperatorClass | undefined
  /** Whether this is an operator that belongs to its right neighbour, as in "-b". */
  readonly isSign: boolean
}

/** Sets the gaps between the elements of a slot. The caller enters them one after the other, and then calls `end`. */
export class MathGapState {
  private readonly argumentSize: number
  private current: Entered | undefined = undefined

  constructor(argumentSize: number) {
    this.argumentSize = argumentSize
  }

  /**
   * Adds the next character. `fontSize` is in points. Alignment marks are left out. Returns whether the character is an
   * operator or a relation with something on its left, so that a line can break beside it.
   */
  enter(element: CMathElement, fontSize: number): boolean {
    const previous = this.current
    const code = element.kind === MathElementKind.Text ? element.codePoint : undefined
    const operatorClass = classOf(code)
    const standsAlone = operatorClass !== undefined && isWithoutLeftSide(previous)
    const isSign = operatorClass === OperatorClass.Binary && standsAlone
    this.follow({ element, object: undefined, sizeFactor: fontSize * emFactor, code, operatorClass, isSign })
    return operatorClass !== undefined && !standsAlone
  }

  enterObject(object: GapObject, fontSize: number): void {
    const sizeFactor = fontSize * emFactor
    this.follow({ element: object, object, sizeFactor, code: undefined, operatorClass: undefined, isSign: false })
  }

  private follow(next: Entered): void {
    const previous = this.current
    this.current = next
    if (previous && this.argumentSize >= 0 && keepsRoom(previous, next)) setGaps(next, previous)
    else {
      next.element.leftGap = 0
      if (previous) previous.element.rightGap = 0
    }
  }

  /** Removes the gap after the last element. */
  end(): void {
    if (this.current) this.current.element.rightGap = 0
  }
}

/** Whether there is nothing on the left that an operator could join with its right neighbour. */
function isWithoutLeftSide(previous: Entered | undefined): boolean {
  if (!previous) return true
  const { code, operatorClass } = previous
  return code !== undefined && (operatorClass !== undefined || openingBrackets.has(code) || commas.has(code))
}

/** Whether there can be a gap between two neighbours. There is none between letters and digits. */
function keepsRoom({ object, code, operatorClass }: Entered, next: Entered): boolean {
  if (object || next.object || operatorClass !== undefined || next.operatorClass !== undefined) return true
  return code !== undefined && commas.has(code)
}

/** Sets the left gap of the current element and the right gap of the previous one. */
function setGaps(current: Entered, previous: Entered): void {
  let left = 0
  let right = 0
  const before = previous.object
  if (current.object) {
    left = current.object.getGapUnits('left')
    if (before) {
      const previousGap = before.getGapUnits('right')
      right = previousGap / 2 > left ? previousGap - left : previousGap / 2
      left = left < right / 2 ? right / 2 : left - right / 2
    } else {
      right = operatorGap(previous, undefined, 'right')
      if (right > left) right -= left
    }
  } else if (before) {
    right = current.code === undefined ? 0 : before.getGapUnits('right')
    left = operatorGap(current, undefined, 'left')
    if (left > right) left -= right
  } else if (current.code !== undefined && previous.code !== undefined) {
    left = operatorGap(current, previous, 'left')
    right = operatorGap(previous, current, 'right')
  }
  current.element.leftGap = lengthOf(left, current.sizeFactor)
  previous.element.rightGap = lengthOf(right, previous.sizeFactor)
}

/** Returns the gap between a character and an object beside it, in 18ths of an em. */
export function gapUnitsOf(code: number | undefined, side: 'left' | 'right'): number {
  return operatorGap({ code, operatorClass: classOf(code), isSign: false }, undefined, side)
}

/**
 * Returns the gap on one side of a character, in 18ths of an em. `neighbour` is undefined if there is an object on that
 * side.
 */
function operatorGap(
  { code, operatorClass, isSign }: Pick<Entered, 'code' | 'operatorClass' | 'isSign'>,
  neighbour: Entered | undefined,
  side: 'left' | 'right',
): number {
  if (code === undefined || isSign) return 0
  // An operator or a relation is read as one with a relation beside it, as in "+=" and ":=".
  if (operatorClass !== undefined && neighbour?.operatorClass === OperatorClass.Relation) return 0
  if (operatorClass === OperatorClass.Relation) return GapUnits.Relation
  if (operatorClass === OperatorClass.Binary) return GapUnits.Operator
  return side === 'right' && commas.has(code) ? GapUnits.Comma : 0
}

function classOf(code: number | undefined): OperatorClass | undefined {
  return code === undefined ? undefined : mathOperatorClasses().get(code)
}

/** Returns a gap in mm, cut off after two decimals. */
function lengthOf(units: number, sizeFactor: number): number {
  return Math.trunc(unitLength * units * sizeFactor * 100) / 100
}
