import type { EngineEvent, EngineEventHandler, EventRegistry } from '../editor/event-registry'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised when the selection has changed. Text documents and slides raise zyl_onCursorMove instead if nothing is
     * selected.
     */
    zyl_onSelectionEnd: []
    zyl_onCursorMove: []
    zyl_onUserActionStart: []
    zyl_onUserActionEnd: []
    zyl_onBeforeKeyDown: [event: KeyboardEvent]
    zyl_onKeyDown: [event: KeyboardEvent]
    /** Raised before changes of other users are applied. */
    zyl_onBeforeApplyChanges: []
    /** Raised after changes of other users have been applied. */
    zyl_onApplyChanges: []
    zyl_onBeforeUndoRedoInCollaboration: []
    zyl_onUndoRedoInCollaboration: []
    zyl_onCloseFile: []
    zyl_onActiveSheetChanged: [index: number]
  }
}

type ActivityNotice =
  | { readonly type: 'keyDown'; readonly event: KeyboardEvent }
  | { readonly type: 'undoRedo' }
  | { readonly type: 'sheetChanged'; readonly index: number }

/** Receives notices about what the user does in a watched editor. */
interface ActivitySink {
  /** Called with a notice, or without one if the selection or the cursor has settled. */
  emit(notice?: ActivityNotice): void
  /** Called when a burst of activity has ended, such as a user action or an undo. */
  flush(): void
  close(): void
  /** Called with true when watching starts and with false when it stops. */
  switchCompanion(isOn: boolean): void
}

type WatchedEditor = Pick<EventRegistry, 'zyl_registerCallback' | 'zyl_unregisterCallback'>
type Burst = 'userAction' | 'keyDown' | 'applyChanges' | 'undoRedo'

/** Condenses the events of an editor into a few notices: within a burst, only the final state is reported. */
export class EditorActivityWatcher {
  private readonly findEditor: () => WatchedEditor | undefined
  private readonly sink: ActivitySink
  private readonly bursts = new Set<Burst>()
  private readonly unsubscribe: (() => void)[] = []

  /** `findEditor` is called at every start() and may return undefined, in which case start() does nothing. */
  constructor(findEditor: () => WatchedEditor | undefined, sink: ActivitySink) {
    this.findEditor = findEditor
    this.sink = sink
  }

  start(): void {
    const editor = this.findEditor()
    if (!editor || this.unsubscribe.length > 0) return
    const on = <Name extends EngineEvent>(name: Name, handler: EngineEventHandler<Name>) => {
      editor.zyl_registerCallback(name, handler)
      this.unsubscribe.push(() => editor.zyl_unregisterCallback(name, handler))
    }
    const { sink, bursts } = this
    const settled = () => {
      if (bursts.size === 0) sink.emit()
    }
    const begin = (burst: Burst) => () => void bursts.add(burst)
    const end = (burst: Burst) => () => {
      bursts.delete(burst)
      if (burst === 'undoRedo') sink.emit({ type: 'undoRedo' })
      sink.flush()
    }
    on('zyl_onSelectionEnd', settled)
    on('zyl_onCursorMove', settled)
    on('zyl_onUserActionStart', begin('userAction'))
    on('zyl_onUserActionEnd', end('userAction'))
    on('zyl_onBeforeKeyDown', begin('keyDown'))
    on('zyl_onKeyDown', event => {
      bursts.delete('keyDown')
      sink.emit({ type: 'keyDown', event })
    })
    on('zyl_onBeforeApplyChanges', begin('applyChanges'))
    on('zyl_onApplyChanges', end('applyChanges'))
    on('zyl_onBeforeUndoRedo', begin('undoRedo'))
    on('zyl_onUndoRedo', end('undoRedo'))
    on('zyl_onBeforeUndoRedoInCollaboration', begin('undoRedo'))
    on('zyl_onUndoRedoInCollaboration', end('undoRedo'))
    on('zyl_onCloseFile', () => sink.close())
    on('zyl_onActiveSheetChanged', index => sink.emit({ type: 'sheetChanged', index }))
    bursts.clear()
    sink.switchCompanion(true)
  }

  stop(): void {
    if (this.unsubscribe.length === 0) return
    for (const leave of this.unsubscribe.splice(0)) leave()
    this.bursts.clear()
    this.sink.switchCompanion(false)
  }
}
