/*
 * Connects the shared chart commands with the spreadsheet editor and adds a check of the range
 * that a chart is to show. Inserting a chart and getting its first settings take the drawings from
 * `drawingsAfterInput`, while the lookup and the range check use `drawingsOf`. The interface merge
 * at the end makes the editor's type offer these methods as optional ones.
 */
import '../../../common/charts/data/cell-source'
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import type { SelectionDialogType } from '../../../common/base/constants/selection-dialog-type'
import type { ChartType } from '../../../common/charts/model/types/chart-type'
import { type ChartCommands, registerChartCommands } from '../../../common/editor/chart-commands'
import { registerCommands, type CommandMethods } from '../../../common/editor/command-table'
import '../../view/drawings/chart-marks'
import { checkChartRange, insertChart, newChartSettings } from '../../view/drawings/insert-charts'
import { drawingsAfterInput, drawingsOf } from './drawing-commands'
import { SpreadsheetEditor } from '../spreadsheet-editor'

registerChartCommands(SpreadsheetEditor, {
  find: editor => drawingsOf(editor)?.controller,
  newSettings(editor) {
    const objects = drawingsAfterInput(editor)
    return objects ? newChartSettings(objects.sheet) : {}
  },
  insert(editor, settings) {
    const objects = drawingsAfterInput(editor)
    if (objects) insertChart(objects, settings)
  },
})

const queries = {
  /** Returns the reason why a chart of the given type can't show the cells in `range`, or `No` if it can. */
  zyl_checkDataRange(
    editor: SpreadsheetEditor,
    _dialog: SelectionDialogType,
    range: string,
    _isFull: boolean,
    isInRows: boolean,
    type: ChartType,
  ): ErrorId {
    const { sheet } = drawingsOf(editor) ?? {}
    // The check takes the opposite flag, so data in rows is passed as `false`. An editor without a
    // sheet reports a wrong range instead of throwing.
    return sheet ? checkChartRange(sheet, range, !isInRows, type) : c_oZylError.ID.DataRangeError
  },
}

registerCommands(SpreadsheetEditor, 'none', queries)

declare module '../spreadsheet-editor' {
  interface SpreadsheetEditor extends Partial<ChartCommands & CommandMethods<typeof queries>> {}
}
