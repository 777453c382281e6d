/**
 * Reads and writes the default appearance string of a form field, which sets the font and colour of its text: "0 g
 * /Helv 12 Tf".
 */
import { type PDFDict, PDFName } from '@cantoo/pdf-lib'
import type { CPdfWidgetProps } from '../forms/field-props'
import { EmbeddedFontNamePrefix } from '../../common/libfont/font-registry'
import { isDictionary, asName } from './annotation-values'
import { embeddedFont } from './raw-objects'
import { standardFamily } from './standard-fonts'

type TextLook = Partial<Pick<CPdfWidgetProps, 'textColor' | 'fontName' | 'fontSize' | 'isBold' | 'isItalic'>>

const colorOperators: ReadonlyMap<string, number> = new Map([
  ['g', 1],
  ['rg', 3],
  ['k', 4],
])

/**
 * Reads the text colour, font and size from a default appearance string. `resources` are searched for the font, in
 * order; the first is that of the form.
 */
export function readDefaultAppearance(text: string | undefined, resources: readonly unknown[]): TextLook {
  const parts = text?.split(/\s+/).filter(Boolean) ?? []
  let look: TextLook = {}
  parts.forEach((operator, index) => {
    const numbers = (count: number): readonly number[] => parts.slice(Math.max(index - count, 0), index).map(Number)
    const size = colorOperators.get(operator)
    if (size !== undefined) {
      const color = numbers(size)
      if (color.length === size && color.every(Number.isFinite)) look = { ...look, textColor: color }
    }
    if (operator !== 'Tf') return
    const [fontSize = 0] = numbers(1)
    const resource = parts[index - 2]?.replace(/^\//, '') ?? ''
    look = { ...look, ...lookOfFont(resource, resources), fontSize: Number.isFinite(fontSize) ? Math.abs(fontSize) : 0 }
  })
  return look
}

function fontNamed(resource: string, resources: readonly unknown[]): PDFDict | undefined {
  for (const holder of resources) {
    const fonts = isDictionary(holder) ? holder.lookup(PDFName.of('Font')) : undefined
    const font = isDictionary(fonts) ? fonts.lookup(PDFName.of(resource)) : undefined
    if (isDictionary(font)) return font
  }
  return undefined
}

/** Returns the font that the form embeds completely, or else a font family derived from the name. */
function lookOfFont(resource: string, resources: readonly unknown[]): TextLook {
  const font = fontNamed(resource, resources)
  // Only fonts in the form's own resources are registered by name.
  const [embedded] = (font && font === fontNamed(resource, resources.slice(0, 1)) && embeddedFont(font)) || []
  if (embedded !== undefined) return { fontName: EmbeddedFontNamePrefix + embedded }
  return fontOf(asName(font?.lookup(PDFName.of('BaseFont'))) ?? resource)
}

/**
 * Returns the font family and style of a PDF font name. For example, "ABCDEF+Calibri-BoldItalic" is Calibri in bold
 * italics.
 */
export function fontOf(baseFont: string): TextLook {
  const name = baseFont.replace(/^[A-Z]{6}\+/, '')
  const family =
    standardFamily(name) ??
    name.replace(/[-,](?:Bold|Italic|Oblique|Regular|Roman|MT|BoldItalic|BoldMT|ItalicMT)+$/i, '')
  return {
    fontName: family || undefined,
    isBold: /bold|^(?:hebo|cobo|tibo)/i.test(name) || undefined,
    isItalic: /italic|oblique|^tiit/i.test(name) || undefined,
  }
}

/**
 * Standard fonts by family, with the resource name that forms usually give them. The last one replaces all other
 * families.
 */
const standardFonts: readonly (readonly [
  family: string,
  resource: string,
  plain: string,
  bold: string,
  italic: string,
  both: string,
])[] = [
  ['Courier New', 'Cour', 'Courier', 'Courier-Bold', 'Courier-Oblique', 'Courier-BoldOblique'],
  ['Times New Roman', 'TiRo', 'Times-Roman', 'Times-Bold', 'Times-Italic', 'Times-BoldItalic'],
  ['Arial', 'Helv', 'Helvetica', 'Helvetica-Bold', 'Helvetica-Oblique', 'Helvetica-BoldOblique'],
]

/** Returns the standard font closest to the font of a field. */
export function standardFontOf({ fontName, isBold, isItalic }: TextLook): {
  readonly resource: string
  readonly BaseFont: string
} {
  const [, resource, plain, bold, italic, both] =
    standardFonts.find(([family]) => family === fontName) ?? standardFonts.at(-1)!
  const BaseFont = isBold ? (isItalic ? both : bold) : isItalic ? italic : plain
  const suffix = `${isBold ? 'Bo' : ''}${isItalic ? 'It' : ''}`
  return { resource: resource + suffix, BaseFont }
}

/** Returns the font dictionary of a form, which default appearance strings refer to. Creates it if it is missing. */
export function fontsOfForm(form: PDFDict): PDFDict {
  const { context } = form
  const known = form.lookup(PDFName.of('DR'))
  const resources = isDictionary(known) ? known : context.obj({})
  if (resources !== known) form.set(PDFName.of('DR'), resources)
  const listed = resources.lookup(PDFName.of('Font'))
  const fonts = isDictionary(listed) ? listed : context.obj({})
  if (fonts !== listed) resources.set(PDFName.of('Font'), fonts)
  return fonts
}
