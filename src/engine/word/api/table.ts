/*
 * Lets scripts read, search and change tables, rows and cells through wrapper objects around the
 * model. Methods that change something check their arguments first and return false or null before
 * `change` is called, so a refused call leaves the model alone. Merging and splitting work through
 * the table's own selection: it is set, used by the operation and then removed. `createTable`
 * builds a new table, and the registrations near the end connect model classes with their
 * wrappers.
 */
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import type { CBlockContainer } from '../blocks/block-container'
import { paragraphsOf } from '../blocks/container-selection'
import { canSplitCells, mergeSelectedCells, splitSelectedCells } from '../tables/merge-and-split'
import { cellFields } from '../tables/row-cell-changes'
import { enterCell, placeOf } from '../tables/selected-cells'
import { Table } from '../tables/table'
import { CDocTableCell } from '../tables/table-cell'
import { tableFields, tablePositionH } from '../tables/table-changes'
import { addRowsLike, removeGivenRows } from '../tables/rows-and-columns'
import { addCell, addTableRow, removeCell } from '../tables/table-content'
import { CDocTableRow } from '../tables/table-row'
import { cellFrom, updateStructure } from '../tables/table-structure'
import { countVMergedRows } from '../tables/vertical-merges'
import { CDrawingPositionH, DrawingAlignH, DrawingRelationH } from '../text/floating/drawing-position'
import { searchInParagraph } from '../text/paragraph/paragraph-search'
import { Jc } from '../text/props/paragraph-props'
import { CShading, ShadingKind } from '../text/props/shading-border-measure'
import { CDocColor } from '../text/props/doc-color'
import { TextMatcher } from '../text/text-matcher'
import { ApiObject, choiceOf, colorPartsOf, indexIn, asNumber, registerApiClass, wrapObject } from './api-object'
import { ApiDocumentContent } from './document-content'
import { ApiBlock } from './paragraph'
import { ApiRange } from './range'
import { change } from './script-change'

/**
 * Each name has two values because inline and floating tables store alignment differently;
 * `SetAlignment` uses one of the two.
 */
const alignments = {
  left: [Jc.Left, DrawingAlignH.left],
  center: [Jc.Center, DrawingAlignH.center],
  right: [Jc.Right, DrawingAlignH.right],
} as const

export class ApiTable extends ApiBlock<Table> {
  protected readonly kindName = 'table'

  GetCount(): number {
    return this.element.rows.length
  }

  GetItem(index: unknown): ApiTableRow | null {
    // An index that isn't a number becomes -1, where no row exists, so it gives null just like an
    // index past the end.
    const row = this.element.rows[asNumber(index) ?? -1]
    return row ? new ApiTableRow(row) : null
  }

  /** Adds a row that isn't in a table yet. Without `row`, it adds a new row with the formatting of the previous one. */
  AddItem(row?: unknown, rowIndex?: unknown): boolean {
    const table = this.element
    const added = row instanceof ApiTableRow ? row.element : undefined
    // Refuses a row that already belongs to a table, and also a value that is neither a row nor
    // missing.
    if (added ? added.table !== undefined : row !== undefined && row !== null) return false
    const index = indexIn(rowIndex, table.rows.length)
    // A row added at index 3 is modelled on row 2. At index 0 there is no previous row, so the
    // present first row serves as the model. An empty table has none.
    const model = table.rows[Math.max(index - 1, 0)]
    return change([table], false, () => {
      updateStructure(table)
      if (added || !model) addTableRow(table, index, 1, added)
      else addRowsLike(model, index, 1)
      return true
    })
  }

  GetCell(row: unknown, cell: unknown): ApiTableCell | null {
    return this.GetItem(row)?.GetItem(cell) ?? null
  }

  /**
   * Merges cells and returns the merged cell. Returns null if the cells don't form a rectangle or aren't in this table.
   */
  MergeCells(cellList: unknown): ApiTableCell | null {
    const table = this.element
    const cells = cellsIn(table, cellList)
    if (!cells) return null
    return change([table], null, () => {
      selectCells(table, cells)
      const isMerged = mergeSelectedCells(table)
      // Read before the selection is removed, so the result doesn't depend on what that does to
      // the current cell.
      const { currentCell } = table
      table.removeSelection()
      return isMerged && currentCell ? cellHandle(currentCell) : null
    })
  }

  SplitCell(apiCell: unknown, rows?: unknown, columns?: unknown): this | null {
    const table = this.element
    const [cell] = cellsIn(table, [apiCell]) ?? []
    // The script gives rows first, but `splitSelectedCells` takes columns first: `SplitCell(cell,
    // 2, 3)` passes 3, then 2.
    const [down, across] = [countOf(rows), countOf(columns)]
    if (!cell || down === undefined || across === undefined) return null
    return change([table], null, () => {
      selectCells(table, [cell])
      // Both functions get only the table, so the cell must already be selected here.
      const isSplit = canSplitCells(table) && splitSelectedCells(table, across, down)
      table.removeSelection()
      return isSplit ? this : null
    })
  }

  SetAlignment(name: unknown): boolean {
    const table = this.element
    const [jc, Value] = choiceOf(alignments, name) ?? []
    if (jc === undefined) return false
    return change([table], false, () => {
      if (table.isInline) tableFields.Jc.set(table, jc)
      else {
        // A floating table gets a whole new horizontal position, so an earlier offset isn't kept.
        const RelativeFrom = DrawingRelationH.margin
        tablePositionH.set(table, new CDrawingPositionH({ RelativeFrom, Align: true, Value }))
      }
      return true
    })
  }
}

/** Largest number of rows or columns into which a cell can be split. */
const mostParts = 100
/**
 * Returns the number of rows or columns that a script has given. It is 1 if the value is missing, and undefined if it
 * isn't allowed.
 */
const countOf = (value: unknown): number | undefined => {
  // Fractions are cut off: 2.9 counts as 2, while 0.5 becomes 0 and is refused, as is 101. Only
  // undefined counts as missing.
  const count = value === undefined ? 1 : Math.trunc(asNumber(value) ?? 0)
  return count > 0 && count <= mostParts ? count : undefined
}

/** Returns the given cells in reading order. Undefined if one of them isn't in this table. */
function cellsIn(table: Table, cellList: unknown): readonly CDocTableCell[] | undefined {
  const cells = Array.isArray(cellList)
    ? cellList.map(cell => (cell instanceof ApiTableCell ? cell.element : undefined))
    : []
  // Values that aren't cells were turned into undefined above and drop out here with cells of
  // other tables. The shorter list then shows that something didn't belong, and the whole request
  // is refused.
  const ownCells = cells.filter(cell => cell?.table === table)
  if (ownCells.length === 0 || ownCells.length < cells.length) return undefined
  // A cell that is listed twice counts once, even through two wrappers, because the model cells
  // are compared.
  const unique = [...new Set(ownCells)].filter(cell => cell !== undefined)
  return unique.toSorted((a, b) => (a.row?.index ?? 0) - (b.row?.index ?? 0) || a.index - b.index)
}

/**
 * Selects cells that must be in reading order, since the first and last become the corners of the
 * selection. For a single cell, both corners are the same position. The structure is updated first
 * because positions are read from it.
 */
function selectCells(table: Table, cells: readonly CDocTableCell[]): void {
  updateStructure(table)
  enterCell(table, cells[0])
  const cellPositions = cells.map(placeOf)
  const [start, end] = [cellPositions[0], cellPositions.at(-1)]
  if (start && end) Object.assign(table.selection, { isUsed: true, isOfCells: true, cells: cellPositions, start, end })
}

export class ApiTableRow extends ApiObject<CDocTableRow> {
  protected readonly kindName = 'tableRow'

  GetCount(): number {
    return this.element.cells.length
  }

  GetItem(index: unknown): ApiTableCell | null {
    const cell = this.element.cells[asNumber(index) ?? -1]
    return cell ? cellHandle(cell) : null
  }

  /** Adds a cell that isn't in a row yet. Without `cell`, it adds a new one. */
  AddItem(cell?: unknown, cellIndex?: unknown): boolean {
    const row = this.element
    const added = cell instanceof ApiTableCell ? cell.element : undefined
    if (added ? added.row !== undefined : cell !== undefined && cell !== null) return false
    // A row can be filled before it is in a table; then there is no table to name for the change.
    return change(row.table ? [row.table] : [], false, () => {
      addCell(row, indexIn(cellIndex, row.cells.length), added)
      return true
    })
  }

  Remove(): boolean {
    const row = this.element
    const { table, index } = row
    // Covers a row without a table as well as one that still refers to its table but is no longer
    // found there at its index.
    if (table?.rows[index] !== row) return false
    return change([table], false, () => {
      updateStructure(table)
      return removeGivenRows(table, [row], { row: index, cell: 0 })
    })
  }

  /** Searches the text of the row, including merged cells that begin in a row above. */
  Search(text: unknown, matchCase?: unknown): readonly ApiRange[] {
    const row = this.element
    const { table } = row
    if (!table) return []
    // Needed although nothing is changed, because the row index, columns and merges are read
    // below.
    updateStructure(table)
    return row.cells.flatMap(cell => {
      const count = countVMergedRows(table, row.index, cell.column, cell.span)
      // Goes up to the row where the merge begins: with row index 4 and a count of 3, that is row
      // 2. The text is taken from the cell at the same column there.
      const top = count > 1 ? cellFrom(table.rows[row.index - count + 1], cell.column) : cell
      return new ApiTableCell(top ?? cell).Search(text, matchCase)
    })
  }
}

export class ApiTableCell extends ApiObject<CDocTableCell> {
  protected readonly kindName = 'tableCell'

  GetContent(): ApiDocumentContent {
    return new ApiDocumentContent(this.element.content)
  }

  Remove(): boolean {
    const cell = this.element
    const { row, table } = cell
    // The last cell of a row can't be removed this way, so a row never becomes empty here.
    if (!row || !table || row.cells.length < 2) return false
    return change([table], false, () => {
      removeCell(cell)
      return true
    })
  }

  Search(text: unknown, matchCase?: unknown): readonly ApiRange[] {
    // Only the value true makes the search case-sensitive; 1 or 'true' doesn't.
    return typeof text === 'string' && text !== '' ? search(this.element.content, text, matchCase === true) : []
  }

  SetBackgroundColor(red: unknown, green: unknown, blue: unknown, isNone?: unknown): boolean {
    const cell = this.element
    const parts = colorPartsOf(red, green, blue)
    if (!parts) return false
    return change(cell.table ? [cell.table] : [], false, () => {
      // The colour is stored even with `isNone`, so its parts must be valid in that case too.
      cellFields.Shd.set(cell, backgroundOf(parts, isNone === true ? ShadingKind.nil : ShadingKind.clear))
      return true
    })
  }
}

/**
 * Writes one colour in both forms that shading has: a document colour and a drawing fill. Each
 * object is shared by two fields.
 */
export function backgroundOf([r, g, b]: readonly [number, number, number], Value: ShadingKind): CShading {
  const [color, fill] = [new CDocColor({ r, g, b, Auto: false }), solidFillFromRgb(r, g, b)]
  return new CShading({ Value, Color: color, Fill: color, Unifill: fill, ThemeFill: fill })
}

/** Returns all matches in a text. The matches of the user's own search are kept. */
function search(text: CBlockContainer, searchText: string, matchCase: boolean): readonly ApiRange[] {
  const matcher = new TextMatcher(searchText, { matchCase })
  return paragraphsOf(text).flatMap(paragraph => {
    // A copy is needed because the next line empties the same map.
    const before = new Map(paragraph.searchResults)
    paragraph.searchResults.clear()
    let count = 0
    // The ids start at 0 in each paragraph. They can't collide with those of the user's search,
    // which have been set aside.
    searchInParagraph(paragraph, matcher, () => String(count++))
    const found = [...paragraph.searchResults.values()]
    const ranges = found.flatMap(({ start, end }) =>
      start.run && end.run
        ? ApiRange.between(
            paragraph,
            { run: start.run, position: start.position },
            { run: end.run, position: end.position },
          )
        : [],
    )
    // Must come before the earlier results are put back, or it would clear them too.
    paragraph.clearSearchResults()
    for (const [id, result] of before) paragraph.searchResults.set(id, result)
    return ranges
  })
}

/** Returns the script object for a cell. Cells of tables on slides have a class of their own. */
function cellHandle(cell: CDocTableCell): ApiTableCell {
  // Falls back to the general class if no registered class gives a cell wrapper.
  const handle = wrapObject(cell)
  return handle instanceof ApiTableCell ? handle : new ApiTableCell(cell)
}

registerApiClass(element => (element instanceof Table ? new ApiTable(element) : undefined))
registerApiClass(element => (element instanceof CDocTableRow ? new ApiTableRow(element) : undefined))
registerApiClass(element => (element instanceof CDocTableCell ? new ApiTableCell(element) : undefined))

/**
 * Limits the columns directly and, squared, the number of cells: 10 columns with 100,000 rows are
 * allowed, 1001 columns with one row aren't.
 */
const widest = 1000

export interface NewTable {
  /** Text for which the table is created. */
  readonly text: CBlockContainer
  /** Width in mm. */
  readonly width: number
  readonly styleId: string | undefined
}

/**
 * Doesn't switch history off itself; `CreateTable` of `SharedApi` calls it inside
 * `runWithoutHistory`.
 */
export function createTable(columns: unknown, rows: unknown, { text, width, styleId }: NewTable): ApiTable | null {
  const [across, down] = [Math.trunc(asNumber(columns) ?? 0), Math.trunc(asNumber(rows) ?? 0)]
  if (across < 1 || down < 1 || across * down > widest * widest || across > widest) return null
  // Columns are equally wide and at least 1 mm: a width of 160 gives four columns of 40, and a
  // width of 50 gives a hundred columns of 1, wider together than the given width.
  const grid = Array.from({ length: across }, () => Math.max(width, across) / across)
  const table = new Table(text, { rows: down, columns: across, grid, presentation: text.presentation })
  table.styleId = styleId
  return new ApiTable(table)
}
