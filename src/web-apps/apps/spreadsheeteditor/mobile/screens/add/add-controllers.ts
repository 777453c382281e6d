/** What the panel for inserting does. Each closes the panel when something was inserted. */
import { c_oZylError, type ErrorId } from '../../../../../../engine/common/base/constants/error-ids'
import { c_oZylPopUpSelectorType } from '../../../../../../engine/common/base/constants/pop-up-selector'
import { c_oZylSelectionType, type SelectionType } from '../../../../../../engine/common/base/constants/selection-type'
import type { ApplicationServices } from '../../../../common/mobile/services/application-services'
import { hasCommands } from '../../../../common/mobile/services/has-commands'
import { spreadsheetOf } from '../../controller/spreadsheet'

type Services = Pick<ApplicationServices, 'editorApi' | 'mainPanels' | 'dialogs' | 'translation'>

const close = ({ mainPanels }: Services) => mainPanels.closeOptions('add')

function warn({ dialogs, translation }: Services, name: string): Promise<void> {
  const text = (key: string) => translation.t(`View.Add.${key}`)
  return dialogs.alert({ title: text('notcriticalErrorTitle'), text: text(name) }, text('textOk'))
}

export function onInsertFunction(services: Services, name: string): void {
  const editor = spreadsheetOf(services)
  editor?.zyl_insertInCell(editor.zyl_getFormulaLocaleName(name), c_oZylPopUpSelectorType.Func, true)
  close(services)
  // Its arguments are typed next.
  editor?.textInput?.focusAsNeeded()
}

// Drawings, as soon as the command object has them

export interface ChartSettings {
  changeType(type: number): void
  putType(type: number): void
  getType(): number
  getRange(): string | undefined
  getInColumns(): boolean
}

export const c_oZylSelectionDialogType = { Chart: 1 } as const

export interface DrawingCommands {
  /** Undefined when there can be no chart. */
  zyl_getChartSettings(isNew: boolean): ChartSettings | undefined
  zyl_checkDataRange(dialog: number, range: string, isFull: boolean, isByRows: boolean, type: number): ErrorId
  zyl_addChartDrawingObject(settings: ChartSettings): void
  zyl_addShapeOnSheet(preset: string): void
  /** The user picks a picture on the device. */
  zyl_addImage(): void
  zyl_addImageDrawingObject(addresses: readonly string[]): void
}

/** Changes the type of a chart that is selected; otherwise the selected cells get one. */
export function onInsertChart(services: Services, type: number): void {
  const editor = services.editorApi.get()
  const { No, StockChartError, MaxDataSeriesError } = c_oZylError.ID
  if (!hasCommands<DrawingCommands>(editor, 'zyl_getChartSettings', 'zyl_checkDataRange')) return
  const settings = editor.zyl_getChartSettings(true)
  if (!settings) return
  const selected: SelectionType | undefined = spreadsheetOf(services)?.zyl_getCellInfo()?.zyl_getSelectionType()
  if (selected === c_oZylSelectionType.RangeChart || selected === c_oZylSelectionType.RangeChartText) {
    return settings.changeType(type)
  }
  settings.putType(type)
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
    return close(services)
  }
  const texts = new Map<ErrorId, string>([
    [StockChartError, 'errorStockChart'],
    [MaxDataSeriesError, 'errorMaxRows'],
  ])
  void warn(services, texts.get(error) ?? 'txtInvalidRange')
}

export function onShapeClick(services: Services, preset: string): void {
  const editor = services.editorApi.get()
  if (hasCommands<DrawingCommands>(editor, 'zyl_addShapeOnSheet')) editor.zyl_addShapeOnSheet(preset)
  close(services)
}

export function onInsertByFile(services: Services): void {
  const editor = services.editorApi.get()
  if (hasCommands<DrawingCommands>(editor, 'zyl_addImage')) editor.zyl_addImage()
  close(services)
}

export function onInsertByUrl(services: Services, address: string): void {
  close(services)
  const editor = services.editorApi.get()
  if (hasCommands<DrawingCommands>(editor, 'zyl_addImageDrawingObject')) editor.zyl_addImageDrawingObject([address])
}

/** Cells that have a comment show it in place of taking another one. */
export function hideAddComment(services: Pick<Services, 'editorApi'>): boolean {
  const info = spreadsheetOf(services)?.zyl_getCellInfo()
  const isCells = info?.zyl_getSelectionType() === c_oZylSelectionType.RangeCells
  return !isCells || info.zyl_getLocked() || info.zyl_getComments()?.length !== 0
}
