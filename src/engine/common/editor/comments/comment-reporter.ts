import { commentDisplay } from '../../base/comment-display'
import { platform } from '../../base/platform'
import type { DocumentEditor } from '../document-io/document-editor'
import type { EngineEvent } from '../event-registry'
import type { EngineComment } from './comment-data'
import './comment-commands'

/** The comments of an editor. Their records never change: what somebody changes is another record afterwards. */
interface CommentSource<Data extends object> {
  /** While all of this stays the same, so do the comments. */
  getState(): readonly unknown[]
  /** By the ids that the screens know. */
  getComments(): Iterable<readonly [id: string, data: Data]>
  describe(data: Data, id: string): EngineComment
  /** The one record says what the other does: the screens need not hear of it. Without this, no two do. */
  saysTheSame?(data: Data, before: Data): boolean
  /** About what is selected, or about the place of the cursor: those that can be shown, the current one first. */
  getCommentsHere(): readonly string[]
  /** Where the document shows which one that is. */
  setCurrent?(id: string | null): void
  /** In the middle of an action, or while the document is only a preview of what it could be. */
  isBusy(): boolean
  /** Comments are marked in the document: they look different now. */
  redraw(): void
  /** The events after which the cursor may stand elsewhere. */
  readonly cursorEvents: readonly EngineEvent[]
}

/**
 * Tells the screens which comments there are, and which stand at the cursor. It looks at the document and not at commands:
 * comments also come and go with undo, with a cut paragraph or a removed sheet.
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
    // All others hear of the document first, and know then who the user is.
    editor.zyl_registerCallback('zyl_onDocumentContentReady', () => queueMicrotask(() => this.tellChanges()))
    editor.zyl_registerCallback('zyl_onDocumentReplaced', () => this.tellChanges())
    for (const event of source.cursorEvents) editor.zyl_registerCallback(event, () => this.lookAround())
  }

  /** The user writes a comment: the new one is his. */
  write<Result>(step: () => Result): Result {
    this.isWriting = true
    try {
      return step()
    } finally {
      this.isWriting = false
    }
  }

  private tellChanges(): void {
    const { editor, source, known, isWriting } = this
    if (source.isBusy()) return
    const state = source.getState()
    if (isSameList(state, this.state)) return
    this.state = state
    const comments = new Map<string, Data>()
    const changed: (readonly [string, Data])[] = []
    const added: EngineComment[] = []
    // With each letter that somebody types, and there can be thousands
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
      if (!source.saysTheSame?.(data, known.get(id)!)) {
        editor.raise('zyl_onChangeCommentData', id, source.describe(data, id))
      }
    }
    if (isWriting && added.length === 1) editor.raise('zyl_onAddComment', added[0]!.zyl_getId(), added[0]!)
    else if (added.length > 0) editor.raise('zyl_onAddComments', added)
    this.lookAround()
  }

  /** In the next frame: the cursor may have moved. */
  lookAround(): void {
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

  /** `shown`: the one that the user wants to see, wherever it stands. */
  tellWhatIsHere(shown?: string): void {
    const found = this.getCommentsHere()
    const ids = shown === undefined ? found : [shown, ...found.filter(id => id !== shown)]
    this.source.setCurrent?.(ids[0] ?? null)
    if (shown === undefined && isSameList(ids, this.here)) return
    this.here = ids
    if (ids.length > 0) this.editor.raise('zyl_onShowComment', ids)
    else this.editor.raise('zyl_onHideComment')
  }

  /** Which comments the document marks. */
  display(isOn: boolean, showsSolved = commentDisplay.showsSolved): void {
    if (isOn === commentDisplay.isOn && showsSolved === commentDisplay.showsSolved) return
    Object.assign(commentDisplay, { isOn, showsSolved })
    this.source.redraw()
    this.lookAround()
  }
}

function isSameList(list: readonly unknown[], other: readonly unknown[]): boolean {
  return list.length === other.length && list.every((item, i) => item === other[i])
}
