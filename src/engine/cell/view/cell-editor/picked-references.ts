/** References of the edited formula are picked by selecting cells on the grid. */
import { SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { CellTextEditor } from './cell-text-editor'
import { replaceText } from './editor-text'
import { pickingPlace, referenceText } from './formula-help'

/** What is selected for the formula; a new one begins at the cell that is selected on the sheet. */
export class PickedCells {
  readonly sheet: Worksheet
  readonly selection = new SheetSelection()

  constructor(sheet: Worksheet) {
    this.sheet = sheet
    Object.assign(this.selection, sheet.selection)
    this.selection.reset(sheet.selection.activeRange, sheet.selection.activeCell)
  }
}

/** Writes the picked cells into the formula, in place of those that were picked before. */
export function writePicked(editor: CellTextEditor, { sheet, selection }: PickedCells): void {
  const place = pickingPlace(editor)
  if (!place) return
  const text = referenceText(editor, sheet, selection.ranges)
  const { start, end } = place
  if (editor.text.slice(start, end) === text) return
  editor.whileDeferred(() => {
    const length = replaceText(editor, start, end - start, text, 'picking')
    editor.picked = { start, end: start + length }
  })
}
