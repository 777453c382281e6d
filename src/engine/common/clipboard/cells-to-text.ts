import { displayedText } from '../../cell/model/cells/displayed-text'
import { type CopiedGrid, rowPieces } from './copied-grid'

/** Longer texts are none that a browser could hold. */
const longestText = 536_870_888

/** The shown texts, with tabs between cells and a line for each row. Undefined when that would be too long. */
export function cellsToText(grid: CopiedGrid): string | undefined {
  const { sheet, rows, columns } = grid
  const places = new Map(columns.map((column, i) => [column, i]))
  const lines: string[] = []
  let length = 0
  for (const row of rows) {
    const texts: string[] = columns.map(() => '')
    for (const piece of rowPieces(grid, row)) {
      sheet.visitExistingCells(piece, (cell, _row, column) => {
        texts[places.get(column)!] = displayedText(cell)
      })
    }
    const line = texts.join('\t')
    length += line.length + 2
    if (length > longestText) return undefined
    lines.push(line)
  }
  return lines.join('\r\n')
}
