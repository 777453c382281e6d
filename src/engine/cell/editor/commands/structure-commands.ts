/** Commands that insert, delete, hide and resize rows and columns, and merge cells. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { c_oZylMergeOptions, type MergeOption } from '../../../common/base/constants/merge-options'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { keepOneCommentInRows, keepOneCommentOnMerge } from '../../model/comments/comment-changes'
import { extendSums } from '../../model/filters/growing-sums'
import { fillInsertedRows } from '../../model/filters/new-table-rows'
import { hasFilteredRows, shownParts } from '../../model/lines/filtered-rows'
import type { ProtectionKind } from '../../model/protection/sheet-protection-info'
import { Range } from '../../model/range/range'
import { mergeCells, type MergeKind, unmergeCells } from '../../model/range/range-merge'
import { charactersOfPixels, widthOfCharacters } from '../../model/sheet-format'
import { isRangeLocked } from '../../model/protection/sheet-protection'
import { setColumnsHidden, setColumnWidth, setRowHeight, setRowsHidden } from '../../model/lines/sheet-sizes'
import { deleteBlocks } from '../../model/structure/block-deletion'
import { insertColumns, insertRows, removeColumns } from '../../model/structure/insert-delete'
import type { Worksheet } from '../../model/worksheet'
import { followLines, keepMarks, type LineChange, markedCells } from '../../view/clipboard/copy-marks'
import { leaveHiddenCells, setSelection } from '../../view/selection/change-selection'
import type { BookView } from '../../view/book/book-view'
import type { SheetGridView } from '../../view/sheet/sheet-grid-view'
import { pointsOfPixels } from '../../view/sheet/sheet-metrics'
import { refreshLayout } from '../../view/sheet/visible-range'
import { fitColumns, fitRows } from '../autofit'
import { mergeLosesData } from '../merge-advice'
import { refuseDeletionBesideFilters } from './range-commands'
import { type LineKind, type Lines, selectedLines, shownLines, withHiddenNeighbours } from '../selected-lines'
import { changeSheet, readySheetView } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

interface LineOperations {
  readonly insertion: ProtectionKind
  readonly deletion: ProtectionKind
  readonly format: ProtectionKind
  insert(sheet: Worksheet, first: number, last: number): ErrorId
  /** Deletes the lines that `ranges` cover. The ranges have to be in ascending order. */
  remove(sheet: Worksheet, ranges: readonly CellRectangle[]): ErrorId
  setHidden(sheet: Worksheet, isHidden: boolean, first: number, last: number): void
}

const operations: Readonly<Record<LineKind, LineOperations>> = {
  rows: {
    insertion: 'insertRows',
    deletion: 'deleteRows',
    format: 'formatRows',
    insert: insertRows,
    remove: deleteBlocks,
    setHidden: setRowsHidden,
  },
  columns: {
    insertion: 'insertColumns',
    deletion: 'deleteColumns',
    format: 'formatColumns',
    insert: insertColumns,
    remove: deleteColumns,
    setHidden: setColumnsHidden,
  },
}

function cellsOf(kind: LineKind, { first, last }: Lines): CellRectangle {
  return kind === 'rows'
    ? new CellRectangle(0, first, lastSheetColumn, last)
    : new CellRectangle(first, 0, last, lastSheetRow)
}

/** Changes the last ranges first, so that the others keep their positions. Stops at an error and returns it. */
function changeFromEnd<Range>(ranges: readonly Range[], change: (range: Range) => ErrorId | void): ErrorId {
  return changeRanges(ranges.toReversed(), change) ?? c_oZylError.ID.No
}

function deleteColumns(sheet: Worksheet, ranges: readonly CellRectangle[]): ErrorId {
  return changeFromEnd(ranges, ({ c1, c2 }) => removeColumns(sheet, c1, c2))
}

/**
 * Returns a function that changes lines and keeps the frame around copied cells. People often insert a row before they
 * paste the one that they have cut.
 */
function keepingMarks(book: BookView, sheet: Worksheet, lines: LineChange, change: () => ErrorId): () => ErrorId {
  // The step that makes the change removes the frame.
  const marked = markedCells(book)
  return () => {
    const error = change()
    keepMarks(book, error ? marked : followLines(marked, sheet, lines))
    return error
  }
}

/**
 * Selects whole rows or columns again after some were inserted or deleted, because the cell for their name can be another
 * one then.
 */
function selectLinesAgain(view: SheetGridView): void {
  const { selection, workbook } = view.model
  if (selection.activeRange.getType() === c_oZylSelectionType.RangeCells) return
  setSelection(view, selection.ranges, { scrolls: false })
  workbook.history.setPointSelectionRedo(selection)
}

/** Changes lines, some of which can then be hidden. */
function formatLines(
  view: SheetGridView,
  kind: LineKind,
  lines: readonly Lines[],
  change: (lines: Lines) => void,
): void {
  changeSheet(view, {
    needs: operations[kind].format,
    ranges: lines.map(each => cellsOf(kind, each)),
    apply() {
      lines.forEach(change)
      leaveHiddenCells(view)
    },
  })
}

const mergeKinds: ReadonlyMap<MergeOption, MergeKind> = new Map([
  [c_oZylMergeOptions.Merge, 'all'],
  [c_oZylMergeOptions.MergeCenter, 'centred'],
  [c_oZylMergeOptions.MergeAcross, 'across'],
])

const structureQueries = {
  /** Returns the height of the first selected row in points. */
  zyl_getRowHeight(editor: SpreadsheetEditor): number {
    const { view } = editor
    if (!view) return 0
    const { activeSheetView: sheetView } = view
    refreshLayout(sheetView)
    const { rows, allRows } = sheetView.model
    const { first } = selectedLines(sheetView.model, 'rows')[0]!
    // Rows without a height of their own are shown higher than the sheet's default height.
    const shown = pointsOfPixels(sheetView, sheetView.defaultRowHeightPx)
    return Math.round((rows.getShownHeight(first, allRows.hidden) ?? shown) * 100) / 100
  },

  /** Returns the width of the first selected column in characters of the default font. */
  zyl_getColumnWidth(editor: SpreadsheetEditor): number {
    const { view } = editor
    if (!view) return 0
    const { activeSheetView: sheetView } = view
    const { first } = selectedLines(sheetView.model, 'columns')[0]!
    const pixels = sheetView.columnWidth(first) / sheetView.columnZoom
    return charactersOfPixels(pixels, sheetView.model.workbook.maxDigitWidth)
  },

  zyl_mergeCellsDataLost(editor: SpreadsheetEditor, option: MergeOption): boolean {
    const { view } = editor
    return view !== undefined && mergeLosesData(view.activeSheetView.model, option)
  },
}

const structureCommands = {
  /** Inserts as many rows or columns as are selected and not filtered out, in front of each selected block. */
  zyl_insertLines(editor: SpreadsheetEditor, kind: LineKind): void {
    const view = readySheetView(editor)
    const { view: book } = editor
    if (!view || !book) return
    const { model } = view
    const lines = selectedLines(model, kind).map(selected => {
      const count = shownLines(model, kind, [selected]).reduce((sum, { first, last }) => sum + last - first + 1, 0)
      return { first: selected.first, last: selected.first + Math.max(count, 1) - 1 }
    })
    const { insertion: needs, insert } = operations[kind]
    const insertLines = (each: Lines): ErrorId => {
      const error = insert(model, each.first, each.last)
      if (error || kind === 'columns') return error
      const rows = cellsOf(kind, each)
      fillInsertedRows(model, rows)
      extendSums(model, rows)
      return error
    }
    const blocks = lines.map(each => cellsOf(kind, each))
    changeSheet(view, {
      needs,
      apply: keepingMarks(book, model, { areRows: kind === 'rows', isInsertion: true, blocks }, () => {
        const error = changeFromEnd(lines, insertLines)
        if (!error) selectLinesAgain(view)
        return error
      }),
    })
  },

  zyl_deleteLines(editor: SpreadsheetEditor, kind: LineKind): void {
    const view = readySheetView(editor)
    const { view: book } = editor
    if (!view || !book) return
    const { model } = view
    const ranges = shownLines(model, kind, selectedLines(model, kind)).map(lines => cellsOf(kind, lines))
    const { deletion: needs, remove } = operations[kind]
    const { ProtectedSheetCellError } = c_oZylError.ID
    changeSheet(view, {
      needs,
      ranges,
      apply: keepingMarks(book, model, { areRows: kind === 'rows', isInsertion: false, blocks: ranges }, () => {
        if (model.isForbidden() && ranges.some(range => isRangeLocked(model, range))) return ProtectedSheetCellError
        const error = changeRanges(ranges, range => refuseDeletionBesideFilters(model, range)) ?? remove(model, ranges)
        if (error) return error
        leaveHiddenCells(view)
        selectLinesAgain(view)
        return error
      }),
    })
  },

  /** Hides or shows the selected rows or columns. Showing a single one also shows the hidden ones beside it. */
  zyl_setLinesHidden(editor: SpreadsheetEditor, kind: LineKind, isHidden: boolean): void {
    const view = readySheetView(editor)
    if (!view) return
    const { model } = view
    const selected = selectedLines(model, kind)
    const lines = isHidden ? selected : withHiddenNeighbours(model, kind, selected)
    formatLines(view, kind, lines, ({ first, last }) => operations[kind].setHidden(model, isHidden, first, last))
  },

  /** Sets the height of the selected rows in points. 0 hides them. */
  zyl_setRowHeight(editor: SpreadsheetEditor, height: number): void {
    const view = readySheetView(editor)
    if (!view) return
    const lines = selectedLines(view.model, 'rows')
    formatLines(view, 'rows', lines, ({ first, last }) => setRowHeight(view.model, height, first, last, true))
  },

  /** Sets the width of the selected columns in characters of the default font. 0 hides them. */
  zyl_setColumnWidth(editor: SpreadsheetEditor, characters: number): void {
    const view = readySheetView(editor)
    if (!view) return
    const width = widthOfCharacters(characters, view.model.workbook.maxDigitWidth)
    const lines = selectedLines(view.model, 'columns')
    formatLines(view, 'columns', lines, ({ first, last }) => setColumnWidth(view.model, width, first, last))
  },

  zyl_autofitLines(editor: SpreadsheetEditor, kind: LineKind): void {
    const view = readySheetView(editor)
    if (!view) return
    if (kind === 'columns') fitColumns(view)
    else fitRows(view)
  },

  /**
   * Merges the selected cells. With `None`, merged cells are separated. Rows that a filter hides are left out, and
   * cells above and below them can't be merged.
   */
  zyl_mergeCells(editor: SpreadsheetEditor, option: MergeOption): void {
    const view = readySheetView(editor)
    if (!view) return
    const { model } = view
    const kind = mergeKinds.get(option)
    const isByRows = !kind || kind === 'across'
    const ranges = model.selection.ranges.flatMap(range => (isByRows ? shownParts(model, range) : range))
    changeSheet(view, {
      // Merging deletes the contents of all cells but one, so it needs the right to change contents.
      needs: kind ? ['formatCells', 'contents'] : 'formatCells',
      ranges,
      apply: () =>
        changeRanges(ranges, rectangle => {
          const range = new Range(model, rectangle)
          if (!kind) return unmergeCells(range)
          if (hasFilteredRows(model, rectangle)) return c_oZylError.ID.SheetFilterOverlapError
          const error = mergeCells(range, kind)
          if (error) return error
          if (kind === 'across') keepOneCommentInRows(model, rectangle)
          else keepOneCommentOnMerge(model, rectangle)
        }),
    })
  },
}

function changeRanges<Range>(ranges: readonly Range[], change: (range: Range) => ErrorId | void): ErrorId | undefined {
  for (const range of ranges) {
    const error = change(range)
    if (error) return error
  }
  return undefined
}

registerCommands(SpreadsheetEditor, 'none', structureQueries)
registerCommands(SpreadsheetEditor, 'edit', structureCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof structureQueries>, RestrictedCommandMethods<typeof structureCommands> {}
}
