/** Converts comments of the engine to records for the screens, and back. */
import { UserInfoParser } from '../../../../../engine/common/base/user-info-parser'
import { userColorFromText } from '../../../../../engine/common/base/user-color'
import type { CommentCommands } from '../../../../../engine/common/editor/comments/comment-commands'
import type { EditorBase } from '../../../../../engine/common/editor/editor-base'
import type { EngineComment } from '../../../../../engine/common/editor/comments/comment-data'
import type { ApplicationServices, Stores } from '../services/application-services'
import { hasCommands } from '../services/has-commands'
import type { CommentFields, CommentRecord, ReplyRecord } from '../stores/comments-store'
import { localTimeText, readCommentTime, utcTimeText } from './comment-times'

/**
 * Returns the editor with its commands for comments. Returns undefined if it doesn't exist yet, or if the document
 * can't have comments.
 */
export function commentEditorOf({
  editorApi,
}: Pick<ApplicationServices, 'editorApi'>): (EditorBase & CommentCommands) | undefined {
  const editor = editorApi.get()
  return hasCommands<CommentCommands>(editor, 'zyl_addComment') ? editor : undefined
}

/** Id and name of a user, by which the user's own comments are recognised. */
export interface CommentOwner {
  /** Empty if the host doesn't provide an id. */
  readonly id: string
  /** Name as it is stored in comments. */
  readonly name: string
}

type CommentStores = Pick<Stores, 'users' | 'storeAppOptions'>

/** Converts a comment to a record. `owner` is undefined if the current user isn't known yet. */
export function readComment(stores: CommentStores, comment: EngineComment, owner?: CommentOwner): CommentRecord {
  const uid = comment.zyl_getId()
  return {
    uid,
    groupName: groupOf(uid),
    unattached: comment.zyl_getDocumentFlag?.() ?? false,
    ...readFields(stores, comment, owner),
  }
}

/** Returns all fields of a record that can change later. */
export function readFields(stores: CommentStores, comment: EngineComment, owner?: CommentOwner): CommentFields {
  const count = comment.zyl_getRepliesCount()
  return {
    ...readAuthor(stores, comment, owner),
    comment: comment.zyl_getText(),
    quote: comment.zyl_getQuoteText(),
    resolved: comment.zyl_getSolved(),
    replies: Array.from({ length: count }, (_, ind) => comment.zyl_getReply(ind)).flatMap((reply, ind) =>
      reply ? { ...readAuthor(stores, reply, owner), ind, reply: reply.zyl_getText() } : [],
    ),
    hide: !UserInfoParser.canViewComment(comment.zyl_getUserName()),
  }
}

function readAuthor({ users, storeAppOptions }: CommentStores, comment: EngineComment, owner?: CommentOwner) {
  const [userId, userName] = [comment.zyl_getUserId(), comment.zyl_getUserName()]
  const parsedName = UserInfoParser.getParsedName(userName)
  const { canEditComments, canDeleteComments } = storeAppOptions
  // If neither the comment nor the user has an id, the names are compared.
  const isOwn = owner !== undefined && owner.id === userId && (userId !== '' || owner.name === userName)
  const isDated = comment.zyl_getTime() !== '' || comment.zyl_getHollowMereTime() !== ''
  return {
    userId,
    userName,
    parsedName,
    userColor: users.searchUserById(userId)?.zyl_getColor() ?? userColorFromText(userId || userName),
    userInitials: users.getInitials(parsedName),
    time: isDated ? readCommentTime(comment).getTime() : undefined,
    editable: (canEditComments || isOwn) && UserInfoParser.canEditComment(userName),
    removable: (canDeleteComments || isOwn) && UserInfoParser.canDeleteComment(userName),
  }
}

/**
 * Returns the group of a comment in a workbook: the id of its sheet, or "doc" for a comment on the whole workbook,
 * which is listed with every sheet. Comments in other documents have no group.
 */
function groupOf(uid: string): string | undefined {
  if (uid.startsWith('doc_')) return 'doc'
  return /^(sheet[\d_]+)_/.exec(uid)?.[1]
}

type CommentType = CommentCommands['commentDataClass']

/**
 * Converts a complete record to a comment for the engine. The caller makes changes either in the record or in the
 * returned comment.
 */
export function buildCommentData(type: CommentType, record: CommentRecord): EngineComment {
  const data = new type()
  data.zyl_putText(record.comment)
  data.zyl_putQuoteText(record.quote)
  putAuthor(data, record)
  data.zyl_putSolved(record.resolved)
  data.zyl_putDocumentFlag?.(record.unattached)
  for (const reply of record.replies) data.zyl_addReply(buildReply(type, reply))
  return data
}

function buildReply(type: CommentType, reply: ReplyRecord): EngineComment {
  const data = new type()
  data.zyl_putText(reply.reply)
  putAuthor(data, reply)
  return data
}

function putAuthor(data: EngineComment, { userId, userName, time }: CommentRecord | ReplyRecord): void {
  putWriting(data, { id: userId, name: userName }, time === undefined ? undefined : new Date(time))
}

function putWriting(data: EngineComment, author: CommentOwner, date: Date | undefined): void {
  if (date) {
    data.zyl_putTime(localTimeText(date))
    data.zyl_putHollowMereTime(utcTimeText(date))
  }
  data.zyl_putUserId(author.id)
  data.zyl_putUserName(author.name)
}

/** Creates a comment or reply of the current user, with the current time. */
export function newCommentData(type: CommentType, { users, storeAppOptions }: CommentStores, text: string) {
  const user = users.currentUser ?? users.setCurrentUser(storeAppOptions.user.id)
  const { id, name, group } = storeAppOptions.user
  const data = new type()
  data.zyl_putText(text)
  putWriting(
    data,
    { id: user?.zyl_getIdOriginal() ?? id, name: user?.zyl_getUserName() ?? UserInfoParser.storedName(group, name) },
    new Date(),
  )
  return data
}
