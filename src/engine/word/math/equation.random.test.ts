/*
 * Makes random edits to a paragraph with an equation and checks that they survive undo, redo and
 * sending to another user. The paragraph is saved as bytes after each edit, and
 * `states[history.index + 1]` is what undo, redo or the second user must produce again. Opening a
 * paragraph resets the engine, so the results of the first user are collected before the second
 * one starts.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { CoEditingManager, useCoEditing } from '../../common/base/co-editing/co-editing-manager'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { History, useHistory } from '../../common/base/history/history'
import { changeBytes } from '../../common/base/history/sent-changes'
import { MemoryStream } from '../../common/base/memory-stream'
import { objectRegistry } from '../../common/base/object-registry'
import { resetEngine } from '../../common/base/reset-engine'
import { isTextRun } from '../text/cursor/content-pos'
import { removeSelection, selectAll, setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, cursorPlace } from '../text/cursor/text-walk'
import type { ParagraphItem } from '../text/item-contract'
import { layOut } from '../text/layout/layout.test-model'
import { correctContent, setContentPos } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { insertContentItems, isItemParent, runsOf } from '../text/paragraph/paragraph-content'
import { textParagraph } from '../text/paragraph/paragraph.test-model'
import { trackChanges } from '../text/props/track-changes-state'
import { CTextPrItem } from '../text/run/text-pr-item'
import { CTextRun } from '../text/run/text-run'
import { addAtCursor, typeTextAtCursor, removeAtCursor } from '../text/typing/typing'
import { createEquation } from './equation'
import { equationOf, gridKind } from './math.test-model'
import { CMathContainer } from './math-container'
import './all-math'
import { CMathInsertItem, insertMath } from './math-insert-item'
import { GridAction, MathKind } from './math-kinds'
import { CMathObject } from './objects/math-object'
import { applyObjectInfo } from './objects/menu-changes'
import { CMathNaryInfo, infoOf } from './objects/menu-values'
import { slotArgumentSize, CMathSlot } from './slot/math-slot'
import { objectAround, slotOf } from './slot/slot-cursor'
import { MathScript } from './text/math-letter-styles'
import { mathPartOf, mathRunFields } from './text/math-run-props'

/** Opens a paragraph. Every user starts with the same text. */
function openParagraph(): { paragraph: CParagraph; history: History } {
  resetEngine()
  installTestFonts('gg')
  const history = useHistory(new History())
  const paragraph = objectRegistry.whileLoading(() => {
    const opened = textParagraph('one /two')
    insertContentItems(opened, 1, [equationOf('x={a+b;{2;}c}-1')])
    return opened
  })
  return { paragraph, history }
}

/** Returns everything that saving the paragraph would write, as Base64. */
function bytesOf(paragraph: CParagraph): string {
  const stream = new MemoryStream()
  const writeItems = (items: readonly ParagraphItem[]): void => {
    for (const item of items) {
      // An item whose id leads to another object could still write the expected bytes, so
      // comparing them wouldn't reveal it.
      if (objectRegistry.get(item.id) !== item) throw new Error(`Item ${item.id} is not registered`)
      if (item instanceof CTextRun || item instanceof CMathContainer) item.writeRecord(stream)
      if (isItemParent(item)) writeItems(item.content)
    }
  }
  paragraph.writeRecord(stream)
  writeItems(paragraph.content)
  objectRegistry.drainReferencedObjects()
  return stream.toBase64()
}

/**
 * Checks the order that `correctContent` has to leave behind. A slot begins with a run, and each
 * object in it is followed by at least one, so 'r' and 'rorr' pass, but '', 'or' and 'roor' fail.
 * Runs in a slot must also have a math part, and an object may hold nothing but slots.
 */
function expectNormalForm(items: readonly ParagraphItem[]): void {
  for (const item of items) {
    if (item instanceof CMathSlot) {
      const kinds = item.content.map(inner => (isTextRun(inner) ? 'r' : 'o')).join('')
      expect(kinds).toMatch(/^r+(or+)*$/)
      expect(item.content.every(inner => !isTextRun(inner) || mathPartOf(inner) !== undefined)).toBe(true)
    } else if (item instanceof CMathObject) expect(item.content.every(inner => inner instanceof CMathSlot)).toBe(true)
    if (isItemParent(item)) expectNormalForm(item.content)
  }
}

type Edit = (paragraph: CParagraph, random: Random) => void

/**
 * Typing and removing are listed twice, so each is picked in 2 of 9 cases and the others in 1 of
 * 9.
 */
const edits: readonly Edit[] = [
  (paragraph, random) => typeTextAtCursor(paragraph, random.pick('x', '+y', 'a&b', '= 2')),
  (paragraph, random) => typeTextAtCursor(paragraph, random.pick('x', '+y', 'a&b', '= 2')),
  (paragraph, random) => void removeAtCursor(paragraph, random.pick('backwards', 'forwards')),
  (paragraph, random) => void removeAtCursor(paragraph, random.pick('backwards', 'forwards')),
  (paragraph, random) => {
    const kind = random.pick(gridKind, ...Object.values(MathKind))
    insertMath(paragraph, new CMathInsertItem(kind, { text: random.pick('', 'n') }))
  },
  (paragraph, random) => {
    // Does nothing if the cursor is in ordinary text or at the top level of an equation, because
    // no object is around it there.
    const place = cursorPlace(paragraph)
    const slot = place && slotOf(place.run)
    const object = slot && objectAround(slot)
    const info = object && infoOf(object)
    if (info && 'actions' in info) info.actions = random.pick(...Object.values(GridAction))
    if (info instanceof CMathNaryInfo) info.hidesLower = !info.hidesLower
    if (object && info) applyObjectInfo(object, info)
  },
  paragraph => addAtCursor(paragraph, createEquation()),
  (paragraph, random) => addAtCursor(paragraph, new CTextPrItem({ Bold: random.pick(true, null), FontSize: 14 })),
  (paragraph, random) => {
    // Sets the fields at a random run of an equation instead of the cursor. If no equation is
    // left, the list is empty and nothing changes.
    const runs = [...runsOf(paragraph)].filter(run => mathPartOf(run))
    const run = runs[random.below(runs.length)]
    if (run) mathRunFields.scr.set(run, random.pick(MathScript.Fraktur, undefined))
    const slot = run?.parent
    if (slot instanceof CMathSlot) slotArgumentSize.set(slot, random.pick(-1, 0, 1))
  },
]

function editOnce(paragraph: CParagraph, random: Random): void {
  const runs = [...runsOf(paragraph)]
  const randomPosition = () => {
    const run = runs[random.below(runs.length)]!
    return contentPosOf({ run, position: random.below(run.lastPosition + 1) })!
  }
  removeSelection(paragraph)
  setContentPos(paragraph, randomPosition())
  // Of the 30 numbers, 0 selects everything and 25 to 29 select between two random places. The
  // other 24 leave only a cursor.
  const selected = random.below(30)
  if (selected === 0) selectAll(paragraph, random.pick(1, -1))
  if (selected > 24) setSelectionContentPos(paragraph, randomPosition(), randomPosition())
  random.pick(...edits)(paragraph, random)
  if (random.below(3) === 0) removeAtCursor(paragraph, 'backwards')
  removeSelection(paragraph)
  // Belongs to the same history point as the edit, so one undo takes back both.
  correctContent(paragraph)
}

class SeveralUsers extends CoEditingManager {
  override isSingleUser(): boolean {
    return false
  }
}

/**
 * Whether the slot is in a hidden argument. The positions in such an argument are those from when it was last visible.
 */
function isHidden(slot: CMathSlot | undefined): boolean {
  // Looks outwards through the nested objects, because an argument that isn't hidden itself may be
  // inside a hidden one. The search ends at the top level, where no object is around the slot.
  const object = slot && objectAround(slot)
  return object !== undefined && (object.isArgumentHidden(slot!) || isHidden(slotOf(object)))
}

/** Returns the lines of the paragraph and the positions of all letters in its equations, as text. */
function layoutOf(paragraph: CParagraph): string {
  layOut(paragraph)
  const shown = [...runsOf(paragraph)].filter(run => !isHidden(slotOf(run)))
  // Runs outside of equations have no math part, so their x becomes null in the text. Rounding to
  // 3 digits hides tiny differences in calculation.
  const runLayouts = shown.map(run => [mathPartOf(run)?.x.toFixed(3), run.elements.map(e => e.width.toFixed(3))])
  return JSON.stringify([runLayouts, paragraph.lines.map(({ ranges, metrics }) => [ranges, metrics])])
}

// Seeds divisible by 3 work with several users and those divisible by 4 track changes, so 0, 12
// and 24 do both.
test.each(Array.from({ length: 30 }, (_, seed) => seed))(
  'seed %i: random edits of equations can be undone, redone and sent',
  seed => {
    const random = new Random(seed)
    const { paragraph, history } = openParagraph()
    if (seed % 3 === 0) useCoEditing(new SeveralUsers())
    if (seed % 4 === 0) Object.assign(trackChanges, { isOn: true, userId: 'a', userName: 'Ann' })
    const states = [bytesOf(paragraph)]
    for (let step = 0; step < 60; step++) {
      if (random.below(10) === 0) {
        history.undo()
        expect(bytesOf(paragraph)).toBe(states[history.index + 1])
      } else {
        history.createPoint()
        editOnce(paragraph, random)
        expectNormalForm(paragraph.content)
        // An edit after an undo discards what could be redone, so those states go too. For
        // example, three edits give index 2 and 4 states. An undo makes the index 1, and the next
        // edit makes it 2 again, cuts the list to 3 and adds the new state as the fourth.
        states.length = history.index + 1
        states.push(bytesOf(paragraph))
      }
      // Laying out only at some steps lets edits meet both current and outdated layouts.
      if (step % 4 === 0) layOut(paragraph)
    }
    while (history.undo()) expect(bytesOf(paragraph)).toBe(states[history.index + 1])
    // This also redoes points that the last random steps had undone. Their states are still in the
    // list, because only a new edit cuts it.
    while (history.canRedo()) {
      history.redo()
      expect(bytesOf(paragraph)).toBe(states[history.index + 1])
    }
    // The layout and the changes must be read before the second `openParagraph` resets the engine.
    const layout = layoutOf(paragraph)
    const sent = changeBytes(history)
    const other = openParagraph()
    // Both users start with the same text, so no change may be skipped for lack of its target.
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(bytesOf(other.paragraph)).toBe(states[history.index + 1])
    expect(layoutOf(other.paragraph)).toBe(layout)
  },
)
