/*
 * Places an accent above the content of a slot that stays on the baseline. The accent gets its
 * size from the width of the content, or from the font above a single letter, and both are centred
 * in the wider of the two widths. Whether the content is one slanted letter is found from its runs
 * and their math properties, and decides if the accent also moves to the right.
 */
import { isTextRun } from '../../text/cursor/content-pos'
import type { CTextRun } from '../../text/run/text-run'
import { MathKind } from '../math-kinds'
import { MathObjectDFH } from '../math-dfh'
import { createSign, signOr } from '../glyphs/glyph-lookup'
import type { CMathSlot } from '../slot/math-slot'
import { MathStyle } from '../text/math-letter-styles'
import { mathPropsOf } from '../text/math-run-props'
import { arrangementOf, nothingArranged, type Arrangement } from './arrangement'
import { signDistance } from './group-character'
import { CMathObject, registerMathObject } from './math-object'
import { CMathAccentProps } from './object-props'

const hat = 0x302
const overline = 0x305
const lastOfShifted = 0x315
const threeDots = 0x20db

/** An accent above letters, such as a hat, dots or an arrow. */
export class CMathAccentObj extends CMathObject {
  readonly kind = MathKind.Accent
  readonly classNumber = MathObjectDFH.Accent
  props: Readonly<CMathAccentProps> = new CMathAccentProps().share()

  protected arrange(): Arrangement {
    const [slot] = this.arguments
    if (!slot) return nothingArranged
    const sign = signOr(this.props.sign, hat)
    const letter = singleLetter(slot)
    const glyph = createSign(sign, {
      fontSize: this.glyphFont.size,
      direction: 'lying',
      // Above a single letter, an accent has the same size as in text.
      length: letter ? 0 : slot.width,
      isAccent: true,
    })
    // The marks from 0x300 to 0x315 except the overline, and the three dots, follow the slant of a
    // letter; other signs stay centred. The shift is a tenth of the ascent, so 0.4 mm for a letter
    // 4 mm high, and does not add to the width.
    const isShifted = (sign >= 0x300 && sign <= lastOfShifted && sign !== overline) || sign === threeDots
    const shift = isShifted && letter && isSlanted(letter) ? 0.1 * slot.ascent : 0
    const width = Math.max(slot.width, glyph.width)
    // `y` increases downwards, so the top of the accent is above the slot by the distance and its
    // own height.
    const top = -slot.ascent - signDistance * this.em - glyph.height
    return arrangementOf(
      width,
      [{ slot, x: (width - slot.width) / 2, y: 0 }],
      [{ glyph, x: (width - glyph.width) / 2 + shift, y: top }],
    )
  }
}

/** Returns the run with the only letter of a slot, or undefined if the slot holds anything else. */
function singleLetter({ content }: CMathSlot): CTextRun | undefined {
  // Empty runs are left out first, since they would otherwise make a lone letter look like several
  // items.
  const [item, ...others] = content.filter(slotItem => !isTextRun(slotItem) || slotItem.elements.length > 0)
  return item && isTextRun(item) && item.elements.length === 1 && others.length === 0 ? item : undefined
}

function isSlanted(run: CTextRun): boolean {
  // A run without a style counts as italic. Digits and other characters that are not letters are
  // upright for this purpose, whatever their style.
  const { sty = MathStyle.Italic, nor = false } = mathPropsOf(run)
  const isLetter = /\p{L}/u.test(String.fromCodePoint(run.elements[0]?.codePoint ?? 0))
  return isLetter && !nor && (sty === MathStyle.Italic || sty === MathStyle.BoldItalic)
}

registerMathObject(MathKind.Accent, MathObjectDFH.Accent, { create: id => new CMathAccentObj(id), countSlots: () => 1 })
