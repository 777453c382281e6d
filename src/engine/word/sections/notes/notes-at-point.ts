import type { NoteColumn, PlacedNote } from './footnote-placement'

/** A point in the gap between two columns belongs to the nearer one. */
export function columnAt<Column extends Pick<NoteColumn, 'x' | 'xLimit'>>(
  columns: readonly Column[],
  x: number,
): Column | undefined {
  return columns.find((column, i) => x < (column.xLimit + (columns[i + 1]?.x ?? Infinity)) / 2) ?? columns.at(-1)
}

/** The last note that begins at or above the point, or the first one. A column without notes answers with those beside it. */
export function noteAt(columns: readonly NoteColumn[], x: number, y: number): PlacedNote | undefined {
  const found = columnAt(columns, x)
  if (!found) return undefined
  const index = columns.indexOf(found)
  const holds = ({ notes }: NoteColumn): boolean => notes.placed.length > 0
  const column = holds(found) ? found : (columns.slice(0, index).findLast(holds) ?? columns.slice(index).find(holds))
  const placed = column?.notes.placed ?? []
  return placed.findLast(({ note, part }) => (note.pages[part]?.bounds.top ?? 0) <= y) ?? placed[0]
}
