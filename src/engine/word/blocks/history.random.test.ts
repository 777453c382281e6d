/*
 * Applies random edits to a text with a table and a control and checks after each one that the
 * links between its blocks still hold. The bytes of the text after each history point are kept,
 * and undo and redo must lead back to exactly these. At the end, the recorded changes are loaded
 * into a second text with the same start, which must then read the same. All random choices come
 * from the seed, so a failing run can be repeated.
 */
import { expect, test } from 'vitest'
import { Random } from '../../../../test/random'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../common/base/history/history'
import { changeBytes } from '../../common/base/history/sent-changes'
import { objectRegistry } from '../../common/base/object-registry'
import { resetEngine } from '../../common/base/reset-engine'
import { BlockElementType, type BlockElement } from '../text/block-element'
import { Table } from '../tables/table'
import { CParagraphNearPos } from '../text/cursor/content-pos'
import { cursorPlace } from '../text/cursor/text-walk'
import '../text/registrations'
import type { CBlockContainer } from './block-container'
import { TestHolder } from './block-holder.test-model'
import { addElement } from './container-content'
import { copySelected } from './container-copy'
import {
  getCurrentContainer,
  getCurrentParagraph,
  moveCursorLeft,
  moveCursorRight,
  moveCursorToEnd,
  moveCursorToStart,
} from './container-cursor'
import { selectAll } from './container-selection'
import { typeTextIn } from './container-typing'
import { bytesOf, describe, textContainer } from './container.test-model'
import { addNewParagraph, removeSelected, removeSelectedText } from './enter-and-delete'
import { changeFontSize, clearFormatting } from './format-commands'
import { insertFragment } from './fragment-insertion'

const start = 'one two¶<a;b>¶three¶(in a control)¶'

/**
 * Resets the engine and puts a new history in use, so a second call in a test ends the work with
 * the first text. Whatever is needed from the first history must be taken before.
 */
function open(): { container: CBlockContainer; history: History } {
  resetEngine()
  const history = useHistory(new History())
  return { container: objectRegistry.whileLoading(() => textContainer(start)), history }
}

/**
 * Goes down into the containers of each block, so cells and controls are checked like the outer
 * text. The first block must have `undefined` as its previous one and the last block as its next
 * one, because an index outside the array gives that.
 */
function expectSound(container: CBlockContainer): void {
  const { content, cursor, selection, owner } = container
  const last = content.at(-1)
  expect(last).toBeDefined()
  // A control may end with a table. Any other container needs a different block at its end.
  if (owner?.containerKind !== 'control') expect(last?.elementType).not.toBe(BlockElementType.Table)
  content.forEach((element, index) => {
    const { parent, previous, next } = element
    expect([parent === container, element.index, previous === content[index - 1], next === content[index + 1]]).toEqual(
      [true, index, true, true],
    )
    for (const inner of element.getContainers()) expectSound(inner)
  })
  for (const index of [cursor.index, selection.start, selection.end]) expect(content[index]).toBeDefined()
}

/**
 * Copies before it removes, since the selection is gone afterwards. If no place for the cursor is
 * found, the text stays cut, which is still a valid edit.
 */
function paste(container: CBlockContainer, selects: boolean): void {
  const fragment = copySelected(container)
  removeSelectedText(container)
  const paragraph = getCurrentParagraph(container)
  const place = paragraph && cursorPlace(paragraph)
  if (!place) return
  const anchor = new CParagraphNearPos(place.run, place.position)
  insertFragment(fragment, anchor, selects)
  anchor.release()
}

/**
 * An entry that is listed twice is chosen twice as often, as with deleting backwards. The index of
 * an entry appears in the error message of a failed step.
 */
const edits: readonly ((container: CBlockContainer, random: Random) => unknown)[] = [
  (container, random) => typeTextIn(container, random.pick('x', 'word ', 'a\nb', '\n')),
  (container, random) => typeTextIn(container, random.pick('two words ', 'some\nlines\nof text')),
  container => addNewParagraph(container),
  container => removeSelected(container, 'backwards'),
  container => removeSelected(container, 'backwards'),
  container => removeSelected(container, 'forwards'),
  (container, random) => paste(container, random.below(2) === 0),
  (container, random) => changeFontSize(container, random.below(2) === 0),
  container => clearFormatting(container),
  (container, random) => {
    const inner = getCurrentContainer(container)
    const count = 1 + random.below(2)
    const size = { rows: count, columns: 1 + random.below(2), grid: [20, 30] }
    const element: BlockElement = random.below(2) === 0 ? new TestHolder(count) : new Table(undefined, size)
    // Half of the time the new block is dropped, and the step changes nothing. Otherwise it goes
    // before the current block, so a table never becomes the last one here.
    if (random.below(2) === 0) addElement(inner, inner.cursor.index, element)
  },
]

function moveSomewhere(container: CBlockContainer, random: Random): void {
  const extend = random.below(4) === 0
  // Of the 25 values, 0 to 2 jump or select everything, 3 to 12 go left and 13 to 24 go right. The
  // direction stays the same for all of the up to 7 steps.
  const chosen = random.below(25)
  if (chosen === 0) moveCursorToStart(container, { extend })
  else if (chosen === 1) moveCursorToEnd(container, { extend })
  else if (chosen === 2) selectAll(container)
  else {
    for (let steps = random.below(8); steps > 0; steps--) {
      if (chosen < 13) moveCursorLeft(container, { extend })
      else moveCursorRight(container, { extend })
    }
  }
}

test.each(Array.from({ length: 6 }, (_, seed) => seed))(
  'seed %i: random edits keep the text valid, can be undone and redone, and are received by another user',
  seed => {
    const random = new Random(seed)
    const { container, history } = open()
    const states = [bytesOf(container)]
    for (let step = 0; step < 100; step++) {
      moveSomewhere(container, random)
      const before = describe(container)
      history.createPoint()
      const edit = random.below(edits.length)
      edits[edit]!(container, random)
      try {
        expectSound(container)
      } catch (error) {
        throw new Error(`${before} by ${edit} became ${describe(container)}`, { cause: error })
      }
      // Entry 0 is the start, and entry `index + 1` is the text after the point at `index`. If the
      // index hasn't grown since the last step, the old entry is cut off and replaced, so the
      // entries keep matching the points.
      states.length = history.index + 1
      states.push(bytesOf(container))
    }
    const text = describe(container, { withMarks: false })
    while (history.undo()) {
      expect(bytesOf(container)).toBe(states[history.index + 1])
      expectSound(container)
    }
    // Redoing everything also brings the text back to the state described by `text`, which the
    // second user is compared with.
    while (history.canRedo()) {
      history.redo()
      expect(bytesOf(container)).toBe(states[history.index + 1])
      expectSound(container)
    }
    const sent = changeBytes(history)
    const other = open()
    // No change may be skipped, so each one must find its object in the second text.
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(describe(other.container, { withMarks: false })).toBe(text)
  },
)

test('the cursor stays in its paragraph when another user inserts something above', () => {
  const { container, history } = open()
  history.createPoint()
  moveCursorToStart(container)
  addNewParagraph(container)
  addElement(container, 1, new Table(undefined, { rows: 1, columns: 1, grid: [50] }))
  const sent = changeBytes(history)
  const other = open()
  moveCursorToEnd(other.container)
  // From the empty last paragraph, one step left leads to the end of the control, where `x` is
  // typed. The two blocks that arrive above move the control from index 3 to 5. A cursor index
  // left at 3 would point to the table `<a;b>`.
  moveCursorLeft(other.container)
  typeTextIn(other.container, 'x')
  loadChanges(other.history, sent)
  expect(describe(other.container)).toBe('¶<>¶one two¶<a;b>¶three¶(in a controlx|)¶')
})
