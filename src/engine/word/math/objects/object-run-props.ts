import type { FontRecord } from '../../../common/libfont/font-types'
import { isTextRun } from '../../text/cursor/content-pos'
import { compiledRunProps, compiledTextProps } from '../../text/paragraph/compiled-props'
import { allFonts, fontNamed } from '../../text/props/run-fonts'
import type { CRunProps } from '../../text/props/run-props'
import type { CTextRun } from '../../text/run/text-run'
import { mathFontName } from '../math-kinds'
import type { CMathSlot } from '../slot/math-slot'
import { argumentSizeFactor } from '../text/math-font'
import { validFontSize } from '../text/math-font-chooser'
import type { CMathObject } from './math-object'

export const noGlyphFont: Readonly<FontRecord> = { name: mathFontName, size: 0, bold: false, italic: false }

const inMathFont = new WeakMap<Readonly<CRunProps>, Readonly<CRunProps>>()

/** Returns the same properties with the font of equations. Equal calls return the same record. */
function withMathFont(props: Readonly<CRunProps>): Readonly<CRunProps> {
  let changed = inMathFont.get(props)
  if (!changed) {
    const copy = props.copy()
    copy.RFonts = allFonts(mathFontName)
    copy.FontFamily = fontNamed(mathFontName)
    inMathFont.set(props, (changed = copy.share()))
  }
  return changed
}

/**
 * Sets the formatting and the font of the symbols that the object draws itself. Their size follows from the first text
 * of the equation and from the steps by which the object and the arguments around it are smaller.
 */
export function compileObjectRunProps(object: CMathObject): void {
  const { holder, argumentSize } = object
  object.compiledProps = withMathFont(compiledTextProps(object.paragraph ?? holder?.paragraph, object.pr))
  object.glyphFont = { ...noGlyphFont, size: sizeAround(holder) * argumentSizeFactor(argumentSize) }
}

function sizeAround(holder: CMathSlot | undefined): number {
  if (!holder) return validFontSize(undefined)
  const run = firstRunOfEquation(holder)
  return validFontSize(run && compiledRunProps(run).FontSize) * argumentSizeFactor(holder.compiledArgumentSize)
}

function firstRunOfEquation(slot: CMathSlot): CTextRun | undefined {
  let root = slot
  while (root.holder?.holder) root = root.holder.holder
  return root.content.find(isTextRun)
}
