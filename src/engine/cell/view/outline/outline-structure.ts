/** Which rows and columns of a sheet lie in groups, and how deep. */
import { lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import { deepestOutlineLevel } from '../../model/lines/sheet-outline'
import type { Worksheet } from '../../model/worksheet'

/** Lines that follow each other, from the first to the last one. */
export interface LineGroup {
  readonly start: number
  readonly end: number
}

/**
 * By level: the entry n has the runs of lines that lie in n groups or more, in their order; the entry 0 is empty. Without groups
 * there is no entry at all.
 */
export type OutlineLevels = readonly (readonly LineGroup[])[]

/** The groups of one sheet, which are looked for when they are asked for after a change. */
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

  /** False when the range lies inside of a group that is as deep as groups can be. */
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

/** Gets the level of each line in turn. */
class LevelBuilder {
  private readonly levels: LineGroup[][] = []
  private readonly starts: number[] = []
  private level = 0

  add(line: number, given: number): void {
    if (given === this.level) return
    const level = Math.max(0, Math.min(given, deepestOutlineLevel))
    for (; this.level < level; this.level++) this.starts[this.level + 1] = line
    for (; this.level > level; this.level--) {
      const groups = (this.levels[this.level] ??= [])
      groups.push({ start: this.starts[this.level]!, end: line - 1 })
    }
  }

  /** The lines from `next` to the last one of the sheet are all alike. */
  finish(next: number, last: number, level: number): OutlineLevels {
    if (next <= last) this.add(next, level)
    this.add(last + 1, 0)
    if (this.levels.length > 0) this.levels[0] = []
    return this.levels
  }
}

/** Of groups in their order, those that have a line or a neighbour of it between the two. */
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
