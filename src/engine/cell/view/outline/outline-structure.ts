/** Finds the groups of rows and columns in a sheet and their levels. */
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { deepestOutlineLevel } from '../../model/lines/sheet-outline'
import type { Worksheet } from '../../model/worksheet'

/** A run of adjacent rows or columns, from `start` to `end` inclusive. */
export interface LineGroup {
  readonly start: number
  readonly end: number
}

/**
 * Groups by level. Entry n has the runs of lines that are in at least n groups, in order. Entry 0 is empty. Without
 * groups the whole list is empty.
 */
export type OutlineLevels = readonly (readonly LineGroup[])[]

/** The groups of one sheet. They are found again when they are first needed after a change. */
export class SheetOutline {
  private readonly sheet: Worksheet
  private rows: OutlineLevels | undefined
  private columns: OutlineLevels | undefined

  constructor(sheet: Worksheet) {
    this.sheet = sheet
  }

  outdate(): void {
    this.rows = this.columns = undefined
  }

  levels(areRows: boolean): OutlineLevels {
    return areRows ? (this.rows ??= rowLevels(this.sheet)) : (this.columns ??= columnLevels(this.sheet))
  }

  /**
   * Whether the rows or columns can be put into one more group. False if they are inside a group of the deepest
   * possible level.
   */
  canGroupFurther(areRows: boolean, { start, end }: LineGroup): boolean {
    const deepest = this.levels(areRows)[deepestOutlineLevel] ?? []
    return !deepest.some(group => group.start <= start && end <= group.end)
  }
}

function rowLevels({ rows, allRows }: Worksheet): OutlineLevels {
  const builder = new LevelBuilder()
  for (let row = 0; row <= rows.lastRow; row++) builder.add(row, rows.getOutlineLevel(row) ?? allRows.outlineLevel)
  return builder.finish(rows.lastRow + 1, lastSheetRow, allRows.outlineLevel)
}

function columnLevels({ columns, allColumns }: Worksheet): OutlineLevels {
  const builder = new LevelBuilder()
  for (let column = 0; column < columns.length; column++) {
    builder.add(column, (columns[column] ?? allColumns).outlineLevel)
  }
  return builder.finish(columns.length, lastSheetColumn, allColumns.outlineLevel)
}

/** Builds the groups from the level of each row or column, given in order. */
class LevelBuilder {
  private readonly levels: LineGroup[][] = []
  private readonly starts: number[] = []
  private level = 0

  add(line: number, newLevel: number): void {
    if (newLevel === this.level) return
    const level = Math.max(0, Math.min(newLevel, deepestOutlineLevel))
    for (; this.level < level; this.level++) this.starts[this.level + 1] = line
    for (; this.level > level; this.level--) {
      const groups = (this.levels[this.level] ??= [])
      groups.push({ start: this.starts[this.level]!, end: line - 1 })
    }
  }

  /**
   * Returns the groups. The rows or columns from `next` to `last`, the last one of the sheet, all have the same level.
   */
  finish(next: number, last: number, level: number): OutlineLevels {
    if (next <= last) this.add(next, level)
    this.add(last + 1, 0)
    if (this.levels.length > 0) this.levels[0] = []
    return this.levels
  }
}

/** Returns those of the sorted groups that contain or touch a line from `first` to `last`. */
export function groupsAround(groups: readonly LineGroup[], first: number, last: number): readonly LineGroup[] {
  let low = 0
  let high = groups.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (groups[middle]!.end + 1 < first) low = middle + 1
    else high = middle
  }
  let end = low
  while (end < groups.length && groups[end]!.start - 1 <= last) end++
  return groups.slice(low, end)
}
