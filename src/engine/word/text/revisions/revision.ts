import { hasSameItems } from '../../../common/base/same-items'
import type { CDocElementBase } from '../paragraph/doc-element-base'
import type { CParagraph } from '../paragraph/paragraph'
import type { CParagraphContentPos } from '../cursor/content-pos'
import { CParagraphProps } from '../props/paragraph-props'
import type { c_oZylRevisionsMove } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'

/** Kinds of tracked changes. Also used as a filter that says which changes to accept or reject. */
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
  /** Text of the move that is being reviewed. Only a filter, never the kind of a listed change. */
  MoveMark: 11,
  /** Marks of the move that is being reviewed. Only a filter, never the kind of a listed change. */
  MoveMarkRemove: 12,
} as const
export type c_oZylRevisionsChangeType = (typeof c_oZylRevisionsChangeType)[keyof typeof c_oZylRevisionsChangeType]

interface RevisionBase {
  readonly userId: string
  readonly userName: string
  /** Time of the change, in ms since 1970, UTC. */
  readonly date: number
  readonly moveType: c_oZylRevisionsMove
  /** Name that both places of a move share. */
  readonly moveName?: string
}

interface RevisionInParagraph extends RevisionBase {
  readonly element: CParagraph
  readonly start: CParagraphContentPos
  readonly end: CParagraphContentPos
}

/** Added or removed text. */
interface TextRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.TextAdd | typeof c_oZylRevisionsChangeType.TextRem
  /** Pieces of text, with the drawings and equations between them. */
  readonly value: readonly (string | CRunElement)[]
}

/** Added or removed end of a paragraph. */
interface ParagraphMarkRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.ParaAdd | typeof c_oZylRevisionsChangeType.ParaRem
  /** Run with the paragraph mark. When paragraphs are joined, another mark can take its place. */
  readonly markRun: CTextRun
}

interface TextPropsRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.TextPr
  /** Properties that have changed, with their new values. */
  readonly value: Readonly<CRunProps>
}

interface ParagraphPropsRevision extends RevisionInParagraph {
  readonly kind: typeof c_oZylRevisionsChangeType.ParaPr
  /** Properties that have changed, with their new values. */
  readonly value: Readonly<CParagraphProps>
}

export interface TableRevision extends RevisionBase {
  readonly kind:
    | typeof c_oZylRevisionsChangeType.TablePr
    | typeof c_oZylRevisionsChangeType.RowsAdd
    | typeof c_oZylRevisionsChangeType.RowsRem
    | typeof c_oZylRevisionsChangeType.RowPr
  readonly element: CDocElementBase
  /** Index of the first affected row. */
  readonly start: number
  /** Index of the last affected row. */
  readonly end: number
}

/** A tracked change, as reviews list it. */
export type Revision = TextRevision | ParagraphMarkRevision | TextPropsRevision | ParagraphPropsRevision | TableRevision

/** Whether both describe the same change at the same place. */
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
    ('markRun' in a ? a.markRun : undefined) === ('markRun' in b ? b.markRun : undefined) &&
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
  return hasSameItems(a, b)
}
