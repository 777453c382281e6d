/*
 * Pins down the rules by which table, row and cell properties are defaulted, merged, compared and
 * stored. Most tests build small records, apply one operation and compare the plain object that
 * results, so a field that should be absent must not appear at all. Where null, empty and missing
 * values have to stay apart, the leading bits of the history form are checked instead.
 */
import { describe, expect, test } from 'vitest'
import { historyBytes } from '../../../../../test/random-records'
import { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { CTableCellProps } from './cell-props'
import { CReviewInfo } from './review-info'
import { CTableRowProps } from './row-props'
import { CShading, millimetres, ShdClear, ShdNil } from './shading-border-measure'
import { CCellMargins, CTableProps } from './table-props'
import { themeColorFill, WordThemeColor } from './theme-color-fill'

/**
 * The history form starts with a 32-bit mask of the fields that are set, so its first integer
 * shows how a value was stored.
 */
const mask = (record: CTableCellProps | CTableRowProps | CTableProps) =>
  new BinaryStreamReader(historyBytes(record)).readInt32()

// Without an argument the mode is `Unset`, 12, which is not above `LastOlder`, 14, so the side
// margins are half a point, about 0.18 mm. Mode 15 gets 1.9 mm.
test('default margins follow the compatibility mode', () => {
  const marginsOf = ({ TableCellMar: { Top, Left } }: CTableProps) => [Top?.W, Left?.W]
  expect(marginsOf(new CTableProps().setDefaults())).toEqual([0, 0.5 * (25.4 / 72)])
  expect(marginsOf(new CTableProps().setDefaults(15))).toEqual([0, 1.9])
  expect(marginsOf(new CTableProps().setPresentationDefaults())).toEqual([1.27, 2.54])
})

describe('cleared values', () => {
  // Null means different things in the two fields: the spacing stays 2, while the caption becomes
  // null. The description is undefined in the merged table and therefore stays 'b'.
  test('merging ignores a cleared cell spacing, but takes over a cleared caption', () => {
    const table = new CTableProps({ TableCellSpacing: 2, TableCaption: 'a', TableDescription: 'b' })
    table.merge(new CTableProps({ TableCellSpacing: null, TableCaption: null }))
    expect(table.toObject()).toEqual({ TableCellSpacing: 2, TableCaption: null, TableDescription: 'b' })
  })

  // Null margins and an empty margin record set different bits, 4 and 128, and missing margins set
  // none, so all three survive storage.
  test('cleared cell margins, empty cell margins and missing ones differ from each other', () => {
    const cleared = new CTableCellProps({ TableCellMar: null })
    const empty = new CTableCellProps({ TableCellMar: new CCellMargins() })
    expect([cleared, empty, new CTableCellProps()].map(mask)).toEqual([4, 128, 0])
    expect(cleared.isEqual(empty)).toBe(false)
    expect(new CTableCellProps().isEqual(empty)).toBe(false)
  })

  // Reading must consume exactly the bytes written for the null spacing, or `TableHeader` after it
  // would be misread.
  test('a row with a cleared cell spacing is read back with the fields after it', () => {
    const row = new CTableRowProps({ TableCellSpacing: null, TableHeader: true })
    expect(mask(row)).toBe(16 | 256)
    expect(new CTableRowProps().read(new BinaryStreamReader(historyBytes(row))).isEqual(row)).toBe(true)
  })
})

test('merging replaces all cell margins at once', () => {
  const side = millimetres(1)
  const cell = new CTableCellProps({ TableCellMar: new CCellMargins({ Top: side, Left: side }) })
  // The top margin of 1 mm is lost, because the margins are replaced as one value and not side by
  // side.
  cell.merge(new CTableCellProps({ TableCellMar: new CCellMargins({ Left: millimetres(3) }) }))
  expect(cell.TableCellMar?.toObject()).toEqual({ Left: millimetres(3).toObject() })
})

test('tables that differ only in shading and caption are equal, but not empty', () => {
  const table = new CTableProps({ Shd: new CShading({ Value: ShdClear }), TableCaption: 'a' })
  expect([table.isEqual(new CTableProps()), table.isEmpty()]).toEqual([true, false])
})

test('the theme colour of a clear shading is also its fill', () => {
  const Unifill = themeColorFill(WordThemeColor.accent2, null, 0x80)
  expect(new CShading().setFromObject({ Value: ShdClear, Unifill }).ThemeFill).toBe(Unifill)
  // With `nil`, `setFromObject` returns before it merges, so neither the colour nor the theme
  // colour gets through.
  const plain = new CShading().setFromObject({ Value: ShdNil, Color: { r: 1 }, Unifill })
  expect(plain.toObject()).toEqual({ Value: 'nil' })
  expect(themeColorFill(WordThemeColor.none, 0x80)).toBeUndefined()
  const fields = { Shd: new CShading({ Value: ShdClear, Unifill }) }
  for (const type of [CTableCellProps, CTableProps]) {
    // The conversion of the `Shd` field applies the same rule, so a shading nested in a larger
    // record is filled too.
    expect(new type().setFromObject(fields).Shd?.ThemeFill).toBe(Unifill)
  }
})

test('merging leaves out the tracked change of the other table, row or cell', () => {
  const info = new CReviewInfo({ UserId: 'a' })
  const cell = new CTableCellProps({ GridSpan: 2, PrChange: { before: new CTableCellProps(), info } })
  const row = new CTableRowProps({ GridAfter: 2, PrChange: { before: new CTableRowProps(), info } })
  const table = new CTableProps({ TableInd: 2, PrChange: { before: new CTableProps(), info } })
  expect(new CTableCellProps().merge(cell).toObject()).toEqual({ GridSpan: 2 })
  expect(new CTableRowProps().merge(row).toObject()).toEqual({ GridAfter: 2 })
  expect(new CTableProps().merge(table).toObject()).toEqual({ TableInd: 2 })
  // Only the incoming change is skipped; the one that the target already has survives the merge.
  expect(cell.copy().merge(new CTableCellProps({ GridSpan: 3 })).PrChange?.info.UserId).toBe('a')
})

test('the properties before a tracked change have no tracked change themselves', () => {
  const info = new CReviewInfo({ UserId: 'a', PrevInfo: new CReviewInfo({ PrevInfo: new CReviewInfo() }) })
  const first = new CTableRowProps({ TableHeader: true, PrChange: { before: new CTableRowProps(), info } })
  // `first` has a change of its own, which must be missing from the stored `before` but still be
  // present in `first` afterwards. Earlier review information is likewise cut after one level.
  const second = new CTableRowProps({ PrChange: { before: first, info } })
  expect(second.PrChange?.before.toObject()).toEqual({ TableHeader: true })
  expect(second.PrChange?.info.PrevInfo?.PrevInfo).toBeUndefined()
  expect(first.PrChange?.info.UserId).toBe('a')
})
