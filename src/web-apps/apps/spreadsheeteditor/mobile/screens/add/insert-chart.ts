/*
 * Applies a chart type from the gallery, either to the selected chart or to a new one. The
 * settings object from the editor carries the data: it receives the type, supplies range and
 * direction for the check, and is handed back to the editor for insertion. Only a successful
 * insertion closes the panel here; after an error it stays open, so that the user can choose
 * another type.
 */
import { c_oZylError, type ErrorId } from '../../../../../../engine/common/base/constants/error-ids'
import { c_oZylSelectionDialogType } from '../../../../../../engine/common/base/constants/selection-dialog-type'
import { c_oZylSelectionType, type SelectionType } from '../../../../../../engine/common/base/constants/selection-type'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { hasCommands } from '../../../../common/mobile/services/has-commands'
import { warn } from '../../../../common/mobile/view/warn'
import { spreadsheetOf } from '../../controller/spreadsheet'

/**
 * changeType() serves a chart that already exists, whereas putType() prepares settings that are
 * still to be inserted.
 */
interface ChartSettings {
  changeType(type: number): void
  putType(type: number): void
  getType(): number
  getRange(): string | undefined
  getInColumns(): boolean
}

/** Editor commands that exist only if charts are available. */
interface ChartCommands {
  /** Returns undefined if the selection can't have a chart. */
  zyl_getChartSettings(isNew: boolean): ChartSettings | undefined
  zyl_checkDataRange(dialog: number, range: string, isFull: boolean, isByRows: boolean, type: number): ErrorId
  zyl_addChartDrawingObject(settings: ChartSettings): void
}

/** Changes the type of the selected chart, or inserts a chart of the selected cells. */
export function onInsertChart(services: ApplicationServices, type: number): void {
  const editor = services.editorApi.get()
  const { No, StockChartError, MaxDataSeriesError } = c_oZylError.ID
  // Two names are checked for the whole group of commands. zyl_addChartDrawingObject() is called
  // below on the assumption that it is registered together with them.
  if (!hasCommands<ChartCommands>(editor, 'zyl_getChartSettings', 'zyl_checkDataRange')) return
  const settings = editor.zyl_getChartSettings(true)
  if (!settings) return
  const selected: SelectionType | undefined = spreadsheetOf(services)?.zyl_getCellInfo()?.zyl_getSelectionType()
  if (selected === c_oZylSelectionType.RangeChart || selected === c_oZylSelectionType.RangeChartText) {
    return settings.changeType(type)
  }
  // The type has to be set before the check, which reads it back with getType().
  settings.putType(type)
  // If there is no range, there is nothing to check, and the chart is inserted as if the check had
  // returned No.
  const range = settings.getRange()
  const error = range
    ? editor.zyl_checkDataRange(
        c_oZylSelectionDialogType.Chart,
        range,
        true,
        !settings.getInColumns(),
        settings.getType(),
      )
    : No
  if (error === No) {
    editor.zyl_addChartDrawingObject(settings)
    return services.mainPanels.closeOptions('add')
  }
  // Errors that are not in this map get the general text about an invalid range.
  const texts = new Map<ErrorId, string>([
    [StockChartError, 'errorStockChart'],
    [MaxDataSeriesError, 'errorMaxRows'],
  ])
  void warn(services, services.translation.t(`View.Add.${texts.get(error) ?? 'txtInvalidRange'}`))
}
