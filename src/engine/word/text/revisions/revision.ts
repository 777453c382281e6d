import type { CDocElementBase } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import type { CParagraphContentPos } from '../cursor/content-pos'
import { CParagraphProps } from '../props/paragraph-props'
import type { c_oZylRevisionsMove } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import type { CRunElement } from '../run/run-element'

/** What a tracked change has changed. As an argument, it says which changes are meant. */
export const c_oZylRevisionsChangeType = {
  TextAdd: 1,
  TextRem: 2,
  ParaAdd: 3,
  ParaRem: 4,
  TextPr: 5,
  ParaPr: 6,
  TablePr: 7,
  RowsAdd: 8,
  RowsRem: 9,
  RowPr: 10,
  /** What belongs to the move that is being reviewed. Never listed. */
  MoveMark: 11,
  /** The marks of that move, which the revision tracker handles itself. Never listed. */
  MoveMarkRemove: 12,
} as const
export type c_oZylRevisionsChangeType = (typeof c_oZylRevisionsChangeType)[keyof typeof c_oZylRevisionsChangeType]

interface RevisionBase {
  readonly userId: string
  readonly userName: string
  /** In ms since 1970, UTC. */
  readonly date: number
  readonly moveType: c_oZylRevisionsMove
  /** Both places of a move have its name. */
  readonly moveName?: string
}

interface RevisionInParagraph extends RevisionBase {
  readonly element: CParagraph
  readonly start: CParagraphContentPos
  readonly end: CParagraphContentPos
}

/** Text was added or removed. */
interface TextRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.TextAdd | typeof c_oZylRevisionsChangeType.TextRem
  /** Pieces of text, and between them the drawings. */
  readonly value: readonly (string | CRunElement)[]
}

/** The paragraph's end was added or removed. */
interface ParagraphMarkRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.ParaAdd | typeof c_oZylRevisionsChangeType.ParaRem
}

interface TextPropsRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.TextPr
  /** The properties that have changed. */
  readonly value: Readonly<CRunProps>
}

interface ParagraphPropsRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.ParaPr
  /** The properties that have changed. */
  readonly value: Readonly<CParagraphProps>
}

export interface TableRevision extends RevisionBase {
  readonly kind:
    | typeof c_oZylRevisionsChangeType.TablePr
    | typeof c_oZylRevisionsChangeType.RowsAdd
    | typeof c_oZylRevisionsChangeType.RowsRem
    | typeof c_oZylRevisionsChangeType.RowPr
  readonly element: CDocElementBase
  /** Rows of the table, the last one included. */
  readonly start: number
  readonly end: number
}

/** One tracked change, as reviews list it. */
export type Revision = TextRevision | ParagraphMarkRevision | TextPropsRevision | ParagraphPropsRevision | TableRevision

/** They say the same of the same place. */
export function isSameRevision(a: Revision, b: Revision): boolean {
  return (
    a.element === b.element &&
    a.kind === b.kind &&
    a.userId === b.userId &&
    a.userName === b.userName &&
    a.date === b.date &&
    a.moveType === b.moveType &&
    a.moveName === b.moveName &&
    isSamePlace(a.start, b.start) &&
    isSamePlace(a.end, b.end) &&
    isSameValue('value' in a ? a.value : undefined, 'value' in b ? b.value : undefined)
  )
}

function isSamePlace(a: Revision['start'], b: Revision['start']): boolean {
  return typeof a === 'number' || typeof b === 'number' ? a === b : a.compare(b) === 0
}

type RevisionValue = Extract<Revision, { readonly value: unknown }>['value'] | undefined

function isSameValue(a: RevisionValue, b: RevisionValue): boolean {
  if (a === b) return true
  if (a instanceof CRunProps) return b instanceof CRunProps && a.isEqual(b)
  if (a instanceof CParagraphProps) return b instanceof CParagraphProps && a.isEqual(b)
  if (!Array.isArray(a) || !Array.isArray(b)) return false
  return a.length === b.length && a.every((piece, i) => piece === b[i])
}
