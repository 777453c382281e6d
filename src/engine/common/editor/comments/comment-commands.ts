import { registerCommands } from '../command-table'
import type { EditorBase } from '../editor-base'
import type { EngineComment } from './comment-data'

declare module '../event-registry' {
  interface EngineEvents {
    /** Raised when the user has just written a comment. */
    zyl_onAddComment: [id: string, comment: EngineComment]
    /** Raised when comments have appeared in another way: with a document, by a paste or by undo. */
    zyl_onAddComments: [comments: readonly EngineComment[]]
    zyl_onRemoveComment: [id: string]
    zyl_onRemoveComments: [ids: readonly string[]]
    zyl_onChangeCommentData: [id: string, comment: EngineComment]
    /**
     * Raised when the cursor or the selection has reached comments. The current comment comes first, then the innermost
     * one.
     */
    zyl_onShowComment: [ids: readonly string[]]
    /** Raised when there is no comment at the cursor any more. */
    zyl_onHideComment: []
  }
}

/**
 * Commands for comments, which are the same in all editors. Commands that change a comment return undefined if a
 * restriction forbids them.
 */
export interface CommentCommands {
  /** Class of the data that the commands take. */
  readonly commentDataClass: new () => EngineComment

  /** Whether a comment on the selection can be added. */
  zyl_canAddComment(): boolean
  /** Returns whether the comment was added. If not, the user has been told why. */
  zyl_addComment(comment: EngineComment): boolean | undefined
  /**
   * Replaces the content of a comment, including its replies. Data that the interface doesn't know is kept. Returns
   * whether the comment was changed. If not, the user has been told why.
   */
  zyl_changeComment(id: string, comment: EngineComment): boolean | undefined
  zyl_removeComment(id: string): boolean | undefined

  /** Selects the content that the comment is about. */
  zyl_selectComment(id: string): void
  /** Makes the comment the current one and scrolls to it. `flag` is ignored. */
  zyl_showComment(id: string, flag?: boolean): void
  /** Marks commented content in the document. Resolved comments are included if `withSolved` is true. */
  zyl_showComments(withSolved: boolean): void
  zyl_hideComments(): void
  /** Returns the ids of the comments at the cursor or the selection, as reported by `zyl_onShowComment`. */
  zyl_getCommentsHere(): readonly string[]
}

/** Commands that choose which comments are marked, and find those at the cursor. */
export type CommentDisplayCommands = Pick<
  CommentCommands,
  'zyl_showComments' | 'zyl_hideComments' | 'zyl_getCommentsHere'
>

interface CommentedEditor extends EditorBase {
  readonly comments: {
    display(isOn: boolean, showsSolved?: boolean): void
    getCommentsHere(): readonly string[]
  }
}

export function registerCommentDisplayCommands(editorClass: { readonly prototype: CommentedEditor }): void {
  registerCommands(editorClass, 'none', {
    zyl_showComments: ({ comments }: CommentedEditor, withSolved: boolean): void => comments.display(true, withSolved),
    zyl_hideComments: ({ comments }: CommentedEditor): void => comments.display(false),
    zyl_getCommentsHere: ({ comments }: CommentedEditor): readonly string[] => comments.getCommentsHere(),
  })
}
