import { FontSlot, type FontRecord } from '../../../common/libfont/font-types'
import { fontOfSlot } from '../../../common/libfont/slot-fonts'
import type { CRunProps } from '../../text/props/run-props'
import { mathFontName } from '../math-kinds'
import { argumentSizeFactor } from './math-font'

/** Properties that determine the fonts of a run in an equation. */
export interface CMathFontChooser {
  readonly props: Readonly<CRunProps>
  /** Size step of the slot that contains the run, from -2 to 2. */
  readonly argumentSize: number
  /** Whether this is ordinary text instead of letters of a formula. */
  readonly isPlainText: boolean
}

const slotNames = {
  [FontSlot.Latin]: 'Latin',
  [FontSlot.EastAsia]: 'EastAsia',
  [FontSlot.CS]: 'CS',
  [FontSlot.HAnsi]: 'HAnsi',
} as const

/**
 * Returns the font with which a character is measured and drawn. In formulas this is the math font if the run has it or
 * if the character is a mathematical symbol. With `force` it is always the math font.
 */
export function chooseMathCharFont(
  { props, argumentSize, isPlainText }: CMathFontChooser,
  codePoint: number,
  slot: Exclude<FontSlot, 0>,
  force = false,
): Readonly<FontRecord> {
  const font = fontOfSlot(props, slot)
  font.size = validFontSize(font.size) * argumentSizeFactor(argumentSize)
  const hasMathFont = props.RFonts[slotNames[slot]]?.Name === mathFontName
  const isInMathFont = force || (!isPlainText && (hasMathFont || isMathSymbol(codePoint)))
  return isInMathFont ? { name: mathFontName, size: font.size, bold: false, italic: false } : font
}

const defaultSize = 10

/** Returns a usable font size in points for any value that a document can contain. */
export function validFontSize(size: number | undefined): number {
  return size !== undefined && Number.isFinite(size) ? Math.max(size, 1) : defaultSize
}

const mathProperty = /\p{Math}/u

/** Symbols that are drawn like ordinary letters. */
const ordinarySymbols: ReadonlySet<number> = new Set([0x2981, 0x2ae1, 0x2af1])

/** Whether a character is a mathematical symbol. With a few exceptions, whole blocks of symbols and arrows are. */
function isMathSymbol(codePoint: number): boolean {
  if (ordinarySymbols.has(codePoint)) return false
  const isInBlock = (codePoint >= 0x2701 && codePoint <= 0x299a) || (codePoint >= 0x29f4 && codePoint <= 0x2aff)
  return isInBlock || mathProperty.test(String.fromCodePoint(codePoint))
}
