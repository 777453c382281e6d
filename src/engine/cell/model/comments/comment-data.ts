import { bool, int32, later, list, nested, record, string, type AnyRecord } from '../../../common/base/records/records'
import { CommentCoords } from './comment-coords'

/** What somebody wrote about a cell, or about the whole workbook. Replies are of the same kind. */
export class CommentData extends record({
  id: string,
  /** Unset for a comment on the workbook. */
  column: int32,
  row: int32,
  /** Of the box in which the comment is shown; replies have none. */
  coords: nested(CommentCoords),
  /** Of the comment that this one answers. */
  parentId: string,
  /** How many comments it answers, directly or not. */
  level: int32.default(0),
  text: string,
  /** When it was written, in ms since 1970, by the clock of the place. Decimal, as the screens have it. */
  time: string,
  /** The same in UTC. */
  utcTime: string,
  userId: string,
  userName: string,
  /** Where the author is registered. */
  providerId: string,
  quoteText: string,
  guid: string,
  solved: bool.default(false),
  /** It is about the whole workbook. */
  document: bool.default(false),
  replies: list(later((): AnyRecord => CommentData)),
}) {
  declare replies: readonly Readonly<CommentData>[] | undefined
}
