/**
 * Content controls around rows or cells of tables. The text in them can be edited. Their settings have no effect, but
 * are saved again unchanged.
 */
import type { Document } from '../../../word/document/document'

/** A row or a cell of a table. */
interface TablePart {
  readonly id: string
}

interface TableControl {
  readonly props: Uint8Array
  /** Id of the first row or cell in the control. */
  readonly first: string
  /** Id of the last row or cell in the control. */
  readonly last: string
}

/** Controls by the ids of their first parts, beginning with the outermost control. */
const controls = new WeakMap<Document, Map<string, TableControl[]>>()

/** Adds a control around `parts`. Inner controls must be added before those around them. */
export function noteControl(document: Document, props: Uint8Array, parts: readonly TablePart[]): void {
  const [first, last] = [parts[0]?.id, parts.at(-1)?.id]
  if (first === undefined || last === undefined) return
  const noted = controls.get(document) ?? new Map<string, TableControl[]>()
  noted.set(first, [{ props, first, last }, ...(noted.get(first) ?? [])])
  controls.set(document, noted)
}

/**
 * Calls `writePart` for each part, and `writeControl` around the parts of each control. A control is left out if its
 * first or last part no longer exists.
 */
export function writeInControls<Part extends TablePart>(
  document: Document,
  parts: readonly Part[],
  writePart: (part: Part) => void,
  writeControl: (props: Uint8Array, writeContent: () => void) => void,
): void {
  const noted = controls.get(document)
  const write = (start: number, end: number, level: number): void => {
    for (let i = start, depth = level; i < end; depth = 0) {
      const part = parts[i]!
      const control = noted?.get(part.id)?.[depth]
      const last = control ? parts.findIndex(({ id }) => id === control.last) : -1
      if (control && i <= last && last < end) {
        const [from, inner] = [i, depth + 1]
        writeControl(control.props, () => write(from, last + 1, inner))
        i = last + 1
      } else {
        writePart(part)
        i++
      }
    }
  }
  write(0, parts.length, 0)
}
