import type { NoteColumn, PlacedNote } from './footnote-placement'

/** Returns the column at a horizontal position. In a gap between two columns it is the nearer one. */
export function columnAt<Column extends Pick<NoteColumn, 'x' | 'xLimit'>>(
  columns: readonly Column[],
  x: number,
): Column | undefined {
  return columns.find((column, i) => x < (column.xLimit + (columns[i + 1]?.x ?? Infinity)) / 2) ?? columns.at(-1)
}

/**
 * Returns the last note that begins at or above a point, or the first one of the column. If the column has no notes,
 * the nearest column with notes on its left is used, or else on its right.
 */
export function noteAt(columns: readonly NoteColumn[], x: number, y: number): PlacedNote | undefined {
  const found = columnAt(columns, x)
  if (!found) return undefined
  const index = columns.indexOf(found)
  const holds = ({ notes }: NoteColumn): boolean => notes.placed.length > 0
  const column = holds(found) ? found : (columns.slice(0, index).findLast(holds) ?? columns.slice(index).find(holds))
  const placed = column?.notes.placed ?? []
  return placed.findLast(({ note, part }) => (note.columns[part]?.bounds.top ?? 0) <= y) ?? placed[0]
}
