import { findLocaleOfUser, neutralLocale, setCurrentLocale } from '../../cell/format/numbers/locales'
import { c_oZylError, type ErrorId, type ErrorLevel } from '../base/constants/error-ids'
import { c_oZylRestrictionType, type RestrictionType } from '../base/constants/restriction-type'
import { setEditorSkin } from '../graphics/editor-skin'
import { RunningPastes } from './clipboard/running-pastes'
import { EventRegistry } from './event-registry'

/** Right that the user needs for a command. Restrictions can take it away. */
export type CommandRight = 'none' | 'comment' | 'fillForm' | 'edit'

/** Undo history of a document, as the command object needs it. */
export interface EditorHistory {
  canUndo(): boolean
  canRedo(): boolean
  undo(): unknown
  redo(): unknown
  /**
   * Identifies the current state of the document by the last change that isn't undone. Undefined before the first
   * change.
   */
  readonly currentState: object | undefined
  /** State that was sent last. Undefined is the state before the first change. */
  sentState: object | undefined
  /** Identifies an undo step that is kept open: while this is set, all actions become part of it. */
  heldStep: object | undefined
  /**
   * Whether the document is in the middle of a step that was kept open. Undo and redo can stop there if the document
   * was saved at that point.
   */
  readonly isInHeldStep: boolean
}

/**
 * Base class of all command objects, through which the interface controls an editor. Most commands are added from
 * separate files (see `registerCommands`).
 */
export abstract class EditorBase extends EventRegistry {
  abstract readonly history: EditorHistory

  /** History of the document that the host stores. */
  get documentHistory(): EditorHistory {
    return this.history
  }

  readonly pastes = new RunningPastes()
  /** Language of the interface, such as "en" or "zh-CN". */
  locale = 'en'
  /** Height of the bar that covers the top of the document, in layout pixels. */
  topOffset = 0
  /** Receives errors instead of the user while a script runs. */
  errorListener: ((id: ErrorId) => void) | undefined = undefined
  /** Last theme that the page has set. Drawing code takes its colours from `editorSkin` instead. */
  skin: Readonly<Record<string, string>> = {}

  private restrictions = 0
  private withheldRights: ReadonlySet<CommandRight> = new Set()
  private isDisconnected = false
  private reported = { canUndo: false, canRedo: false, isModified: false }

  /** Undoes the last step. If something is still being pasted, waits for it, because that is the last step then. */
  zyl_undo(): void {
    this.pastes.runAfter(() => this.undoNow())
  }

  zyl_redo(): void {
    this.pastes.runAfter(() => this.redoNow())
  }

  /** Undoes the last step without waiting for running pastes. */
  undoNow(): void {
    const { history } = this
    if (!history.canUndo()) return
    this.replay(() => {
      do history.undo()
      while (history.isInHeldStep)
    })
  }

  /** Redoes the next step without waiting for running pastes. */
  redoNow(): void {
    const { history } = this
    if (!history.canRedo()) return
    this.replay(() => {
      do history.redo()
      while (history.isInHeldStep)
    })
  }

  /**
   * Joins all changes between "start" and "off" into one undo step, for example while a button is held down or a slider
   * is dragged.
   */
  zyl_setPreviewPhase(phase: 'start' | 'off'): void {
    this.history.heldStep = phase === 'start' ? {} : undefined
  }

  /** Sets the language of the interface, which also determines how numbers and dates are shown and read. */
  zyl_setLocale(language: string): void {
    this.locale = language
    setCurrentLocale(findLocaleOfUser(language) ?? neutralLocale)
  }

  /** Replaces all restrictions by one, or by a value that `zyl_getRestrictions` has returned. */
  zyl_setRestriction(restrictions: number): void {
    this.changeRestrictions(restrictions)
  }

  /** Returns the current restrictions, as a bit mask. */
  zyl_getRestrictions(): number {
    return this.restrictions
  }

  zyl_addRestriction(type: RestrictionType): void {
    this.changeRestrictions(this.restrictions | type)
  }

  zyl_removeRestriction(type: RestrictionType): void {
    this.changeRestrictions(this.restrictions & ~type)
  }

  /**
   * Sets the kinds of commands that the user has no right to, in addition to the restrictions. For example, a user can
   * have the right to edit a text, but not to comment on it.
   */
  withholdRights(rights: Iterable<CommandRight>): void {
    this.withheldRights = new Set(rights)
  }

  /** Ends the editing session. After that, the document is read-only. */
  zyl_coAuthoringDisconnect(): void {
    this.setDisconnected(true)
  }

  /** Makes the document editable again after a disconnect. Only allowed if nobody else has changed it since. */
  resumeSession(): void {
    this.setDisconnected(false)
  }

  /**
   * Sets the colours for drawing, by their names in the page's style sheet, along with the type and name of the theme.
   * Subclasses whose view uses these colours override this method to redraw it.
   */
  zyl_setSkin(skin: Readonly<Record<string, string>>): void {
    this.skin = skin
    setEditorSkin(skin)
    this.raise('zyl_onSkinChanged', skin)
  }

  /** Sets the height of the bar over the document, in layout pixels. The first argument is ignored. */
  SetMobileTopOffset(_unused: undefined, offset: number): void {
    this.topOffset = offset
  }

  /** Whether the document has changes that haven't been sent. */
  isDocumentModified(): boolean {
    const { currentState, sentState } = this.documentHistory
    return currentState !== sentState
  }

  /** Marks a state as sent. The document counts as unmodified while it is in this state. */
  markAsSent(state: object | undefined): void {
    this.documentHistory.sentState = state
    this.reportState()
  }

  /** Whether rights and restrictions allow a command that needs this right. */
  permits(right: CommandRight): boolean {
    if (right === 'none') return true
    if (this.isReadOnly || this.withheldRights.has(right)) return false
    const { OnlyComments, OnlyForms } = c_oZylRestrictionType
    if (!(this.restrictions & (OnlyComments | OnlyForms))) return true
    if (right === 'comment') return Boolean(this.restrictions & OnlyComments)
    return right === 'fillForm' && Boolean(this.restrictions & OnlyForms)
  }

  /** Reports that a restriction forbids the command. */
  refuse(): void {
    this.reportError(c_oZylError.ID.EditingRestrictedError)
  }

  reportError(id: ErrorId, level: ErrorLevel = c_oZylError.Level.Ordinary): void {
    if (this.errorListener) this.errorListener(id)
    else this.raise('zyl_onError', id, level)
  }

  /**
   * Raises events if the undo state or the modified state has changed since the last call. Must be called after every
   * change.
   */
  reportState(): void {
    const last = this.reported
    const canUndo = !this.isReadOnly && this.history.canUndo()
    const canRedo = !this.isReadOnly && this.history.canRedo()
    const isModified = this.isDocumentModified()
    this.reported = { canUndo, canRedo, isModified }
    if (canUndo !== last.canUndo || canRedo !== last.canRedo) this.raise('zyl_onUndoStateChanged', canUndo, canRedo)
    if (isModified !== last.isModified) this.raise('zyl_onDocumentStateChanged', isModified)
  }

  /** Lays out and draws everything that undo or redo has changed. */
  protected abstract refreshAfterUndoRedo(): void

  private get isReadOnly(): boolean {
    return this.isDisconnected || Boolean(this.restrictions & c_oZylRestrictionType.View)
  }

  /** Moves the document to another state of its history, by one or several steps. */
  protected replay(step: () => void): void {
    if (this.isReadOnly) return this.refuse()
    this.raise('zyl_onBeforeUndoRedo')
    step()
    this.refreshAfterUndoRedo()
    this.raise('zyl_onUndoRedo')
    this.reportState()
  }

  private setDisconnected(isDisconnected: boolean): void {
    if (isDisconnected === this.isDisconnected) return
    this.isDisconnected = isDisconnected
    // Views show less in read-only mode.
    this.raise('zyl_onChangeRestrictions', this.restrictions)
    this.reportState()
  }

  private changeRestrictions(restrictions: number): void {
    if (restrictions === this.restrictions) return
    this.restrictions = restrictions
    this.raise('zyl_onChangeRestrictions', restrictions)
    this.reportState()
  }
}
