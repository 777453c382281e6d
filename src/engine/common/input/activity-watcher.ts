import type { EngineEvent, EngineEventHandler, EventRegistry } from '../editor/event-registry'

declare module '../editor/event-registry' {
  interface EngineEvents {
    /** The selection has come to rest. */
    zyl_onSelectionEnd: []
    zyl_onCursorMove: []
    zyl_onUserActionStart: []
    zyl_onUserActionEnd: []
    zyl_onBeforeKeyDown: [event: KeyboardEvent]
    zyl_onKeyDown: [event: KeyboardEvent]
    /** Changes of other users are about to be applied, and have been. */
    zyl_onBeforeApplyChanges: []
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

/** Who is told what the user does. */
interface ActivitySink {
  /** Without a notice: the selection or the cursor has settled. */
  emit(notice?: ActivityNotice): void
  /** A burst of activity has ended. */
  flush(): void
  close(): void
  /** What goes with the sink works only while the editor is watched. */
  switchCompanion(isOn: boolean): void
}

type WatchedEditor = Pick<EventRegistry, 'zyl_registerCallback' | 'zyl_unregisterCallback'>
type Burst = 'userAction' | 'keyDown' | 'applyChanges' | 'undoRedo'

/** Turns the events of an editor into few notices: of the many states of one action only the last one counts. */
export class EditorActivityWatcher {
  private readonly findEditor: () => WatchedEditor | undefined
  private readonly sink: ActivitySink
  private readonly bursts = new Set<Burst>()
  private readonly unsubscribe: (() => void)[] = []

  /** `findEditor` is asked at every start. */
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
