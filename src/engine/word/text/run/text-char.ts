import type { MemoryStream } from '../../../common/base/memory-stream'
import { NoGrapheme, type GraphemeId } from '../../../common/libfont/font-types'
import { RunElementKind } from '../item-contract'
import { VertAlign, type CRunProps } from '../props/run-props'
import { scriptSizeFactor, smallCapsScriptSizeFactor, smallCapsSizeFactor } from '../props/text-constants'
import { CRunElement, layoutBitsWithWidth } from './run-element'

/**
 * Flags in the low 16 bits of a character's `flags`. The high 16 bits are the font size. Unknown flags are preserved.
 */
export const CharFlag = {
  /** Drawn together with the character before it, such as an accent or a part of a ligature. */
  ClusterRest: 1,
  /** Drawn as a smaller capital. */
  SmallCapital: 4,
  Capitals: 16,
  /** Another grapheme is drawn instead of the shaped one. Layout never sets this flag. */
  Substitute: 256,
  /** The character looks wider or narrower than the room that it takes. Layout never sets this flag. */
  VisibleWidth: 4096,
  CombCell: 8192,
  /** A soft hyphen that is visible, because its line ends after it. */
  TrailingStep: 32768,
} as const

/** Number of stored units in one point. Font sizes are stored in 16 bits. */
const sizeUnits = 64
const largestSize = 0xffff

/** Cell of a character in a form field with a comb. Lengths are in mm. */
interface CombCell {
  /** Distance from the left edge of the cell to the glyph. */
  readonly offset: number
  readonly gapAfter: number
  readonly cellWidth: number
  /**
   * Empty cells after the last character: their number, their width and the code point of their placeholder. The other
   * three numbers are 0.
   */
  readonly emptyCells: readonly [number, number, number, number, number, number]
}

/** Details that few characters have. Each has its own flag. */
interface CharDetails {
  /** Grapheme that is drawn instead of the shaped one. */
  readonly substitute?: { readonly grapheme: GraphemeId; readonly width: number }
  readonly visibleWidth?: number
  readonly combCell?: CombCell
}

/**
 * A character other than the space (U+0020) and control characters. Characters never change and are shared between many
 * places: see `shareLetter`. Other elements that look like letters, such as those of equations, have their own classes
 * that don't extend this one.
 *
 * Layout needs only the shape, the width and the comb cell. It never uses `saveRecalcState`, `loadRecalcState`, the
 * substitute or a visible width that differs from the width.
 */
export class CTextChar extends CRunElement {
  private readonly code: number
  /**
   * Grapheme that is drawn. `NoGrapheme` until the text is shaped, and for characters that are drawn as part of another
   * one.
   */
  readonly grapheme: GraphemeId
  private readonly flagsWord: number
  private readonly details: CharDetails | undefined

  constructor(codePoint: number, grapheme: GraphemeId = NoGrapheme, layoutBits = 0, flags = 0, details?: CharDetails) {
    super(layoutBits)
    this.code = codePoint
    this.grapheme = grapheme
    this.flagsWord = flags
    this.details = details
  }

  get kind(): number {
    return RunElementKind.Text
  }

  override get codePoint(): number {
    return this.code
  }

  /** The flags as an unsigned 32-bit number. */
  get flags(): number {
    return this.flagsWord >>> 0
  }

  hasFlag(flag: number): boolean {
    return (this.flagsWord & flag) !== 0
  }

  /** Size in which the character is drawn, in points. */
  get fontSize(): number {
    return (this.flagsWord >>> 16) / sizeUnits
  }

  override get visibleWidth(): number {
    return this.details?.visibleWidth ?? this.width
  }

  get substitute(): CharDetails['substitute'] {
    return this.details?.substitute
  }

  get combCell(): CombCell | undefined {
    return this.details?.combCell
  }

  isLike(codePoint: number, grapheme: GraphemeId, layoutBits: number, flags: number): boolean {
    return (
      this.layoutBits === layoutBits &&
      this.code === codePoint &&
      this.grapheme === grapheme &&
      this.flagsWord === flags
    )
  }

  /** Returns the same character with different layout results. */
  private alike(grapheme: GraphemeId, layoutBits: number, flags: number): CTextChar {
    const { code, details } = this
    if (this.isLike(code, grapheme, layoutBits, flags)) return this
    return details
      ? new CTextChar(code, grapheme, layoutBits, flags, details)
      : shareLetter(code, grapheme, layoutBits, flags)
  }

  protected override withLayoutBits(layoutBits: number): CTextChar {
    return this.alike(this.grapheme, layoutBits, this.flagsWord)
  }

  /**
   * Returns the character with its drawn size. `size` is in points; small capitals, superscripts and subscripts are
   * drawn smaller.
   */
  measureFontSize(size: number, props: Readonly<CRunProps>): CTextChar {
    const { Caps: caps = false, SmallCaps: smallCaps = false } = props
    const isSmall = !caps && smallCaps && !isUpperCase(this.code)
    const isScript = props.VertAlign !== undefined && props.VertAlign !== VertAlign.Baseline
    const factor = isSmall
      ? isScript
        ? smallCapsScriptSizeFactor
        : smallCapsSizeFactor
      : isScript
        ? scriptSizeFactor
        : 1
    const drawn = factor === 1 ? size : Math.floor(size * factor * 2 + 0.5) / 2
    const keptFlags = this.flagsWord & 0xffff & ~(CharFlag.Capitals | CharFlag.SmallCapital)
    const capitals = (caps || smallCaps ? CharFlag.Capitals : 0) | (isSmall ? CharFlag.SmallCapital : 0)
    const flags = keptFlags | capitals | (Math.min(drawn * sizeUnits, largestSize) << 16)
    return this.alike(this.grapheme, this.layoutBits, flags)
  }

  /** Returns the character with its shape. `isRest` says that it is drawn together with the character before it. */
  withShape(grapheme: GraphemeId, width: number, isRest: boolean): CTextChar {
    const flags = this.flagsWord & ~(CharFlag.ClusterRest | CharFlag.TrailingStep)
    return this.alike(
      grapheme,
      layoutBitsWithWidth(this.layoutBits, width),
      isRest ? flags | CharFlag.ClusterRest : flags,
    )
  }

  /** Returns a soft hyphen with its width. It is visible if a line ends after it. */
  withHyphen(width: number, isSeen: boolean): CTextChar {
    const flags = isSeen ? this.flagsWord | CharFlag.TrailingStep : this.flagsWord & ~CharFlag.TrailingStep
    return this.alike(this.grapheme, layoutBitsWithWidth(this.layoutBits, width), flags)
  }

  withCombCell(combCell: CombCell, width: number): CTextChar {
    const layoutBits = layoutBitsWithWidth(this.layoutBits, width)
    return new CTextChar(this.code, this.grapheme, layoutBits, this.flagsWord | CharFlag.CombCell, {
      ...this.details,
      combCell,
    })
  }

  copy(): CTextChar {
    return shareLetter(this.code)
  }

  override writeBody(stream: MemoryStream): void {
    stream.writeInt32(this.code)
  }

  override saveRecalcState(): readonly number[] {
    const { substitute, combCell } = this
    const saved = [this.flags, this.grapheme, this.width]
    if (substitute) saved.push(substitute.grapheme, substitute.width)
    if (this.hasFlag(CharFlag.VisibleWidth)) saved.push(this.visibleWidth)
    if (combCell) saved.push(combCell.offset, combCell.gapAfter, combCell.cellWidth, ...combCell.emptyCells)
    return saved
  }

  override loadRecalcState(saved: readonly number[]): CTextChar {
    const [flags, grapheme, width, ...rest] = saved
    if (flags === undefined || grapheme === undefined || width === undefined) return this
    const layoutBits = layoutBitsWithWidth(this.layoutBits, width)
    if (!(flags & detailFlags)) return shareLetter(this.code, grapheme, layoutBits, flags | 0)
    const next = (): number => rest.shift() ?? 0
    return new CTextChar(this.code, grapheme, layoutBits, flags | 0, {
      ...(flags & CharFlag.Substitute && { substitute: { grapheme: next(), width: next() } }),
      ...(flags & CharFlag.VisibleWidth && { visibleWidth: next() }),
      ...(flags & CharFlag.CombCell && {
        combCell: {
          offset: next(),
          gapAfter: next(),
          cellWidth: next(),
          emptyCells: [next(), next(), next(), next(), next(), next()],
        },
      }),
    })
  }
}

const detailFlags = CharFlag.Substitute | CharFlag.VisibleWidth | CharFlag.CombCell

/** Number of bits in an index of the table of shared letters, which has 2 ** tableBits places. */
const tableBits = 14
const letters = Array.from<CTextChar | undefined>({ length: 1 << tableBits })

/**
 * Returns the letter with these layout results, which is mostly shared: a long text has some hundred different letters.
 * The table keeps only the last letter for each place, so two equal letters are not always the same object.
 */
export function shareLetter(
  codePoint: number,
  grapheme: GraphemeId = NoGrapheme,
  layoutBits = 0,
  flags = 0,
): CTextChar {
  const hash =
    Math.imul(codePoint, 0x9e3779b1) ^
    Math.imul(grapheme, 0x85ebca6b) ^
    Math.imul(layoutBits, 0xc2b2ae35) ^
    Math.imul(flags, 0x27d4eb2f)
  const slot = hash >>> (32 - tableBits)
  const letter = letters[slot]
  if (letter?.isLike(codePoint, grapheme, layoutBits, flags)) return letter
  return (letters[slot] = new CTextChar(codePoint, grapheme, layoutBits, flags))
}

/** Whether the character is a capital letter or has no case. */
function isUpperCase(codePoint: number): boolean {
  const character = String.fromCodePoint(codePoint)
  return character === character.toUpperCase()
}
