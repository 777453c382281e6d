import { c_oZylRestrictionType } from '../base/constants/restriction-type'
import { onResetEngine } from '../base/reset-engine'
import { userColorFromText } from '../base/user-color'
import type { DocumentEditor } from './document-io/document-editor'

/** One connection of a user who has the document open. */
export interface EngineUser {
  /** The connection's id. */
  zyl_getId(): string
  /** The user's id, the same in all of his connections. */
  zyl_getIdOriginal(): string
  /** As it is stored, with the group. */
  zyl_getUserName(): string
  zyl_getColor(): string
  /** False once the connection is gone. */
  zyl_getState(): boolean
  /** Whether the user only looks. */
  zyl_getView(): boolean
}

/** By the ids of their connections. */
type Participants = ReadonlyMap<string, EngineUser>

declare module './event-registry' {
  interface EngineEvents {
    /** Who has the document open. Comes before an opened document counts as ready. */
    zyl_onAuthParticipantsChanged: [users: Participants]
    /** Somebody has come or gone. */
    zyl_onParticipantsChanged: [users: Participants]
    /** Somebody's connection is another one, or is gone. */
    zyl_onConnectionStateChanged: [user: EngineUser]
    /** What the user changes from now on reaches nobody. */
    zyl_onCoAuthoringDisconnect: []
    /** An undo was refused: others have gone on from there. */
    zyl_OnTryUndoInFastCollaborative: []
  }
}

/** How the changes of others are marked in a text. */
export const c_oZylCollaborativeMarksShowType = { None: 0, All: 1, LastChanges: 2 } as const
export type CollaborativeMarksShowType =
  (typeof c_oZylCollaborativeMarksShowType)[keyof typeof c_oZylCollaborativeMarksShowType]

/** Knows who works on the open document. */
export interface CoEditingSession {
  /** The document is about to count as open: tells the editor who has it. */
  join(editor: DocumentEditor): void
}

/** Without a server, the user is alone. */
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

/** A server's session takes the place of the one that knows only the user himself. */
export function useCoEditing(session: CoEditingSession): void {
  coEditingSession = session
}

onResetEngine(() => useCoEditing(onlyUser))
