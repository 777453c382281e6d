import { MaxCellTextLength } from '../../model/cells/cell-value'

/** Texts for cells, row by row. */
export type TextRows = readonly (readonly string[])[]

/** Tabs part cells, and line ends rows. What a cell can't hold goes on below it. */
export function textToRows(text: string): TextRows {
  const lines = text.replaceAll('\r\n', '\n').split(/[\r\n]/)
  // A line end behind the last row begins no other one.
  if (lines.length > 1 && lines.at(-1) === '') lines.pop()
  const rows: string[][] = []
  for (const line of lines) {
    const cells = line.replaceAll('\u00a0', ' ').split('\t')
    const height = Math.max(...cells.map(cell => Math.ceil(cell.length / MaxCellTextLength)), 1)
    for (let part = 0; part < height; part++) {
      rows.push(
        height === 1 ? cells : cells.map(cell => cell.slice(part * MaxCellTextLength, (part + 1) * MaxCellTextLength)),
      )
    }
  }
  return rows
}
