import { displayedText } from '../../cell/model/cells/displayed-text'
import { type CopiedGrid, readRow } from './copied-grid'

/** Largest length of a text in browsers, in characters. */
const longestText = 536_870_888

/**
 * Returns the displayed text of copied cells, with tabs between cells and a line for each row, or undefined if it would
 * be too long.
 */
export function cellsToText(grid: CopiedGrid): string | undefined {
  const lines: string[] = []
  let length = 0
  for (const row of grid.rows) {
    const line = readRow(grid, row, '', displayedText).join('\t')
    length += line.length + 2
    if (length > longestText) return undefined
    lines.push(line)
  }
  return lines.join('\r\n')
}
