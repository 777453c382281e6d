import { MathElementKind, type CMathElement } from './math-elements'
import { mathOperatorClasses, OperatorClass } from './operator-classes'

/** An object between runs, as far as its gaps go. */
interface GapObject {
  readonly itemKind: 'mathObject'
  leftGap: number
  rightGap: number
  getGapUnits(side: 'left' | 'right'): number
}

type GapElement = CMathElement | GapObject

/** In 18ths of an em, as the published tables of mathematical typesetting have them. */
const GapUnits = { Relation: 5, Operator: 4, Comma: 3 } as const

/** Turns a font size in points into what a factor of 0.1513 mm makes an 18th of an em. */
const emFactor = 0.1295
const unitLength = 0.1513

const commas = new Set(Array.from(',;', sign => sign.charCodeAt(0)))
const openingBrackets = new Set(Array.from('([{⟨⌈⌊⟦', sign => sign.codePointAt(0)!))

interface Entered {
  readonly element: GapElement
  /** The element, where it is an object. */
  readonly object: GapObject | undefined
  readonly sizeFactor: number
  /** Of a character. */
  readonly code: number | undefined
  readonly operatorClass: OperatorClass | undefined
  /** An operator that belongs to what follows, as in "-b". */
  readonly isSign: boolean
}

/** Gives the elements of a slot the room that they keep from each other, while they enter it one after the other. */
export class MathGapState {
  private readonly argumentSize: number
  private current: Entered | undefined = undefined

  constructor(argumentSize: number) {
    this.argumentSize = argumentSize
  }

  /**
   * `fontSize` is in points. Alignment marks don't enter. Answers whether the element is an operator or a relation with
   * something on its left, beside which a line may end.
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

  /** Behind the last element there is none to keep room from. */
  end(): void {
    if (this.current) this.current.element.rightGap = 0
  }
}

/** Nothing stands there that the operator could join with what follows. */
function isWithoutLeftSide(previous: Entered | undefined): boolean {
  if (!previous) return true
  const { code, operatorClass } = previous
  return code !== undefined && (operatorClass !== undefined || openingBrackets.has(code) || commas.has(code))
}

/** Most neighbours are letters and digits, which stand close together. */
function keepsRoom({ object, code, operatorClass }: Entered, next: Entered): boolean {
  if (object || next.object || operatorClass !== undefined || next.operatorClass !== undefined) return true
  return code !== undefined && commas.has(code)
}

/** Sets the left gap of the current element, and the right gap of the one before. */
function setGaps(current: Entered, previous: Entered): void {
  let left = 0
  let right = 0
  const before = previous.object
  if (current.object) {
    left = current.object.getGapUnits('left')
    if (before) {
      const wanted = before.getGapUnits('right')
      right = wanted / 2 > left ? wanted - left : wanted / 2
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

/** The room that a character keeps from an object beside it, in 18ths of an em. */
export function gapUnitsOf(code: number | undefined, side: 'left' | 'right'): number {
  return operatorGap({ code, operatorClass: classOf(code), isSign: false }, undefined, side)
}

/** Without a neighbour, an object stands there. */
function operatorGap(
  { code, operatorClass, isSign }: Pick<Entered, 'code' | 'operatorClass' | 'isSign'>,
  neighbour: Entered | undefined,
  side: 'left' | 'right',
): number {
  if (code === undefined || isSign) return 0
  // Two signs in a row are one relation, such as ":=".
  if (operatorClass !== undefined && neighbour?.operatorClass === OperatorClass.Relation) return 0
  if (operatorClass === OperatorClass.Relation) return GapUnits.Relation
  if (operatorClass === OperatorClass.Binary) return GapUnits.Operator
  return side === 'right' && commas.has(code) ? GapUnits.Comma : 0
}

function classOf(code: number | undefined): OperatorClass | undefined {
  return code === undefined ? undefined : mathOperatorClasses().get(code)
}

/** In mm, cut to two decimals. */
function lengthOf(units: number, sizeFactor: number): number {
  return Math.trunc(unitLength * units * sizeFactor * 100) / 100
}
