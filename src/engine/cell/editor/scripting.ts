/** Loads the code for scripts in workbooks when the first script runs. */
import { loadChartCode } from '../../common/editor/chart-code'
import { registerScriptHost } from '../../common/scripting/script-hosts'
import type { SpreadsheetEditor } from './spreadsheet-editor'

registerScriptHost<SpreadsheetEditor>('cell', async () => {
  const [{ sheetScriptHost }] = await Promise.all([import('../api/script-host'), loadChartCode()])
  return sheetScriptHost
})
