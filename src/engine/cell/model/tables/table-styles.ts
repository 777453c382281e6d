import { lazy } from '../../../common/base/lazy'
import { bool, int32, nested, record, string } from '../../../common/base/records/records'
import { createBuiltInSlicerLooks } from '../../format/built-in-slicer-styles'
import { createBuiltInTableLooks } from '../../format/built-in-table-styles'
import type { CellFormat } from '../../format/cell-format'
import { differentialFormat } from '../../format/format-records'

/** How one part of a table looks. */
export class TableStyleElement extends record({
  dxf: differentialFormat,
  /** How many rows or columns a stripe has. */
  size: int32.default(1),
}) {}

const element = nested(TableStyleElement)

/** A style for tables, for pivot tables, or for both. */
export class TableStyle extends record({
  name: string,
  displayName: string,
  pivot: bool.default(true),
  table: bool.default(true),
  blankRow: element,
  firstColumn: element,
  firstColumnStripe: element,
  firstColumnSubheading: element,
  firstHeaderCell: element,
  firstRowStripe: element,
  firstRowSubheading: element,
  firstSubtotalColumn: element,
  firstSubtotalRow: element,
  firstTotalCell: element,
  headerRow: element,
  lastColumn: element,
  lastHeaderCell: element,
  lastTotalCell: element,
  pageFieldLabels: element,
  pageFieldValues: element,
  secondColumnStripe: element,
  secondColumnSubheading: element,
  secondRowStripe: element,
  secondRowSubheading: element,
  secondSubtotalColumn: element,
  secondSubtotalRow: element,
  thirdColumnSubheading: element,
  thirdRowSubheading: element,
  thirdSubtotalColumn: element,
  thirdSubtotalRow: element,
  totalRow: element,
  wholeTable: element,
}) {}

/** A style for slicers: the slicer itself and its header, then its items. */
export class SlicerStyle extends record({
  name: string,
  wholeTable: differentialFormat,
  headerRow: differentialFormat,
  unselectedItemWithData: differentialFormat,
  selectedItemWithData: differentialFormat,
  unselectedItemWithNoData: differentialFormat,
  selectedItemWithNoData: differentialFormat,
  hoveredUnselectedItemWithData: differentialFormat,
  hoveredSelectedItemWithData: differentialFormat,
  hoveredUnselectedItemWithNoData: differentialFormat,
  hoveredSelectedItemWithNoData: differentialFormat,
}) {}

/** The table styles that every workbook has: they name theme colours. Not written to files. */
const builtInTableStyles = lazy(
  (): ReadonlyMap<string, Readonly<TableStyle>> =>
    new Map(
      Array.from(createBuiltInTableLooks(), ([name, look]) => {
        const style = new TableStyle({ name, displayName: name, pivot: false, table: true })
        for (const field of TableStyle.fields) {
          const dxf: CellFormat | undefined = Reflect.get(look, field.name)
          if (dxf) field.set(style, new TableStyleElement({ dxf }))
        }
        return [name, style.share()]
      }),
    ),
)

/** The same for slicers. */
const builtInSlicerStyles = lazy(
  (): ReadonlyMap<string, Readonly<SlicerStyle>> =>
    new Map(
      Array.from(createBuiltInSlicerLooks(), ([name, look]) => [name, new SlicerStyle({ name, ...look }).share()]),
    ),
)

/** The styles that every workbook has, and those that came with this one. */
class StylesByName<Style extends TableStyle | SlicerStyle> {
  readonly custom = new Map<string, Readonly<Style>>()
  private readonly builtIn: () => ReadonlyMap<string, Readonly<Style>>

  constructor(builtIn: () => ReadonlyMap<string, Readonly<Style>>) {
    this.builtIn = builtIn
  }

  find(name: string): Readonly<Style> | undefined {
    return this.custom.get(name) ?? this.builtIn().get(name)
  }
}

/** The styles of a workbook for tables, pivot tables and slicers. */
export class TableStyleSet {
  readonly tableStyles = new StylesByName<TableStyle>(builtInTableStyles)
  readonly slicerStyles = new StylesByName<SlicerStyle>(builtInSlicerStyles)
  defaultTableStyle = 'TableStyleMedium9'
  defaultPivotStyle = 'PivotStyleLight16'
  defaultSlicerStyle = 'SlicerStyleLight1'
}
