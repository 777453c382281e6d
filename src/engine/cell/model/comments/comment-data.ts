import { bool, int32, later, list, nested, record, string, type AnyRecord } from '../../../common/base/records/records'
import { CommentCoords } from './comment-coords'

/** A comment on a cell or on the whole workbook, or a reply to a comment. */
export class CommentData extends record({
  id: string,
  /** Column of the cell, or undefined for a comment on the workbook. */
  column: int32,
  /** Row of the cell, or undefined for a comment on the workbook. */
  row: int32,
  /** Position of the box that shows the comment. Replies have none. */
  coords: nested(CommentCoords),
  /** Id of the comment to which this one replies. */
  parentId: string,
  /** Level in the discussion: 0 for a comment, 1 for a reply to it. */
  level: int32.default(0),
  text: string,
  /** Local time at which the comment was written, in ms since 1970, as a decimal text. */
  time: string,
  /** Time at which the comment was written, in UTC, in ms since 1970, as a decimal text. */
  utcTime: string,
  userId: string,
  userName: string,
  /** Id of the service with which the author is registered. */
  providerId: string,
  quoteText: string,
  guid: string,
  solved: bool.default(false),
  /** Whether the comment is on the whole workbook. */
  document: bool.default(false),
  replies: list(later((): AnyRecord => CommentData)),
}) {
  declare replies: readonly Readonly<CommentData>[] | undefined
}
