import { ThemeColorSlot } from '../../common/base/constants/drawing-codes'
import { lazy } from '../../common/base/lazy'
import { CColorModifierList } from '../../common/drawing/format/color-modifiers'
import { schemeColor } from '../../common/drawing/format/colors'
import { solidFill, type CFillSpec } from '../../common/drawing/format/fills'
import { CCellBorders, CTableCellProps } from '../../word/text/props/cell-props'
import { CRunProps } from '../../word/text/props/run-props'
import { BorderValue, CBorder, CShading, ShdClear } from '../../word/text/props/shading-border-measure'
import { CTableBorders, CTableProps } from '../../word/text/props/table-props'
import type { CStyleCollection } from '../../word/text/styles/style-collection'
import { CTableStylePart, CTableStyleParts, CWordStyleProps, StyleType } from '../../word/text/styles/style-props'
import { WordStyle } from '../../word/text/styles/word-style'
import type { CPresentation } from './presentation'

const { accent1, dk1, lt1 } = ThemeColorSlot
const fillOf = (slot: ThemeColorSlot, tint?: number): CFillSpec =>
  solidFill(schemeColor(slot, tint === undefined ? undefined : CColorModifierList.of(['tint', tint])))
const shadingOf = (fill: CFillSpec): CShading => new CShading({ Value: ShdClear, Unifill: fill })

/** Width of most lines, in mm. */
const thinLine = 0.35
/** Width of the lines between heading rows and other rows, in mm. */
const thickLine = 1
const line = (Size: number): CBorder => new CBorder({ Value: BorderValue.Single, Size, Unifill: fillOf(lt1) })

/** Returns the style of heading rows and columns. */
const heading = (borders?: CCellBorders): CTableStylePart =>
  new CTableStylePart({
    TextPr: new CRunProps({ Bold: true, BoldCS: true, Unifill: fillOf(lt1) }),
    TableCellPr: new CTableCellProps({ Shd: shadingOf(fillOf(accent1)), TableCellBorders: borders }),
  })
const band = (): CTableStylePart =>
  new CTableStylePart({ TableCellPr: new CTableCellProps({ Shd: shadingOf(fillOf(accent1, 40_000)) }) })

/** Name of the default table style. In files, the style can only be recognised by this name. */
export const defaultTableName = 'Default Table'

const props = lazy((): Readonly<CWordStyleProps> => {
  const edge = line(thinLine)
  return new CWordStyleProps({
    Name: defaultTableName,
    Type: StyleType.Table,
    TextPr: new CRunProps({ Unifill: fillOf(dk1) }),
    TableCellPr: new CTableCellProps({ Shd: shadingOf(fillOf(accent1, 20_000)) }),
    TablePr: new CTableProps({
      TableBorders: new CTableBorders({
        Left: edge,
        Right: edge,
        Top: edge,
        Bottom: edge,
        InsideH: edge,
        InsideV: edge,
      }),
    }),
    Parts: new CTableStyleParts({
      bandedRow: band(),
      bandedColumn: band(),
      firstRow: heading(new CCellBorders({ Bottom: line(thickLine) })),
      lastRow: heading(new CCellBorders({ Top: line(thickLine) })),
      firstColumn: heading(),
      lastColumn: heading(),
    }),
  }).share()
})

/**
 * Returns the ID of the style for new tables: that of the presentation, else the default style. Must be called within
 * an undo step.
 */
export function defaultTableStyle({ tableStyles, props: { defaultTableStyle: chosen } }: CPresentation): string {
  return tableStyles.get(chosen) ? chosen! : addOwnTableStyle(tableStyles)
}

/**
 * Returns the ID of the default style, which has a heading and bands. Adds the style to the presentation if it is
 * missing.
 */
export function addOwnTableStyle(tableStyles: CStyleCollection): string {
  const known = tableStyles.findIdByName(defaultTableName)
  if (known !== undefined) return known
  const style = new WordStyle(props())
  tableStyles.add(style)
  return style.id
}
