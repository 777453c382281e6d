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

/** The same properties in the font of equations, whatever the text around them has. */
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
 * Finds what the object's own signs look like. Their size follows the first letter of the equation, and the steps by which the
 * arguments around the object and the object itself are smaller.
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
