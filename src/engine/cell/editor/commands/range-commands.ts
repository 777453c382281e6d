/**
 * Commands that change selected cells, except by typing and formatting. They fill and empty cells, add sparklines and
 * paint formats.
 */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import {
  type CommandMethods,
  registerCommands,
  type RestrictedCommandMethods,
} from '../../../common/editor/command-table'
import { scanSheetPrefix } from '../../formula/text/reference-parser'
import { CellRectangle } from '../../model/cell-rectangle'
import { applyFormatPainter } from '../../model/fill/format-painter'
import { sharedFilteringMode } from '../../model/filters/filtering-mode'
import type { ClearedPart } from '../../model/range/range-clear'
import { clearRange } from '../../model/range/range-clear'
import { Range } from '../../model/range/range'
import { getViewSetting, setViewSetting, type ViewSetting } from '../../model/sheet-settings'
import { addSparklineGroup as addGroupToSheet, replaceSparklineGroup } from '../../model/sparklines/sparkline-changes'
import { SparklineGroup, SparklineType } from '../../model/sparklines/sparkline-group'
import { checkSparklineRanges, readSparklineData, sparklinesFromRanges } from '../../model/sparklines/sparkline-ranges'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../../view/book/book-view'
import { changeCells, changeRanges } from '../../view/book/cell-changes'
import { editedCellOf } from '../../view/book/edited-cell'
import { pressDrawingsKey } from '../../view/drawings/drawing-requests'
import { fillDownByDoubleClick, fillFrom, fillOfSelection } from '../../view/input/cell-fill'
import type { SheetGridView } from '../../view/sheet/sheet-grid-view'
import { entriesToChoose } from '../entries-list'
import { changeSheet, readySheetView, reportRefusal } from '../sheet-changes'
import { SpreadsheetEditor } from '../spreadsheet-editor'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called when the format painter has been applied and ends. */
    zyl_onStopFormatPainter: []
  }
}

const { No } = c_oZylError.ID

// Sparklines

const sampleData = 'A1:C2'
const sampleLocation = 'E4:E5'

/**
 * Adds a sparkline, which is a small chart in a cell, for each row or column of the data. If the data or the location
 * is missing, sample ranges are used for both. Returns `No`, or an error if the data or the location is not valid.
 */
export function addSparklineGroup(
  view: SheetGridView,
  type: SparklineType = SparklineType.column,
  dataText?: string,
  locationText?: string,
): ErrorId {
  const { model } = view
  const isGiven = dataText !== undefined && locationText !== undefined
  const rangeOnSheet = CellRectangle.fromA1(isGiven ? dataText : sampleData)
  const data = rangeOnSheet ? { sheetName: model.name, range: rangeOnSheet } : readSparklineData(dataText)
  const { sheet, range: location } = readLocation(model, isGiven ? locationText : sampleLocation)
  const isKnown = data !== undefined && model.workbook.getWorksheetByName(data.sheetName) !== undefined
  const error = isKnown && location ? checkSparklineRanges(data.range, location) : c_oZylError.ID.DataRangeError
  if (!data || !location || error) {
    reportRefusal(view, error)
    return error
  }
  const targetView = { model: sheet, bookView: view.bookView }
  changeSheet(targetView, {
    needs: 'contents',
    ranges: [location],
    apply() {
      removeSparklines(sheet, location)
      const sparklines = sparklinesFromRanges(data, location)
      addGroupToSheet(sheet, Object.assign(new SparklineGroup().setDefaults(), { type, sparklines }))
    },
  })
  return No
}

/**
 * Reads the location of sparklines, such as "Sheet2!C1:C3". Without the name of a sheet, the location is on the active
 * one. `range` is undefined if the location is not valid.
 */
function readLocation(shown: Worksheet, text: string): { sheet: Worksheet; range: CellRectangle | undefined } {
  const [prefix, end = 0] = scanSheetPrefix(text, 0) ?? []
  const sheet = prefix && shown.workbook.getWorksheetByName(prefix.first)
  return { sheet: sheet ?? shown, range: CellRectangle.fromA1(sheet ? text.slice(end) : text) }
}

function removeSparklines(sheet: Worksheet, range: CellRectangle): void {
  for (const group of sheet.sparklineGroups) {
    const { sparklines = [] } = group
    const remaining = sparklines.filter(({ location }) => !location?.intersects(range))
    if (remaining.length === sparklines.length) continue
    replaceSparklineGroup(
      sheet,
      group,
      remaining.length > 0 ? Object.assign(group.copy(), { sparklines: remaining }) : undefined,
    )
  }
}

// Painting formats

interface FormatPainter {
  readonly source: Range
  /** Whether the painter can be applied several times. */
  readonly stays: boolean
}

const painters = new WeakMap<SpreadsheetEditor, FormatPainter>()

/** Gives the selected cells the formats and merged areas of the source. */
function applyFormatPainterToSelection(editor: SpreadsheetEditor): void {
  const painter = painters.get(editor)
  const view = readySheetView(editor)
  if (!painter || !view) return
  const { model } = view
  const target = new Range(model, model.selection.activeRange)
  const paint = (): void => {
    if (!applyFormatPainter(painter.source, target)) reportRefusal(view, c_oZylError.ID.MergedAreaCutError)
  }
  const done = (): void => {
    if (painter.stays) return
    painters.delete(editor)
    editor.raise('zyl_onStopFormatPainter')
  }
  // Cells can have a password of their own, which may allow the change even if the sheet's protection forbids
  // formatting.
  const options = model.isForbidden('formatCells') ? { done } : ({ needs: 'formatCells', done } as const)
  changeRanges(view, [target.rectangle], paint, options)
}

// Deleting

const deletion = {
  key: 'Delete',
  code: 'Delete',
  shiftKey: false,
  ctrlKey: false,
  altKey: false,
  metaKey: false,
}

/**
 * Empties the selected cells or removes a part of them, such as their formats. If drawings are selected, they are
 * deleted instead.
 */
function deleteSelection(view: BookView, part: ClearedPart = 'contents'): void {
  if (view.isDrawingSelected) pressDrawingsKey(view, deletion)
  else changeCells(view.activeSheetView, { apply: (range: Range) => clearRange(range, part) }, undefined)
}

/**
 * Returns the reason why cells can't be deleted, or undefined if they can. If filters are not shared, only whole rows
 * can be deleted, and neither the header row of the sheet's filter nor a whole table.
 */
export function refuseDeletionBesideFilters(sheet: Worksheet, range: CellRectangle): ErrorId | undefined {
  if (sharedFilteringMode.isOn) return undefined
  const { SheetFilterOverlapError } = c_oZylError.ID
  if (range.getType() !== c_oZylSelectionType.RangeRow) return SheetFilterOverlapError
  const filter = sheet.autoFilter?.ref
  const header = filter && new CellRectangle(filter.c1, filter.r1, filter.c2, filter.r1)
  const hasFilter = header !== undefined && range.contains(header)
  return hasFilter || sheet.tables.some(({ ref }) => ref && range.contains(ref)) ? SheetFilterOverlapError : undefined
}

const rangeQueries = {
  /** Whether a view setting of the active sheet, such as grid lines or headings, is switched on. */
  zyl_getSheetViewSetting: (editor: SpreadsheetEditor, setting: ViewSetting): boolean =>
    editor.workbook.activeSheet !== undefined && getViewSetting(editor.workbook.activeSheet, setting),

  /** Whether `zyl_fillHandleDone` has anything to fill. */
  zyl_canFillSelection(editor: SpreadsheetEditor): boolean {
    const { view } = editor
    return view !== undefined && fillOfSelection(view.activeSheetView.model) !== undefined
  },
}

const rangeCommands = {
  /** Offers the entries of the active cell's list to choose from, or the texts in its column if it has none. */
  zyl_chooseFromColumn(editor: SpreadsheetEditor): void {
    const view = readySheetView(editor)
    if (!view) return
    const { captions, values } = entriesToChoose(view.model, editedCellOf(view.model))
    editor.raise('zyl_onEntriesListMenu', false, captions, values)
  },

  zyl_setSheetViewSetting(editor: SpreadsheetEditor, setting: ViewSetting, value: boolean): void {
    const view = readySheetView(editor)
    if (!view) return
    changeSheet(view, { apply: () => setViewSetting(view.model, setting, value) })
    if (setting !== 'rightToLeft') return
    // Hides the button for paste options, because the cells beside it are in another place now.
    editor.raise('zyl_onHideSpecialPasteOptions')
  },

  /** Continues the selected cells downwards, as far as the data beside them. */
  zyl_fillDown(editor: SpreadsheetEditor): void {
    if (readySheetView(editor)) fillDownByDoubleClick(editor.view!)
  },

  /** Continues the filled cells at the beginning of the selection in the empty ones at its end. */
  zyl_fillHandleDone(editor: SpreadsheetEditor): void {
    const view = readySheetView(editor)
    const fill = view && fillOfSelection(view.model)
    if (fill) fillFrom(editor.view!, fill.source, fill)
  },

  zyl_emptyCells(editor: SpreadsheetEditor, part?: ClearedPart): void {
    if (readySheetView(editor)) deleteSelection(editor.view!, part)
  },
  zyl_addSparklineGroup(editor: SpreadsheetEditor, type?: SparklineType, data?: string, location?: string): ErrorId {
    const view = readySheetView(editor)
    return view ? addSparklineGroup(view, type, data, location) : No
  },
  /** Copies the formats of the selected cells for painting. With `stays`, they can be applied several times. */
  zyl_startFormatPainter(editor: SpreadsheetEditor, stays?: boolean): void {
    const view = readySheetView(editor)
    if (!view) return
    const source = new Range(view.model, view.model.selection.activeRange)
    painters.set(editor, { source, stays: stays ?? false })
  },
  zyl_applyFormatPainter: applyFormatPainterToSelection,
}

registerCommands(SpreadsheetEditor, 'none', rangeQueries)
registerCommands(SpreadsheetEditor, 'edit', rangeCommands)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor
    extends CommandMethods<typeof rangeQueries>, RestrictedCommandMethods<typeof rangeCommands> {}
}
