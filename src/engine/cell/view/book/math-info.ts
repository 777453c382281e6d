/** Count, sum and the like of what is selected. */
import { platform } from '../../../common/base/platform'
import { CellRectangle, lastSheetColumn } from '../../model/cell-rectangle'
import { CellValueType } from '../../model/cells/cell-access'
import type { Worksheet } from '../../model/worksheet'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Comes some time after the selection has changed. */
    zyl_onSelectionMathChanged: [info: SelectionMath]
  }
}

/** Undefined values have no numbers to come from. */
export interface SelectionMath {
  /** Cells with contents, and those of them with numbers. */
  readonly count: number
  readonly numbers: number
  readonly sum: number | undefined
  readonly average: number | undefined
  readonly min: number | undefined
  readonly max: number | undefined
}

/** Milliseconds of work between two chances to do something else. */
const sliceTime = 20
/** So many rows are gone through between two looks at the clock. */
const rowsAtOnce = 2000

export class MathInfo {
  private timer: ReturnType<typeof setTimeout> | undefined

  /** Begins anew for what is selected now; what was under way is dropped. */
  start(sheet: Worksheet, done: (info: SelectionMath) => void): void {
    this.stop()
    const steps = collect(sheet)
    const run = (): void => {
      this.timer = undefined
      const end = platform.elapsed() + sliceTime
      for (;;) {
        const { value, done: isDone } = steps.next()
        if (isDone) return done(value)
        if (platform.elapsed() >= end) break
      }
      this.timer = setTimeout(run)
    }
    this.timer = setTimeout(run)
  }

  stop(): void {
    clearTimeout(this.timer)
    this.timer = undefined
  }
}

/** Hands over after each block of rows. No cell counts twice. */
function* collect(sheet: Worksheet): Generator<undefined, SelectionMath> {
  let [count, numbers, sum, min, max] = [0, 0, 0, Infinity, -Infinity]
  for (const range of withoutOverlaps(sheet.selection.ranges)) {
    const lastRow = Math.min(range.r2, sheet.cellRowCount - 1)
    const lastColumn = Math.min(range.c2, sheet.cellColumnCount - 1, lastSheetColumn)
    for (let row = range.r1; row <= lastRow && range.c1 <= lastColumn; row += rowsAtOnce) {
      const block = new CellRectangle(range.c1, row, lastColumn, Math.min(lastRow, row + rowsAtOnce - 1))
      sheet.visitExistingByColumn(
        block,
        cell => {
          if (cell.valueType === CellValueType.Empty) return
          count++
          if (cell.valueType !== CellValueType.Number) return
          const { number = 0 } = cell
          numbers++
          sum += number
          min = Math.min(min, number)
          max = Math.max(max, number)
        },
        { skipHiddenRows: true },
      )
      yield undefined
    }
  }
  const hasNumbers = numbers > 0
  return {
    ...{ count, numbers },
    sum: hasNumbers ? sum : undefined,
    average: hasNumbers ? sum / numbers : undefined,
    min: hasNumbers ? min : undefined,
    max: hasNumbers ? max : undefined,
  }
}

function withoutOverlaps(ranges: readonly CellRectangle[]): readonly CellRectangle[] {
  return ranges.reduce<readonly CellRectangle[]>((apart, range) => {
    const pieces = apart.reduce<CellRectangle[]>(
      (left, other) => left.flatMap(piece => piece.difference(other)),
      [range],
    )
    return [...apart, ...pieces]
  }, [])
}
