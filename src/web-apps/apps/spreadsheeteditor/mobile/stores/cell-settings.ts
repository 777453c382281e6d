import { createAtom } from 'mobx'
import type { SelectionFormat } from '../../../../../engine/cell/editor/selection-format'
import type { SpreadsheetEditor } from '../../../../../engine/cell/editor/spreadsheet-editor'

/** What the selected cells have in common. It is asked for only while some screen shows it. */
class CellSettingsStore {
  private editor: SpreadsheetEditor | undefined
  private known: SelectionFormat | undefined
  /** Nobody tells of a caret that moves in a cell, which it only does while no screen lies over it. */
  private readonly atom = createAtom('cell format', () => (this.known = undefined))

  connect(editor: SpreadsheetEditor): void {
    this.editor = editor
    editor.zyl_registerCallback('zyl_onSelectionChanged', () => {
      this.known = undefined
      this.atom.reportChanged()
    })
  }

  /** Undefined until a workbook is open, and for drawings without text. */
  get format(): SelectionFormat | undefined {
    this.atom.reportObserved()
    return (this.known ??= this.editor?.zyl_getSelectionFormat())
  }
}

export const storeCellSettings = new CellSettingsStore()
