/*
 * Builds two reports for scripts, one of comments and one of tracked changes, as objects with a
 * list of entries per author. Each report first puts its entries in order and then passes them to
 * `groupByAuthor`, which keeps that order within an author. Sorting therefore has to happen before
 * grouping.
 */
import { UserInfoParser } from '../../common/base/user-info-parser'
import type { Document } from '../document/document'
import type { DocCommentData } from '../text/marks/doc-comment'
import type { CDocElementBase } from '../text/paragraph/doc-element-base'
import type { Revision } from '../text/revisions/revision'
import { c_oZylRevisionsChangeType } from '../text/revisions/revision'
import { Table } from '../tables/table'
import { wrapObject } from './api-object'

type Report = Readonly<Record<string, readonly unknown[]>>

/** Groups entries by author. A map is used because any text can be an author's name. */
function groupByAuthor(entries: readonly (readonly [author: string, entry: object])[]): Report {
  const groups = new Map<string, object[]>()
  for (const [author, entry] of entries) {
    const group = groups.get(author)
    if (group) group.push(entry)
    else groups.set(author, [entry])
  }
  // `Object.fromEntries` defines plain own properties, so even a name like `__proto__` becomes an
  // ordinary key. Names that are whole numbers are listed before the others, as in any object.
  return Object.fromEntries(groups)
}

/** Returns all comments that the user can see, grouped by author, in reading order. */
export function getCommentsReport({ comments }: Document): Report {
  const seen = comments.items.filter(({ data }) => UserInfoParser.canViewComment(data.UserName ?? ''))
  // Sorting a copy leaves the document's own list as it is. Two comments without a place give
  // Infinity - Infinity = NaN, which sorting treats as 0, so they keep their order.
  const ordered = seen.toSorted((a, b) => placeOf(a) - placeOf(b))
  // A reply directly follows its comment here but is filed under its own author, so a thread can
  // be spread over several lists.
  return groupByAuthor(
    ordered.flatMap(({ data }) => [
      [
        data.UserName ?? '',
        { ...describe(data), IsAnswer: false, QuoteText: data.QuoteText ?? '', IsSolved: data.IsSolved === true },
      ] as const,
      ...(data.Replies ?? []).map(reply => [reply.UserName ?? '', { ...describe(reply), IsAnswer: true }] as const),
    ]),
  )
}

/** Returns the position of a comment. Comments without a place in the text come last. */
const placeOf = ({ index }: { readonly index: number }): number => (index < 0 ? Infinity : index)

function describe({ Text = '', Time = '', UtcTime = '' }: Readonly<DocCommentData>): object {
  // A missing or unreadable UTC time makes `parseInt` return NaN, which is reported as 0.
  return { CommentMessage: Text, Date: Time, DateUTC: Number.parseInt(UtcTime, 10) || 0 }
}

const { TextAdd, TextRem, ParaAdd, ParaRem, TextPr, ParaPr, RowsAdd, RowsRem, TablePr } = c_oZylRevisionsChangeType
const revisionNames: ReadonlyMap<number, string> = new Map<number, string>([
  [TextAdd, 'TextAdd'],
  [TextRem, 'TextRem'],
  [ParaAdd, 'ParaAdd'],
  [ParaRem, 'ParaRem'],
  [TextPr, 'TextPr'],
  [ParaPr, 'ParaPr'],
  [RowsAdd, 'RowsAdd'],
  [RowsRem, 'RowsRem'],
  [TablePr, 'TablePr'],
])

/** Returns all tracked changes, grouped by author, in reading order. */
export function getReviewReport(document: Document): Report {
  const { revisions, paragraphs, otherParagraphs } = document
  // A set keeps the first insertion, so a table is reported once, before its first paragraph,
  // however many paragraphs it contains.
  const elements = new Set<CDocElementBase>()
  for (const paragraph of [...paragraphs, ...otherParagraphs]) {
    // Changes of table rows come before those of the text in them.
    for (const table of tablesAround(paragraph).toReversed()) elements.add(table)
    elements.add(paragraph)
  }
  const found = [...elements].flatMap(element => revisions.getRevisions(element))
  return groupByAuthor(found.map(revision => [revision.userName, describeRevision(revision)] as const))
}

function tablesAround({ parent }: CDocElementBase): readonly Table[] {
  const tables: Table[] = []
  // Climbs outwards, so the innermost table comes first. The caller reverses the list to report
  // outer tables before nested ones.
  for (let owner = ownerOf(parent); owner; owner = ownerOf(owner.parent)) tables.push(owner)
  return tables
}

function ownerOf(parent: CDocElementBase['parent']): Table | undefined {
  // `Object()` turns a missing owner into an empty object, so the `in` test on the next line can't
  // throw.
  const owner: object | undefined = parent && 'owner' in parent ? Object(parent.owner) : undefined
  const table: unknown = owner && 'table' in owner ? owner.table : undefined
  return table instanceof Table ? table : undefined
}

function describeRevision(revision: Revision): object {
  const { kind, date, element } = revision
  const isText = kind === TextAdd || kind === TextRem
  // `value` can also hold pieces that aren't strings. The first string is reported, and other
  // kinds of change get no `Value` at all.
  const [first] = isText ? revision.value.filter(piece => typeof piece === 'string') : []
  return {
    Type: revisionNames.get(kind) ?? 'Unknown',
    ...(isText && { Value: first ?? '' }),
    Date: date,
    ReviewedElement: wrapObject(element),
  }
}
