/*
 * Checks the bytes that record types of the cell model write for the history. One test runs random
 * records of twelve types through a shared helper. The others pin down single cases: a round trip
 * of default values, the exact bytes of a sort state, and the length of comment coordinates.
 */
import { expect, test } from 'vitest'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { expectStoredForms, historyBytes } from '../../../../test/random-records'
import { Random } from '../../../../test/random'
import { CellRectangle } from './cell-rectangle'
import { CommentCoords } from './comments/comment-coords'
import { CommentData } from './comments/comment-data'
import { ExternalSheetData } from './external/external-cells'
import { AutoFilterModel } from './filters/auto-filter'
import { SortCondition, SortState } from './filters/sort-state'
import { HeaderFooterRecord } from './page/header-footer-record'
import { PageOptions } from './page/page-options'
import { QueryTable } from './query-table'
import { SparklineGroup } from './sparklines/sparkline-group'
import { TablePart } from './tables/table-part'
import { Timeline, TimelineCache } from './timelines'
import { XmlMap } from './xml-map'

test.each(
  [
    CommentCoords,
    CommentData,
    ExternalSheetData,
    AutoFilterModel,
    SortState,
    HeaderFooterRecord,
    PageOptions,
    QueryTable,
    TablePart,
    Timeline,
    TimelineCache,
    XmlMap,
  ].map(type => [type.name, type] as const),
)('%s keeps all its fields in the history format', (_name, type) => {
  // Random rectangles can lie outside the sheet, where they have no address.
  expectStoredForms(type, new Random(1), 300, { isCorrected: true })
})

test('a sparkline group with default values can be written and read back', () => {
  const group = new SparklineGroup().setDefaults()
  expect(new SparklineGroup().read(new BinaryStreamReader(historyBytes(group))).isEqual(group)).toBe(true)
})

test('a sort state stores rows before columns, and always stores its conditions', () => {
  // The rectangle takes its column first, so this is column 2, rows 1 to 9, and its bytes below
  // read 1, 2, 9, 2.
  const condition = new SortCondition({ ref: new CellRectangle(2, 1, 2, 9), descending: true })
  const state = new SortState({ ref: new CellRectangle(0, 1, 3, 9), caseSensitive: false, sortConditions: [condition] })
  // Lowest byte first, so 9 becomes 9, 0, 0, 0. Works only for values from 0 to 255.
  const int = (value: number): number[] => [value, 0, 0, 0]
  expect([...historyBytes(state)]).toEqual([
    1,
    ...int(1),
    ...int(0),
    ...int(9),
    ...int(3),
    0,
    1,
    0,
    0,
    ...int(1),
    1,
    ...int(1),
    ...int(2),
    ...int(9),
    ...int(2),
    0,
    1,
    1,
    0,
  ])
  // Four absent optional fields take one zero byte each, and the empty list of conditions still
  // writes its four-byte count.
  expect(historyBytes(new SortState())).toHaveLength(8)
})

test('the coordinates of a comment have a fixed length, except for the optional left and top edges', () => {
  expect(historyBytes(new CommentCoords({ row: 1 }))).toHaveLength(40 + 2 + 16 + 2)
  // An edge of 0 counts as present and adds eight bytes, 68 instead of 60.
  expect(historyBytes(new CommentCoords({ top: 0 }))).toHaveLength(40 + 2 + 24 + 2)
})
