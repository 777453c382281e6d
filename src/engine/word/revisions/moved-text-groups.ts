import { CMoveMark, CRunMoveMark } from '../text/marks/move-mark'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { c_oZylRevisionsMove } from '../text/props/review-info'
import { c_oZylRevisionsChangeType, type Revision } from '../text/revisions/revision'
import type { CRunElement } from '../text/run/run-element'

const { TextAdd, TextRem, ParaAdd, ParaRem } = c_oZylRevisionsChangeType
const { NoMove, MoveFrom } = c_oZylRevisionsMove

interface PlacedMark {
  readonly mark: CMoveMark | CRunMoveMark
  readonly paragraph: CParagraph
}

/** One of the two places of a moved text, between a start mark and an end mark. */
export interface MovePart {
  readonly start: PlacedMark
  readonly end: PlacedMark
  /** All paragraphs from the one with the start mark to the one with the end mark. */
  readonly paragraphs: readonly CParagraph[]
}

/** Text that was moved while changes were tracked, with its old and its new place. */
export interface MovedText {
  readonly name: string
  readonly from: MovePart
  readonly to: MovePart
}

/** All changes that a move has made at one of its places. The app's screens show them as a single change. */
export interface MoveRevision extends Pick<Revision, 'userId' | 'userName' | 'date' | 'moveType'> {
  readonly kind: typeof TextAdd | typeof TextRem
  readonly value: readonly (string | CRunElement)[]
  readonly moveName: string
  readonly members: readonly Revision[]
}

export type ShownRevision = Revision | MoveRevision

export const isMoveRevision = (revision: ShownRevision): revision is MoveRevision => 'members' in revision

export function moveMarksOf(paragraph: CParagraph): readonly (CMoveMark | CRunMoveMark)[] {
  const behind = endRunOf(paragraph)?.elements ?? []
  return [
    ...paragraph.content.filter(item => item instanceof CMoveMark),
    ...behind.filter(element => element instanceof CRunMoveMark),
  ]
}

/**
 * Returns the moved texts by their names. Texts with an unpaired mark, or with a name that was used twice, do not count
 * as moved.
 */
export function findMovedTexts(paragraphs: readonly CParagraph[]): ReadonlyMap<string, MovedText> {
  const marks = new Map<string, (PlacedMark & { readonly index: number })[]>()
  for (const [index, paragraph] of paragraphs.entries()) {
    for (const mark of moveMarksOf(paragraph)) {
      const known = marks.get(mark.name)
      if (known) known.push({ mark, paragraph, index })
      else marks.set(mark.name, [{ mark, paragraph, index }])
    }
  }
  const found = new Map<string, MovedText>()
  for (const [name, placed] of marks) {
    const partOf = (isFrom: boolean): MovePart | undefined => {
      const [start, end] = placed.filter(({ mark }) => mark.isFrom === isFrom)
      if (!start?.mark.isStart || !end || end.mark.isStart) return undefined
      return { start, end, paragraphs: paragraphs.slice(start.index, end.index + 1) }
    }
    const [from, to] = [partOf(true), partOf(false)]
    if (placed.length === 4 && from && to) found.set(name, { name, from, to })
  }
  return found
}

/**
 * Returns everything that a move has changed at the old or the new place of its text, whichever contains the given
 * change. Undefined if the change isn't part of a move.
 */
export function groupMove(
  revision: Revision,
  moves: ReadonlyMap<string, MovedText>,
  revisionsOf: (paragraph: CParagraph) => readonly Revision[],
): MoveRevision | undefined {
  if (!isOfMove(revision)) return undefined
  const { element, moveType } = revision
  const isFrom = moveType === MoveFrom
  const partOf = (move: MovedText): MovePart => (isFrom ? move.from : move.to)
  const isPart = (other: Revision, move: MovedText): boolean =>
    other.moveType === moveType &&
    isOfMove(other) &&
    // In the paragraph with the start mark, only changes after that mark have the name of the move.
    (other.moveName === move.name || (!other.moveName && other.element !== partOf(move).start.paragraph))
  const move = [...moves.values()].find(
    candidate => partOf(candidate).paragraphs.some(paragraph => paragraph === element) && isPart(revision, candidate),
  )
  if (!move) return undefined
  const members = partOf(move)
    .paragraphs.flatMap(revisionsOf)
    .filter(other => isPart(other, move))
  const value = members.flatMap(member => (member.kind === TextAdd || member.kind === TextRem ? member.value : []))
  const { userId, userName, date } = members.at(-1) ?? revision
  return { kind: isFrom ? TextRem : TextAdd, value, userId, userName, date, moveType, moveName: move.name, members }
}

function isOfMove({ kind, moveType }: Revision): boolean {
  return moveType !== NoMove && (kind === TextAdd || kind === TextRem || kind === ParaAdd || kind === ParaRem)
}
