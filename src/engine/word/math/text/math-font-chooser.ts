import { FontSlot, type FontRecord } from '../../../common/libfont/font-types'
import { fontOfSlot } from '../../../common/libfont/slot-fonts'
import type { CRunProps } from '../../text/props/run-props'
import { mathFontName } from '../math-kinds'
import { argumentSizeFactor } from './math-font'

/** What decides about the fonts of a run in an equation. */
export interface CMathFontChooser {
  readonly props: Readonly<CRunProps>
  /** Of the slot that holds the run. */
  readonly argumentSize: number
  /** Ordinary text, not letters of a formula. */
  readonly isPlainText: boolean
}

const slotNames = {
  [FontSlot.Latin]: 'Latin',
  [FontSlot.EastAsia]: 'EastAsia',
  [FontSlot.CS]: 'CS',
  [FontSlot.HAnsi]: 'HAnsi',
} as const

/**
 * The font with which a character is measured and drawn. Letters and signs of a formula take the math font where the run has
 * it, signs of mathematics also where it has another one; with `force`, all take it.
 */
export function chooseMathCharFont(
  { props, argumentSize, isPlainText }: CMathFontChooser,
  codePoint: number,
  slot: Exclude<FontSlot, 0>,
  force = false,
): Readonly<FontRecord> {
  const own = fontOfSlot(props, slot)
  own.size = validFontSize(own.size) * argumentSizeFactor(argumentSize)
  const hasMathFont = props.RFonts[slotNames[slot]]?.Name === mathFontName
  const isInMathFont = force || (!isPlainText && (hasMathFont || isMathSymbol(codePoint)))
  return isInMathFont ? { name: mathFontName, size: own.size, bold: false, italic: false } : own
}

const defaultSize = 10

/** Of what documents say, which can be anything, in points. */
export function validFontSize(size: number | undefined): number {
  return size !== undefined && Number.isFinite(size) ? Math.max(size, 1) : defaultSize
}

const mathProperty = /\p{Math}/u

/** The blocks of signs and arrows belong to mathematics as a whole, but for a few signs. */
function isMathSymbol(codePoint: number): boolean {
  const isInBlock =
    (codePoint >= 0x2701 && codePoint <= 0x299a && codePoint !== 0x2981) ||
    (codePoint >= 0x29f4 && codePoint <= 0x2aff && codePoint !== 0x2ae1 && codePoint !== 0x2af1)
  return isInBlock || mathProperty.test(String.fromCodePoint(codePoint))
}
