import { lazy } from '../../../common/base/lazy'
import { bool, int32, nested, record, string } from '../../../common/base/records/records'
import { createBuiltInSlicerLooks } from '../../format/built-in-slicer-styles'
import { createBuiltInTableLooks } from '../../format/built-in-table-styles'
import type { CellFormat } from '../../format/cell-format'
import { differentialFormat } from '../../format/format-records'

/** Format of one part of a table. */
export class TableStyleElement extends record({
  dxf: differentialFormat,
  /** Number of rows or columns in a stripe. */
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

/** A style for slicers. The first two formats are for the whole slicer and its header, the others for its items. */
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

/** Table styles that every workbook has. They use theme colours and aren't written to files. */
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

/** Slicer styles that every workbook has. They aren't written to files. */
const builtInSlicerStyles = lazy(
  (): ReadonlyMap<string, Readonly<SlicerStyle>> =>
    new Map(
      Array.from(createBuiltInSlicerLooks(), ([name, look]) => [name, new SlicerStyle({ name, ...look }).share()]),
    ),
)

/** The built-in styles and the custom styles of one workbook, by name. */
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

export class TableStyleSet {
  readonly tableStyles = new StylesByName<TableStyle>(builtInTableStyles)
  readonly slicerStyles = new StylesByName<SlicerStyle>(builtInSlicerStyles)
  defaultTableStyle = 'TableStyleMedium9'
  defaultPivotStyle = 'PivotStyleLight16'
  defaultSlicerStyle = 'SlicerStyleLight1'
}
