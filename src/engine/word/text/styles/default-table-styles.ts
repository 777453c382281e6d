import { ThemeColorSlot } from '../../../common/base/constants/drawing-codes'
import { CColorModifierList } from '../../../common/drawing/format/color-modifiers'
import { schemeColor } from '../../../common/drawing/format/colors'
import { CRunFonts } from '../props/run-fonts'
import { buildDefaultTableStyle } from './built-in-table-styles'
import { styleFields } from './style-changes'
import type { CStyleCollection } from './style-collection'
import { CTableStylePart, CTableStyleParts, CWordStyleProps, StyleType } from './style-props'
import { WordStyle } from './word-style'

type Look = Parameters<typeof buildDefaultTableStyle>[1]

const looks: readonly (readonly [look: Look, name: string])[] = [
  ['grid', 'Table Lines'],
  ['bands', 'Table Bands'],
  ['coloredText', 'Table Colored Text'],
  ['filledHeaders', 'Table Filled Headers'],
]

const { tx1, accent1, accent2, accent3 } = ThemeColorSlot
const colors = [tx1, accent1, accent2, accent3]

const lighter = CColorModifierList.of(['wordTint', 51])

const rows: ReadonlyMap<string, readonly [Look, ThemeColorSlot]> = new Map(
  looks.flatMap(([look, name]) => colors.map((color, i) => [`${name} ${i + 1}`, [look, color]])),
)

/**
 * Names of the table styles that every document offers. A style is added to the document with the first table that uses
 * it.
 */
export const defaultTableStyleNames: readonly string[] = [...rows.keys()]

/** Adds a default table style to the document. Returns undefined if there is none with that name. */
export function addDefaultTableStyle(styles: CStyleCollection, name: string): WordStyle | undefined {
  const [look, slot] = rows.get(name) ?? []
  if (look === undefined || slot === undefined) return undefined
  const props = { Name: name, Type: StyleType.Table, BasedOn: styles.findIdByName('Normal Table') }
  const style = new WordStyle(new CWordStyleProps(props).share())
  styles.add(style)
  const color = schemeColor(slot)
  buildDefaultTableStyle(style, look, [color, schemeColor(slot, lighter), color])
  styleFields.Parts.set(style, withoutFonts(style.props.Parts))
  return style
}

/** Returns the style parts without fonts and sizes, so that the text of tables has those of the text around them. */
function withoutFonts(parts: Readonly<CTableStyleParts>): CTableStyleParts {
  const changed = parts.copy()
  for (const { get, set } of CTableStyleParts.fields) {
    const part = get(parts)
    if (!(part instanceof CTableStylePart) || part.isEmpty()) continue
    const changedPart = part.copy()
    changedPart.TextPr = Object.assign(part.TextPr.copy(), { RFonts: new CRunFonts(), FontSize: undefined })
    set(changed, changedPart)
  }
  return changed
}
