/*
 * Checks which cells of a pivot table receive a format and which are merged. The table-driven
 * cases and the test of overriding formats pass hand-made areas to a PivotFormatMap and query it
 * for a single label or value. The last two tests adjust the table of a whole PivotSheet in a
 * callback, then read the fills of its cells or its list of merged ranges.
 */
import { expect, test } from 'vitest'
import { CellFill } from '../../format/cell-fill'
import { CellFont } from '../../format/cell-font'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { CellRectangle } from '../../model/cell-rectangle'
import { withDefaults } from '../table/own-kinds'
import { PivotArea, PivotAreaReference } from '../table/pivot-area'
import {
  DataConsolidateFunction,
  PivotAreaType,
  PivotAxis,
  valuesField,
  valuesFieldOfAreas,
} from '../table/pivot-codes'
import { PivotFormat } from '../table/pivot-table'
import { type CellQuery, PivotFormatMap } from './area-formats'
import { PivotSheet } from './pivot-sheets.test-model'

const { data, sum, count, grand } = DataConsolidateFunction
/**
 * An empty fill is enough here, because getCellFormat returns an object as soon as one format
 * matches, whatever parts that format has.
 */
const fill = new CellFormat({ fill: new CellFill({}) })

/**
 * `dataOnly` has to be off, because a format that has it set never matches a label. An area can
 * still turn it on, as its own properties are spread last.
 */
const formatFor = (area: Partial<PivotArea>, dxf = fill): PivotFormat =>
  withDefaults(PivotFormat, { dxf, pivotArea: withDefaults(PivotArea, { dataOnly: false, ...area }) })

/**
 * The type of the member separates the item's own line (`data`) from its subtotals, such as `sum`.
 */
const label = (type: DataConsolidateFunction, item = 1): CellQuery => ({
  isData: false,
  field: 2,
  axis: PivotAxis.axisRow,
  members: [{ field: 2, item, type }],
})
const value: CellQuery = { ...label(data), isData: true, dataField: 1 }

/**
 * With `valuesFieldOfAreas` as the field, `x` holds data fields instead of items. The map then
 * uses it only as a limit on data fields: [1] accepts `value`, whose data field is 1, while [0]
 * rejects it.
 */
const items = (reference: Partial<PivotAreaReference>): readonly PivotAreaReference[] => [
  withDefaults(PivotAreaReference, { field: 2, x: [1], ...reference }),
]

test.each<[string, Partial<PivotArea>, CellQuery, boolean]>([
  ['a format for an item applies to its label', { references: items({}) }, label(data), true],
  ['a format for an item does not apply to another item', { references: items({}) }, label(data, 0), false],
  [
    'a format for the sum of an item applies to that sum',
    { references: items({ sumSubtotal: true }) },
    label(sum),
    true,
  ],
  [
    'a format for the sum of an item does not apply to its own line',
    { references: items({ sumSubtotal: true }) },
    label(data),
    false,
  ],
  [
    'a format for the sum of an item does not apply to another total',
    { references: items({ sumSubtotal: true }) },
    label(count),
    false,
  ],
  ['a format for an item does not apply to a grand total', { references: items({}) }, label(grand), false],
  ['a format for labels does not apply to values', { labelOnly: true }, value, false],
  ['a format for values does not apply to labels', { dataOnly: true }, label(data), false],
  ['a format for columns does not apply to rows', { axis: PivotAxis.axisCol }, label(data), false],
  [
    'a format for a data field applies to its values',
    { references: items({ field: valuesFieldOfAreas }) },
    value,
    true,
  ],
  [
    'a format for a data field does not apply to another one',
    { references: items({ field: valuesFieldOfAreas, x: [0] }) },
    value,
    false,
  ],
  ['a format for the grand total does not apply to other values', { grandRow: true }, value, false],
  ['a format for a button does not apply to a label', { type: PivotAreaType.button, field: 2 }, label(data), false],
])('%s', (_name, area, query, matches) => {
  expect(new PivotFormatMap([formatFor(area)]).getCellFormat(query) !== undefined).toBe(matches)
})

test('later formats override earlier ones part by part, and a regular font keeps the weight of the cell', () => {
  const numbers = (code: string): CellFormat => new CellFormat({ num: new CellNumberFormat({ code }) })
  const regular = new CellFormat({ font: new CellFont({ bold: false, size: 9 }) })
  // The map reads these from last to first and keeps the first part it finds. The regular font
  // gives the size 9, '0.0' gives the number format, and '0' comes too late.
  const formats = [formatFor({}, numbers('0')), formatFor({}, numbers('0.0')), formatFor({}, regular)]
  const { num, font } = new PivotFormatMap(formats).getCellFormat(value)!
  expect([num?.code, font?.size, font?.bold]).toEqual(['0.0', 9, undefined])
})

test('the format of a label includes the empty cells next to it, unless an offset selects only some of them', () => {
  const filled = (outline: boolean, area: Partial<PivotArea> = {}): readonly string[] => {
    const references = [withDefaults(PivotAreaReference, { field: 0, x: [1] })]
    const { sheet } = new PivotSheet({ rows: [0, 1], columns: [2] }, undefined, ({ table }) => {
      table.compact = false
      table.pivotFields = table.pivotFields!.map(field => Object.assign(field.copy(), { outline, compact: false }))
      table.formats = [formatFor({ labelOnly: true, references, ...area })]
    })
    // Goes through four columns and ten rows, row by row, which sets the order of the expected
    // addresses.
    const cells = Array.from({ length: 40 }, (_, index) => new CellRectangle(index % 4, 2 + Math.floor(index / 4)))
    return cells.flatMap(cell => (sheet.visitCell(cell.r1, cell.c1, each => each?.format?.fill) ? cell.toA1() : []))
  }
  // In outline form the item has a line of its own, so the empty cell is to its right.
  expect(filled(true)).toEqual(['A7', 'B7'])
  expect(filled(false)).toEqual(['A7', 'A8'])
  // Column IV and row 256 are both 255 when counted from zero, which is `toTheEnd`. The offset
  // therefore selects only the last cell of the label.
  expect(filled(true, { offset: 'IV256' })).toEqual(['B7'])
})

test('labels of outer items are merged over all of their lines if the table has mergeItem', () => {
  const merged = (values: readonly number[], rowFields: readonly number[]): readonly string[] => {
    const { sheet } = new PivotSheet({ rows: [0, 1], values }, undefined, ({ table }) => {
      Object.assign(table, { compact: false, mergeItem: true, rowFields, colFields: undefined })
      table.pivotFields = table.pivotFields!.map(field =>
        Object.assign(field.copy(), { outline: false, compact: false }),
      )
    })
    return sheet.merges.all().map(({ range }) => range.toA1())
  }
  // Row 8 stays out of the merged ranges because the subtotal of the first item has its own line
  // there.
  expect(merged([3], [0, 1])).toEqual(['A6:A7', 'A9:A10'])
  // Each range covers two lines, one for each data field. The ranges follow each other directly,
  // as an item with only the values inside it gets no subtotal line.
  expect(merged([3, 1], [0, valuesField])).toEqual(['A4:A5', 'A6:A7', 'A8:A9'])
})
