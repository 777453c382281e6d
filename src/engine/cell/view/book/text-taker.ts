/** Cells whose text is made by something else, which takes what the user types there. */
import type { ErrorId } from '../../../common/base/constants/error-ids'
import type { CellPosition } from '../../model/sheet-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'

/** Gets the text in place of the cell; or the reason why nobody may type there. */
export type TakenCell = { readonly take: (text: string) => void } | { readonly refusal: ErrorId }

/** Undefined for cells that keep their own text. */
type TextTaker = (view: SheetGridView, cell: CellPosition) => TakenCell | undefined

const takers: TextTaker[] = []

export function registerTextTaker(taker: TextTaker): void {
  takers.push(taker)
}

export function takenCell(view: SheetGridView, cell: CellPosition): TakenCell | undefined {
  for (const taker of takers) {
    const taken = taker(view, cell)
    if (taken) return taken
  }
  return undefined
}
