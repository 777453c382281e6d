import { onResetEngine } from '../../../common/base/reset-engine'
import { findFace } from '../../../common/libfont/fallback-runs'
import { FontSlot, type FontRecord } from '../../../common/libfont/font-types'
import { fontsVersion } from '../../../common/libfont/fonts-version'
import { FontTextMeasurer } from '../../../common/libfont/text-measurer'
import { compiledRunProps } from '../../text/paragraph/compiled-props'
import { fontSlotOf, fontSlotRule } from '../../text/props/font-slot'
import type { CRunProps } from '../../text/props/run-props'
import { Character } from '../../text/run/character-classes'
import type { CTextRun } from '../../text/run/text-run'
import type { MathGlyph } from './math-elements'
import { getMathFace } from './math-font'
import { chooseMathCharFont } from './math-font-chooser'
import { MathScript, MathStyle } from './math-letter-styles'
import { mathPropsOf, type CMathRunProps } from './math-run-props'
import { drawnLetter } from './styled-letters'

const measurer = new FontTextMeasurer()

/** Measures the characters of all runs with the same appearance, which share their glyphs. */
export interface MathTextStyle {
  /** Font size in points, including the size step of the slot. */
  readonly fontSize: number
  glyphOf(codePoint: number): MathGlyph
}

let styles = new WeakMap<Readonly<CRunProps>, Map<string, MathTextStyle>>()
let keptVersion = -1
// A reset of the engine gives graphemes other ids.
onResetEngine(() => (keptVersion = -1))

/** Returns the style of a run in a slot with a size step from -2 to 2. It is valid until fonts or formatting change. */
export function mathTextStyle(run: CTextRun, argumentSize: number): MathTextStyle {
  if (keptVersion !== fontsVersion()) {
    keptVersion = fontsVersion()
    styles = new WeakMap()
  }
  const props = compiledRunProps(run)
  let ofProps = styles.get(props)
  if (!ofProps) styles.set(props, (ofProps = new Map()))
  const { nor: isPlainText = false, scr: script = MathScript.Roman } = mathPropsOf(run)
  const letterStyle = letterStyleOf(run.pr, mathPropsOf(run))
  const key = isPlainText ? `${argumentSize}` : `${argumentSize} ${script} ${letterStyle}`
  let style = ofProps.get(key)
  if (!style) ofProps.set(key, (style = createStyle(props, argumentSize, isPlainText, script, letterStyle)))
  return style
}

/** Bold and italic of the run itself take precedence over the style of the formula. */
function letterStyleOf({ Bold, Italic }: Readonly<CRunProps>, { sty = MathStyle.Italic }: Readonly<CMathRunProps>) {
  const isBold = Bold ?? (sty === MathStyle.Bold || sty === MathStyle.BoldItalic)
  const isItalic = Italic ?? (sty === MathStyle.Italic || sty === MathStyle.BoldItalic)
  if (isBold) return isItalic ? MathStyle.BoldItalic : MathStyle.Bold
  return isItalic ? MathStyle.Italic : MathStyle.Plain
}

function createStyle(
  props: Readonly<CRunProps>,
  argumentSize: number,
  isPlainText: boolean,
  script: MathScript,
  letterStyle: MathStyle,
): MathTextStyle {
  const slots = fontSlotRule(props)
  const glyphs = new Map<number, MathGlyph>()
  const chooser = { props, argumentSize, isPlainText }
  const measure = (codePoint: number): MathGlyph => {
    const slot = fontSlotOf(codePoint, slots)
    const styled = isPlainText ? codePoint : drawnLetter(codePoint, script, letterStyle)
    const font = chooseMathCharFont(chooser, styled, slot === FontSlot.None ? FontSlot.Latin : slot)
    if (styled === codePoint || isServed(styled)) return measureGlyph(styled, font)
    const bold = letterStyle === MathStyle.Bold || letterStyle === MathStyle.BoldItalic
    const italic = letterStyle === MathStyle.Italic || letterStyle === MathStyle.BoldItalic
    return measureGlyph(codePoint, { ...font, bold, italic })
  }
  return {
    fontSize: chooseMathCharFont(chooser, Character.Space, FontSlot.Latin).size,
    glyphOf(codePoint) {
      let glyph = glyphs.get(codePoint)
      if (!glyph) glyphs.set(codePoint, (glyph = measure(codePoint)))
      return glyph
    },
  }
}

/** Whether any font has the character. Returns true until a font has been loaded. */
function isServed(codePoint: number): boolean {
  const face = getMathFace()
  return !face || findFace(face, codePoint).has(codePoint)
}

/** Measured characters by font and code point, for the fonts of `glyphsVersion`. */
let glyphsOfFonts = new Map<string, Map<number, MathGlyph>>()
let glyphsVersion = -1
onResetEngine(() => (glyphsVersion = -1))

/** Measures a single character in a font, without the gaps of a formula. */
export function measureGlyph(codePoint: number, font: Readonly<FontRecord>): MathGlyph {
  if (glyphsVersion !== fontsVersion()) {
    glyphsVersion = fontsVersion()
    glyphsOfFonts = new Map()
  }
  const key = `${font.size} ${font.bold} ${font.italic} ${font.name}`
  let glyphs = glyphsOfFonts.get(key)
  if (!glyphs) glyphsOfFonts.set(key, (glyphs = new Map()))
  let glyph = glyphs.get(codePoint)
  if (!glyph) glyphs.set(codePoint, (glyph = shapeGlyph(codePoint, font)))
  return glyph
}

function shapeGlyph(codePoint: number, font: Readonly<FontRecord>): MathGlyph {
  measurer.setFont(font)
  const [cluster] = measurer.shape([codePoint]).clusters
  const box = measurer.getGlyphBox(codePoint)
  return {
    grapheme: cluster?.grapheme ?? 0,
    fontSize: font.size,
    advance: (cluster?.advance ?? 0) * font.size,
    ascent: box ? -box.top : 0,
    height: box ? box.bottom - box.top : 0,
  }
}

/** Dotted square that is drawn in an empty argument. */
export const placeholderSign = 0x2b1a

/** Returns the height of the placeholder of an empty argument above the baseline, in mm. */
export function mathPlaceholderHeight(font: Readonly<FontRecord>): number {
  return measureGlyph(placeholderSign, font).ascent
}
