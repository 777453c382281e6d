import { createAtom } from 'mobx'
import type { SelectionFormat } from '../../../../../engine/cell/editor/selection-format'
import type { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'

/** Common format of the selected cells. It is read from the editor only while a screen shows it. */
class CellSettingsStore {
  private editor: SpreadsheetEditor | undefined
  private known: SelectionFormat | undefined
  /**
   * Forgets the format when no screen shows it any more, because the caret can then move in a cell without an event.
   */
  private readonly atom = createAtom('cell format', () => (this.known = undefined))

  connect(editor: SpreadsheetEditor): void {
    this.editor = editor
    editor.zyl_registerCallback('zyl_onSelectionChanged', () => {
      this.known = undefined
      this.atom.reportChanged()
    })
  }

  /** Common format of the selection. Undefined until a workbook is open, and for drawings without text. */
  get format(): SelectionFormat | undefined {
    this.atom.reportObserved()
    return (this.known ??= this.editor?.zyl_getSelectionFormat())
  }
}

export const storeCellSettings = new CellSettingsStore()
