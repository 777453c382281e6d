/*
 * Runs forty random commands for each of twelve seeds on two pivot tables that share their
 * slicers, and after each one compares both grand totals with a sum taken straight from the source
 * rows. The commands choose items in slicers or field menus, clear filters, type a region and
 * refresh, or step through the history. At the end everything is undone, and the workbook must
 * match its description from the start. A seed repeats the same commands, so a failing step can be
 * reproduced.
 */
import { beforeEach, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import { resetEngine } from '../../../common/base/reset-engine'
import { CellRectangle } from '../../model/cell-rectangle'
import { describeWorkbook } from '../../model/workbook.test-model'
import { applyFieldFilter, clearFilters, getFieldFilterSettings } from '../edits/field-filters'
import { runPivotChange } from '../edits/pivot-change'
import { refreshCache } from '../edits/source-change'
import { SlicedSheet } from './sliced-sheet.test-model'

beforeEach(resetEngine)

const fields = ['Region', 'Product']

/** Returns the total of all rows whose region and product are selected. */
function expectedTotal({ data, workbook, shownTexts }: SlicedSheet): number {
  // The slicer cache at index i belongs to the source column at index i, so `fields` and the
  // caches must keep the same order.
  const selected = workbook.slicerCaches.map((_, cache) => new Set(shownTexts(cache)))
  let total = 0
  for (let row = 1; row <= 6; row++) {
    const texts = fields.map((_, column) => data.visitCell(row, column, cell => cell?.text ?? ''))
    const isShown = texts.every((text, i) => selected[i]!.has(text))
    if (isShown) total += data.visitCell(row, 3, cell => cell?.number ?? 0)
  }
  return total
}

test.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])(
  'seed %i: pivot tables show the total of the selected items after random edits',
  seed => {
    const random = new Random(seed)
    const pivot = new SlicedSheet()
    const { workbook, sheet } = pivot
    const { history } = workbook
    const start = describeWorkbook(workbook)
    // Undo never goes below this index, which keeps the sheet as it was set up before the loop.
    const steps = history.currentIndex
    const chosen = (texts: readonly string[]): string[] => {
      const some = texts.filter(() => random.below(2) === 0)
      // If every text was dropped, one is drawn instead, so a choice from a list with items is
      // never empty.
      return some.length > 0 ? some : [texts[random.below(texts.length)]!]
    }
    const commands = [
      () => {
        const cache = random.below(2)
        pivot.select(cache, ...chosen(pivot.texts(cache)))
      },
      () => {
        const table = random.pick('Pivot', 'Products')
        const field = table === 'Pivot' ? 0 : 1
        const texts = chosen(pivot.texts(field))
        runPivotChange(sheet, table, draft => {
          const options = getFieldFilterSettings(draft, field, new CellRectangle(0, 0))!
          const values = options.values.map(value => ({ ...value, visible: texts.includes(value.text) }))
          applyFieldFilter(draft, field, { ...options, values, filter: undefined })
        })
      },
      () => void runPivotChange(sheet, random.pick('Pivot', 'Products'), clearFilters),
      () => {
        // West and Centre are not among the first regions, so a refresh can bring items that the
        // slicer doesn't know.
        const text = random.pick('North', 'South', 'West', 'Centre')
        pivot.data.getRangeByIndexes(1 + random.below(6), 0).setValueText(text)
        runPivotChange(sheet, 'Pivot', refreshCache)
      },
      () => {
        if (history.currentIndex > steps) history.undo()
      },
      () => void history.redo(),
    ]
    for (let step = 0; step < 40; step++) {
      // A lower index after the command shows that it was an undo.
      const isTyped = history.currentIndex
      random.pick(...commands)()
      // After undo between typing and refreshing, the pivot tables are out of date.
      if (isTyped > history.currentIndex) runPivotChange(sheet, 'Pivot', refreshCache)
      const total = expectedTotal(pivot)
      // A last line such as "Grand Total|45" gives 45. A missing line or number counts as 0, the
      // sum when no row is selected.
      const shown = [pivot.lines.at(-1), pivot.products.at(-1)].map(line => Number(line?.split('|')[1] ?? 0))
      expect(shown, `step ${step}`).toEqual([total, total])
    }
    while (history.currentIndex > steps) history.undo()
    // The description includes the active sheet, which undo may have changed.
    workbook.activeSheetIndex = sheet.index
    expect(describeWorkbook(workbook)).toBe(start)
  },
)
