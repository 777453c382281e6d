/** Table styles that presentations and PDF files offer. Each is added with the first table that uses it. */
import { c_oZylFill, DrawingColorKind, ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { schemeColor } from '../../common/drawing/format/colors'
import { solidFill, type CFillSpec } from '../../common/drawing/format/fills'
import type { CDocColor } from '../../word/text/props/doc-color'
import { addDefaultTableStyle, defaultTableStyleNames } from '../../word/text/styles/default-table-styles'
import { styleFields } from '../../word/text/styles/style-changes'
import type { CStyleCollection } from '../../word/text/styles/style-collection'
import { CTableStylePart, CTableStyleParts } from '../../word/text/styles/style-props'
import { addOwnTableStyle, defaultTableName } from './default-table-style'

export const offeredTableStyles: readonly string[] = [defaultTableName, ...defaultTableStyleNames]

/** Returns the ID of an offered style, which is added if it is missing. Returns undefined for an unknown name. */
export function findOrAddTableStyle(styles: CStyleCollection, name: string): string | undefined {
  if (name === defaultTableName) return addOwnTableStyle(styles)
  const known = styles.findIdByName(name)
  if (known !== undefined) return known
  const style = addDefaultTableStyle(styles, name)
  if (style) styleFields.Parts.set(style, withThemeColors(style.props.Parts))
  return style?.id
}

/**
 * Returns the style parts with text colours of the theme, because tables on slides support no others. Text in cells
 * without a fill has the colour of the text around the table.
 */
function withThemeColors(parts: Readonly<CTableStyleParts>): CTableStyleParts {
  const changed = parts.copy()
  for (const { get, set } of CTableStyleParts.fields) {
    const part = get(parts)
    if (!(part instanceof CTableStylePart) || part.isEmpty()) continue
    const { TextPr, TableCellPr } = part
    const ownColor = themeSlotOf(TextPr.Unifill) === tx1 ? undefined : TextPr.Unifill
    const Unifill = ownColor ?? colorOnFill(TableCellPr.Shd?.Unifill, TextPr.Color)
    const changedPart = part.copy()
    changedPart.TextPr = Object.assign(TextPr.copy(), { Color: undefined, Unifill })
    set(changed, changedPart)
  }
  return changed
}

const { bg1, dk1, lt1, tx1 } = ThemeColorSlot

/** Returns the theme colour for text that is as light as `color` in documents, or undefined if there is no fill. */
function colorOnFill(fill: Readonly<CFillSpec> | undefined, color: Readonly<CDocColor> | undefined) {
  if (!fill) return undefined
  const isLight = (color?.r ?? 0) >= 128
  if (!isLight) return solidFill(schemeColor(dk1))
  // On dark slides, the text colour is light. As a fill, it only goes with text in the background colour.
  return solidFill(schemeColor(themeSlotOf(fill) === tx1 ? bg1 : lt1))
}

function themeSlotOf(fill: Readonly<CFillSpec> | undefined): ThemeColorSlot | undefined {
  const color = fill?.fill?.type === c_oZylFill.FILL_TYPE_SOLID ? fill.fill.color?.color : undefined
  return color?.type === DrawingColorKind.scheme ? color.id : undefined
}
