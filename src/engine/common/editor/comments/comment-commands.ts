import type { EngineComment } from './comment-data'

declare module '../event-registry' {
  interface EngineEvents {
    /** The user has written this one just now. */
    zyl_onAddComment: [id: string, comment: EngineComment]
    /** These have come otherwise: with a document, by a paste or an undo. */
    zyl_onAddComments: [comments: readonly EngineComment[]]
    zyl_onRemoveComment: [id: string]
    zyl_onRemoveComments: [ids: readonly string[]]
    zyl_onChangeCommentData: [id: string, comment: EngineComment]
    /** These are about what the cursor or the selection has come to: the current one first, then the innermost. */
    zyl_onShowComment: [ids: readonly string[]]
    /** None is about the place of the cursor any more. */
    zyl_onHideComment: []
  }
}

/** What the screens do with comments, in every editor. Restrictions can refuse what changes one: that answers undefined. */
export interface CommentCommands {
  /** Of the data that the commands take. */
  readonly commentDataClass: new () => EngineComment

  /** Whether a comment can be written about what is selected. */
  zyl_canAddComment(): boolean
  /** Answers whether there is a new comment now. Where not, the user has been told why. */
  zyl_addComment(comment: EngineComment): boolean | undefined
  /** All that it says is new, its answers included. What the screens don't know stays. Answers as `zyl_addComment`. */
  zyl_changeComment(id: string, comment: EngineComment): boolean | undefined
  zyl_removeComment(id: string): boolean | undefined

  /** Selects what the comment is about. */
  zyl_selectComment(id: string): void
  /** Makes it the current one and brings it into sight. The flag has no meaning. */
  zyl_showComment(id: string, flag?: boolean): void
  /** Marks in the document what is commented; with `withSolved` also where that is settled. */
  zyl_showComments(withSolved: boolean): void
  zyl_hideComments(): void
  /** What `zyl_onShowComment` names now. */
  zyl_getCommentsHere(): readonly string[]
}
