import type { Worksheet } from '../worksheet'
import { Cell } from './cell'

/**
 * The cells of a workbook that callbacks have at this moment, the innermost last. Each position is open once: whoever asks
 * for it again gets the same accessor, and nobody overwrites a change that was made further inside.
 */
export class OpenCells {
  /** Those from `count` on are free and will be used again. */
  private readonly accessors: Cell[] = []
  private count = 0

  find(sheet: Worksheet, row: number, column: number): Cell | undefined {
    for (let i = this.count - 1; i >= 0; i--) {
      const cell = this.accessors[i]!
      if (cell.row === row && cell.column === column && cell.sheet === sheet) return cell
    }
    return undefined
  }

  /** An accessor that stands nowhere yet. What follows runs in `try`, with `close` in `finally`. */
  open(sheet: Worksheet): Cell {
    const cell = (this.accessors[this.count++] ??= new Cell(sheet))
    cell.sheet = sheet
    return cell
  }

  /** Whoever reads the sheet's records without accessors finds all changes there afterwards. */
  storeChanges(): void {
    for (let i = 0; i < this.count; i++) this.accessors[i]!.store()
  }

  /** Stores the accessor that was opened last; it is free again. */
  close(): void {
    this.accessors[--this.count]!.release()
  }
}
