/** Creates the series of a chart from a range of cells. */
import { NumberFormatCache, NumberFormatKind } from '../../../cell/format/numbers/number-format'
import { type CellAccess, CellValueType } from '../../../cell/model/cells/cell-access'
import { codeOf } from '../../../cell/model/cells/typed-value'
import type { Range } from '../../../cell/model/range/range'
import { sheetSeams } from '../../../cell/model/sheet-seams'
import type { ChartType } from '../model/types/chart-type'
import { CDataSource } from '../model/parts/records'
import { CChartSeriesData } from '../model/data/series-data'
import { plotTypeOf } from '../model/types/type-table'
import { readCategories, readNumbers, readTexts } from './read-cells'
import { referenceText, type RangeGrid } from './range-grid'

/** Direction and labels with which a range of cells is read. */
export interface DataLayout {
  /** Whether each series is a column. Otherwise each one is a row. */
  readonly inColumns: boolean
  /** Whether the first row contains labels instead of data. */
  readonly hasLabelRow: boolean
  /** Whether the first column contains labels instead of data. */
  readonly hasLabelColumn: boolean
}

/** Guesses which rows and columns of the range are labels and in which direction the series run. */
export function guessLayout(grid: RangeGrid): DataLayout {
  const { height, width } = grid
  const corner = grid.part({ bottom: 1, right: 1 })
  const isCornerEmpty = height > 1 && width > 1 && valuesIn(corner).length === 0
  const hasNames = isCornerEmpty || corner.some(isCornerOfPivotData)
  // In a single row or column, only the first cell can be a label.
  const ofRow = { bottom: 1, left: width > 1 ? 1 : 0 }
  const ofColumn = { right: 1, top: height > 1 ? 1 : 0 }
  const hasLabelRow =
    height > 1 && areLabels(grid.part(ofRow), grid.part({ ...ofRow, top: 1, bottom: height }), hasNames)
  const hasLabelColumn =
    width > 1 && areLabels(grid.part(ofColumn), grid.part({ ...ofColumn, left: 1, right: width }), hasNames)
  const isRowBelowNames = height === 2 && width === 2 && hasLabelRow && !hasLabelColumn
  return { inColumns: width <= height && !isRowBelowNames, hasLabelRow, hasLabelColumn }
}

function isCornerOfPivotData({ sheet, rectangle }: Range): boolean {
  const { r1, c1 } = sheetSeams.findPivotData(sheet, rectangle) ?? {}
  return r1 === rectangle.r1 && c1 === rectangle.c1
}

/** Kinds of values. Values of a lower kind can be the labels of those of a higher kind. */
const CellKind = { text: 1, date: 2, time: 3, number: 4 } as const
type CellKind = (typeof CellKind)[keyof typeof CellKind]

/** Whether the cell contains a number or a time, such as the result of a race. */
export function isMeasured(cell: CellAccess): boolean {
  const kind = kindOf(cell)
  return kind === CellKind.number || kind === CellKind.time
}

function kindOf({ valueType, format }: CellAccess): CellKind | undefined {
  if (valueType === CellValueType.Empty || valueType === CellValueType.Error) return undefined
  if (valueType !== CellValueType.Number) return valueType === CellValueType.String ? CellKind.text : CellKind.number
  const { kind } = NumberFormatCache.get(codeOf(format))
  if (kind === NumberFormatKind.Time) return CellKind.time
  return kind === NumberFormatKind.Date ? CellKind.date : CellKind.number
}

function valuesIn(ranges: readonly Range[]): readonly CellKind[] {
  const kinds: CellKind[] = []
  for (const { sheet, rectangle } of ranges) {
    sheet.visitExistingCells(rectangle, cell => {
      const kind = kindOf(cell)
      if (kind) kinds.push(kind)
    })
  }
  return kinds
}

/** Whether the cells are labels of the data. With `canBeNumbers`, numbers such as years can be labels too. */
function areLabels(labels: readonly Range[], data: readonly Range[], canBeNumbers: boolean): boolean {
  const kinds = new Set(valuesIn(labels))
  const highest = canBeNumbers ? CellKind.text : Math.max(...kinds)
  return kinds.size > 0 && valuesIn(data).some(kind => kind > highest)
}

const shown = { skipsHidden: true }

function sourceOf(ranges: readonly Range[], read: typeof readCategories): CDataSource {
  return new CDataSource({ f: referenceText(ranges), cache: read(ranges, shown) }).share()
}

/**
 * Whether charts of this type have x values instead of categories. The first row or column of numbers contains them.
 */
export function needsXValues(type: ChartType): boolean {
  const { plot } = plotTypeOf(type) ?? {}
  return plot === 'scatter' || plot === 'bubble'
}

/** Returns the layout for charts with x values. Labels are x values too, unless they contain texts. */
function withXValues(grid: RangeGrid, layout: DataLayout): DataLayout {
  const { inColumns, hasLabelRow, hasLabelColumn } = layout
  const labels = inColumns ? { top: hasLabelRow ? 1 : 0, right: 1 } : { left: hasLabelColumn ? 1 : 0, bottom: 1 }
  if (valuesIn(grid.part(labels)).includes(CellKind.text)) return layout
  return inColumns ? { ...layout, hasLabelColumn: false } : { ...layout, hasLabelRow: false }
}

/**
 * Returns a series for each row or column with numbers. Those with only texts are left out, for example next to the
 * labels. Empty ones with a name are included, because they can be filled in later.
 */
export function seriesFromGrid(grid: RangeGrid, layout: DataLayout, type: ChartType): readonly CChartSeriesData[] {
  const { inColumns, hasLabelRow, hasLabelColumn } = needsXValues(type) ? withXValues(grid, layout) : layout
  const [top, left] = [hasLabelRow ? 1 : 0, hasLabelColumn ? 1 : 0]
  const [hasNames, hasCategories] = inColumns ? [hasLabelRow, hasLabelColumn] : [hasLabelColumn, hasLabelRow]
  const end = inColumns ? grid.width : grid.height
  const lines = Array.from({ length: end - (inColumns ? left : top) }, (_, index) => {
    const at = index + (inColumns ? left : top)
    const line = inColumns ? { left: at, right: at + 1 } : { top: at, bottom: at + 1 }
    return {
      name: hasNames ? grid.part(inColumns ? { ...line, bottom: 1 } : { ...line, right: 1 }) : undefined,
      values: grid.part({ top, left, ...line }),
    }
  }).filter(({ name, values }) => {
    const kinds = valuesIn(values)
    return (
      kinds.some(kind => kind !== CellKind.text) ||
      (kinds.length === 0 && name !== undefined && valuesIn(name).length > 0)
    )
  })
  const [first, ...others] = lines
  if (needsXValues(type) && first && others.length > 0) {
    const categories = sourceOf(first.values, readNumbers)
    return others.map(line => seriesOf(line, categories))
  }
  const labels = inColumns ? { top, right: 1 } : { left, bottom: 1 }
  const categories = hasCategories && !needsXValues(type) ? sourceOf(grid.part(labels), readCategories) : undefined
  return lines.map(line => seriesOf(line, categories))
}

interface DataLine {
  readonly name: readonly Range[] | undefined
  readonly values: readonly Range[]
}

function seriesOf({ name, values }: DataLine, categories: CDataSource | undefined): CChartSeriesData {
  return new CChartSeriesData({
    // A series has a name even if the cells with the names are hidden.
    name: name && new CDataSource({ f: referenceText(name), cache: readTexts(name, { skipsHidden: false }) }).share(),
    categories,
    values: sourceOf(values, readNumbers),
  })
}
