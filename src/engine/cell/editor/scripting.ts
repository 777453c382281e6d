/** Scripts in workbooks: what they need comes with the first one. */
import { loadChartCode } from '../../common/editor/chart-code'
import { registerScriptHost } from '../../common/scripting/script-hosts'
import type { SpreadsheetEditor } from './spreadsheet-editor'

registerScriptHost<SpreadsheetEditor>('cell', async () => {
  const [{ sheetScriptHost }] = await Promise.all([import('../api/script-host'), loadChartCode()])
  return sheetScriptHost
})
