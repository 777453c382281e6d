/** Converts the text of cells to HTML. */
import type { CDrawingTheme } from '../drawing/format/theme'
import { type CellColor, CellThemeSlot, ThemeColor } from '../../cell/format/cell-colors'
import { type CellFont, CellUnderline, CellVertAlign } from '../../cell/format/cell-font'
import { DefaultStyles } from '../../cell/format/style-cache'
import type { TextRun } from '../../cell/model/cells/cell-access'
import { escapeHtml } from './copy-html-element'
import { cssText, letterCss, rgbToCss } from './css-text'

interface TextLook {
  /** Font of the cell. If undefined, it is the default font. */
  readonly font: Readonly<CellFont> | undefined
  readonly theme: CDrawingTheme
}

/** Converts text to HTML, with a `br` element for each line break. */
export const lineHtml = (text: string): string => escapeHtml(text).replaceAll('\n', '<br>')

/**
 * Returns the text of a cell, with an element for each run. Raised and lowered text also needs one, because the same
 * property of a cell moves its whole content.
 */
export function cellTextToHtml(
  text: string,
  runs: readonly TextRun[] | undefined,
  { font: ofCell = DefaultStyles.font, theme, isFilled }: TextLook & { readonly isFilled: boolean },
): string {
  if (!runs) return spanOf(lineHtml(text), { 'vertical-align': scriptOf(ofCell) })
  let start = 0
  return runs
    .map(({ text: { length }, font }) => {
      const look = font?.over(ofCell) ?? ofCell
      const part = text.slice(start, (start += length))
      return spanOf(lineHtml(part), { ...fontCss(look, theme, isFilled), 'vertical-align': scriptOf(look) })
    })
    .join('')
}

/**
 * Returns a part of a cell's text with the formatting in which it differs from the cell, so that it can be inserted
 * into other text. Returns undefined if there is no such formatting.
 */
export function selectedTextToHtml(
  runs: readonly Pick<TextRun, 'text' | 'font'>[],
  { font: ofCell = DefaultStyles.font, theme }: TextLook,
): string | undefined {
  const parts = runs.map(({ text, font = ofCell }) => {
    const difference = font.copy().keepDifferences(ofCell)
    return spanOf(escapeHtml(text), { ...fontCss(difference, theme), 'vertical-align': scriptOf(font) })
  })
  const html = parts.join('')
  return html.includes('<') ? `<span style="white-space:pre-wrap">${html}</span>` : undefined
}

/**
 * Returns the style of a font. On a cell without a fill, the normal text colour of the theme is left out, so that the
 * text can also be read on a dark background.
 */
export function fontCss(
  { name, size, bold, italic, underline = CellUnderline.none, strike, color }: Readonly<CellFont>,
  theme: CDrawingTheme,
  isFilled = true,
): Parameters<typeof cssText>[0] {
  return {
    ...letterCss({
      font: name,
      size,
      isBold: bold,
      isItalic: italic,
      isUnderlined: underline !== CellUnderline.none,
      isStruck: strike,
    }),
    color: color && (isFilled || !isNormalColor(color)) ? rgbToCss(color.getRgb(theme)) : undefined,
  }
}

const isNormalColor = (color: Readonly<CellColor>): boolean =>
  color instanceof ThemeColor && color.theme === CellThemeSlot.dk1 && !color.tint

/** Returns HTML in an element with this style, or without an element if the style is empty. */
function spanOf(html: string, style: Parameters<typeof cssText>[0]): string {
  const css = cssText(style)
  return css === '' ? html : `<span style="${escapeHtml(css)}">${html}</span>`
}

const scripts = new Map<CellVertAlign | undefined, string>([
  [CellVertAlign.subscript, 'sub'],
  [CellVertAlign.superscript, 'super'],
])
const scriptOf = ({ vertAlign }: Readonly<CellFont>): string | undefined => scripts.get(vertAlign)
