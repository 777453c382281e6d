/*
 * Offers the actions on a comment or reply in a menu and runs the chosen one. Each menu is a list
 * of rows, from which `chooseFrom` drops those that aren't offered before it asks the user.
 * Editing and replying only open a screen through the comments store, while resolving and deleting
 * go to `comment-actions`.
 */
import type { ApplicationServices } from '../services/application-services'
import { hasCommands } from '../services/has-commands'
import { isWritten, type CommentRecord, type ReplyRecord } from '../stores/comments-store'
import { deleteComment, deleteReply, resolveComment } from './comment-actions'

interface MenuRow {
  readonly text: string
  readonly isOffered: boolean
  readonly isDestructive?: boolean
  run(): unknown
}

interface NoteCommands {
  zyl_isOnlyText(id: string): boolean
}

/** Opens a menu with the available actions for a comment. */
export function openCommentMenu(services: ApplicationServices, comment: CommentRecord): Promise<void> {
  const { storeComments } = services.stores
  const { editable, removable, resolved } = comment
  const editor = services.editorApi.get()
  // In an editor without this command the result is false, and a removable comment can then be
  // deleted only if `isWritten` accepts it.
  const isOnlyText = hasCommands<NoteCommands>(editor, 'zyl_isOnlyText') && editor.zyl_isOnlyText(comment.uid)
  return chooseFrom(services, [
    { text: 'textEdit', isOffered: editable, run: () => storeComments.openEditComment(true, comment) },
    {
      text: resolved ? 'textReopen' : 'textResolve',
      isOffered: editable,
      run: () => resolveComment(services, comment),
    },
    { text: 'textAddReply', isOffered: true, run: () => storeComments.openAddReply(true, comment) },
    {
      text: 'textDeleteComment',
      isOffered: removable && (isOnlyText || isWritten(comment)),
      isDestructive: true,
      run: () => deleteComment(services, comment),
    },
  ])
}

export function openReplyMenu(
  services: ApplicationServices,
  comment: CommentRecord,
  reply: ReplyRecord,
): Promise<void> {
  const { storeComments } = services.stores
  const { editable, removable } = reply
  return chooseFrom(services, [
    { text: 'textEdit', isOffered: editable, run: () => storeComments.openEditReply(true, comment, reply) },
    {
      text: 'textDeleteReply',
      isOffered: removable,
      isDestructive: true,
      // The whole comment is needed too, because the engine gets it again without the reply.
      run: () => deleteReply(services, comment, reply),
    },
  ])
}

async function chooseFrom({ dialogs, translation }: ApplicationServices, rows: readonly MenuRow[]): Promise<void> {
  const text = (name: string) => translation.t(`Common.Collaboration.${name}`)
  // The index in the answer counts the offered rows, so it must be looked up in this list. If a
  // reply may be removed but not edited, index 0 is "textDeleteReply" here, but "textEdit" in
  // `rows`.
  const offered = rows.filter(({ isOffered }) => isOffered)
  const [group, index] =
    (await dialogs.chooseAction([
      offered.map(({ text: name, isDestructive = false }) => ({ text: text(name), isDestructive })),
      [{ text: text('textCancel'), isBold: true }],
    ])) ?? []
  // Group 1 is the cancel button. Without an answer, both values are undefined and nothing runs.
  if (group === 0 && index !== undefined) offered[index]?.run()
}
