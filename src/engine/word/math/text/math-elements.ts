import type { MemoryStream } from '../../../common/base/memory-stream'
import { NoGrapheme, type GraphemeId } from '../../../common/libfont/font-types'
import { BreakKind } from '../../text/item-contract'
import { Character, isControl, validCodePoint } from '../../text/run/character-classes'
import { registerRunElement } from '../../text/run/element-registry'
import { CRunBreak } from '../../text/run/simple-elements'
import { CRunElement, setElementRules } from '../../text/run/run-element'
import type { MathTextStyle } from './math-metrics'
import type { MathPiece } from './math-piece'

/** The kinds of what stands in the runs of equations, beside those of `RunElementKind`. */
export const MathElementKind = { Text: 30, Alignment: 31, Break: 32, Piece: 33, Kept: 34 } as const

/** How large a character is and how it is drawn. Equal ones share it. Lengths in mm. */
export interface MathGlyph {
  readonly grapheme: GraphemeId
  /** In points. */
  readonly fontSize: number
  /** From here to the next character. */
  readonly advance: number
  /** Of the ink; both are 0 for a space. */
  readonly ascent: number
  readonly height: number
}

const notMeasured: MathGlyph = { grapheme: NoGrapheme, fontSize: 0, advance: 0, ascent: 0, height: 0 }

/** What stands in a run of an equation. Each stands in one run only, since its gaps follow from its neighbours. */
export abstract class CMathElement extends CRunElement {
  glyph = notMeasured
  /** The room that the element keeps from its neighbours, in mm. */
  leftGap = 0
  rightGap = 0
  /** Its left end, gap included, from that of the piece of the equation in which it stands, in mm. */
  x = 0
  piece: MathPiece | undefined = undefined
  /** It is an operator or a relation between two sides: a line may end beside it. */
  canStartLine = false

  /** Takes the size that the character has in a style; without one, it has none. */
  measure(style: MathTextStyle | undefined): void {
    const { codePoint } = this
    this.glyph = style && codePoint !== undefined ? style.glyphOf(codePoint) : notMeasured
  }

  /** With both gaps. */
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

/** A character, be it a space. It stays as it was typed; how it is drawn says its `glyph`. */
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

/** Where the rows of an equation array are aligned. Elsewhere it is drawn as the "&" that was typed. */
export class CMathAlignmentMark extends CMathElement {
  /** It stands in an equation array. Layout sets it. */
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

/** What follows stands on a new line, page or column; inside of objects it does nothing. */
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

/** The element that a typed character becomes; undefined for control characters, which equations don't hold. */
export function createMathElement(codePoint: number): CMathElement | undefined {
  if (codePoint === ampersand) return new CMathAlignmentMark()
  if (codePoint === Character.LineFeed || codePoint === Character.VerticalTab) return new CMathBreak()
  return isControl(codePoint) ? undefined : new CMathText(codePoint)
}

/** What stands in an equation for an element of ordinary text: characters and line breaks alone do. */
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
