/** Moves the fields of pivot tables in their lists, for scripts. */
import type { PivotEdit } from '../pivot/edits/pivot-change'
import type { PivotDraft } from '../pivot/pivot-draft'
import type { PivotTable } from '../pivot/table/pivot-table'
import { reportApiError } from './script-change'
import { positionOf } from './script-values'

/** Pivot table whose field a script holds. */
export interface EditedPivot {
  readonly table: Readonly<PivotTable> | undefined
  readonly source: Pick<PivotDraft, 'table' | 'cache'> | undefined
  edit(step: PivotEdit): boolean
}

/** Position of a field, counted from 0, in a list of `count` fields. */
export interface ListPosition {
  readonly index: number
  readonly count: number
}

/** Returns the position after a move by "Up", "Down", "Begin" or "End". Returns undefined for any other word. */
export function positionAfter(word: unknown, { index, count }: ListPosition): number | undefined {
  if (word === 'Up') return Math.max(0, index - 1)
  if (word === 'Down') return Math.min(count - 1, index + 1)
  if (word === 'Begin') return 0
  return word === 'End' ? count - 1 : undefined
}

/**
 * Moves a field to a position, which is counted from 1. Reports an error if there is no such position or the field is
 * already there.
 */
export function moveInList(position: unknown, list: ListPosition, move: (to: number) => void): void {
  if (typeof position !== 'number') return reportApiError('Invalid type of "position".')
  const to = (positionOf(position) ?? 0) - 1
  if (to < 0 || to >= list.count || to === list.index) {
    return reportApiError('Invalid position (out of range or the same).')
  }
  move(to)
}
