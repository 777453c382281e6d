import { outsideDocument } from './second-document'
import { paragraphsOf } from '../blocks/container-selection'
import type { Document } from '../document/document'
import { findMovedTexts, moveMarksOf } from '../revisions/moved-text-groups'
import { CMoveMark, CRunMoveMark } from '../text/marks/move-mark'
import type { ItemParent } from '../text/item-contract'
import { isTextRun } from '../text/cursor/content-pos'
import { isItemParent } from '../text/paragraph/paragraph-content'
import type { CTextRun } from '../text/run/text-run'
import { runReviewInfo } from '../text/run/run-changes'
import { withoutMove } from '../text/revisions/pending-revisions'

/**
 * Returns the moves of the second document that the base can take over, with their new names. Moves that include the
 * end of a paragraph can't be taken over: their text becomes plainly removed and added.
 */
export function acceptMoves(base: Document, second: Document): ReadonlyMap<string, string> {
  const names = new Map<string, string>()
  const moves = findMovedTexts(paragraphsOf(second))
  if (moves.size > 0) {
    // If the same copies are merged again, the base already has the move.
    const known = findMovedTexts(paragraphsOf(base))
    const used = new Set(paragraphsOf(base).flatMap(paragraph => moveMarksOf(paragraph).map(({ name }) => name)))
    let number = 0
    for (const { name, from, to } of moves.values()) {
      if (known.has(name) || ![from.start, from.end, to.start, to.end].every(({ mark }) => mark instanceof CMoveMark))
        continue
      do number++
      while (used.has(`move${number}`))
      names.set(name, `move${number}`)
    }
  }
  outsideDocument(() => endOtherMoves(second, names))
  return names
}

/** Turns text of moves that are not in `names` into plain additions and removals. */
export function endOtherMoves(document: Document, names: { has(name: string): boolean }): void {
  let open: string | undefined
  const readRun = (run: CTextRun): void => {
    const info = run.reviewInfo
    if (info?.MoveType && !(open !== undefined && names.has(open))) runReviewInfo.set(run, withoutMove(info))
    for (const element of run.elements) {
      if (element instanceof CRunMoveMark) open = element.isStart ? element.name : undefined
    }
  }
  const read = ({ content }: Pick<ItemParent, 'content'>): void => {
    for (const item of content) {
      if (isTextRun(item)) readRun(item)
      else if (item instanceof CMoveMark) open = item.isStart ? item.name : undefined
      else if (isItemParent(item)) read(item)
    }
  }
  for (const paragraph of paragraphsOf(document)) read(paragraph)
}
