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
const fill = new CellFormat({ fill: new CellFill({}) })

const formatFor = (area: Partial<PivotArea>, dxf = fill): PivotFormat =>
  withDefaults(PivotFormat, { dxf, pivotArea: withDefaults(PivotArea, { dataOnly: false, ...area }) })

const label = (type: DataConsolidateFunction, item = 1): CellQuery => ({
  ...{ isData: false, field: 2, axis: PivotAxis.axisRow, members: [{ field: 2, item, type }] },
})
const value: CellQuery = { ...label(data), isData: true, dataField: 1 }

const items = (given: Partial<PivotAreaReference>): readonly PivotAreaReference[] => [
  withDefaults(PivotAreaReference, { field: 2, x: [1], ...given }),
]

test.each<[string, Partial<PivotArea>, CellQuery, boolean]>([
  ['an item', { references: items({}) }, label(data), true],
  ['another item', { references: items({}) }, label(data, 0), false],
  ['the sum of an item', { references: items({ sumSubtotal: true }) }, label(sum), true],
  ['the sum of an item, but not its own line', { references: items({ sumSubtotal: true }) }, label(data), false],
  ['the sum of an item, but no other total', { references: items({ sumSubtotal: true }) }, label(count), false],
  ['an item, but no grand total', { references: items({}) }, label(grand), false],
  ['labels only', { labelOnly: true }, value, false],
  ['values only', { dataOnly: true }, label(data), false],
  ['columns', { axis: PivotAxis.axisCol }, label(data), false],
  ['a data field', { references: items({ field: valuesFieldOfAreas }) }, value, true],
  ['another data field', { references: items({ field: valuesFieldOfAreas, x: [0] }) }, value, false],
  ['the grand total', { grandRow: true }, value, false],
  ['a button', { type: PivotAreaType.button, field: 2 }, label(data), false],
])('a format for %s applies only to the matching cells', (_name, area, query, matches) => {
  expect(new PivotFormatMap([formatFor(area)]).getCellFormat(query) !== undefined).toBe(matches)
})

test('later formats override earlier ones part by part, and a regular font keeps the weight of the cell', () => {
  const numbers = (code: string): CellFormat => new CellFormat({ num: new CellNumberFormat({ code }) })
  const regular = new CellFormat({ font: new CellFont({ bold: false, size: 9 }) })
  const formats = [formatFor({}, numbers('0')), formatFor({}, numbers('0.0')), formatFor({}, regular)]
  const { num, font } = new PivotFormatMap(formats).getCellFormat(value)!
  expect([num?.code, font?.size, font?.bold]).toEqual(['0.0', 9, undefined])
})

test('formats of labels include the empty cells next to them, or only the cells of an offset', () => {
  const filled = (outline: boolean, area: Partial<PivotArea> = {}): readonly string[] => {
    const references = [withDefaults(PivotAreaReference, { field: 0, x: [1] })]
    const { sheet } = new PivotSheet({ rows: [0, 1], columns: [2] }, undefined, ({ table }) => {
      table.compact = false
      table.pivotFields = table.pivotFields!.map(field => Object.assign(field.copy(), { outline, compact: false }))
      table.formats = [formatFor({ labelOnly: true, references, ...area })]
    })
    const cells = Array.from({ length: 40 }, (_, place) => new CellRectangle(place % 4, 2 + Math.floor(place / 4)))
    return cells.flatMap(cell => (sheet.visitCell(cell.r1, cell.c1, each => each?.format?.fill) ? cell.toA1() : []))
  }
  expect(filled(true)).toEqual(['A7', 'B7'])
  expect(filled(false)).toEqual(['A7', 'A8'])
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
  expect(merged([3], [0, 1])).toEqual(['A6:A7', 'A9:A10'])
  expect(merged([3, 1], [0, valuesField])).toEqual(['A4:A5', 'A6:A7', 'A8:A9'])
})
