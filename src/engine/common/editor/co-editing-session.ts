import { c_oZylRestrictionType } from '../base/constants/restriction-type'
import { onResetEngine } from '../base/reset-engine'
import { userColorFromText } from '../base/user-color'
import type { DocumentEditor } from './document-io/document-editor'

/** Connection of a user who has the document open. */
export interface EngineUser {
  /** Returns the id of the connection. */
  zyl_getId(): string
  /** Returns the id of the user, which is the same for all connections of that user. */
  zyl_getIdOriginal(): string
  /** Returns the name as it is stored, including the group. */
  zyl_getUserName(): string
  zyl_getColor(): string
  /** Whether the connection is still open. */
  zyl_getState(): boolean
  /** Whether the user has opened the document only for viewing. */
  zyl_getView(): boolean
}

/** Users by the ids of their connections. */
type Participants = ReadonlyMap<string, EngineUser>

declare module './event-registry' {
  interface EngineEvents {
    /** Raised with all users of a document just before the opened document counts as ready. */
    zyl_onAuthParticipantsChanged: [users: Participants]
    /** Raised when another user has opened or left the document. */
    zyl_onParticipantsChanged: [users: Participants]
    /** Raised when the connection of a user has changed or closed. */
    zyl_onConnectionStateChanged: [user: EngineUser]
    /** Raised when the connection to other users is lost, so that they don't receive further changes. */
    zyl_onCoAuthoringDisconnect: []
    /** Raised when an undo was refused because other users have made changes that depend on the undone one. */
    zyl_OnTryUndoInFastCollaborative: []
  }
}

/** Choices for marking the changes of other users in a text. */
export const c_oZylCollaborativeMarksShowType = { None: 0, All: 1, LastChanges: 2 } as const
export type CollaborativeMarksShowType =
  (typeof c_oZylCollaborativeMarksShowType)[keyof typeof c_oZylCollaborativeMarksShowType]

/** Keeps track of the users who work on the open document. */
export interface CoEditingSession {
  /**
   * Called when a document has been opened, just before `zyl_onDocumentContentReady`. Tells the editor which users have
   * it open.
   */
  join(editor: DocumentEditor): void
}

/** Session without a server, in which the user is alone. */
const onlyUser: CoEditingSession = {
  join(editor) {
    const { id, name } = editor.user
    const isView = Boolean(editor.zyl_getRestrictions() & c_oZylRestrictionType.View)
    const user: EngineUser = {
      zyl_getId: () => id,
      zyl_getIdOriginal: () => id,
      zyl_getUserName: () => name,
      zyl_getColor: () => userColorFromText(id || name),
      zyl_getState: () => true,
      zyl_getView: () => isView,
    }
    editor.raise('zyl_onAuthParticipantsChanged', new Map([[id, user]]))
  },
}

export let coEditingSession = onlyUser

/** Sets the session of a server, which replaces the default one with a single user. */
export function useCoEditingSession(session: CoEditingSession): void {
  coEditingSession = session
}

onResetEngine(() => useCoEditingSession(onlyUser))
