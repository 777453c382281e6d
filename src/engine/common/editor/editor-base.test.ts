/*
 * Checks undo, the modified state, restrictions, command registration and event handlers of the
 * editor base class. A minimal editor keeps its document as a list of typed points, and its
 * commands are registered once for the class, so every test's editor has them. Before each test a
 * new editor gets handlers that write events into the same log as its refreshes. Tests then read
 * and empty that log, so they check the order of events as well as their arguments.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { c_oZylError } from '../base/constants/error-ids'
import { c_oZylRestrictionType } from '../base/constants/restriction-type'
import { registerCommands, type RestrictedCommandMethods } from './command-table'
import { EditorBase } from './editor-base'
import type { EngineEvent } from './event-registry'

/** History whose points are pieces of text. The document consists of all points that aren't undone. */
class TextHistory {
  points: { text: string }[] = []
  count = 0
  sentState: object | undefined
  heldStep: object | undefined
  readonly isInHeldStep = false

  /**
   * With nothing typed or everything undone, this reads index -1 and gives undefined, which stands
   * for the state before the first change.
   */
  get currentState() {
    return this.points[this.count - 1]
  }
  canUndo = () => this.count > 0
  canRedo = () => this.count < this.points.length
  undo = () => this.count--
  redo = () => this.count++
}

class TextEditor extends EditorBase {
  readonly history = new TextHistory()
  log: string[] = []
  /**
   * `declare` gives the type only. A real field could put an undefined property on each instance
   * and hide the registered method.
   */
  declare readonly typeText: RestrictedCommandMethods<typeof typing>['typeText']

  protected refreshAfterUndoRedo(): void {
    this.log.push('refresh')
  }
}

const typing = {
  typeText(editor: TextEditor, text: string): number {
    // Undone points are dropped before the new one is added, so nothing can be redone after
    // typing. The point is a new object, so it differs from a dropped one even if the text is
    // equal.
    editor.history.points = [...editor.history.points.slice(0, editor.history.count), { text }]
    editor.history.count++
    // Thrown after the history has changed, so that empty text acts as a command that fails
    // half-way.
    if (text === '') throw new Error('Nothing was typed')
    return editor.history.count
  },
}
registerCommands(TextEditor, 'edit', typing)
registerCommands(TextEditor, 'comment', { addRemark() {} })
registerCommands(TextEditor, 'fillForm', { fillField() {} })
registerCommands(TextEditor, 'none', { scroll() {} })

const { None, View, OnlyComments, OnlyForms } = c_oZylRestrictionType
const refused = `zyl_onError ${c_oZylError.ID.EditingRestrictedError} ${c_oZylError.Level.Ordinary}`

let editor: TextEditor

/** Returns the events since the last call. */
function takeLog(): string[] {
  // Empties the array in place, so the next call returns only newer entries.
  return editor.log.splice(0)
}

beforeEach(() => {
  editor = new TextEditor()
  const events: EngineEvent[] = [
    'zyl_onError',
    'zyl_onUndoStateChanged',
    'zyl_onDocumentStateChanged',
    'zyl_onBeforeUndoRedo',
    'zyl_onUndoRedo',
  ]
  for (const name of events) {
    editor.zyl_registerCallback(name, (...args: unknown[]) => void editor.log.push([name, ...args].join(' ')))
  }
})

describe('undo, redo and the modified state', () => {
  test('state events are raised once per change, and undo to the sent state makes the document unmodified', () => {
    expect(editor.typeText('a')).toBe(1)
    expect(takeLog()).toEqual(['zyl_onUndoStateChanged true false', 'zyl_onDocumentStateChanged true'])
    editor.typeText('b')
    // Undo was already possible and the document already modified, so the second change alters no
    // reported value.
    expect(takeLog()).toEqual([])

    editor.markAsSent(editor.history.currentState)
    expect(takeLog()).toEqual(['zyl_onDocumentStateChanged false'])
    // Goes back from "b", which was sent, to "a". One point is left to undo and one to redo, and
    // the document differs from the sent state.
    editor.zyl_undo()
    const replayed = ['zyl_onBeforeUndoRedo', 'refresh', 'zyl_onUndoRedo']
    expect(takeLog()).toEqual([...replayed, 'zyl_onUndoStateChanged true true', 'zyl_onDocumentStateChanged true'])
    // Brings back the same object that was marked as sent, so the document is unmodified again.
    editor.zyl_redo()
    expect(takeLog()).toEqual([...replayed, 'zyl_onUndoStateChanged true false', 'zyl_onDocumentStateChanged false'])
    // Both points are in the document, so there is nothing to redo and not even
    // `zyl_onBeforeUndoRedo` is raised.
    editor.zyl_redo()
    expect(takeLog()).toEqual([])
  })

  test('a command that fails half-way still counts as a change', () => {
    expect(() => editor.typeText('')).toThrow('Nothing was typed')
    expect(takeLog()).toEqual(['zyl_onUndoStateChanged true false', 'zyl_onDocumentStateChanged true'])
  })

  test('a new change after undoing the sent one counts as modified', () => {
    editor.typeText('a')
    editor.markAsSent(editor.history.currentState)
    editor.zyl_undo()
    // There is one point both when "a" is sent and after "b" is typed. Only comparing the objects,
    // not their number, shows the difference.
    editor.typeText('b')
    expect(editor.isDocumentModified()).toBe(true)
  })
})

describe('restrictions', () => {
  const rights = ['none', 'comment', 'fillForm', 'edit'] as const

  // Restrictions are bits that add up: comments and forms together permit both, but reading only
  // wins over a permission to comment.
  test.each([
    ['nothing', [None], rights],
    ['reading only', [View], ['none']],
    ['comments', [OnlyComments], ['none', 'comment']],
    ['comments and forms', [OnlyComments, OnlyForms], ['none', 'comment', 'fillForm']],
    ['reading only and comments', [OnlyComments, View], ['none']],
  ])('commands are allowed or refused according to the restrictions: %s', (_name, restrictions, permitted) => {
    for (const type of restrictions) editor.zyl_addRestriction(type)
    expect(rights.filter(right => editor.permits(right))).toEqual(permitted)
    for (const type of restrictions) editor.zyl_removeRestriction(type)
    expect(editor.permits('edit')).toBe(true)
  })

  test('a refused command only reports an error', () => {
    // Undo needs a point here. With an empty history it would return before the restriction is
    // checked, and report no error.
    editor.typeText('a')
    editor.zyl_setRestriction(View)
    takeLog()
    expect(editor.typeText('b')).toBeUndefined()
    editor.zyl_undo()
    expect(takeLog()).toEqual([refused, refused])
    expect(editor.history.count).toBe(1)
  })

  test('after a disconnect, the document is read-only even without restrictions, until the session is resumed', () => {
    const seen: boolean[] = []
    // Asks for the right inside the handler, which shows that the new state is already in force
    // when the event is raised.
    editor.zyl_registerCallback('zyl_onChangeRestrictions', () => seen.push(editor.permits('edit')))
    editor.zyl_coAuthoringDisconnect()
    // Setting no restrictions changes nothing here, so it raises no event and `seen` gets just two
    // entries.
    editor.zyl_setRestriction(None)
    expect(editor.permits('edit')).toBe(false)
    editor.resumeSession()
    expect(seen).toEqual([false, true])
  })
})

test("a command can't be registered under a name that the editor already has", () => {
  expect(() => registerCommands(TextEditor, 'edit', typing)).toThrow('typeText')
  // `zyl_undo` is inherited from the base class, so inherited names are taken as well.
  expect(() => registerCommands(TextEditor, 'none', { zyl_undo() {} })).toThrow('zyl_undo')
})

test('handlers run in order, can be removed during an event, and are removed one at a time', () => {
  const calls: string[] = []
  const second = () => void calls.push('second')
  const first = () => {
    calls.push('first')
    editor.zyl_unregisterCallback('zyl_onUndoRedo', first)
    editor.zyl_unregisterCallback('zyl_onUndoRedo', second)
  }
  for (const handler of [first, second, second]) editor.zyl_registerCallback('zyl_onUndoRedo', handler)
  editor.raise('zyl_onUndoRedo')
  editor.raise('zyl_onUndoRedo')
  // The first event still reaches both entries of `second`, although one is removed while it runs.
  // The second event reaches the one that is left.
  expect(calls).toEqual(['first', 'second', 'second', 'second'])
})
