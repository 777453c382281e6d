import type { Worksheet } from '../worksheet'
import { Cell } from './cell'

/**
 * Cells of a workbook that callbacks are currently using, the innermost last. Each position has only one accessor, so
 * nested callbacks can't overwrite each other's changes.
 */
export class OpenCells {
  /** Accessors. Those from index `count` on are free and will be reused. */
  private readonly accessors: Cell[] = []
  private count = 0

  find(sheet: Worksheet, row: number, column: number): Cell | undefined {
    for (let i = this.count - 1; i >= 0; i--) {
      const cell = this.accessors[i]!
      if (cell.row === row && cell.column === column && cell.sheet === sheet) return cell
    }
    return undefined
  }

  /** Returns an accessor without a position. The caller must use it in `try` and call `close` in `finally`. */
  open(sheet: Worksheet): Cell {
    const cell = (this.accessors[this.count++] ??= new Cell(sheet))
    cell.sheet = sheet
    return cell
  }

  /** Writes the changes of all open cells to their sheets, for code that reads the records directly. */
  storeChanges(): void {
    for (let i = 0; i < this.count; i++) this.accessors[i]!.store()
  }

  /** Stores the accessor that was opened last, and frees it. */
  close(): void {
    this.accessors[--this.count]!.release()
  }
}
