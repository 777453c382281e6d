/*
 * Raises editor events by hand and compares the notices that reach the sink, written as words in
 * their order. The handler lists stand in for the editor's registry, so stop() must really
 * unsubscribe for the last part to pass.
 */
import { expect, test } from 'vitest'
import { HandlerLists } from '../base/handler-lists'
import type { EngineEvent } from '../editor/event-registry'
import { EditorActivityWatcher } from './activity-watcher'

test('reports each burst of editor events once, and only while started', () => {
  const events = new HandlerLists()
  const editor = {
    zyl_registerCallback: events.add.bind(events),
    zyl_unregisterCallback: events.remove.bind(events),
    raise: (name: EngineEvent, ...args: unknown[]) => events.call(name, args),
  }
  const heard: string[] = []
  const take = () => heard.splice(0).join(' ')
  const watcher = new EditorActivityWatcher(() => editor, {
    emit: notice => heard.push(notice?.type ?? 'settled'),
    flush: () => heard.push('flush'),
    close: () => heard.push('close'),
    switchCompanion: isOn => heard.push(isOn ? 'on' : 'off'),
  })
  watcher.start()
  // The second start() must not subscribe again, or "on" and later notices would come twice.
  watcher.start()
  expect(take()).toBe('on')

  editor.raise('zyl_onCursorMove')
  editor.raise('zyl_onActiveSheetChanged', 1)
  expect(take()).toBe('settled sheetChanged')

  editor.raise('zyl_onUserActionStart')
  // Within a user action the cursor isn't reported. The flush at its end covers it.
  editor.raise('zyl_onCursorMove')
  editor.raise('zyl_onUserActionEnd')
  expect(take()).toBe('flush')

  editor.raise('zyl_onBeforeUndoRedoInCollaboration')
  editor.raise('zyl_onSelectionEnd')
  editor.raise('zyl_onUndoRedoInCollaboration')
  expect(take()).toBe('undoRedo flush')

  // This burst never ends. Unless stop() or start() forgets it, the cursor move after the restart
  // would stay silent.
  editor.raise('zyl_onBeforeApplyChanges')
  watcher.stop()
  editor.raise('zyl_onCursorMove')
  watcher.start()
  editor.raise('zyl_onCursorMove')
  editor.raise('zyl_onCloseFile')
  expect(take()).toBe('off on settled close')
})
