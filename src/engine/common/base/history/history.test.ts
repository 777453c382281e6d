/*
 * Checks the history on a single heading whose letters serve as the document's text. Before each
 * test, a new document, history and heading are created, and the history is put in use so that
 * edits of the heading are recorded in it. Most tests type letters as separate points, then undo,
 * redo or drop them, and compare the remaining text, the selection and the number of points.
 * Others check which objects are collected for layout, which bytes are kept, which changes are
 * rejected and how long values are split.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { objectRegistry } from '../object-registry'
import { platform } from '../platform'
import type { Change } from './change'
import { History, useHistory, type HistoryDocument } from './history'
import { Heading, headingFields, letters } from './outline.test-model'
import type { RecalcParagraph } from './recalc-data'
import { runWithoutHistory } from './run-without-history'
import { addLargeValueChanges } from './large-value-changes'
import { changeBytes } from './sent-changes'
import { isTypingAt } from './typing-checks'
import { ActionDescription } from './zyl-dfh'

/** A document with plain objects as paragraphs. Its selection is a text that names the last typed letter. */
class TestDocument implements HistoryDocument {
  selection = 'start'
  paragraphs: RecalcParagraph[] = []
  readonly getSelectionState = () => this.selection
  readonly setSelectionState = (state: unknown) => void (this.selection = String(state))
  removeSelection = () => void (this.selection = '')
  readonly getAllParagraphs = () => this.paragraphs
  readonly getParagraphsByList = (listId: string, level: number) =>
    this.paragraphs.filter(({ listLevel }) => listLevel?.listId === listId && listLevel.level === level)
}

let document: TestDocument
let history: History
let heading: Heading

beforeEach(() => {
  document = new TestDocument()
  history = useHistory(new History(document))
  heading = objectRegistry.whileLoading(() => new Heading())
})

/** Types each letter as a separate action, as on a keyboard. */
function type(text: string, description: number = ActionDescription.Unnamed): void {
  // The point is created before the selection changes, so it stores the place behind the previous
  // letter. With the default description, every letter stays a step of its own, whereas `TypeText`
  // allows undo to join them.
  for (const letter of text) {
    history.createPoint(description)
    letters.insert(heading, heading.letters.length, [letter])
    document.selection = `behind ${letter}`
  }
}
const text = () => heading.letters.join('')

describe('undo steps', () => {
  test('a new action drops the steps that could be redone, unless it changes nothing', () => {
    type('abc')
    history.undo()
    history.undo()
    // The empty point hides the two undone steps but doesn't delete them, so redo brings back `b`
    // once it is removed. Typing `x` does change something, so the step of `c` is dropped and 3
    // points remain.
    history.createPoint()
    expect(history.canRedo()).toBe(false)
    history.removeLastPoint()
    history.redo()
    expect(text()).toBe('ab')
    type('x')
    expect([history.redo(), text(), history.points.length]).toEqual([[], 'abx', 3])
  })

  test('handles 130,000 steps, and keeps them after an action that changes nothing', () => {
    // So many points that passing them as arguments of a single call could exceed the limit of the
    // JavaScript engine.
    for (let i = 0; i < 130_000; i++) history.createPoint()
    history.undo({ all: true })
    history.createPoint()
    history.removeLastPoint()
    expect([history.canRedo(), history.points.length]).toEqual([true, 130_000])
  })

  test('a recalculation entry is not a change: redo remains possible and the document counts as unmodified', () => {
    type('ab')
    history.undo()
    history.sentState = history.currentState
    // An entry without a change must not count as a new action: `b` can still be redone, and the
    // state still equals the sent one.
    history.add(null, { type: 1 })
    expect([history.canRedo(), history.currentState === history.sentState]).toEqual([true, true])
  })

  test('removes a failed action and its changes', () => {
    type('a')
    history.createPoint()
    letters.insert(heading, 0, ['x'])
    headingFields.Title.set(heading, 'half')
    document.selection = 'in the new text'
    history.removeLastPoint()
    expect([text(), heading.props.Title, history.index, document.selection]).toEqual(['a', undefined, 0, 'behind a'])
  })

  test('undo and redo restore the selection, even if the cursor has moved since', () => {
    type('ab')
    document.selection = 'moved'
    // Undo restores the selection from before the step. Redo restores the one from the moment of
    // its undo, so the last value is `moved`, not `behind b`.
    const states = [() => history.undo(), () => history.undo(), () => history.redo(), () => history.redo()]
    expect(states.map(step => (step(), document.selection))).toEqual(['behind a', 'start', 'behind a', 'moved'])
  })

  test('undoes everything at once, or as long as a condition is true', () => {
    type('abcd')
    // Four steps give index 3. The condition is true at 3 and 2, so two steps are undone, and
    // `all` undoes the other two. With nothing left, `undo` returns null.
    expect(history.undoWhile(() => history.index > 1)).toHaveLength(2)
    expect(history.undo({ all: true })).toHaveLength(2)
    expect([text(), document.selection, history.undo()]).toEqual(['', 'start', null])
  })

  test('records nothing while recording is off, but lets changes prepare themselves', () => {
    type('a')
    // Has no `writeBody`, so an attempt to write this change would throw an error other than
    // `failed`.
    const change = { target: heading, prepareForAdd: vi.fn() } as unknown as Change
    const failing = () =>
      runWithoutHistory(() => {
        expect(history.createPoint()).toBe(false)
        history.add(change)
        history.removeLastPoint()
        throw new Error('failed')
      })
    expect(failing).toThrow('failed')
    expect([text(), history.points.length, history.isOn()]).toEqual(['a', 1, true])
    expect(change.prepareForAdd).toHaveBeenCalledOnce()
  })

  test('does not record what the model changes by itself during an undo', () => {
    type('ab')
    // Changes the model in the middle of the undo. If this were recorded, it would add an item to
    // the first point or cut off the step that can be redone.
    const undo = vi.spyOn(document, 'setSelectionState').mockImplementation(() => {
      expect(history.inUndoRedo).toBe(true)
      headingFields.Level.set(heading, 1)
    })
    history.undo()
    undo.mockRestore()
    expect([history.canRedo(), history.inUndoRedo, history.points[0]?.items.length]).toEqual([true, false, 1])
  })
})

describe('actions', () => {
  const act = (description: number, step: () => void) => {
    history.startAction(description)
    step()
    history.finishAction()
  }
  const append = (letter: string) => letters.insert(heading, heading.letters.length, [letter])
  const { TypeText, AutoCorrectText, ReplaceAll } = ActionDescription

  test.each([
    ['a correction is undone without the typing that caused it', TypeText, ['ab', 'a', '']],
    ['replacing all is one step', ReplaceAll, ['a', '']],
  ])('%s', (_, description, texts) => {
    act(TypeText, () => append('a'))
    act(description, () => {
      append('b')
      // The correction is nested twice but is still undone in one step. Inside typing, undo takes
      // back `c` and then `b`. Inside replacing all, both go together.
      act(AutoCorrectText, () => act(AutoCorrectText, () => append('c')))
    })
    expect(text()).toBe('abc')
    const undone: string[] = []
    while (history.undo()) undone.push(text())
    expect(undone).toEqual(texts)
  })

  test.each([
    ['inside typing', TypeText],
    ['inside replacing all', ReplaceAll],
  ])('an action that fails %s is undone alone, and an outer action with everything in it', (_, description) => {
    type('a')
    document.selection = 'before the action'
    history.startAction(description)
    append('b')
    // The selection moves before the inner action starts, so the two actions have different
    // selections to return to.
    document.selection = 'behind b'
    history.startAction(AutoCorrectText)
    append('c')
    // Takes back `c` alone, because `b` belongs to the outer action, which is still open.
    history.removeLastPoint()
    history.finishAction()
    expect([text(), document.selection]).toEqual(['ab', 'behind b'])
    act(AutoCorrectText, () => append('d'))
    // The action that added `d` is already finished, so this call applies to the outer action and
    // takes back both `b` and `d`.
    history.removeLastPoint()
    history.finishAction()
    expect([text(), document.selection, history.points.length]).toEqual(['a', 'before the action', 1])
  })

  test('actions without changes leave no step and keep the steps that can be redone', () => {
    type('ab')
    history.undo()
    act(TypeText, () => act(AutoCorrectText, () => {}))
    history.redo()
    expect([text(), history.points.length]).toEqual(['ab', 2])
    // The outer action has no change of its own, yet a single undo must lead back to index 1,
    // without an empty step in between.
    act(TypeText, () => act(AutoCorrectText, () => append('c')))
    history.undo()
    expect([text(), history.index]).toEqual(['ab', 1])
  })
})

describe('typing', () => {
  test('continuous typing is undone in one step, up to the last save or separation', () => {
    type('ab', ActionDescription.TypeText)
    // Typing after this must not be joined with the typing before it, otherwise undo could not
    // stop at the sent state.
    history.sentState = history.currentState
    type('cd', ActionDescription.TypeText)
    history.separateNextPoint()
    type('ef', ActionDescription.TypeText)
    const undone: string[] = []
    while (history.undo()) undone.push(text())
    expect(undone).toEqual(['abcd', 'ab', ''])
  })

  test('a long text is undone in several steps, each of which begins with a word or after a pause', () => {
    let time = 0
    // The test moves the clock itself, so the pauses need no waiting.
    platform.now = () => time
    const typeAt = (pause: number, text: string) => {
      for (const letter of text) {
        time += pause
        type(letter, letter === ' ' ? ActionDescription.TypeSpace : ActionDescription.TypeText)
      }
    }
    // A space begins a new step if the current one already has 20 letters. The spaces before
    // `Two`, `sentences` and `here` follow 4, 8 and 18 letters and are joined. The one before
    // `Three` follows 24 and is not.
    typeAt(200, 'One. Two sentences here. Three sentences here.')
    typeAt(2900, ' Slow')
    // A pause of 2900 ms still joins letters, but 3000 ms reaches the limit, so `e` and `r` become
    // two steps.
    typeAt(3000, 'er')
    const undone: string[] = []
    while (history.undo()) undone.push(text())
    expect(undone).toEqual([
      'One. Two sentences here. Three sentences here. Slowe',
      'One. Two sentences here. Three sentences here. Slow',
      'One. Two sentences here. Three sentences here.',
      'One. Two sentences here.',
      '',
    ])
  })

  test('the space behind a composed word belongs to its step', () => {
    for (const word of ['one', 'two']) {
      // The letters of one word share this key. The key is gone when the space is typed, and the
      // space is joined because it directly continues composed text.
      history.heldStep = {}
      type(word, ActionDescription.ComposeText)
      history.heldStep = undefined
      type(' ', ActionDescription.TypeSpace)
    }
    const undone: string[] = []
    while (history.undo()) undone.push(text())
    expect(undone).toEqual(['one ', ''])
  })

  test('everything done while a button is held is one step', () => {
    type('a')
    history.heldStep = {}
    type('bcd')
    // Another object is another key, so `ef` is not joined with `bcd`.
    history.heldStep = {}
    type('ef')
    history.heldStep = undefined
    type('g')
    const undone: string[] = []
    while (history.undo()) undone.push(text())
    expect(undone).toEqual(['abcdef', 'abcd', 'a', ''])
    history.redo()
    history.redo()
    expect(text()).toBe('abcd')
  })

  test('checking the typing position does not join the typed letters into one step', () => {
    type('abc', ActionDescription.TypeText)
    // The check recognises typing across three points but must leave them separate, so that the
    // next call removes `c` alone.
    expect(isTypingAt(history, heading, 3)).toBe(true)
    history.removeLastPoint()
    expect(text()).toBe('ab')
  })

  test('typing at another position is a separate step', () => {
    type('ab', ActionDescription.TypeText)
    history.createPoint(ActionDescription.TypeText)
    // The last letter was inserted at 1, so continued typing would be at 2. Position 0 is
    // elsewhere, which keeps the steps apart.
    letters.insert(heading, 0, ['x'])
    history.undo()
    expect(text()).toBe('ab')
  })
})

describe('sent state', () => {
  test('follows undo, redo and further changes of the same action, and is lost when the steps that lead back to it are dropped', () => {
    const isSent = () => history.currentState === history.sentState
    type('abc')
    history.sentState = history.currentState
    const seen = [isSent(), (history.undo(), isSent()), (history.redo(), isSent())]
    // No new point was created, so this goes into the last one. That step now holds more than was
    // sent, and `savedIndex` falls from it to the step before, 1.
    letters.insert(heading, 0, ['x'])
    seen.push(isSent())
    expect(seen).toEqual([true, false, true, false])
    expect(history.savedIndex).toBe(1)
    history.undo({ all: true })
    // Drops all three undone steps, so neither undo nor redo can reach the sent state again.
    type('y')
    expect([isSent(), history.savedIndex]).toEqual([false, -1])
  })
})

describe('preview', () => {
  test('reverts all changes of the preview and leaves the history as it was', () => {
    type('abc')
    history.undo()
    const before = [history.currentState, history.index, history.points.length, history.stream.pos]
    runWithoutHistory(() => {
      history.beginPreview()
      // The preview must record its changes even while recording is off, because it could not
      // revert them otherwise. The earlier steps can't be undone during that time.
      type('xy')
      expect([text(), history.canUndo(), history.currentState === before[0]]).toEqual(['abxy', false, true])
      expect(history.endPreview()).toHaveLength(2)
    })
    expect([history.currentState, history.index, history.points.length, history.stream.pos]).toEqual(before)
    history.redo()
    expect([text(), document.selection]).toEqual(['abc', 'behind c'])
  })

  test('restores the history even if reverting the preview fails', () => {
    type('a')
    history.beginPreview()
    // Makes `endPreview` fail partway. The earlier step must be back in the history all the same.
    document.removeSelection = () => {
      throw new Error('failed')
    }
    expect(() => history.endPreview()).toThrow('failed')
    expect([history.canUndo(), history.points.length]).toEqual([true, 1])
  })
})

describe('recalculation', () => {
  const typeOfEntry = 1
  const collected = (...source: Parameters<History['getRecalcData']>) =>
    history.getRecalcData(...source).entries.map(({ object }) => object)

  beforeEach(() => {
    // Makes the heading report itself as the object to lay out. This runs after the outer
    // `beforeEach`, which creates the heading.
    Object.assign(heading, {
      refreshRecalcData: (change: Change) => history.addRecalcData({ type: typeOfEntry, object: change.target }),
    })
  })

  test('collects changes since the last layout, and again after the current action has continued', () => {
    type('ab')
    history.add(null, { type: typeOfEntry, object: 'all' })
    // The entry is kept as an item of the current point but takes no bytes in the stream.
    expect(history.points[1]?.items[1]).toMatchObject({ spanLength: 0, needsRecalc: true })
    // Two letters were typed, but the heading is listed once.
    expect(collected()).toEqual([heading, 'all'])
    history.resetRecalcIndex()
    expect(collected()).toEqual([])
    // Continues a point that has already been laid out, so the whole point is collected again,
    // including its older entry `all`.
    letters.remove(heading, 0)
    expect(collected()).toEqual([heading, 'all'])
    expect(collected(history.undo() ?? [])).toEqual([heading, 'all'])
    history.redo()
    history.resetRecalcIndex()
    history.noRecalcMarks = true
    history.createPoint()
    letters.remove(heading, 0)
    history.add(null, { type: typeOfEntry, object: 'all' })
    expect(collected()).toEqual([])
  })

  test('keeps entries that were added before the first action', () => {
    history.addRecalcData({ type: typeOfEntry, object: 'all' })
    expect(collected()).toEqual(['all'])
  })

  test('includes the changes of a failed action that was undone', () => {
    history.createPoint()
    letters.insert(heading, 0, ['a'])
    history.resetRecalcIndex()
    // The last layout already included the letter that is taken back here, so the heading must be
    // laid out once more.
    history.removeLastPoint()
    expect(collected()).toEqual([heading])
    history.resetRecalcIndex()
    expect(collected()).toEqual([])
  })

  test('refreshes connectors whose geometry has changed and the paragraphs of changed lists', () => {
    // All three start with the geometry [1]. The difference of 0.0005 is not reported and the
    // change to 2 is. A second value behind an equal first one is not reported either.
    const connectors = [[1.0005], [2], [1, 1]].map(recomputed => {
      const connector = {
        id: objectRegistry.newId(),
        derivedGeometry: [1],
        // Overwrites the old geometry, so a comparison needs the old values from before this call.
        recomputeDerivedGeometry: () => (connector.derivedGeometry = recomputed),
        derivedGeometryChanged: vi.fn(),
      }
      objectRegistry.register(connector)
      return connector
    })
    document.paragraphs = [0, 8, undefined].map(level => ({
      listLevel: { listId: 'l', level },
      onContentChanged: vi.fn(),
    }))
    const data = history.getRecalcData()
    for (const { id } of connectors) data.addGeometryOwner(id)
    data.addList('l')
    // Passing the data in again handles the added ids. The paragraphs at levels 0 and 8 are told,
    // the one without a level is not, and the set of lists ends up empty.
    history.getRecalcData(data)
    expect(connectors.map(connector => connector.derivedGeometryChanged.mock.calls.length)).toEqual([0, 1, 0])
    expect(document.paragraphs.map(paragraph => vi.mocked(paragraph.onContentChanged).mock.calls.length)).toEqual([
      1, 1, 0,
    ])
    expect(data.lists.size).toBe(0)
  })

  test('finds paragraphs by style or list level', () => {
    const paragraph = (styleId: string, listId: string, level: number) => ({
      styleId,
      listLevel: { listId, level },
      onContentChanged() {},
    })
    const [a, b, c] = (document.paragraphs = [paragraph('s', 'l', 0), paragraph('t', 'l', 1), paragraph('s', 'm', 1)])
    expect(history.getAllParagraphs({ styleIds: ['s'] })).toEqual([a, c])
    expect(history.getAllParagraphs({ list: { listId: 'l' } })).toEqual([a, b])
    // `c` is at level 1 too, but in another list.
    expect(history.getAllParagraphs({ list: { listId: 'l', level: 1 } })).toEqual([b])
  })
})

test('removes the bytes of dropped steps and keeps those of the others', () => {
  type('a')
  const [bytes] = changeBytes(history)
  const long = 'x'.repeat(20_000).split('')
  // Each round leaves an undone step, which the next `createPoint` drops. If the bytes stayed, 100
  // rounds of 20,000 letters would take at least 2,000,000 bytes, even at one byte per letter.
  for (let round = 0; round < 100; round++) {
    history.createPoint()
    letters.insert(heading, 1, long)
    history.undo()
  }
  history.createPoint()
  expect(history.stream.pos).toBeLessThan(2_000_000)
  expect(changeBytes(history)).toEqual([bytes])
})

test('rejects an insertion outside the list, because undo would not find the items', () => {
  type('ab')
  // With two letters, positions 0 to 2 are valid, so -1 and 3 lie just outside. The failed calls
  // must record nothing, so the undo below takes back `b`.
  for (const position of [-1, 3]) expect(() => letters.insert(heading, position, ['x'])).toThrow(`${position}`)
  history.undo()
  expect(text()).toBe('a')
})

test('rejects a new object whose class is not registered', () => {
  const target = { id: 'x', classNumber: 949, writeRecord() {}, readRecord() {} }
  history.createPoint()
  // The methods of this change do nothing, so the error must come from adding a target with an
  // unregistered class number.
  expect(() => history.add({ target, type: 0, undo() {}, redo() {}, writeBody() {}, readBody() {} })).toThrow('949')
})

test('splits a long value into parts of 1,048,576 characters', () => {
  const added: string[] = []
  const recorder = Object.assign(new History(), { add: (change: unknown) => void added.push(String(change)) })
  const step = (name: string) => name as unknown as Change
  const changes = {
    start: () => step('start'),
    part: (_: unknown, before: string, now: string) => step(`${before.length}>${now.length}`),
    end: () => step('end'),
  }
  addLargeValueChanges(recorder, heading, 'old', 'x'.repeat(2_500_000), changes)
  addLargeValueChanges(recorder, heading, '', '', changes)
  // 2,500,000 is 2 × 1,048,576 + 402,848, which gives three parts. The old value fits into the
  // first part, so the others pair with an empty text. An empty value has no parts, but still a
  // start and an end.
  expect(added).toEqual(['start', '3>1048576', '0>1048576', '0>402848', 'end', 'start', 'end'])
})
