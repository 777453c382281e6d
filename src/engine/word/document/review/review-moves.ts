/*
 * Settles one move at its old place, then at its new one, with `trackChanges.move` telling the
 * called code which move and which end is in hand. Names of moves whose marks are reported on the
 * way are only collected. Once both places are done, those moves are dissolved: their marks go,
 * and runs in their paragraphs lose the move type.
 */
import type { MovedText } from '../../revisions/moved-text-groups'
import { revisionListener } from '../../revisions/revision-list'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { containerOf } from '../../text/paragraph/paragraph-commands'
import { runsOf } from '../../text/paragraph/paragraph-content'
import { trackChanges } from '../../text/props/track-changes-state'
import { c_oZylRevisionsChangeType } from '../../text/revisions/revision'
import { runReviewInfo } from '../../text/run/run-changes'
import type { Document } from '../document'
import { type ReviewDecision, reviewText } from '../revision-commands'
import { selectMovePart } from './move-parts'

const { MoveMark } = c_oZylRevisionsChangeType

/**
 * Accepts or rejects a move at its old and new place. If this removes a mark of another move, that one becomes an
 * ordinary deletion and insertion.
 */
export function reviewMove(document: Document, move: MovedText, userId: string, decision: ReviewDecision): void {
  const { revisions } = document
  const others = revisions.movedTexts
  const broken = new Set<string>()
  // All other reports go to an empty listener. The set keeps a name once, even if several of its
  // marks are reported.
  const list = { ...revisionListener(() => {}), reportMoveMark: (name: string) => void broken.add(name) }
  try {
    for (const part of [move.from, move.to]) {
      trackChanges.move = { name: move.name, userId, isFrom: part === move.from }
      selectMovePart(document, part)
      const text = containerOf(part.start.paragraph.parent)
      if (text) reviewText(text, decision, { kind: MoveMark, revisions: list })
    }
  } finally {
    // Also runs if a step throws, so later edits aren't taken for part of this move.
    trackChanges.move = undefined
  }
  revisions.removeMoveMarks(move.name)
  for (const name of broken) {
    revisions.removeMoveMarks(name)
    // A name without an entry yields no paragraphs, so only its marks are removed.
    const { from, to } = others.get(name) ?? {}
    for (const paragraph of [...(from?.paragraphs ?? []), ...(to?.paragraphs ?? [])]) endMove(paragraph)
  }
}

function endMove(paragraph: CParagraph): void {
  for (const run of runsOf(paragraph)) {
    if (!run.reviewInfo?.MoveType) continue
    // The copy leaves the run's present info untouched until `set` replaces it; everything but the
    // move type carries over.
    const info = run.reviewInfo.copy()
    info.MoveType = undefined
    runReviewInfo.set(run, info.share())
  }
}
