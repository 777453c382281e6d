/*
 * Tests list numbers, markers and indents by typing, pressing keys and calling commands on an
 * editor that starts from a short notation. In that notation `|` is the cursor, `¶` separates
 * paragraphs and `<…>` encloses a table cell. Most results are read as the first entry of
 * `getNumbers`, as marker text or as compiled indents. One group compares the numbers that the
 * document keeps up to date with a fresh count, and the last tests press on a number with the
 * pointer before they act.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { getCurrentParagraph, moveCursorToElement } from '../blocks/container-cursor'
import { paragraphsOf } from '../blocks/container-selection'
import { describe } from '../blocks/container.test-model'
import { pressKey } from '../document/document-keys'
import { getSelectedListRef, selectBodyRange } from '../document/document-selection'
import { currentText } from '../document/position-types'
import { finishLayout } from '../layout/layout-slices'
import { TestViewPort } from '../layout/view-port.test-model'
import { CParagraphContentPos } from '../text/cursor/content-pos'
import { cursorPoint } from '../text/cursor/cursor-point'
import { placeAt } from '../text/cursor/text-walk'
import { markerLeft } from '../text/layout/range-geometry'
import { CListNumberingCalc } from '../text/numbering/numbering-calc'
import { compiledProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { setListRef } from '../text/paragraph/paragraph-setters'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { getMarkerText, getText } from '../text/paragraph/paragraph-text'
import { listRef } from '../text/props/list-ref'
import { Jc } from '../text/props/paragraph-props'
import { trackChanges } from '../text/props/track-changes-state'
import { findTextHandles } from '../view/selection-overlay'
import type { ParagraphProperty } from './paragraph-commands'
import type { WordEditor } from './word-editor'
import { editorWith, type } from './word-editor.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

const press = ({ document }: WordEditor, key: string, { ctrl = false, shift = false } = {}) =>
  pressKey(document, { key, ctrlKey: ctrl, shiftKey: shift, metaKey: false })

test('numbers lists while they are typed and after changes above', () => {
  const editor = editorWith('|')
  const { document } = editor
  // A paragraph without a number counts as 0, so `[1, 0, 2, 3]` means that the second paragraph
  // isn't in the list.
  const numbers = () => document.paragraphs.map(paragraph => document.getNumbers(paragraph)?.[0] ?? 0)
  type(editor, '1. one')
  press(editor, 'Enter')
  type(editor, 'two')
  press(editor, 'Enter')
  type(editor, 'three')
  expect(numbers()).toEqual([1, 2, 3])
  // Ctrl+Home and End put the cursor behind "one". Enter then adds an item in the middle, and
  // "two" and "three" have to move from 2 and 3 to 3 and 4.
  press(editor, 'Home', { ctrl: true })
  press(editor, 'End')
  press(editor, 'Enter')
  expect(numbers()).toEqual([1, 2, 3, 4])
  editor.zyl_setList('')
  expect(numbers()).toEqual([1, 0, 2, 3])
  // The first undo puts the empty item back into the list, the second removes it, so three items
  // are left.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(numbers()).toEqual([1, 2, 3])
})

// In the first column a digit is the level of a list item, counted from 0, `-` becomes a bullet
// and `x` is plain text. In `1¶1¶x` the items below "1." are a. and b., so a typed "c. " continues
// them. With `1¶1¶0` the last item is 2. on the upper level, so "3. " continues the list and "c. "
// stays text. An item in a cell counts too: after `0¶<0>¶x` the next number is 4.
test.each([
  [`0¶x¶-¶<x>${'¶x'.repeat(30)}`, '3. ', '3.'],
  ['0¶<0>¶x', '3. ', ''],
  ['0¶<0>¶x', '4. ', '4.'],
  ['1¶1¶x', 'c. ', 'c.'],
  ['1¶1¶0', 'c. ', ''],
  ['1¶1¶0', '3. ', '3.'],
])('after "1." and paragraphs of the levels %s, typing "%s" gives "%s"', (levels, typed, marker) => {
  // The empty first paragraph takes the "1. " that starts the list, and the empty last one takes
  // the marker under test.
  const editor = editorWith(`|¶${levels}¶`)
  const { document } = editor
  type(editor, '1. ')
  const { paragraphs } = document
  // The typed marker has created the list. Its id is reused below, so that the other items belong
  // to the same list.
  const { NumId } = paragraphs[0]!.numPr!
  paragraphs.forEach((paragraph, index) => {
    // The numbering is left out of the text, as the "1." of the first paragraph would otherwise
    // match as a level.
    const text = getText(paragraph, { includeNumbering: false }).trim()
    if (/\d/.test(text)) setListRef(paragraph, listRef(NumId!, Number(text)))
    if (text !== '-') return
    // `zyl_setList` works on the selection, so the paragraph has to be selected first.
    // `setListRef` above needs no selection.
    selectBodyRange(document, index, index)
    editor.zyl_setList('•')
  })
  press(editor, 'End', { ctrl: true })
  type(editor, typed)
  expect(getMarkerText(paragraphs.at(-1)!)).toBe(marker)
})

test.each<[ParagraphProperty, number]>([
  ['firstLineIndent', 12.5],
  ['firstLineIndent', 0],
  ['leftIndent', 0],
])('a paragraph with a %s of %s is indented in a list as others', (indent, value) => {
  const inList: readonly ((editor: WordEditor) => void)[] = [
    editor => editor.zyl_setList('1.'),
    editor => type(editor, '1. '),
  ]
  // A list can be entered by the command or by a typed marker. Both have to give 12.7 with a first
  // line of -6.35, whatever indent the paragraph had before.
  for (const enter of inList) {
    const editor = editorWith('|one')
    editor.zyl_setParagraphProperty(indent, value)
    enter(editor)
    const [paragraph] = editor.document.paragraphs
    expect(compiledProps(paragraph!).ParaPr).toMatchObject({ Ind: { Left: 12.7, FirstLine: -6.35 } })
    // An indent that is set in the list stays when the kind of list changes.
    editor.zyl_setParagraphProperty(indent, 5)
    editor.zyl_setList('•')
    expect(paragraph!.pr.Ind).toMatchObject(indent === 'leftIndent' ? { Left: 5 } : { FirstLine: 5 })
  }
})

test('an item without its bullet stays indented, and a new bullet gives it the indents of the list', () => {
  const editor = editorWith('one|')
  // A missing indent counts as 0, and one decimal is enough to tell the steps of 12.7 apart
  // without failing on rounding.
  const indents = () =>
    editor.document.paragraphs.map(paragraph => (compiledProps(paragraph).ParaPr.Ind.Left ?? 0).toFixed(1))
  editor.zyl_setList('•')
  for (const line of ['two', 'three']) {
    press(editor, 'Enter')
    type(editor, line)
    // "three" starts on the level that "two" was moved to and is then moved one further, so the
    // items end up on the levels 0, 1 and 2.
    editor.zyl_changeIndent(true)
  }
  editor.zyl_selectAll()
  editor.zyl_setList('')
  // Without bullets, an item keeps 12.7 for each level that it had: 0, 12.7 and 25.4.
  expect(indents()).toEqual(['0.0', '12.7', '25.4'])
  editor.zyl_setList('•')
  expect(indents()).toEqual(['12.7', '12.7', '12.7'])
  // ArrowRight ends the selection behind "three", so the next indent changes that item and leaves
  // the others at 12.7.
  press(editor, 'ArrowRight')
  editor.zyl_changeIndent(true)
  expect(indents()).toEqual(['12.7', '12.7', '25.4'])
})

test('a bullet is only shown as chosen if all selected lines have it', () => {
  const editor = editorWith('one¶two¶three')
  // The middle line comes last on purpose. After the second step the first and the last line have
  // the bullet but the one between them doesn't, so looking at the ends of the selection isn't
  // enough.
  const listsOfAll = [0, 2, 1].map(line => {
    selectBodyRange(editor.document, line, line)
    editor.zyl_setList('•')
    editor.zyl_selectAll()
    return editor.zyl_getSelectionFormat().list
  })
  expect(listsOfAll).toEqual([undefined, undefined, '•'])
})

test('a bullet leaves the indent of a paragraph whose first line was set back', () => {
  const editor = editorWith('one|')
  editor.zyl_setParagraphProperty('leftIndent', 30)
  for (const value of [5, 0]) editor.zyl_setParagraphProperty('firstLineIndent', value)
  editor.zyl_setList('•')
  // The left indent of 30 stays, while the first line, which is back at 0, takes the -6.35 of the
  // list.
  expect(compiledProps(editor.document.paragraphs[0]!).ParaPr.Ind).toMatchObject({ Left: 30, FirstLine: -6.35 })
})

test('an empty item that ends a section has no number until text is typed into it', () => {
  const editor = editorWith('one¶|two')
  const { document } = editor
  const numbers = () => document.paragraphs.map(paragraph => document.getNumbers(paragraph)?.[0])
  editor.zyl_selectAll()
  editor.zyl_setList('1.')
  // ArrowRight ends the selection and Home goes to the start of "two". The section break then
  // leaves an empty item in front of that text.
  press(editor, 'ArrowRight')
  press(editor, 'Home')
  expect(numbers()).toEqual([1, 2])
  editor.zyl_addSectionBreak('nextPage')
  expect(numbers()).toEqual([1, undefined, 2])
  // This moves from the start of "two" back into the empty item, which gets the number 2 as soon
  // as it has text.
  press(editor, 'ArrowLeft')
  editor.zyl_enterText('x')
  expect(numbers()).toEqual([1, 2, 3])
  // The two undos take back one step each: first the typed text, then the section break.
  editor.zyl_undo()
  expect(numbers()).toEqual([1, undefined, 2])
  editor.zyl_undo()
  expect(numbers()).toEqual([1, 2])
})

test.each([
  ['1.1.', 3, [1, 2, 3]],
  ['1.1.', 0, [1, 2, 3]],
  ['Chapter', 3, [1, 2, 3]],
  // A list with a single level starts again at 1 after other text.
  ['1.', 3, [1, 2, 1]],
])('setting the list %s last for the paragraph with the index %i gives the numbers %j', (preset, added, numbers) => {
  const editor = editorWith('a¶b¶text¶c|')
  const { document } = editor
  // The paragraph `added` joins after two others are numbered. With 3, the items 0 and 1 come
  // first and the new one follows "text". With 0, the items 1 and 3 come first, and the new one
  // above them moves their numbers up by one.
  const listed = added === 0 ? [1, 3] : [0, 1]
  for (const index of [...listed, added]) {
    selectBodyRange(document, index, index)
    editor.zyl_setList(preset)
  }
  // Paragraphs without a number are dropped by `flatMap`, so four paragraphs give three numbers.
  expect(document.paragraphs.flatMap(paragraph => document.getNumbers(paragraph)?.[0] ?? [])).toEqual(numbers)
})

test('numbered headings continue after the lists below them', () => {
  const editor = editorWith('A¶a¶B¶b|')
  const { document } = editor
  for (const index of [0, 2]) {
    selectBodyRange(document, index, index)
    editor.zyl_setParagraphStyle('heading 1')
  }
  for (const index of [0, 1, 2, 3]) {
    selectBodyRange(document, index, index)
    editor.zyl_setList('1.')
  }
  // "B" gets 2 because it continues from the heading "A", past the item "a". The items "a" and "b"
  // each start at 1 below their heading.
  expect(document.paragraphs.map(paragraph => document.getNumbers(paragraph)?.[0])).toEqual([1, 1, 2, 1])
})

test.each([
  ['a new chapter continues the numbers of those above', [0, 1, 2, 3], [1, 2, 3, 4]],
  ['a date in the text of a chapter is no chapter', [0, 1, 3], [1, 2, undefined, 3]],
])('%s', (_, headings, numbers) => {
  const editor = editorWith('A¶B¶¶C|')
  const { document } = editor
  for (const index of headings) {
    selectBodyRange(document, index, index)
    editor.zyl_setParagraphStyle('heading 1')
    // The empty paragraph gets no list here, since its number has to come from the "3. " that is
    // typed below. If it is a heading, it becomes 3 and "C" moves to 4. If it is plain text, the
    // typed characters stay text and "C" remains 3.
    if (index !== 2) editor.zyl_setList('1.')
  }
  moveCursorToElement(document, document.content[2]!)
  type(editor, '3. ')
  expect(document.paragraphs.map(paragraph => document.getNumbers(paragraph)?.[0])).toEqual(numbers)
})

test('the text of items in a multilevel list starts at their indent, however many numbers precede it', () => {
  const editor = editorWith('a¶b¶c|')
  const { document } = editor
  document.viewPort = new TestViewPort()
  selectBodyRange(document, 0, 2)
  editor.zyl_setList('1.1.')
  // The first pass indents "b" and "c", the second "c" alone, so the three items are on the levels
  // 0, 1 and 2 and their markers get longer.
  for (const first of [1, 2]) {
    selectBodyRange(document, first, 2)
    editor.zyl_changeIndent(true)
  }
  const isBesideIndent = document.paragraphs.map(paragraph => {
    const text = cursorPoint(paragraph, placeAt(paragraph, new CParagraphContentPos(0, 0))!)
    // True means that the text starts more than 0.1 away from the left indent, measured from the
    // left edge of the paragraph's first part. This is why the expected values are false.
    return Math.abs(text!.x - paragraph.parts[0]!.x - compiledProps(paragraph).ParaPr.Ind.Left!) > 0.1
  })
  expect(isBesideIndent).toEqual([false, false, false])
})

/**
 * Changes update list numbers only from the first changed paragraph on. The result must equal numbers that are counted
 * from the start.
 */
test.each<[string, string, (editor: WordEditor) => void]>([
  [
    'everything was removed',
    'a¶b|',
    editor => {
      press(editor, 'Enter')
      editor.zyl_selectAll()
      press(editor, 'Delete')
    },
  ],
  [
    'a tracked list was accepted',
    'a¶b|',
    editor => {
      // Takes back the list that the test has set before calling this function, so that it can be
      // set again as a tracked change.
      editor.zyl_undo()
      trackChanges.isOn = true
      editor.zyl_setList('1.')
      editor.zyl_AcceptAllChanges()
    },
  ],
  [
    'a tracked paragraph was removed in a cell',
    '<a|>¶b',
    editor => {
      press(editor, 'Enter')
      // The cursor goes back to the end of "a", so that Delete removes the paragraph mark between
      // "a" and the new empty paragraph.
      press(editor, 'ArrowLeft')
      trackChanges.isOn = true
      press(editor, 'Delete')
    },
  ],
  [
    'a new paragraph follows one that left its list while changes were tracked',
    'a¶b|',
    editor => {
      trackChanges.isOn = true
      editor.zyl_setList('')
      press(editor, 'Enter')
    },
  ],
  [
    'several changes in a text box were undone',
    'a|',
    editor => {
      editor.AddShapeOnCurrentPage('textRect')
      editor.zyl_enterText('a\nb\nc')
      editor.zyl_selectAll()
      editor.zyl_setList('1.')
      press(editor, 'ArrowRight')
      // The selection reaches from the end of "c" into the line above, so the indent changes the
      // last two items. The undo then has to restore the numbers of both.
      press(editor, 'ArrowUp', { shift: true })
      editor.zyl_changeIndent(true)
      editor.zyl_undo()
    },
  ],
])('the numbers of lists are right after a change: %s', (_, notation, change) => {
  const editor = editorWith(notation)
  editor.zyl_setList('1.')
  change(editor)
  const text = containerOf(getCurrentParagraph(currentText(editor.document))?.parent)!
  // A shape counts its list numbers by itself. A table cell is counted together with the body, so
  // there the count has to start at the first paragraph of the document.
  const paragraphs = paragraphsOf(text.owner?.containerKind === 'shape' ? text : editor.document)
  const calc = new CListNumberingCalc(editor.document.numbering)
  // A number depends on the items before it, so the paragraphs must be processed in text order by
  // one new calculator.
  const counted = paragraphs.map(paragraph => calc.processParagraph(paragraph))
  const known = paragraphs.map(paragraph => ({
    current: text.getNumbers(paragraph),
    previous: text.getNumbers(paragraph, 'previous'),
  }))
  // Both kinds of numbers are compared, because tracked changes can make `current` and `previous`
  // differ. For a paragraph without numbers both are undefined.
  expect(known).toEqual(counted.map(numbers => ({ current: numbers?.current, previous: numbers?.previous })))
})

/**
 * Returns an editor with a list that continues in a table cell. The number of the item "two" was touched, either in the
 * cell or in the body.
 */
function withTouchedNumber(isInCell: boolean) {
  const editor = editorWith('one¶two¶<six¶two¶ten>¶end|')
  const { document } = editor
  document.viewPort = new TestViewPort()
  editor.zyl_setList('1.')
  // The paragraph with the cursor got the list. The others receive the same reference, so that the
  // body and the cell form one list of six items.
  const { numPr } = document.paragraphs.at(-1)!
  for (const paragraph of document.paragraphs) setListRef(paragraph, numPr)
  // The press needs the places of lines and markers, so the layout must be finished before they
  // are read.
  finishLayout(document)
  // The paragraphs in order are one, two, six, two, ten and end, so "two" has the index 3 in the
  // cell and 1 in the body.
  const { placement, lines, parts, listMarker } = document.paragraphs[isInCell ? 3 : 1]!
  // The point is 0.5 to the right of the marker's left edge and 1 above the baseline, which is on
  // the number and not on the text behind it.
  const x = markerLeft(lines[0]!.ranges[0]!, listMarker!, false) + 0.5
  const point = { page: placement.page, x, y: parts[0]!.y + lines[0]!.baseline - 1 }
  editor.pointer.down(point)
  editor.pointer.up()
  // Makes sure that the press has selected the list and hasn't just put the cursor into the text.
  expect(getSelectedListRef(document)?.isEqual(numPr!)).toBe(true)
  return editor
}

// The last string is the touched item afterwards, where `[…]` encloses selected text and `|` is
// the cursor. The keys act as if the cursor were at the start of the text: Shift and Right gives
// `[t]|wo`.
test.each<[string, (editor: WordEditor) => void, string, string?]>([
  ['a letter', editor => editor.input.replaceAroundCaret(0, 0, 'x', 0), 'x|two'],
  ['a composed word', editor => editor.input.replaceAroundCaret(0, 0, 'xy', 2), 'xy|two'],
  ['Enter', editor => press(editor, 'Enter'), '¶|two'],
  ['Left', editor => press(editor, 'ArrowLeft'), '|two'],
  ['Right', editor => press(editor, 'ArrowRight'), '|two'],
  ['End', editor => press(editor, 'End'), 'two|'],
  ['Shift and Right', editor => press(editor, 'ArrowRight', { shift: true }), '[t]|wo'],
  ['Shift and End', editor => press(editor, 'End', { shift: true }), '[two]|'],
])('after a press on a list number, %s applies to the text of that item', (_, act, item) => {
  for (const isInCell of [false, true]) {
    const editor = withTouchedNumber(isInCell)
    act(editor)
    const { paragraphs } = editor.document
    // The other item has the same text "two" and must stay as it is, which shows that the touched
    // one was found by its place.
    const [inBody, inCell] = isInCell ? ['two', item] : [item, 'two']
    expect(describe(editor.document)).toBe(`one¶${inBody}¶<six¶${inCell}¶ten>¶end`)
    expect(paragraphs.every(({ numPr }) => numPr?.isNone === false)).toBe(true)
  }
})

test('after a press on a list number, Backspace removes the numbers and other commands change the touched item', () => {
  for (const isInCell of [false, true]) {
    const editor = withTouchedNumber(isInCell)
    const { paragraphs } = editor.document
    const count = (matches: (paragraph: CParagraph) => boolean) => paragraphs.filter(matches).length
    editor.zyl_setParagraphStyle('heading 2')
    editor.zyl_toggleAlignment(Jc.Center)
    // The style and the alignment reach one paragraph each, although the whole list is marked as
    // selected.
    expect([count(({ pr }) => pr.PStyle !== undefined), count(({ pr }) => pr.Jc === Jc.Center)]).toEqual([1, 1])
    expect([editor.canCopy(), findTextHandles(editor.document)]).toEqual([false, undefined])
    editor.zyl_setTextProperty('bold', true)
    // A text property goes to the numbers instead of the text, so the marks of all six items
    // become bold.
    expect(count(({ markPr }) => markPr.Bold === true)).toBe(6)
    press(editor, 'Backspace')
    expect(count(({ numPr }) => numPr !== undefined && !numPr.isNone)).toBe(0)
  }
})
