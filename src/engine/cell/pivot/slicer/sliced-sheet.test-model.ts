/** Creates a sheet with two pivot tables that share slicers. */
import { CellRectangle } from '../../model/cell-rectangle'
import { commitPivotDrafts } from '../edits/pivot-change'
import { PivotSheet } from '../layout/pivot-sheets.test-model'
import { PivotDraft } from '../pivot-draft'
import { findPivotCache } from '../pivot-store'
import { addRowField } from '../table/axis-fields'
import { addDataField } from '../table/data-fields'
import { newPivotTable } from '../table/new-table'
import { pivotFieldSource } from './pivot-slicers'
import { pivotItemValues } from './sliced-field'
import { addSlicer } from './slicer-changes'
import { applySelection } from './slicer-selection'

/**
 * A sheet with sales by region from A3 and sales by product from F3. Slicers for region and product filter both tables.
 */
export class SlicedSheet extends PivotSheet {
  constructor() {
    super({ rows: [0] })
    const { workbook, sheet } = this
    workbook.activeSheetIndex = sheet.index
    // The second table is created outside the undo history, whereas the slicers below are added
    // through recorded actions.
    workbook.history.withoutRecording(() => {
      const cache = findPivotCache(workbook, 'cache')!
      const draft = new PivotDraft(sheet, newPivotTable(sheet, 'Products', cache, new CellRectangle(5, 2)), cache)
      // The fixed id is set before the commit, because `products` finds the table by it.
      draft.table.id = 'Products'
      addRowField(draft, 1)
      addDataField(draft, 3)
      commitPivotDrafts([draft])
    })
    for (const name of ['Region', 'Product']) {
      // Columns 0 and 5 lie in the two tables. The second slicer for a name joins the cache of the
      // first, so the four slicers use two caches: index 0 for Region and 1 for Product.
      for (const column of [0, 5]) addSlicer(sheet, pivotFieldSource(sheet, { row: 2, column }, name)!)
    }
  }

  /**
   * Replaces the whole selection: buttons whose text isn't listed are deselected, and a text that
   * matches no button has no effect.
   */
  select(cache: number, ...texts: readonly string[]): ReturnType<typeof applySelection> {
    const { workbook } = this
    const info = workbook.slicerCaches[cache]!
    const values = pivotItemValues(workbook, info)!.map(value => ({ ...value, visible: texts.includes(value.text) }))
    return applySelection(workbook, info, values)
  }

  /**
   * Returns the texts of a slicer's buttons. Selected items are in upper case, and items without data in parentheses.
   */
  buttons(cache: number): string {
    const values = pivotItemValues(this.workbook, this.workbook.slicerCaches[cache]!) ?? []
    return values
      .map(({ text, visible, hasNoData }) => {
        // With North selected and South unselected without data, the result is "NORTH (south)".
        const shown = visible ? text.toUpperCase() : text.toLowerCase()
        return hasNoData ? `(${shown})` : shown
      })
      .join(' ')
  }

  /**
   * The location is read at each access, so the texts follow the table when a filter changes its
   * size.
   */
  get products(): readonly string[] {
    return this.textsIn(this.sheet.pivotTables.find(({ id }) => id === 'Products')!.location!.ref!)
  }

  texts(cache: number): readonly string[] {
    return (pivotItemValues(this.workbook, this.workbook.slicerCaches[cache]!) ?? []).map(({ text }) => text)
  }

  /**
   * Returns only the texts of selected buttons. As an arrow function it keeps `this` when passed
   * as a callback.
   */
  readonly shownTexts = (cache: number): readonly string[] => {
    const values = pivotItemValues(this.workbook, this.workbook.slicerCaches[cache]!) ?? []
    return values.flatMap(({ text, visible }) => (visible ? text : []))
  }
}
