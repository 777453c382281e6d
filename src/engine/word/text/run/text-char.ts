import type { MemoryStream } from '../../../common/base/memory-stream'
import { NoGrapheme, type GraphemeId } from '../../../common/libfont/font-types'
import { RunElementKind } from '../item-contract'
import { VertAlign, type CRunProps } from '../props/run-props'
import { scriptSizeFactor, smallCapsScriptSizeFactor, smallCapsSizeFactor } from '../props/text-constants'
import { CRunElement } from './run-element'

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

/** What few characters have. */
interface CharDetails {
  substitute: GraphemeId
  substituteWidth: number
  visibleWidth: number
  combCell: CombCell | undefined
}

/** A character that is neither a space (U+0020) nor a control character. */
export class CTextChar extends CRunElement {
  private readonly code: number
  /** What is drawn; `NoGrapheme` until the text has been shaped, and for characters that another one's grapheme covers. */
  grapheme: GraphemeId = NoGrapheme
  private flagsWord = 0
  private details: CharDetails | undefined = undefined

  constructor(codePoint: number) {
    super()
    this.code = codePoint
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

  setFlag(flag: number, on: boolean): void {
    this.flagsWord = on ? this.flagsWord | flag : this.flagsWord & ~flag
  }

  /** The size that the character is drawn in, in points. */
  get fontSize(): number {
    return (this.flagsWord >>> 16) / sizeUnits
  }

  /** Takes the size from the run's properties; small capitals and raised or lowered characters are smaller. */
  measureFontSize(size: number, props: Readonly<CRunProps>): void {
    const { Caps: caps = false, SmallCaps: smallCaps = false } = props
    const isSmall = !caps && smallCaps && !isUpperCase(this.code)
    const isScript = props.VertAlign !== undefined && props.VertAlign !== VertAlign.Baseline
    this.setFlag(CharFlag.Capitals, caps || smallCaps)
    this.setFlag(CharFlag.SmallCapital, isSmall)
    const factor = isSmall
      ? isScript
        ? smallCapsScriptSizeFactor
        : smallCapsSizeFactor
      : isScript
        ? scriptSizeFactor
        : 1
    const drawn = factor === 1 ? size : Math.floor(size * factor * 2 + 0.5) / 2
    this.flagsWord = (this.flagsWord & 0xffff) | (Math.min(drawn * sizeUnits, largestSize) << 16)
  }

  override get visibleWidth(): number {
    return this.details && this.hasFlag(CharFlag.VisibleWidth) ? this.details.visibleWidth : this.width
  }

  override set visibleWidth(width: number) {
    this.change(CharFlag.VisibleWidth, true, { visibleWidth: width })
  }

  get substitute(): { readonly grapheme: GraphemeId; readonly width: number } | undefined {
    const { details } = this
    if (!details || !this.hasFlag(CharFlag.Substitute)) return undefined
    return { grapheme: details.substitute, width: details.substituteWidth }
  }

  set substitute(given: { readonly grapheme: GraphemeId; readonly width: number } | undefined) {
    this.change(CharFlag.Substitute, given !== undefined, {
      substitute: given?.grapheme ?? NoGrapheme,
      substituteWidth: given?.width ?? 0,
    })
  }

  get combCell(): CombCell | undefined {
    return this.hasFlag(CharFlag.CombCell) ? this.details?.combCell : undefined
  }

  set combCell(cell: CombCell | undefined) {
    this.change(CharFlag.CombCell, cell !== undefined, { combCell: cell })
  }

  private change(flag: number, on: boolean, changes: Partial<CharDetails>): void {
    this.setFlag(flag, on)
    if (!on && !this.details) return
    const before = this.details ?? { substitute: NoGrapheme, substituteWidth: 0, visibleWidth: 0, combCell: undefined }
    this.details = { ...before, ...changes }
  }

  copy(): CTextChar {
    return new CTextChar(this.code)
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

  override loadRecalcState(saved: readonly number[]): void {
    const [flags, grapheme, width, ...details] = saved
    if (flags === undefined || grapheme === undefined || width === undefined) return
    this.grapheme = grapheme
    this.width = width
    const next = (): number => details.shift() ?? 0
    if (flags & CharFlag.Substitute) this.substitute = { grapheme: next(), width: next() }
    if (flags & CharFlag.VisibleWidth) this.visibleWidth = next()
    if (flags & CharFlag.CombCell) {
      this.combCell = {
        offset: next(),
        gapAfter: next(),
        cellWidth: next(),
        emptyCells: [next(), next(), next(), next(), next(), next()],
      }
    }
    this.flagsWord = flags | 0
  }
}

/** Also true for what has no case. */
function isUpperCase(codePoint: number): boolean {
  const character = String.fromCodePoint(codePoint)
  return character === character.toUpperCase()
}
