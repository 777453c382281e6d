/*
 * Checks that references to items and fields of a pivot table, which are stored as positions,
 * still mean the same thing after an edit has changed these positions. The tests choose an item
 * above the table, compare values with an item or format it, then sort, move, group or refresh.
 * The helpers translate texts into positions for the setup and positions back into texts for the
 * expectations, so the order of the items doesn't matter to them. A reference must be dropped if
 * its item is gone or its field was regrouped. The last test checks this with random edits.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { CellFont } from '../../format/cell-font'
import { CellFormat } from '../../format/cell-format'
import { CellRectangle } from '../../model/cell-rectangle'
import { addCondFormatRule } from '../../model/conditional/cond-format-list'
import { CondFormatRule } from '../../model/conditional/cond-format-rule'
import { CustomFilter, CustomFilters, FilterOperator } from '../../model/filters/custom-filter'
import { insertColumns, removeColumns } from '../../model/structure/insert-delete'
import { GroupBy } from '../cache/cache-field'
import { defaultRangeGrouping } from '../cache/range-groups'
import { PivotSheet, sales, type TestTable } from '../layout/pivot-sheets.test-model'
import type { PivotDraft } from '../pivot-draft'
import { findPivotCache } from '../pivot-store'
import { toggleItem } from '../sheet/collapse-buttons'
import { findPivotAreaByRange } from '../sheet/label-typing'
import { applyDataFieldSettings } from '../table/data-fields'
import { textOfValue } from '../table/item-texts'
import { withDefaults } from '../table/own-kinds'
import { PivotArea, PivotAreaReference } from '../table/pivot-area'
import { PivotSortType, ShowDataAs, valuesFieldOfAreas } from '../table/pivot-codes'
import { PivotConditionalFormat, PivotFormat } from '../table/pivot-table'
import { addCalculatedItem, removeCalculatedItem } from './calculated-item-edits'
import { applyFieldFilter, filterByConditions, getFieldFilterSettings } from './field-filters'
import { groupByRange, groupSelectedItems, ungroupField } from './field-grouping'
import { applyFieldSort, moveItem } from './field-sort'
import type { PivotEdit } from './pivot-change'
import { changeDataSource, refreshCache } from './source-change'

const { ascending, descending } = PivotSortType
const bold = new CellFormat({ font: new CellFont({ bold: true }) })

/** Returns the position of the item with this text, which is its name in the source. */
function placeOf({ table, cache }: Pick<PivotDraft, 'table' | 'cache'>, field: number, text: string): number {
  const { items, numFmt } = cache.cacheFields![field]!
  // An item of the table points to its value in the cache by `x`. The result is the position in
  // the table's own list, which sorting changes, and -1 if no item has the text.
  return table.pivotFields![field]!.items!.findIndex(
    ({ x }) => x !== undefined && textOfValue(items!.get(x), numFmt) === text,
  )
}

/**
 * With `dataOnly` off, the area includes the label of the item as well as its values. `boldLabels`
 * relies on that.
 */
const areaOf = (field: number, item: number): PivotArea =>
  withDefaults(PivotArea, { dataOnly: false, references: [withDefaults(PivotAreaReference, { field, x: [item] })] })

/** Shows differences from an item, and formats the item and its values. */
function nameItem(draft: PivotDraft, field: number, text: string): void {
  // The base item and both pivot areas store this position and not the text, so an edit that moves
  // the item has to adapt all three.
  const baseItem = placeOf(draft, field, text)
  applyDataFieldSettings(draft, 0, { showDataAs: ShowDataAs.difference, baseField: field, baseItem })
  draft.table.formats = [withDefaults(PivotFormat, { dxf: bold, pivotArea: areaOf(field, baseItem) })]
  draft.table.conditionalFormats = [
    withDefaults(PivotConditionalFormat, { priority: 1, pivotAreas: [areaOf(field, baseItem)] }),
  ]
}

/** Returns the labels in the first column that are bold. */
function boldLabels({ sheet, table }: PivotSheet): readonly string[] {
  const { r1, r2, c1 } = table.location!.ref!
  // Other cells return an empty array, which `flatMap` drops. The first and last rows are left out
  // because they hold the header and the grand total, not items.
  return Array.from({ length: r2 - r1 + 1 }, (_, row) => row + r1).flatMap(row =>
    sheet.visitCell(row, c1, cell => (cell?.format?.font?.bold && row > r1 && row < r2 ? (cell.text ?? '') : [])),
  )
}

/** Returns the items to which conditional formats refer, as "field:item". */
const ruleItems = ({ table, workbook }: PivotSheet): readonly string[] =>
  (table.conditionalFormats ?? []).flatMap(({ pivotAreas = [] }) =>
    pivotAreas.flatMap(({ references = [] }) =>
      references.flatMap(({ field = -1, x = [] }) => {
        // Takes two steps from the position in a rule to a value: the item of the table gives `x`,
        // and `x` gives the value in the cache. A rule that kept an old position would therefore
        // show up here under another name.
        const { name, items } = findPivotCache(workbook, table.cache)!.cacheFields![field]!
        return x.map(item => `${name}:${items!.get(table.pivotFields![field]!.items![item]!.x!).val}`)
      }),
    ),
  )

/**
 * Returns an edit that types a text into a cell of the table. The area of the cell is looked up
 * only when the edit runs, and the function found there changes the draft.
 */
const type =
  (pivot: PivotSheet, cell: string, text: string): PivotEdit =>
  draft =>
    findPivotAreaByRange(pivot.table, CellRectangle.fromA1(cell)!)!(draft, text)

test('an item that is chosen above the table stays chosen when its field is sorted', () => {
  const pivot = new PivotSheet({ rows: [1], pages: [0] })
  pivot.change(draft => {
    const options = getFieldFilterSettings(draft, 0, new CellRectangle(0, 0))!
    const values = options.values.map(value => ({ ...value, visible: value.text === 'East' }))
    applyFieldFilter(draft, 0, { ...options, values })
  })
  // The page field refers to East by position, and sorting changes positions. The total of 40 is
  // that of East alone, so it shows that the filter has moved along with the caption.
  pivot.change(draft => applyFieldSort(draft, 0, descending))
  expect([pivot.textsIn(new CellRectangle(0, 0, 1, 0)), pivot.lines.at(-1)]).toEqual([
    ['Region|East'],
    'Grand Total|40',
  ])
})

/**
 * The regions have the values 40, 45 and 27, so compared with East, North shows 45 - 40 = 5 and
 * South 27 - 40 = -13. East itself stays blank.
 */
const fromEast = { East: '', North: '5', South: '-13' }

test.each<[string, (pivot: PivotSheet) => PivotEdit]>([
  ['sorted', () => draft => applyFieldSort(draft, 0, descending)],
  ['moved by typing', pivot => type(pivot, 'A4', 'North')],
  [
    'joined by a calculated item that is removed again',
    () => (draft, others) => {
      // The list of items grows, is reordered and shrinks again within a single edit, so the
      // references have to be right after each step and not just at the end.
      addCalculatedItem(draft, others, 0, 'Both', 'North+South')
      applyFieldSort(draft, 0, ascending)
      removeCalculatedItem(draft, others, 0, 'Both')
    },
  ],
])('differences and formats stay with their item when the items are %s', (_name, edit) => {
  const pivot = new PivotSheet({ rows: [0] }, sales, draft => nameItem(draft, 0, 'East'))
  pivot.change(edit(pivot))
  // Leaves out the header and the grand total. Turning the rows into an object by their labels
  // makes the comparison independent of the order, which differs between the edits.
  const shown = pivot.lines.slice(1, -1).map(line => line.split('|'))
  expect([Object.fromEntries(shown), boldLabels(pivot), ruleItems(pivot)]).toEqual([
    fromEast,
    ['East'],
    ['Region:East'],
  ])
})

test('when an item is gone, values are no longer compared with it, and its formats are removed', () => {
  const pivot = new PivotSheet({ rows: [0] }, sales, draft => nameItem(draft, 0, 'East'))
  // This cell holds the only record of East, so the refresh removes the item. Its 40 is added to
  // South, which becomes 27 + 40 = 67, and plain values are shown instead of differences.
  pivot.data.getRangeByAddress('A5')!.setValueText('South')
  pivot.change(refreshCache)
  expect(pivot.lines.slice(1)).toEqual(['North|45', 'South|67', 'Grand Total|112'])
  expect([boldLabels(pivot), ruleItems(pivot)]).toEqual([[], []])
  // A single undo restores the item, the comparison and the formats, so dropping the references
  // must belong to the same action as the refresh.
  pivot.workbook.history.undo()
  expect([pivot.lines[2], boldLabels(pivot), ruleItems(pivot)]).toEqual(['North|5', ['East'], ['Region:East']])
})

test('a rule on the sheet belongs to the pivot table only as long as the table has its conditional format', () => {
  const pivot = new PivotSheet({ rows: [0] }, sales, draft => nameItem(draft, 0, 'East'))
  // The rule has priority 1, like the conditional format that `nameItem` gives to the table.
  addCondFormatRule(pivot.sheet, new CondFormatRule({ priority: 1, pivot: true, ranges: [new CellRectangle(1, 3)] }))
  const isOfTable = (): boolean | undefined => pivot.sheet.conditionalFormats[0]?.pivot
  pivot.change(draft => applyFieldSort(draft, 0, descending))
  expect(isOfTable()).toBe(true)
  pivot.data.getRangeByAddress('A5')!.setValueText('South')
  pivot.change(refreshCache)
  // The result is false and not undefined, so the rule is still on the sheet but no longer belongs
  // to the table.
  expect(isOfTable()).toBe(false)
  pivot.workbook.history.undo()
  expect(isOfTable()).toBe(true)
})

test('sort order, filters and formats follow their data field when an earlier column is deleted', () => {
  // B is the second data field, at position 1. The sort order, the bold format and the conditional
  // format with priority 1 refer to it, and the one with priority 0 refers to A.
  const pivot = new PivotSheet({ rows: [0], values: [1, 2] }, ['Name|A|B', 'x|1|5', 'y|2|9', 'z|3|7'], draft => {
    applyFieldSort(draft, 0, descending, 1)
    const pivotArea = areaOf(valuesFieldOfAreas, 1)
    draft.table.formats = [withDefaults(PivotFormat, { dxf: bold, pivotArea })]
    draft.table.conditionalFormats = [0, 1].map(index =>
      withDefaults(PivotConditionalFormat, { priority: index, pivotAreas: [areaOf(valuesFieldOfAreas, index)] }),
    )
  })
  // Deletes column A of the source, so B becomes the only data field and moves from position 1 to
  // 0. Rows must still be sorted by B: 9, 7, 5.
  removeColumns(pivot.data, 1)
  pivot.change(refreshCache)
  expect(pivot.lines.slice(1)).toEqual(['y|9', 'z|7', 'x|5', 'Grand Total|21'])
  expect(pivot.sheet.visitCell(3, 1, cell => cell?.format?.font?.bold)).toBe(true)
  const rules = pivot.table.conditionalFormats!
  // The format of A is gone, and that of B now refers to position 0.
  expect(rules.map(({ priority, pivotAreas }) => [priority, pivotAreas?.[0]?.references?.[0]?.x])).toEqual([[1, [0]]])
})

test('conditional formats follow their field when a column is inserted in the source', () => {
  const pivot = new PivotSheet({ rows: [0] }, sales, draft => nameItem(draft, 0, 'East'))
  // The new column comes first, so Region moves from field 0 to field 1. Here the field number in
  // the references has to change, not only the item.
  insertColumns(pivot.data, 0)
  pivot.data.getRangeByAddress('A1')!.setValueText('New')
  pivot.change(draft => {
    const { cacheSource } = draft.cache
    const worksheetSource = Object.assign(cacheSource!.worksheetSource!.copy(), { ref: 'A1:E7' })
    return changeDataSource(draft, Object.assign(cacheSource!.copy(), { worksheetSource }))
  })
  expect([pivot.lines[2], ruleItems(pivot)]).toEqual(['North|5', ['Region:East']])
})

/**
 * Each combination of these amounts has a different sum, so a total of 15 proves that no day is
 * filtered out. Each day is in a month of its own, so days and months show the same four values.
 */
const days = ['Day|Amount', '1/5/2024|1', '2/6/2024|2', '3/8/2024|4', '12/24/2024|8']
const group: PivotEdit = draft =>
  groupByRange(draft, 0, defaultRangeGrouping(draft.cache.cacheFields![0]!), [GroupBy.months])
const ungroup: PivotEdit = draft => ungroupField(draft, 0)
const letThrough =
  (operator: FilterOperator, val: string): PivotEdit =>
  draft => {
    const custom = new CustomFilters({ customFilters: [new CustomFilter({ operator, val })] })
    // The names of months are compared as texts, so "contains" is no date condition, whereas
    // "greater than" compares the dates themselves.
    filterByConditions(draft, 0, custom, { isDate: operator !== FilterOperator.contains })
  }
const choose =
  (text: string): PivotEdit =>
  draft => {
    const [page] = draft.table.pageFields!
    draft.table.pageFields = [Object.assign(page!.copy(), { item: placeOf(draft, 0, text) })]
  }
const compare =
  (text: string): PivotEdit =>
  draft =>
    applyDataFieldSettings(draft, 0, {
      showDataAs: ShowDataAs.difference,
      baseField: 0,
      baseItem: placeOf(draft, 0, text),
    })

test.each<[string, TestTable, readonly PivotEdit[]]>([
  ['the day that is chosen above the table', { pages: [0] }, [choose('12/24/2024'), group]],
  ['the filter of its days', { rows: [0] }, [letThrough(FilterOperator.greaterThan, '45324'), group]],
  ['the filter of its months', { rows: [0] }, [group, letThrough(FilterOperator.contains, 'Mar'), ungroup]],
  ['the day that values are compared with', { rows: [0] }, [compare('3/8/2024'), group]],
])('changing the groups of a field resets %s', (_name, table, edits) => {
  const pivot = new PivotSheet({ ...table, values: [1] }, days)
  for (const edit of edits) pivot.change(edit)
  // If the choice of 12/24/2024 were kept in some form, the total would be 8 instead of 15.
  if (table.pages) expect(pivot.textsIn(new CellRectangle(0, 0, 1, 0))).toEqual(['Day|(All)'])
  else expect(pivot.lines.slice(1, -1).map(line => line.split('|')[1])).toEqual(['1', '2', '4', '8'])
  expect(pivot.lines.at(-1)).toMatch(/15$/)
})

test.each([1, 2, 3, 4, 5, 6])(
  'seed %d: after random edits, the same items are chosen, compared and formatted, unless their field was regrouped',
  seed => {
    const random = new Random(seed)
    const row = (): string => `p${random.below(4)}|${random.below(6)}|q${random.below(4)}|${random.below(100)}`
    // The two fields always differ, and `named` is always one of the row fields. Size, which is
    // field 1, can be either of them or neither.
    const [page, named] = random.pick([0, 1], [1, 2], [2, 0], [2, 1])
    const rows = [0, 1, 2].filter(field => field !== page)
    const pivot = new PivotSheet({ rows, pages: [page] }, ['Name|Size|Kind|Amount', ...Array.from({ length: 40 }, row)])
    // Reads the table as it was last written, not a draft. Undefined means that there is no
    // reference or that it points to no item.
    const textAt = (field: number, itemIndex: number | undefined): string | undefined => {
      const { items } = findPivotCache(pivot.workbook, pivot.table.cache)!.cacheFields![field]!
      const x = itemIndex === undefined ? undefined : pivot.table.pivotFields![field]!.items![itemIndex]?.x
      return x === undefined ? undefined : String(items!.get(x).val)
    }
    /**
     * Returns the texts of the items to which the table refers: as the selected page item, as base item, and in
     * formats.
     */
    const namedTexts = (): readonly unknown[] => {
      const [data] = pivot.table.dataFields!
      // A base item counts only while differences are shown, since it has no effect otherwise.
      const compared = data!.showDataAs === ShowDataAs.difference ? data!.baseItem : undefined
      const [format] = pivot.table.formats ?? []
      const formatted = format?.pivotArea?.references?.[0]?.x?.[0]
      return [textAt(page, pivot.table.pageFields![0]!.item), textAt(named, compared), textAt(named, formatted)]
    }
    const field = (): number => random.below(3)
    /** Random edits. The second value is true if the edit changes the groups of the field "Size". */
    const edits: readonly (() => readonly [PivotEdit, boolean?])[] = [
      () => {
        const [fieldIndex, sortType] = [field(), random.pick(ascending, descending)]
        const dataField = random.pick(0, undefined)
        return [draft => applyFieldSort(draft, fieldIndex, sortType, dataField)]
      },
      () => {
        const [fieldIndex, from, to] = [field(), random.below(2), random.below(2)]
        return [draft => moveItem(draft, fieldIndex, from, to)]
      },
      () => {
        const fieldIndex = field()
        return [draft => toggleItem(draft, fieldIndex, 0)]
      },
      () => [draft => groupByRange(draft, 1, undefined), true],
      () => [draft => ungroupField(draft, 1), true],
      () => {
        // This isn't marked as regrouping: references to the grouped field's own items must
        // survive it. Size is left out because the two edits above group it by ranges.
        const fieldIndex = random.pick(0, 2)
        return [draft => groupSelectedItems(draft, { field: fieldIndex, items: new Set([0, 1]) })]
      },
      () => {
        const [column, at] = [random.pick('A', 'C'), 2 + random.below(40)]
        // The text depends only on the seed and the row, so writing to a cell again changes
        // nothing, and an item made here can't lose its record later.
        pivot.data.getRangeByAddress(`${column}${at}`)!.setValueText(`new ${seed} ${at}`)
        return [refreshCache]
      },
    ]
    for (let step = 0; step < 30; step++) {
      // Sets all three references again in each step, because the edit of the step before may have
      // dropped some.
      pivot.change(draft => {
        const [pageField] = draft.table.pageFields!
        draft.table.pageFields = [Object.assign(pageField!.copy(), { item: random.below(2) })]
        nameItem(draft, named, textAt(named, random.below(2))!)
      }, true)
      const before = namedTexts()
      // Without this check, a reference that was never set would count as correctly dropped.
      expect(before).not.toContain(undefined)
      const [edit, regroups = false] = random.pick(...edits)()
      // An edit that fails leaves the table as it was, which would look as if all references had
      // been kept.
      expect(pivot.change(edit, true).error).toBeUndefined()
      // Follows the order of `namedTexts`, where `named` stands for both the base item and the
      // format. If Size is the page field and is regrouped, only the first text becomes undefined.
      const isKept = [page, named, named].map(each => !regroups || each !== 1)
      expect(namedTexts()).toEqual(before.map((text, index) => (isKept[index] ? text : undefined)))
    }
  },
)
