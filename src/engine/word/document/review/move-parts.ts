import { isMoveRevision, type MovedText, type MovePart, type ShownRevision } from '../../revisions/moved-text-groups'
import { neighbourRun, type TextPlace } from '../../text/cursor/text-walk'
import { CMoveMark } from '../../text/marks/move-mark'
import { endRunOf } from '../../text/paragraph/paragraph-content'
import { c_oZylRevisionsMove } from '../../text/props/review-info'
import type { Document } from '../document'
import { selectBetween } from '../field-edits'

/** Returns the moved text that a change is part of, or undefined if the change isn't a move. */
export function movedTextOf({ revisions }: Document, revision: ShownRevision): MovedText | undefined {
  return isMoveRevision(revision) ? revisions.movedTexts.get(revision.moveName) : undefined
}

/** Selects moved text at its old or new place, including the marks around it. */
export function selectMovePart(document: Document, part: MovePart): void {
  const [start, end] = [edgeOf(part, 'start'), edgeOf(part, 'end')]
  if (start && end) selectBetween(document, start, end)
  else document.removeSelection()
}

/** Returns the place before the first mark of a part, or after the last one. */
function edgeOf(part: MovePart, edge: 'start' | 'end'): TextPlace | undefined {
  const { mark, paragraph } = part[edge]
  const isStart = edge === 'start'
  if (mark instanceof CMoveMark) {
    const run = neighbourRun(mark, isStart ? -1 : 1)
    return run && { run, position: isStart ? run.elements.length : 0 }
  }
  const run = endRunOf(paragraph)
  return run && { run, position: isStart ? run.elements.indexOf(mark) : run.elements.length }
}

/** Returns the change at the other end of a move: where the text was moved from, or where it is now. */
export function otherEndOfMove(document: Document, revision: ShownRevision): ShownRevision | undefined {
  const { revisions } = document
  const move = movedTextOf(document, revision)
  if (!move) return undefined
  const isFrom = revision.moveType === c_oZylRevisionsMove.MoveFrom
  const { paragraphs } = isFrom ? move.to : move.from
  return paragraphs
    .flatMap(paragraph => revisions.getRevisions(paragraph))
    .map(other => revisions.asShown(other))
    .find(other => isMoveRevision(other) && other.moveName === move.name && other.moveType !== revision.moveType)
}
