import { commentDisplay } from '../../base/comment-display'
import { platform } from '../../base/platform'
import { hasSameItems } from '../../base/same-items'
import type { DocumentEditor } from '../document-io/document-editor'
import type { EngineEvent } from '../event-registry'
import type { EngineComment } from './comment-data'
import './comment-commands'

/** Comments of an editor. Their records are immutable: a changed comment has a new record. */
interface CommentSource<Data extends object> {
  /** Returns values that are all unchanged as long as no comment has changed. */
  getState(): readonly unknown[]
  /** Returns the comments by the ids that the interface knows. */
  getComments(): Iterable<readonly [id: string, data: Data]>
  describe(data: Data, id: string): EngineComment
  /**
   * Whether two records of a comment are equal for the interface, so that no event is needed. Without this method, all
   * changes are reported.
   */
  isUnchanged?(data: Data, before: Data): boolean
  /** Returns the ids of the comments on the selection or at the cursor that can be shown, the current one first. */
  getCommentsHere(): readonly string[]
  /** Sets the current comment. Only needed if the document highlights it. */
  setCurrent?(id: string | null): void
  /** Whether an action is still running, or the document only shows a preview of a change. */
  isBusy(): boolean
  /** Runs a step while no preview is shown. Only needed if a document can be opened with one. */
  outsidePreview?(step: () => void): void
  /** Redraws the document, because the marks of comments have changed. */
  redraw(): void
  /** Events after which the cursor may be elsewhere. */
  readonly cursorEvents: readonly EngineEvent[]
}

/**
 * Tells the interface which comments exist and which are at the cursor. It compares the document instead of following
 * commands, because comments also appear and disappear with undo, a cut paragraph or a removed sheet.
 */
export class CommentReporter<Data extends object> {
  private readonly editor: DocumentEditor
  private readonly source: CommentSource<Data>
  private state: readonly unknown[] = []
  private known: ReadonlyMap<string, Data> = new Map()
  private here: readonly string[] = []
  private isLooking = false
  private isWriting = false

  constructor(editor: DocumentEditor, source: CommentSource<Data>) {
    this.editor = editor
    this.source = source
    editor.zyl_registerCallback('zyl_onUserActionEnd', () => this.tellChanges())
    editor.zyl_registerCallback('zyl_onUndoRedo', () => this.tellChanges())
    // Waits until all other handlers have run, because the interface doesn't know the user before that.
    editor.zyl_registerCallback('zyl_onDocumentContentReady', () => queueMicrotask(() => this.tellAll()))
    editor.zyl_registerCallback('zyl_onDocumentReplaced', () => this.tellAll())
    for (const event of source.cursorEvents) editor.zyl_registerCallback(event, () => this.scheduleCheck())
  }

  /** Runs a step in which the user writes a comment, so that the new comment is reported as the user's own. */
  write<Result>(step: () => Result): Result {
    this.isWriting = true
    try {
      return step()
    } finally {
      this.isWriting = false
    }
  }

  /** Reports the comments of a document that has just been shown, even if it is shown as a preview. */
  private tellAll(): void {
    const { source } = this
    if (source.outsidePreview) source.outsidePreview(() => this.tellChanges())
    else this.tellChanges()
  }

  private tellChanges(): void {
    const { editor, source, known, isWriting } = this
    if (source.isBusy()) return
    const state = source.getState()
    if (hasSameItems(state, this.state)) return
    this.state = state
    const comments = new Map<string, Data>()
    const changed: (readonly [string, Data])[] = []
    const added: EngineComment[] = []
    // This loop runs for each typed character, and there can be thousands of comments.
    for (const [id, data] of source.getComments()) {
      const before = known.get(id)
      comments.set(id, data)
      if (!before) added.push(source.describe(data, id))
      else if (before !== data) changed.push([id, data])
    }
    const isAllThere = comments.size - added.length === known.size
    const removed = isAllThere ? [] : [...known.keys()].filter(id => !comments.has(id))
    this.known = comments
    if (removed.length + changed.length + added.length === 0) return
    source.redraw()
    if (removed.length === 1) editor.raise('zyl_onRemoveComment', removed[0]!)
    else if (removed.length > 1) editor.raise('zyl_onRemoveComments', removed)
    for (const [id, data] of changed) {
      if (!source.isUnchanged?.(data, known.get(id)!)) {
        editor.raise('zyl_onChangeCommentData', id, source.describe(data, id))
      }
    }
    if (isWriting && added.length === 1) editor.raise('zyl_onAddComment', added[0]!.zyl_getId(), added[0]!)
    else if (added.length > 0) editor.raise('zyl_onAddComments', added)
    this.scheduleCheck()
  }

  /** Checks in the next frame which comments are at the cursor, because it may have moved. */
  scheduleCheck(): void {
    if (this.isLooking) return
    this.isLooking = true
    platform.requestFrame(() => {
      this.isLooking = false
      this.tellWhatIsHere()
    })
  }

  getCommentsHere(): readonly string[] {
    return this.source.getCommentsHere()
  }

  /** Reports the comments at the cursor. `shown` is a comment that the user wants to see, wherever it is. */
  tellWhatIsHere(shown?: string): void {
    const found = this.getCommentsHere()
    const ids = shown === undefined ? found : [shown, ...found.filter(id => id !== shown)]
    this.source.setCurrent?.(ids[0] ?? null)
    if (shown === undefined && hasSameItems(ids, this.here)) return
    this.here = ids
    if (ids.length > 0) this.editor.raise('zyl_onShowComment', ids)
    else this.editor.raise('zyl_onHideComment')
  }

  /** Sets which comments are marked in the document. */
  display(isOn: boolean, showsSolved = commentDisplay.showsSolved): void {
    if (isOn === commentDisplay.isOn && showsSolved === commentDisplay.showsSolved) return
    Object.assign(commentDisplay, { isOn, showsSolved })
    this.source.redraw()
    this.scheduleCheck()
  }
}
