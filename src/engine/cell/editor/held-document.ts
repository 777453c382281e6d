import { useHistory } from '../../common/base/history/history'
import type { HeldDocument } from '../../common/editor/document-io/shown-version'
import { DateSystemSetting } from '../format/numbers/serial-date'
import { DefaultStyles } from '../format/style-cache'
import type { Workbook } from '../model/workbook'
import { SpreadsheetEditor } from './spreadsheet-editor'

/** Makes a workbook the current one, together with the date system and default formats that it was read with. */
function put(editor: SpreadsheetEditor, workbook: Workbook, defaults: typeof DefaultStyles): void {
  editor.workbook = workbook
  DateSystemSetting.uses1904 = workbook.uses1904
  Object.assign(DefaultStyles, defaults)
  useHistory(workbook.history)
}

SpreadsheetEditor.prototype.holdDocument = function (this: SpreadsheetEditor): HeldDocument {
  return hold(this)
}

function hold(editor: SpreadsheetEditor): HeldDocument {
  const { workbook } = editor
  const defaults = { ...DefaultStyles }
  return {
    history: workbook.history,
    use(step) {
      const shown = editor.workbook
      const shownDefaults = { ...DefaultStyles }
      put(editor, workbook, defaults)
      try {
        return step()
      } finally {
        put(editor, shown, shownDefaults)
      }
    },
    restore() {
      put(editor, workbook, defaults)
      return editor.documentOpened()
    },
  }
}
