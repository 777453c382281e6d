import { FontSlot, FontStyle, type FontRecord, type TextFonts } from './font-types'

const defaultSize = 10

/** Returns the font that text properties define for a slot, with its size multiplied by `scale`. */
export function fontOfSlot(props: TextFonts, slot: FontSlot, scale = 1): FontRecord {
  const { RFonts: fonts } = props
  if (slot === FontSlot.CS) {
    const { FontSizeCS: size = defaultSize, BoldCS: bold = false, ItalicCS: italic = false } = props
    return { name: fonts?.CS?.Name ?? '', size: size * scale, bold, italic }
  }
  const { FontSize: size = defaultSize, Bold: bold = false, Italic: italic = false } = props
  const slotFont = slot === FontSlot.Latin ? fonts?.Latin : slot === FontSlot.EastAsia ? fonts?.EastAsia : fonts?.HAnsi
  return { name: slotFont?.Name ?? '', size: size * scale, bold, italic }
}

/** Returns the style of a font record. */
export function styleOf({ bold, italic }: Pick<FontRecord, 'bold' | 'italic'>): FontStyle {
  return ((bold ? FontStyle.Bold : 0) | (italic ? FontStyle.Italic : 0)) as FontStyle
}
