import { beforeAll, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { changeBytes } from '../../common/base/history/sent-changes'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { bytesOf, describe } from '../blocks/container.test-model'
import { selectBodyRange } from '../document/document-selection'
import { pressKey } from '../document/document-keys'
import { finishLayout } from '../layout/layout-slices'
import { TestViewPort } from '../layout/view-port.test-model'
import { BreakKind } from '../text/item-contract'
import { Jc } from '../text/props/paragraph-props'
import './registrations'
import { WordEditor } from './word-editor'

beforeAll(() => installTestFonts('gg'))

const text = 'Some words, which take more than a line when they stand often enough on it. '

function open(): WordEditor {
  resetEngine()
  installTestFonts('gg')
  return new WordEditor()
}

const press = (editor: WordEditor, key: string, { ctrl = false, shift = false } = {}): boolean =>
  pressKey(editor.document, { key, ctrlKey: ctrl, shiftKey: shift, metaKey: false })

const commands: readonly ((editor: WordEditor, random: Random) => unknown)[] = [
  (editor, random) => editor.zyl_enterText(random.pick('x', text, `${text}\n${text}${text}`)),
  (editor, random) => editor.zyl_enterText(random.pick('y', text.repeat(9))),
  editor => press(editor, 'Enter'),
  (editor, random) => press(editor, random.pick('Backspace', 'Delete'), { ctrl: random.below(2) === 0 }),
  (editor, random) => editor.zyl_setTextProperty('bold', random.below(2) === 0),
  (editor, random) => editor.zyl_toggleAlignment(random.pick(Jc.Left, Jc.Center)),
  (editor, random) => editor.zyl_setParagraphStyle(random.pick('heading 1', 'Normal')),
  (editor, random) => editor.zyl_setList(random.pick('•', '1.', '1.1.', '')),
  (editor, random) => editor.zyl_setParagraphProperty(random.pick('keepNext', 'keepLines'), random.below(2) === 0),
  (editor, random) => editor.zyl_addTable(random.pick(1, 3), 2),
  editor => editor.zyl_removeTable(),
  (editor, random) => editor.zyl_addBreak(random.pick(BreakKind.Page, BreakKind.Line)),
  editor => press(editor, 'Tab'),
  (editor, random) => editor.zyl_addHyperlink({ address: 'http://a.example', text: random.pick('link', undefined) }),
  editor => {
    const { link } = editor.zyl_getSelectionFormat()
    if (link) editor.zyl_changeHyperlink({ link: link.link, anchor: 'place' })
  },
  editor => {
    const { link } = editor.zyl_getSelectionFormat()
    if (link) editor.zyl_removeHyperlink(link)
  },
  (editor, random) => editor.zyl_addBookmark(random.pick('place', 'other')),
  editor => editor.zyl_removeBookmark('place'),
  (editor, random) => editor.zyl_AddTableOfContents(random.pick(null, 'Contents')),
  editor => editor.zyl_updateFields(),
  (editor, random) => editor.zyl_setTableFormula(random.pick('=1+2', '=SUM(ABOVE)')),
]

const moves = ['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End', 'PageUp', 'PageDown'] as const

test.each(Array.from({ length: 5 }, (_, seed) => seed))('seed %i: commands are undone, redone and sent', seed => {
  const random = new Random(seed)
  const editor = open()
  const { document, history } = editor
  // The rest of the layout comes in slices, some time later.
  const frames: (() => void)[] = []
  platform.requestFrame = callback => frames.push(() => callback(0))
  document.viewPort = new TestViewPort()
  const states = new Map([[history.currentState, bytesOf(document)]])
  for (let step = 0; step < 60; step++) {
    const held = { ctrl: random.below(3) === 0, shift: random.below(3) === 0 }
    for (let count = random.below(4); count > 0; count--) press(editor, random.pick(...moves), held)
    if (random.below(12) === 0) selectBodyRange(document, random.below(5), random.below(9))
    const { index } = history
    random.pick(...commands)(editor, random)
    // A tap is one step, or none when there was nothing to do.
    expect(history.index - index).toBeLessThanOrEqual(1)
    states.set(history.currentState, bytesOf(document))
    if (random.below(3) === 0) frames.shift()?.()
  }
  finishLayout(document)
  const written = describe(document, { withMarks: false })
  while (history.canUndo()) {
    editor.zyl_undo()
    expect(bytesOf(document)).toBe(states.get(history.currentState))
  }
  while (history.canRedo()) editor.zyl_redo()
  expect(describe(document, { withMarks: false })).toBe(written)
  const sent = changeBytes(history)
  const other = open()
  expect(loadChanges(other.history, sent).skipped).toBe(0)
  expect(describe(other.document, { withMarks: false })).toBe(written)
})
