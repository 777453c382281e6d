/** Content controls around rows or cells of tables: their text is read and can be edited, what they ask for is only kept. */
import type { Document } from '../../../word/document/document'

/** A row or a cell. */
interface TablePart {
  readonly id: string
}

interface TableControl {
  readonly props: Uint8Array
  /** The ids of the parts that it begins and ends with. */
  readonly first: string
  readonly last: string
}

/** By their first parts, the outermost one first. */
const controls = new WeakMap<Document, Map<string, TableControl[]>>()

/** Inner controls are noted before those around them. */
export function noteControl(document: Document, props: Uint8Array, parts: readonly TablePart[]): void {
  const [first, last] = [parts[0]?.id, parts.at(-1)?.id]
  if (first === undefined || last === undefined) return
  const noted = controls.get(document) ?? new Map<string, TableControl[]>()
  noted.set(first, [{ props, first, last }, ...(noted.get(first) ?? [])])
  controls.set(document, noted)
}

/** Calls `writePart` for all parts, and `writeControl` around those that stand in a control. One whose ends are gone is gone. */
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
