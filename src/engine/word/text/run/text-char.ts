import type { MemoryStream } from '../../../common/base/memory-stream'
import { NoGrapheme, type GraphemeId } from '../../../common/libfont/font-types'
import { RunElementKind } from '../item-contract'
import { VertAlign, type CRunProps } from '../props/run-props'
import { scriptSizeFactor, smallCapsScriptSizeFactor, smallCapsSizeFactor } from '../props/text-constants'
import { CRunElement, lookWithWidth } from './run-element'

/** The low half of the flags word; the high half is the font size. Other bits are kept as they are. */
export const CharFlag = {
  /** Drawn with the character before it: a ligature, an accent. */
  ClusterRest: 1,
  /** Drawn as a smaller capital. */
  SmallCapital: 4,
  Capitals: 16,
  /** Another grapheme is drawn in place of the shaped one. */
  Substitute: 256,
  VisibleWidth: 4096,
  CombCell: 8192,
  TrailingStep: 32768,
} as const

/** Font sizes are kept in 64ths of a point, in 16 bits. */
const sizeUnits = 64
const largestSize = 0xffff

/** The cell of a character in a form whose characters stand in a comb. In mm. */
interface CombCell {
  /** From the cell's left edge to the glyph. */
  readonly offset: number
  readonly gapAfter: number
  readonly cellWidth: number
  /** Of the empty cells behind the last character. */
  readonly emptyCells: readonly [number, number, number, number, number, number]
}

/** What few characters have, each with its flag. */
interface CharDetails {
  /** Drawn in place of the shaped grapheme. */
  readonly substitute?: { readonly grapheme: GraphemeId; readonly width: number }
  readonly visibleWidth?: number
  readonly combCell?: CombCell
}

/**
 * A character that is neither a space (U+0020) nor a control character. It never changes, and stands in many places: see
 * `shareLetter`. What else is shown as a letter, as in equations, is a class of its own, not one below this.
 */
export class CTextChar extends CRunElement {
  private readonly code: number
  /** What is drawn; `NoGrapheme` until the text has been shaped, and for characters that another one's grapheme covers. */
  readonly grapheme: GraphemeId
  private readonly flagsWord: number
  private readonly details: CharDetails | undefined

  constructor(codePoint: number, grapheme: GraphemeId = NoGrapheme, look = 0, flags = 0, details?: CharDetails) {
    super(look)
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

  /** 32 bits without a sign. */
  get flags(): number {
    return this.flagsWord >>> 0
  }

  hasFlag(flag: number): boolean {
    return (this.flagsWord & flag) !== 0
  }

  /** The size that the character is drawn in, in points. */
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

  isLike(codePoint: number, grapheme: GraphemeId, look: number, flags: number): boolean {
    return this.look === look && this.code === codePoint && this.grapheme === grapheme && this.flagsWord === flags
  }

  /** The same character as it looks otherwise. */
  private alike(grapheme: GraphemeId, look: number, flags: number): CTextChar {
    const { code, details } = this
    if (this.isLike(code, grapheme, look, flags)) return this
    return details ? new CTextChar(code, grapheme, look, flags, details) : shareLetter(code, grapheme, look, flags)
  }

  protected override withLook(look: number): CTextChar {
    return this.alike(this.grapheme, look, this.flagsWord)
  }

  /** Takes the size from the run's properties; small capitals and raised or lowered characters are smaller. */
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
    const kept = this.flagsWord & 0xffff & ~(CharFlag.Capitals | CharFlag.SmallCapital)
    const capitals = (caps || smallCaps ? CharFlag.Capitals : 0) | (isSmall ? CharFlag.SmallCapital : 0)
    const flags = kept | capitals | (Math.min(drawn * sizeUnits, largestSize) << 16)
    return this.alike(this.grapheme, this.look, flags)
  }

  /** `isRest`: the character is drawn with the one before it. */
  withShape(grapheme: GraphemeId, width: number, isRest: boolean): CTextChar {
    const flags = this.flagsWord & ~(CharFlag.ClusterRest | CharFlag.TrailingStep)
    return this.alike(grapheme, lookWithWidth(this.look, width), isRest ? flags | CharFlag.ClusterRest : flags)
  }

  /** Only for soft hyphens, which are seen where a line ends behind them. */
  withHyphen(width: number, isSeen: boolean): CTextChar {
    const flags = isSeen ? this.flagsWord | CharFlag.TrailingStep : this.flagsWord & ~CharFlag.TrailingStep
    return this.alike(this.grapheme, lookWithWidth(this.look, width), flags)
  }

  withCombCell(combCell: CombCell, width: number): CTextChar {
    const look = lookWithWidth(this.look, width)
    return new CTextChar(this.code, this.grapheme, look, this.flagsWord | CharFlag.CombCell, {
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
    const look = lookWithWidth(this.look, width)
    if (!(flags & detailFlags)) return shareLetter(this.code, grapheme, look, flags | 0)
    const next = (): number => rest.shift() ?? 0
    return new CTextChar(this.code, grapheme, look, flags | 0, {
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

/** Two to the power of this many letters are kept. */
const tableBits = 14
const letters = Array.from<CTextChar | undefined>({ length: 1 << tableBits })

/**
 * The letter that looks so, mostly one that stands elsewhere too: a long text has some hundred different ones. The table keeps
 * the last letter for each place, so nothing may depend on two equal letters being one object.
 */
export function shareLetter(codePoint: number, grapheme: GraphemeId = NoGrapheme, look = 0, flags = 0): CTextChar {
  const hash =
    Math.imul(codePoint, 0x9e3779b1) ^
    Math.imul(grapheme, 0x85ebca6b) ^
    Math.imul(look, 0xc2b2ae35) ^
    Math.imul(flags, 0x27d4eb2f)
  const place = hash >>> (32 - tableBits)
  const held = letters[place]
  if (held?.isLike(codePoint, grapheme, look, flags)) return held
  return (letters[place] = new CTextChar(codePoint, grapheme, look, flags))
}

/** Also true for what has no case. */
function isUpperCase(codePoint: number): boolean {
  const character = String.fromCodePoint(codePoint)
  return character === character.toUpperCase()
}
