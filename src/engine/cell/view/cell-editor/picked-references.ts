/** Inserts references into the edited formula when the user selects cells on the grid. */
import { AbsoluteEdge, CellRectangle } from '../../model/cell-rectangle'
import { SheetSelection } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { CellTextEditor } from './cell-text-editor'
import { replaceText } from './editor-text'
import { pickingPlace, referenceText } from './formula-help'

/** Cells that are selected for the edited formula. The selection begins with the active range of the sheet. */
export class PickedCells {
  readonly sheet: Worksheet
  readonly selection = new SheetSelection()
  /** Parts of the reference that have a "$": a sum of `AbsoluteEdge` flags. */
  readonly absolute: number

  constructor(sheet: Worksheet, absolute: number = AbsoluteEdge.None) {
    this.sheet = sheet
    this.absolute = absolute
    Object.assign(this.selection, sheet.selection)
    this.selection.reset(sheet.selection.activeRange, sheet.selection.activeCell)
  }
}

/** Writes the picked cells into the formula, where they replace those that were picked before. */
export function writePicked(editor: CellTextEditor, { sheet, selection, absolute }: PickedCells): void {
  const span = pickingPlace(editor)
  if (!span) return
  const ranges = selection.ranges.map(({ c1, r1, c2, r2 }) => new CellRectangle(c1, r1, c2, r2, absolute))
  const text = referenceText(editor, sheet, ranges)
  const { start, end } = span
  if (editor.text.slice(start, end) === text) return
  editor.whileDeferred(() => {
    const length = replaceText(editor, start, end - start, text, 'picking')
    editor.picked = { start, end: start + length }
  })
}

/**
 * Picks a range that is already in the formula, if `isAtCorner` accepts it, so that its handles change the reference.
 * Names and table columns can't be picked. Returns undefined if there is no such range.
 */
export function pickWritten(
  editor: CellTextEditor,
  sheet: Worksheet,
  isAtCorner: (range: CellRectangle) => boolean,
): PickedCells | undefined {
  for (const reference of editor.formula?.references ?? []) {
    const { start, end, range } = reference
    const written = CellRectangle.fromA1(editor.text.slice(start, end).replace(/^.*!/s, ''))
    if (!written || reference.sheet !== sheet || !isAtCorner(range)) continue
    editor.select(end, end)
    editor.picked = { start, end }
    const cells = new PickedCells(sheet, written.absolute)
    cells.selection.reset(range)
    return cells
  }
  return undefined
}
