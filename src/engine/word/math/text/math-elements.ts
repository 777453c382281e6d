import type { MemoryStream } from '../../../common/base/memory-stream'
import { NoGrapheme, type GraphemeId } from '../../../common/libfont/font-types'
import { BreakKind } from '../../text/item-contract'
import { Character, isControl, validCodePoint } from '../../text/run/character-classes'
import { registerRunElement } from '../../text/run/element-registry'
import { CRunBreak } from '../../text/run/simple-elements'
import { CRunElement, setElementRules } from '../../text/run/run-element'
import type { MathTextStyle } from './math-metrics'
import type { MathPiece } from './math-piece'

/** Kinds of elements in the runs of equations, in addition to `RunElementKind`. */
export const MathElementKind = { Text: 30, Alignment: 31, Break: 32, Piece: 33, Kept: 34 } as const

/** Size and drawn form of a character. Equal characters share it. Lengths are in mm. */
export interface MathGlyph {
  readonly grapheme: GraphemeId
  /** Font size in points. */
  readonly fontSize: number
  /** Distance to the next character, in mm. */
  readonly advance: number
  /** Height of the drawn shape above the baseline, in mm. 0 for a space. */
  readonly ascent: number
  /** Total height of the drawn shape, in mm. 0 for a space. */
  readonly height: number
}

const notMeasured: MathGlyph = { grapheme: NoGrapheme, fontSize: 0, advance: 0, ascent: 0, height: 0 }

/** An element of a run in an equation. It can't be shared between runs, since its gaps depend on its neighbours. */
export abstract class CMathElement extends CRunElement {
  glyph = notMeasured
  /** Gap before the element, in mm. */
  leftGap = 0
  /** Gap after the element, in mm. */
  rightGap = 0
  /** Left end including the gap, in mm from the left end of the equation piece that contains the element. */
  x = 0
  piece: MathPiece | undefined = undefined
  /** Whether this is an operator or a relation between two sides, so that a line can break beside it. */
  canStartLine = false

  /** Sets the size that the character has in a style. Without a style the size is 0. */
  measure(style: MathTextStyle | undefined): void {
    const { codePoint } = this
    this.glyph = style && codePoint !== undefined ? style.glyphOf(codePoint) : notMeasured
  }

  /** Width including both gaps, in mm. */
  override get width(): number {
    return this.leftGap + this.glyph.advance + this.rightGap
  }

  get ascent(): number {
    return this.glyph.ascent
  }

  get height(): number {
    return this.glyph.height
  }
}

/** A character or a space as it was typed. Its `glyph` says how it is drawn. */
export class CMathText extends CMathElement {
  private readonly code: number

  constructor(codePoint: number) {
    super()
    this.code = codePoint
  }

  get kind(): number {
    return MathElementKind.Text
  }

  override get codePoint(): number {
    return this.code
  }

  copy(): CMathText {
    return new CMathText(this.code)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.code)
  }
}

const ampersand = 0x26

/** Character that stands for a line break where an equation is written as text. */
export const mathLineBreak = '\v'
/** Invisible character between a function and its argument, where an equation is written as text. */
export const applySign = '\u2061'

/** A typed "&". In an equation array it is an invisible mark at which the rows are aligned. Elsewhere it is drawn. */
export class CMathAlignmentMark extends CMathElement {
  /** Whether the mark is in an equation array. Set by the layout. */
  isAlignmentPoint = false

  get kind(): number {
    return MathElementKind.Alignment
  }

  override get codePoint(): number {
    return ampersand
  }

  copy(): CMathAlignmentMark {
    return new CMathAlignmentMark()
  }
}

/** A break after which a new line, page or column begins. It has no effect inside objects. */
export class CMathBreak extends CMathElement {
  readonly breakKind: BreakKind

  constructor(breakKind: BreakKind = BreakKind.Line) {
    super()
    this.breakKind = breakKind
  }

  get kind(): number {
    return MathElementKind.Break
  }

  copy(): CMathBreak {
    return new CMathBreak(this.breakKind)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeByte(this.breakKind)
  }
}

/**
 * Returns the element for a typed character. A line feed or vertical tab becomes a line break. Returns undefined for
 * other control characters, which equations can't contain.
 */
export function createMathElement(codePoint: number): CMathElement | undefined {
  if (codePoint === ampersand) return new CMathAlignmentMark()
  if (codePoint === Character.LineFeed || codePoint === Character.VerticalTab) return new CMathBreak()
  return isControl(codePoint) ? undefined : new CMathText(codePoint)
}

/**
 * Returns the text from which `createMathElement` creates an element again. Undefined for unknown content of a file,
 * which has no text.
 */
export function textOfMathElement({ kind, codePoint }: CRunElement): string | undefined {
  if (kind === MathElementKind.Break) return mathLineBreak
  return codePoint === undefined ? undefined : String.fromCodePoint(codePoint)
}

/**
 * Converts an element of ordinary text for an equation. Returns undefined for anything except characters and breaks.
 */
export function convertToMath(element: CRunElement): CMathElement | undefined {
  if (element instanceof CMathElement) return element
  if (element instanceof CRunBreak) return new CMathBreak(element.breakKind)
  return element.codePoint === undefined ? undefined : createMathElement(element.codePoint)
}

setElementRules(MathElementKind.Text, { text: 'character', word: 'letter' })
setElementRules(MathElementKind.Alignment, { text: 'character', word: 'letter' })
setElementRules(MathElementKind.Break, { text: 'lineBreak', word: 'boundary' })

registerRunElement(MathElementKind.Text, stream => new CMathText(validCodePoint(stream.readInt32())))
registerRunElement(MathElementKind.Alignment, () => new CMathAlignmentMark())
registerRunElement(MathElementKind.Break, stream => {
  const stored = stream.readByte()
  return new CMathBreak(Object.values(BreakKind).find(kind => kind === stored))
})
