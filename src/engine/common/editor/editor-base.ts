import { c_oZylError, type ErrorId, type ErrorLevel } from '../base/constants/error-ids'
import { c_oZylRestrictionType, type RestrictionType } from '../base/constants/restriction-type'
import { setEditorSkin } from '../graphics/editor-skin'
import { EventRegistry } from './event-registry'

/** What a command does to the document. Restrictions leave only some of it. */
export type CommandEffect = 'none' | 'comment' | 'fillForm' | 'edit'

/** What the command object asks of its document's undo history. */
export interface EditorHistory {
  canUndo(): boolean
  canRedo(): boolean
  undo(): unknown
  redo(): unknown
  /** Names the state that the document is in: the last change that holds, undefined before the first. */
  readonly currentState: object | undefined
  /** The state that was sent last; undefined is the one before the first change. */
  sentState: object | undefined
  /** While it is there, all actions become one undo step, which it stands for. */
  heldStep: object | undefined
  /** The document is in the middle of what was one held step. It was saved there, so undo and redo can stop there. */
  readonly isInHeldStep: boolean
}

/**
 * The base of the three command objects, through which the screens drive an editor. Families of commands come from their
 * own files (see `registerCommands`).
 */
export abstract class EditorBase extends EventRegistry {
  abstract readonly history: EditorHistory

  /** Of the document that the host stores. */
  get documentHistory(): EditorHistory {
    return this.history
  }

  /** The interface's language, such as "en" or "zh-CN". */
  locale = 'en'
  /** Height of the bar that covers the top of the document, in layout pixels. */
  topOffset = 0
  /** Hears of errors in the place of the user, as long as a script runs. */
  errorListener: ((id: ErrorId) => void) | undefined = undefined
  /** The theme as the page gave it last; drawing code takes its colours from `editorSkin`. */
  skin: Readonly<Record<string, string>> = {}

  private restrictions = 0
  private withheldRights: ReadonlySet<CommandEffect> = new Set()
  private isDisconnected = false
  private reported = { canUndo: false, canRedo: false, isModified: false }

  zyl_undo(): void {
    const { history } = this
    if (!history.canUndo()) return
    this.replay(() => {
      do history.undo()
      while (history.isInHeldStep)
    })
  }

  zyl_redo(): void {
    const { history } = this
    if (!history.canRedo()) return
    this.replay(() => {
      do history.redo()
      while (history.isInHeldStep)
    })
  }

  /** From "start" to "off" a button is held down or a slider dragged: all that it changes is one undo step. */
  zyl_setPreviewPhase(phase: 'start' | 'off'): void {
    this.history.heldStep = phase === 'start' ? {} : undefined
  }

  zyl_setLocale(language: string): void {
    this.locale = language
  }

  /** Replaces all restrictions by one, or by what `zyl_getRestrictions` has answered. */
  zyl_setRestriction(restrictions: number): void {
    this.changeRestrictions(restrictions)
  }

  /** Those that hold now, as bits. */
  zyl_getRestrictions(): number {
    return this.restrictions
  }

  zyl_addRestriction(type: RestrictionType): void {
    this.changeRestrictions(this.restrictions | type)
  }

  zyl_removeRestriction(type: RestrictionType): void {
    this.changeRestrictions(this.restrictions & ~type)
  }

  /** What the user may not do, whatever the restrictions leave: who edits a text may still not comment on it. */
  withholdRights(effects: Iterable<CommandEffect>): void {
    this.withheldRights = new Set(effects)
  }

  /** Ends the editing session: from now on the document can only be read. */
  zyl_coAuthoringDisconnect(): void {
    this.isDisconnected = true
    this.reportState()
  }

  /** The document can be edited again: nobody has changed it meanwhile. */
  resumeSession(): void {
    this.isDisconnected = false
    this.reportState()
  }

  /**
   * The colours to draw with, by the names of the page's style sheet, and the theme's type and name. A command object
   * whose view draws in them extends this, so that the view is drawn again.
   */
  zyl_setSkin(skin: Readonly<Record<string, string>>): void {
    this.skin = skin
    setEditorSkin(skin)
    this.raise('zyl_onSkinChanged', skin)
  }

  /** The first argument has no meaning. */
  SetMobileTopOffset(_unused: undefined, offset: number): void {
    this.topOffset = offset
  }

  /** True while the document has changes that were not sent. */
  isDocumentModified(): boolean {
    const { currentState, sentState } = this.documentHistory
    return currentState !== sentState
  }

  /** The document counts as unmodified while it is in this state. */
  markAsSent(state: object | undefined): void {
    this.documentHistory.sentState = state
    this.reportState()
  }

  /** Whether rights and restrictions leave a command with this effect. */
  permits(effect: CommandEffect): boolean {
    if (effect === 'none') return true
    if (this.isReadOnly || this.withheldRights.has(effect)) return false
    const { OnlyComments, OnlyForms } = c_oZylRestrictionType
    if (!(this.restrictions & (OnlyComments | OnlyForms))) return true
    if (effect === 'comment') return Boolean(this.restrictions & OnlyComments)
    return effect === 'fillForm' && Boolean(this.restrictions & OnlyForms)
  }

  /** Tells the user that a restriction forbids what he asked for. */
  refuse(): void {
    this.reportError(c_oZylError.ID.EditingRestrictedError)
  }

  reportError(id: ErrorId, level: ErrorLevel = c_oZylError.Level.Ordinary): void {
    if (this.errorListener) this.errorListener(id)
    else this.raise('zyl_onError', id, level)
  }

  /** Raises the events of the undo and document state that have changed since the last call; every change ends in it. */
  reportState(): void {
    const last = this.reported
    const canUndo = !this.isReadOnly && this.history.canUndo()
    const canRedo = !this.isReadOnly && this.history.canRedo()
    const isModified = this.isDocumentModified()
    this.reported = { canUndo, canRedo, isModified }
    if (canUndo !== last.canUndo || canRedo !== last.canRedo) this.raise('zyl_onUndoStateChanged', canUndo, canRedo)
    if (isModified !== last.isModified) this.raise('zyl_onDocumentStateChanged', isModified)
  }

  /** After undo and redo, the editor lays out and draws what has changed. */
  protected abstract refreshAfterUndoRedo(): void

  private get isReadOnly(): boolean {
    return this.isDisconnected || Boolean(this.restrictions & c_oZylRestrictionType.View)
  }

  /** Takes the document to another state of its history, in one or many steps. */
  protected replay(step: () => void): void {
    if (this.isReadOnly) return this.refuse()
    this.raise('zyl_onBeforeUndoRedo')
    step()
    this.refreshAfterUndoRedo()
    this.raise('zyl_onUndoRedo')
    this.reportState()
  }

  private changeRestrictions(restrictions: number): void {
    if (restrictions === this.restrictions) return
    this.restrictions = restrictions
    this.raise('zyl_onChangeRestrictions', restrictions)
    this.reportState()
  }
}
