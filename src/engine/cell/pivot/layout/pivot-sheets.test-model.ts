/** Creates workbooks with source data and one pivot table that is laid out on its own sheet. */
import '../pivot-followers'
import { CellRectangle } from '../../model/cell-rectangle'
import { displayedText } from '../../model/cells/displayed-text'
import { testWorkbook } from '../../model/workbook.test-model'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { filledCache } from '../cache/fill-cache'
import { PivotCacheDefinition } from '../cache/pivot-cache'
import { sourceOfText } from '../cache/source'
import { commitPivotDrafts, type PivotEdit, runPivotChange } from '../edits/pivot-change'
import { PivotDraft } from '../pivot-draft'
import { addColumnField, addPageField, addRowField } from '../table/axis-fields'
import { addDataField } from '../table/data-fields'
import { newPivotTable } from '../table/new-table'
import { withDefaults } from '../table/own-kinds'

/**
 * Each list keeps its order, because the constructor adds the fields to their axis one after the
 * other. Fields are counted from 0, so 3 is "Sales" in the default data.
 */
export interface TestTable {
  /** Positions of the fields that are used as row labels. */
  readonly rows?: readonly number[]
  readonly columns?: readonly number[]
  readonly pages?: readonly number[]
  readonly values?: readonly number[]
  /** Address of the first cell of the pivot table. */
  readonly address?: string
}

/**
 * The first line holds the field names and each further line is one record, with "|" between the
 * cells. The constructor takes the width of the source from the first line alone.
 */
export const sales = [
  'Region|Product|Year|Sales',
  'North|Bread|2023|10',
  'South|Bread|2023|20',
  'North|Milk|2023|30',
  'East|Milk|2024|40',
  'North|Bread|2024|5',
  'South|Milk|2024|7',
]

export class PivotSheet {
  readonly workbook: Workbook
  readonly data: Worksheet
  readonly sheet: Worksheet

  /**
   * `finish` can change the draft after all fields are added but before it is committed, so its
   * settings are already part of the first layout.
   */
  constructor(
    { rows = [], columns = [], pages = [], values = [3], address = 'A3' }: TestTable,
    data = sales,
    finish: (draft: PivotDraft) => void = () => {},
  ) {
    this.workbook = testWorkbook({ Data: data, Report: [] })
    // Relies on the order in which the sheets are passed to `testWorkbook`: the data first, then
    // the report.
    const [source, sheet] = this.workbook.sheets
    this.data = source!
    this.sheet = sheet!
    // Corners are given as column and row, counted from 0 and inclusive. The default data has 4
    // fields and 7 lines, which gives columns 0 to 3 and rows 0 to 6, or A1:D7.
    const ref = new CellRectangle(0, 0, data[0]!.split('|').length - 1, data.length - 1).toA1()
    const empty = withDefaults(PivotCacheDefinition, { id: 'cache', cacheSource: sourceOfText(ref, source!) })
    const cache = filledCache(this.workbook, empty)!
    // Keeps the creation of the table out of the history, so that a test which undoes everything
    // ends at the finished table and not at an empty sheet.
    this.workbook.history.withoutRecording(() => {
      const start = CellRectangle.fromA1(address)!
      const draft = new PivotDraft(sheet!, newPivotTable(sheet!, 'Pivot', cache, start), cache)
      // `change` and `table` find the pivot table by this id.
      draft.table.id = 'Pivot'
      for (const field of pages) addPageField(draft, field)
      for (const field of rows) addRowField(draft, field)
      for (const field of columns) addColumnField(draft, field)
      for (const field of values) addDataField(draft, field)
      finish(draft)
      commitPivotDrafts([draft])
    })
  }

  change(edit: PivotEdit, isConfirmed = false): ReturnType<typeof runPivotChange> {
    return runPivotChange(this.sheet, 'Pivot', edit, { isConfirmed })
  }

  /**
   * Searches the sheet on each access instead of keeping the table from the constructor, so it
   * reflects what the sheet holds after a change.
   */
  get table(): Worksheet['pivotTables'][number] {
    return this.sheet.pivotTables.find(({ id }) => id === 'Pivot')!
  }

  /** Texts of the pivot table's cells, one string for each row. Cells are separated by "|". */
  get lines(): readonly string[] {
    return this.textsIn(this.table.location!.ref!)
  }

  textsIn({ c1, r1, c2, r2 }: CellRectangle): readonly string[] {
    // Both ends of the range belong to it, hence the added 1. Cells that don't exist give an empty
    // text, so every row has the same number of separators.
    return Array.from({ length: r2 - r1 + 1 }, (_, row) =>
      Array.from({ length: c2 - c1 + 1 }, (__, column) =>
        this.sheet.visitCell(r1 + row, c1 + column, cell => (cell ? displayedText(cell).trim() : '')),
      ).join('|'),
    )
  }
}
