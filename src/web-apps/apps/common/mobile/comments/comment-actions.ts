/** Actions of the user on comments. The records are updated when the engine reports the change. */
import type { EngineComment } from '../../../../../engine/common/editor/comments/comment-data'
import type { ApplicationServices } from '../services/application-services'
import type { CommentRecord, ReplyRecord } from '../stores/comments-store'
import { buildCommentData, commentEditorOf, newCommentData } from './comment-records'

type CommentServices = Pick<ApplicationServices, 'editorApi' | 'stores' | 'notifications' | 'dialogs' | 'translation'>

/** Adds a comment, and returns whether that succeeded. If the engine refuses the comment, it tells the user why. */
export function addComment(services: CommentServices, text: string): boolean {
  const editor = commentEditorOf(services)
  if (!editor || text === '') return false
  // A refused comment ends here, so that 'viewcomment' is triggered only for one that was added,
  // and the writing screen stays open with its text.
  if (!editor.zyl_addComment(newCommentData(editor.commentDataClass, services.stores, text))) return false
  services.notifications.trigger('viewcomment')
  return true
}

/**
 * White space around the text is dropped here, whereas new comments and replies are passed on as
 * typed.
 */
export function editComment(services: CommentServices, comment: CommentRecord, text: string): boolean {
  return changeComment(services, { ...comment, comment: text.trim() })
}

/**
 * The reply isn't put in the record, since it has no `ind` yet. It is appended to the engine's
 * data after the existing replies, and so becomes the last one.
 */
export function addReply(services: CommentServices, comment: CommentRecord, text: string): boolean {
  const { stores } = services
  return changeComment(services, comment, (data, type) => data.zyl_addReply(newCommentData(type, stores, text)))
}

export function editReply(
  services: CommentServices,
  comment: CommentRecord,
  { ind }: ReplyRecord,
  text: string,
): boolean {
  // Replies are matched by `ind`, not by their place in the array. The two differ if the engine
  // returned nothing for a reply: of the indices 0, 1 and 2 without 1, the record keeps `ind` 0
  // and 2.
  const replies = comment.replies.map(reply => (reply.ind === ind ? { ...reply, reply: text } : reply))
  return changeComment(services, { ...comment, replies })
}

/**
 * Marks a comment as resolved, or opens it again. If resolved comments are hidden, the panel with the comment closes.
 */
export function resolveComment(services: CommentServices, comment: CommentRecord): boolean {
  const { isComments, isResolvedComments } = services.stores.storeApplicationSettings
  // Presentations always show their comments.
  if (isComments || editorType === 'pe') commentEditorOf(services)?.zyl_showComments(isResolvedComments)
  if (!changeComment(services, { ...comment, resolved: !comment.resolved })) return false
  if (!isResolvedComments) services.notifications.trigger('closeviewcomment')
  return true
}

export async function deleteComment(services: CommentServices, { uid }: CommentRecord): Promise<void> {
  if (await confirmsDeletion(services, 'Comment')) commentEditorOf(services)?.zyl_removeComment(uid)
}

export async function deleteReply(
  services: CommentServices,
  comment: CommentRecord,
  { ind }: ReplyRecord,
): Promise<void> {
  if (!(await confirmsDeletion(services, 'Reply'))) return
  // A reply is deleted by sending the comment without it: of the replies 0, 1 and 2, deleting 1
  // sends 0 and 2.
  changeComment(services, { ...comment, replies: comment.replies.filter(reply => reply.ind !== ind) })
}

async function confirmsDeletion(
  { dialogs, translation }: CommentServices,
  kind: 'Comment' | 'Reply',
): Promise<boolean> {
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  const answer = await dialogs.ask({
    title: text(`textDelete${kind}`),
    text: text(`textMessageDelete${kind}`),
    answers: [{ text: text('textCancel') }, { text: text('textOk'), isBold: true }],
  })
  // The answer is the index in `answers`: 0 is cancel and 1 is OK, so their order matters. Any
  // other result also deletes nothing.
  return answer === 1
}

type Complete = (data: EngineComment, type: new () => EngineComment) => void

/**
 * Sends the whole comment, not just the difference, so `record` must hold all replies that should
 * remain. `complete` can add to the data before it is sent. Returns false without an editor, and
 * counts any engine result but true as a refusal.
 */
function changeComment(services: CommentServices, record: CommentRecord, complete?: Complete): boolean {
  const editor = commentEditorOf(services)
  if (!editor) return false
  const data = buildCommentData(editor.commentDataClass, record)
  complete?.(data, editor.commentDataClass)
  return editor.zyl_changeComment(record.uid, data) === true
}
