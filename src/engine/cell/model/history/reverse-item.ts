import { SheetChangeItem } from './change-item'
import { ZylCH, type ChangeKind } from './change-kinds'
import type { ReversibleData } from './undo-data'

const { Sheet } = ZylCH
const pairs: readonly (readonly [ChangeKind, ChangeKind])[] = [
  [Sheet.RowsInserted, Sheet.RowsRemoved],
  [Sheet.ColumnsInserted, Sheet.ColumnsRemoved],
  [Sheet.CellsInsertedRight, Sheet.CellsDeletedLeft],
  [Sheet.CellsInsertedDown, Sheet.CellsDeletedUp],
]
const oppositeKinds = new Map(pairs.flatMap(([a, b]) => [[a, b] as const, [b, a] as const]))

/** Returns the change of a sheet that reverses this one, or undefined if it can only be reversed by its own undo. */
export function reverseItem({ kind, sheetId, range, data, isLocalOnly }: SheetChangeItem): SheetChangeItem | undefined {
  if (kind.handler !== Sheet.RowsInserted.handler) return undefined
  const opposite = oppositeKinds.get(kind)
  if (opposite) return new SheetChangeItem(opposite, sheetId, range, data, isLocalOnly)
  return isReversible(data) ? new SheetChangeItem(kind, sheetId, range, data.reverse(), isLocalOnly) : undefined
}

function isReversible(data: object | undefined): data is ReversibleData {
  return data !== undefined && 'reverse' in data
}
