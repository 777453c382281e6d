/*
 * Tests that text in the editable ranges of a read-only document can be replaced without losing
 * the borders of the ranges. Each test builds a small document, protects it with `protectAround`,
 * selects with `touch`, keys or pointer taps, and compares what `describe` returns. Letters typed
 * afterwards are probes, which may show up only where editing is allowed. Ranges are given as
 * paragraph indexes, so the content must be complete before it is protected.
 */
import { expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { describe } from '../blocks/container.test-model'
import { ActionFlag, request } from '../document/actions'
import { pressKey } from '../document/document-keys'
import { CDocProtectProps, setProtection } from '../document/document-protection'
import { moveCursorToPlace, selectBetween } from '../document/field-edits'
import { CRangeMark, CRangePermission, EditorGroup } from '../document/range-marks'
import { getEndPos, getStartPos } from '../text/cursor/paragraph-selection'
import { placeAt } from '../text/cursor/text-walk'
import { correctContent } from '../text/paragraph/content-correction'
import { getText } from '../text/paragraph/paragraph-text'
import type { WordEditor } from './word-editor'
import { editorWith, type } from './word-editor.test-model'

/** Protects the document except for ranges that each contain the paragraphs from `first` to `last`. */
function protectAround({ document }: WordEditor, ranges: readonly (readonly [first: number, last: number])[]): void {
  const permission = new CRangePermission({ group: EditorGroup.Everyone })
  // Undoing everything, as the first test does, must not take the marks away.
  runWithoutHistory(() => {
    for (const [first, last] of ranges) {
      const [start, end] = [document.paragraphs[first]!, document.paragraphs[last]!]
      // Both marks of a range share an id, the index of its first paragraph. The closing one goes
      // before the last element, which stays last. With `[1, 1]` both are in one paragraph, around
      // its text.
      end.putIn(end.content.length - 1, [new CRangeMark(`${first}`, false)])
      start.putIn(0, [new CRangeMark(`${first}`, true, permission)])
      for (const paragraph of [start, end]) correctContent(paragraph)
    }
  })
  const props = new CDocProtectProps({ editType: c_oZylEDocProtect.ReadOnly, isEnforced: true })
  setProtection(document, props.share(), '')
}

const press = (key: string, options: { readonly shiftKey?: boolean } = {}) => {
  return ({ document }: WordEditor) =>
    pressKey(document, { key, ctrlKey: false, metaKey: false, shiftKey: false, ...options })
}
const typing = (text: string) => (editor: WordEditor) => type(editor, text)

/** Selects the paragraph with the marks around its text, as three taps do. With `isAtEnd`, moves the cursor there. */
function touch({ document }: WordEditor, index: number, { isAtEnd = false } = {}): void {
  const paragraph = document.paragraphs[index]!
  const [start, end] = [getStartPos(paragraph), getEndPos(paragraph)].map(position => placeAt(paragraph, position)!)
  if (isAtEnd) moveCursorToPlace(document, end!)
  else selectBetween(document, start!, end!)
  request(document, ActionFlag.UpdateSelection)
}

const clear = press('Backspace')
const addLines = (editor: WordEditor) => editor.zyl_enterText('one\ntwo')
// The last column is what replaces `bcd`, without the `z` typed at the end. For the table this
// gives `<>¶z`, because ArrowDown leaves the cell for the paragraph behind it.
test.each<[string, readonly ((editor: WordEditor) => unknown)[], string]>([
  ['typed text', [typing('one')], 'one'],
  ['text typed after it was cleared', [clear, typing('one')], 'one'],
  ['several lines', [addLines], 'one¶two'],
  ['several lines, after it was cleared', [clear, addLines], 'one¶two'],
  ['a table', [clear, editor => editor.zyl_addTable(1, 1), press('ArrowDown')], '<>¶'],
  ['more text after Enter', [editor => touch(editor, 1, { isAtEnd: true }), press('Enter'), press('Enter')], 'bcd¶¶'],
])('an editable range keeps its borders when its text is replaced by %s', (_name, commands, after) => {
  // The range is a paragraph of the body first, then a table cell. `bcd` has index 1 in both, so
  // the same steps fit.
  for (const [before, behind] of [
    ['a¶', '¶e|'],
    ['a¶<', ';x>¶e|'],
  ] as const) {
    const editor = editorWith(`${before}bcd${behind}`)
    protectAround(editor, [[1, 1]])
    const text = () => describe(editor.document, { withMarks: false })
    const original = text()
    touch(editor, 1)
    for (const command of commands) command(editor)
    type(editor, 'z')
    const expected = `${before}${after}z${behind.replace('|', '')}`
    expect(text()).toBe(expected)
    // The text around the range is still protected.
    for (const index of [0, editor.document.paragraphs.length - 1]) {
      touch(editor, index, { isAtEnd: true })
      type(editor, '?')
    }
    expect(text()).toBe(expected)
    // Undo has to leave the borders working too: `y` typed at the end of `bcd` must be accepted.
    while (editor.history.canUndo()) editor.zyl_undo()
    touch(editor, 1, { isAtEnd: true })
    type(editor, 'y')
    expect(text()).toBe(original.replace('bcd', 'bcdy'))
  }
})

// Paragraphs 1 to 4 are the cells `u`, `v`, `w` and `x`. One range for all has its opening mark in
// `u`, so deleting the first row removes the paragraph with that mark, and `w` must stay editable
// all the same.
test.each<[string, readonly (readonly [first: number, last: number])[]]>([
  ['one range', [[1, 4]]],
  [
    'a range for each cell',
    [
      [1, 1],
      [2, 2],
      [3, 3],
      [4, 4],
    ],
  ],
])('editable cells are merged, emptied and deleted, and the others stay editable: %s', (_name, ranges) => {
  const textAfter = (command: (editor: WordEditor) => unknown) => {
    const editor = editorWith('|¶e')
    editor.zyl_enterText('a\n')
    editor.zyl_addTable(2, 2)
    for (const letter of 'uvwx') {
      editor.zyl_enterText(letter)
      if (letter !== 'x') press('Tab')(editor)
    }
    protectAround(editor, ranges)
    touch(editor, 1, { isAtEnd: true })
    // Two steps from the end of `u` extend the selection into `v`, so the command applies to the
    // whole first row.
    for (let steps = 2; steps > 0; steps--) press('ArrowRight', { shiftKey: true })(editor)
    command(editor)
    // `w` is found by its text because its index varies: 3 after merging or emptying, 1 after the
    // row is deleted.
    touch(
      editor,
      editor.document.paragraphs.findIndex(paragraph => getText(paragraph).startsWith('w')),
      { isAtEnd: true },
    )
    type(editor, '!')
    return describe(editor.document, { withMarks: false })
  }
  expect([
    textAfter(editor => editor.zyl_mergeTableCells()),
    textAfter(clear),
    textAfter(editor => editor.zyl_removeTableRows()),
  ]).toEqual(['a¶<u¶v;w!;x>¶¶e', 'a¶<;;w!;x>¶¶e', 'a¶<w!;x>¶¶e'])
})

test('three taps on an editable line select only what can be replaced', () => {
  installTestFonts('gg')
  const editor = editorWith('a¶bcd|¶e')
  const { document, pointer } = editor
  protectAround(editor, [[1, 1]])
  request(document, ActionFlag.All)
  const { left, top } = document.content[1]!.getPartBounds(0)
  const tap = () => {
    for (const presses of [1, 2, 3]) {
      pointer.down({ x: left + 1, y: top + 1, page: 0 }, { presses })
      pointer.up()
    }
  }
  tap()
  type(editor, 'xyz')
  expect(describe(document)).toBe('a¶xyz|¶e')
  tap()
  clear(editor)
  // The paragraph mark behind the line is still there, so the taps didn't select it. The next taps
  // hit an empty line, which must still take text.
  expect(describe(document)).toBe('a¶|¶e')
  tap()
  type(editor, 'new')
  expect(describe(document)).toBe('a¶new|¶e')
})
