/** Developer tool with a row of controls that run commands of the editor on a range of cells. */
import { BorderSide, BorderStyle, CellBorder } from '../../../engine/cell/format/cell-border'
import { applyFormatPainter } from '../../../engine/cell/model/fill/format-painter'
import { promote } from '../../../engine/cell/model/fill/promote'
import { clearRange } from '../../../engine/cell/model/range/range-clear'
import type { Range } from '../../../engine/cell/model/range/range'
import { mergeCells, unmergeCells } from '../../../engine/cell/model/range/range-merge'
import { sortRange } from '../../../engine/cell/model/range/range-sort'
import type { Worksheet } from '../../../engine/cell/model/worksheet'

const line = new BorderSide({ style: BorderStyle.medium }).share()
const outline = new CellBorder({ start: line, top: line, end: line, bottom: line })
/**
 * Number of rows or columns that the fill commands add. For A25:D35, 11 rows give 11 + 5 - 1 = 15;
 * counted from 0 at the top row, rows 11 to 15 are the five new ones. Filling right gives 4 + 5 -
 * 1 = 8.
 */
const filledLines = 5

/**
 * The keys are both the names in the list and the way to find the command.
 */
const commands: Readonly<Record<string, (range: Range) => void>> = {
  'Fill down': range => void promote(range, true, range.rectangle.height + filledLines - 1),
  'Fill right': range => void promote(range, false, range.rectangle.width + filledLines - 1),
  Merge: range => void mergeCells(range, 'centred'),
  Unmerge: unmergeCells,
  Outline: range => range.setBorder(outline),
  'No lines': range => range.setBorder(),
  // The sort key is the first column of the range. `line` is a property here, not the border
  // above.
  Sort: range => void sortRange(range, [{ line: range.rectangle.c1 }]),
  'Paint on next row': range => {
    // Shifts the range down by its own height, so A25:D35 is painted on A36:D46 and the two don't
    // overlap.
    const { r1, c1, r2, c2, height } = range.rectangle
    applyFormatPainter(range, range.sheet.getRangeByIndexes(r1 + height, c1, r2 + height, c2))
  },
  Clear: range => clearRange(range, 'all'),
}

/** Adds the controls to the page. `draw` is called after each command. */
export function addRangeCommands(sheet: Worksheet, draw: () => void): void {
  const address = Object.assign(document.createElement('input'), { id: 'range', value: 'A25:D35', size: 8 })
  const choice = document.createElement('select')
  choice.append(...Object.keys(commands).map(name => new Option(name)))
  // `draw` follows undo and redo too, and also runs when no command was found. It is skipped if
  // `act` throws.
  const button = (name: string, act: () => void): HTMLButtonElement => {
    const element = document.createElement('button')
    element.textContent = name
    element.addEventListener('click', () => {
      act()
      draw()
    })
    return element
  }
  const { history } = sheet.workbook
  const row = document.createElement('div')
  row.className = 'commands'
  row.append(
    address,
    choice,
    button('Do', () => {
      // The address is read at each press. If it gives no range, no command runs.
      const range = sheet.getRangeByAddress(address.value)
      if (range) commands[choice.value]?.(range)
    }),
    button('↶', () => history.undo()),
    button('↷', () => history.redo()),
  )
  // The page must have an element with the ID `commands`; the row becomes its next sibling.
  document.querySelector('#commands')!.after(row)
}
