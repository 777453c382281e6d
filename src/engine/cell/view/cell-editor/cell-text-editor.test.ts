/*
 * Drives the cell editor with simulated keys, typed text and composed input, and compares its
 * text, caret, fonts, undo steps, box and layout with expected values. `editing` starts in A9 and
 * returns the same editor that the simulated user types into, so tests can mix key presses with
 * direct calls such as `insertText`. Most states are compared as short strings, in which `shown`
 * marks the caret or the selection and `styles` the bold runs. Direct calls need an open editor,
 * so tests that begin with an empty text open it first.
 */
import { describe, expect, test } from 'vitest'
import { Random } from '../../../../../test/random'
import type { CellFont } from '../../format/cell-font'
import { CellNumberFormat } from '../../format/cell-format'
import { currentLocale, findLocaleByTag, setCurrentLocale } from '../../format/numbers/locales'
import { DefaultStyles } from '../../format/style-cache'
import { formatProperties } from '../../format/style-manager'
import { setFormat } from '../../model/range/range-format'
import { TestUser } from '../book/book-view.test-model'
import { CellTextLayout } from '../text/cell-text-layout'
import type { CellTextEditor } from './cell-text-editor'
import { applyTextStyle } from './editor-formats'
import { EditorHistory } from './editor-undo'
import { pointerDown } from './editor-pointer'
import { extractFragments, styledRun } from './editor-runs'
import {
  typeCharacterCodes,
  insertFragments,
  insertFunctionText,
  insertText,
  replaceTextBeforeCaret,
} from './editor-text'

/** Returns the text with "|" at the caret, or with brackets around the selection. */
function shown(editor: CellTextEditor): string {
  // Without a selection both ends are equal and the caret is shown there: "one two" with both at 6
  // gives "one tw|o".
  const { start, end } = editor.selected
  const { text } = editor
  const middle = start < end ? `[${text.slice(start, end)}]` : '|'
  return text.slice(0, start) + middle + text.slice(end)
}

/** Returns the text with bold runs marked: "plain *bold*". */
function styles({ runs }: CellTextEditor): string {
  // Each bold run gets its own stars, so two neighbouring bold runs would give "*a**b*". The
  // expected strings therefore also check that equal runs are joined.
  return runs.map(({ text, font }) => (font.bold ? `*${text}*` : text)).join('')
}

/**
 * The rows fill the sheet from the top. A ninth entry is thus the old contents of A9, and the
 * entries before it are the cells above, which can complete a typed word.
 */
function editing(text: string, rows: readonly string[] = []): { user: TestUser; editor: CellTextEditor } {
  const user = new TestUser(rows)
  user.select('A9')
  user.type(text)
  return { user, editor: user.view.cellEditor }
}

// After an operand the function is joined with a plus sign, after an operator or an open
// parenthesis it follows directly. A plain number stays as a term, so "12" gives "=12+SUM(|)",
// while a date or other text is replaced.
test.each([
  ['', '=SUM(|)'],
  ['=A1', '=A1+SUM(|)'],
  ['=A1*', '=A1*SUM(|)'],
  ['=IF(A1,', '=IF(A1,SUM(|)'],
  ['12', '=12+SUM(|)'],
  ['12', '=SUM(|)+12', 'Home'],
  ['12', '=SUM(|)', 'Control+a'],
  ['1/2/2020', '=SUM(|)'],
  ['some text', '=SUM(|)'],
])(
  'inserting SUM after "%s" is typed gives "%s", depending on the caret and the selection',
  (before, expected, key?: string) => {
    const { user, editor } = editing(before)
    if (before === '') user.press('F2')
    if (key) user.press(key)
    insertFunctionText(editor, 'SUM')
    expect(shown(editor)).toBe(expected)
  },
)

test('typing ")" moves over the parenthesis that was inserted with a function', () => {
  const { user, editor } = editing('=1+')
  insertFunctionText(editor, 'MAX')
  // The parenthesis in quotes is only text. The next one closes MIN, which was typed by hand, so
  // it is inserted and the caret stays before the parenthesis that came with MAX.
  user.type('MIN(")",2')
  user.type(')')
  expect(shown(editor)).toBe('=1+MAX(MIN(")",2)|)')
  // MIN is closed now, so this one moves over the inserted parenthesis instead of adding another.
  user.type(')')
  user.type('*2')
  expect(shown(editor)).toBe('=1+MAX(MIN(")",2))*2|')
})

// An arrow key without Shift only collapses a selection to its end on that side. An emoji of
// several joined code points counts as one character. In Hebrew text the right arrow moves towards
// the start: from 9 to 8, by a word to 5, and the left arrow then goes to 6.
test.each([
  ['one two', 'ArrowLeft', 'one tw|o'],
  ['one two', 'Control+ArrowLeft', 'one |two'],
  ['one two', 'Home Control+Shift+ArrowRight', '[one ]two'],
  ['one two', 'Control+Shift+ArrowLeft ArrowLeft', 'one |two'],
  ['one two', 'Control+Backspace', 'one |'],
  ['one two', 'Home Delete Control+Delete', '|two'],
  ['one two', 'Control+a Backspace', '|'],
  ['a👩‍👩‍👧b', 'ArrowLeft ArrowLeft', 'a|👩‍👩‍👧b'],
  ['a👩‍👩‍👧', 'Backspace', 'a|'],
  ['a', 'Alt+Enter Alt+Enter ArrowUp Home', 'a\n|\n'],
  ['שלום עולם', 'ArrowRight Control+ArrowRight ArrowLeft', 'שלום ע|ולם'],
])('in "%s" the keys %s give %s', (text, keys, expected) => {
  const { user, editor } = editing('')
  user.press('F2')
  insertText(editor, text)
  user.press(...keys.split(' '))
  expect(shown(editor)).toBe(expected)
})

// 0xd83d and 0xde00 are the two UTF-16 halves of U+1F600. The last call passes whole code points,
// so the text has two emojis and an "a".
test('surrogate halves that are entered one after the other are joined', () => {
  const { user, editor } = editing('')
  user.press('F2')
  typeCharacterCodes(editor, 0xd83d)
  typeCharacterCodes(editor, 0xde00)
  typeCharacterCodes(editor, [0x1f600, 0x61])
  expect(editor.text).toBe('😀😀a')
})

test('all changes by a held button are one undo step', () => {
  const history = new EditorHistory()
  const stateAt = (caret: number) => ({
    runs: [],
    caret,
    anchor: undefined,
    pendingFont: undefined,
    percentSign: undefined,
  })
  history.record(stateAt(0), 'opening')
  history.heldStep = {}
  // Of the held states 1, 2 and 3 only the first stays in the list. State 4 comes after the button
  // is released and gets its own step.
  for (const caret of [1, 2, 3]) history.record(stateAt(caret), undefined)
  history.heldStep = undefined
  history.record(stateAt(4), undefined)
  expect(history.undoList.map(({ caret }) => caret)).toEqual([0, 1, 4])
})

test('words typed in one go are undone one by one, back to the old contents of the cell', () => {
  const { user, editor } = editing('one two', ['', '', '', '', '', '', '', '', 'before'])
  expect(editor.text).toBe('one two')
  const seen: string[] = []
  // Two steps reach the old contents. The other two check that further undoing changes nothing.
  for (let step = 0; step < 4; step++) {
    user.press('Control+z')
    seen.push(editor.text)
  }
  expect(seen).toEqual(['one ', 'before', 'before', 'before'])
  user.press('Control+y', 'Control+y', 'Control+y')
  expect(editor.text).toBe('one two')
  user.type('s')
  // A tap in the formula bar has the same effect.
  editor.select(3, 3)
  // Moving the caret has begun a new undo step, so undoing removes this "s" from "ones twos" but
  // keeps the one at the end.
  user.type('s')
  user.press('Control+z')
  expect(editor.text).toBe('one twos')
})

describe('typing in a cell', () => {
  test('adds the percent sign in a percentage cell, in the same undo step', () => {
    const user = new TestUser()
    setFormat(user.sheet.getRangeByAddress('A1')!, formatProperties.num, new CellNumberFormat({ code: '0%' }))
    user.type('5')
    expect(shown(user.view.cellEditor)).toBe('5|%')
    user.type('0')
    // One undo removes both digits and the sign, because the sign has no step of its own.
    user.press('Control+z')
    expect(user.view.cellEditor.text).toBe('')
    user.press('Control+y', 'Enter')
    expect(user.valueOf('A1')).toBe('50%')
    for (const [text, expected] of [
      ['-5', '-5|%'],
      ['=A1', '=A1|'],
      ['Q1', 'Q1|'],
    ] as const) {
      user.select('A1')
      user.type(text)
      expect(shown(user.view.cellEditor)).toBe(expected)
      user.press('Escape')
    }
    // Composed input gets the sign too, once the composition has ended.
    user.input.replaceAroundCaret(0, 0, '7', 1)
    user.input.endComposition()
    expect(shown(user.view.cellEditor)).toBe('7|%')
  })

  // A typed percent sign is not doubled, and deleting the last digit also removes the added sign.
  // "1/2" gets none, but a number with separators does.
  test.each([
    ['F2', '25', '', '25|%'],
    ['', '25%', '', '25%|'],
    ['', '5', 'Backspace', '|'],
    ['', '1/2', '', '1/2|'],
    ['', '1,234.5', '', '1,234.5|%'],
  ])('in an empty percentage cell, the keys "%s", "%s" and "%s" give "%s"', (opening, text, key, expected) => {
    const user = new TestUser()
    setFormat(user.sheet.getRangeByAddress('A1')!, formatProperties.num, new CellNumberFormat({ code: '0%' }))
    if (opening) user.press(opening)
    user.type(text)
    if (key) user.press(key)
    expect(shown(user.view.cellEditor)).toBe(expected)
    // The emptied editor still adds the sign to the next number.
    if (key) user.type('7')
    if (key) expect(shown(user.view.cellEditor)).toBe('7|%')
  })

  test('adds no percent sign to a date with dots', () => {
    // The locale is shared, so it is restored even if an expectation fails. Otherwise later tests
    // would read numbers the German way.
    const before = currentLocale()
    setCurrentLocale(findLocaleByTag('de-DE')!)
    try {
      const user = new TestUser()
      setFormat(user.sheet.getRangeByAddress('A1:A2')!, formatProperties.num, new CellNumberFormat({ code: '0%' }))
      // German groups thousands with dots. "1.234.567" is therefore a number and gets the sign,
      // while the groups of "3.2.2026" do not have three digits and it ends up as a date.
      user.type('3.2.2026')
      // Enter moves down to A2, which takes the next text.
      user.press('Enter')
      user.type('1.234.567')
      user.press('Enter')
      expect(['A1', 'A2'].map(cell => user.valueOf(cell))).toEqual(['03.02.2026', '1234567%'])
    } finally {
      setCurrentLocale(before)
    }
  })

  test('adds the percent sign only once if the keyboard composes text', () => {
    const user = new TestUser()
    setFormat(user.sheet.getRangeByAddress('A1')!, formatProperties.num, new CellNumberFormat({ code: '0%' }))
    user.input.replaceAroundCaret(0, 0, '2', 1)
    // The first argument is the number of characters before the caret that are replaced, so "25"
    // takes the place of "2" and is not added to it.
    user.input.replaceAroundCaret(1, 0, '25', 2)
    user.input.endComposition()
    expect(shown(user.view.cellEditor)).toBe('25|%')
    // A percent sign from the keyboard moves over the one already there.
    user.input.replaceAroundCaret(0, 0, '%', 1)
    user.input.endComposition()
    expect(shown(user.view.cellEditor)).toBe('25%|')
    user.press('Enter')
    expect(user.valueOf('A1')).toBe('25%')
    user.select('A1')
    // Three deletions remove "25%" completely, so the 3 is typed into an empty editor.
    user.press('F2', 'Backspace', 'Backspace', 'Backspace')
    user.type('3')
    expect(shown(user.view.cellEditor)).toBe('3|%')
  })

  test('adds the percent sign if the whole percentage is selected and replaced, also by a word of the keyboard', () => {
    const user = new TestUser()
    // No format is set here, because entering "12%" already makes the cell a percentage.
    user.type('12%')
    user.press('Enter')
    for (const typed of ['7', '12.5']) {
      user.select('A1')
      user.press('F2', 'Control+a')
      user.input.replaceAroundCaret(0, 0, typed, typed.length)
      user.input.endComposition()
      expect(shown(user.view.cellEditor)).toBe(`${typed}|%`)
      user.press('Escape')
    }
  })

  test('completes the text if only one word of the column begins with it', () => {
    // "ap" fits both apple and apricot, so nothing is completed until "P" leaves one word. Case is
    // ignored in the comparison, but the typed letters stay as they are.
    const { user, editor } = editing('ap', ['apple', 'apricot', '12'])
    expect(shown(editor)).toBe('ap|')
    user.type('P')
    expect(shown(editor)).toBe('apP[le]')
    // The completed part is selected, so the next letter replaces it.
    user.type('s')
    expect(shown(editor)).toBe('apPs|')
  })

  test('writes a completed word as it is shown', () => {
    const { user, editor } = editing('App', ['apple'])
    expect(shown(editor)).toBe('App[le]')
    // The cell gets the typed capital, not the spelling of the word above.
    user.press('Enter')
    expect(user.textOf('A9')).toBe('Apple')
  })

  test('completes composed text only when the composition has ended', () => {
    const { user, editor } = editing('', ['かな文字'])
    for (const [before, text] of [
      [0, 'k'],
      [1, 'か'],
      [1, 'かな'],
    ] as const) {
      user.input.replaceAroundCaret(before, 0, text, text.length)
    }
    expect(shown(editor)).toBe('かな|')
    user.input.endComposition()
    expect(shown(editor)).toBe('かな[文字]')
    // The completion is a step of its own: undoing twice empties the text, and redoing once brings
    // back the composed text without the completion.
    user.press('Control+z', 'Control+z')
    expect(editor.text).toBe('')
    user.press('Control+Shift+z')
    expect(editor.text).toBe('かな')
  })

  test('is one undo step with opening the editor, also for composed text', () => {
    const { user, editor } = editing('', ['', '', '', '', '', '', '', '', 'old'])
    user.input.replaceAroundCaret(0, 0, 'n', 1)
    user.input.replaceAroundCaret(1, 0, 'new', 3)
    user.input.endComposition()
    user.press('Control+z')
    expect(editor.text).toBe('old')
  })

  test('drops a completion that came too late to be seen', () => {
    const { user, editor } = editing('', ['apple'])
    user.input.replaceAroundCaret(0, 0, 'app', 3)
    user.input.endComposition()
    expect(shown(editor)).toBe('app[le]')
    // Enter follows the end of the composition at once, so only the composed "app" is written,
    // unlike a completion after normal typing.
    user.press('Enter')
    expect(user.textOf('A9')).toBe('app')
    // A late end of the composition must not open the editor again.
    user.input.endComposition()
    expect(editor.isOpen).toBe(false)
  })

  // A space that arrives together with a word, as in "Bergen ", is dropped at the end of the text.
  // A space that arrives alone was typed by the user and stays, and so does the space before it.
  test.each<[pieces: readonly string[], written: string]>([
    [['Bergen '], 'Bergen'],
    [['New ', 'York '], 'New York'],
    [['New', ' York'], 'New York'],
    [['M', 'r', ' '], 'Mr '],
    [['Mr ', ' '], 'Mr  '],
  ])('removes a space only if the keyboard has added it after a word: %j', (pieces, written) => {
    const { user } = editing('')
    for (const piece of pieces) user.input.replaceAroundCaret(0, 0, piece, 0)
    user.press('Enter')
    expect(user.textOf('A9')).toBe(written)
  })
})

test('a double click selects a word, or a number including its decimals', () => {
  for (const [text, expected] of [
    ['12.5', '[12.5]'],
    ['one two', '[one] two'],
  ] as const) {
    const { user, editor } = editing('')
    user.press('F2')
    insertText(editor, text)
    const { left, top } = editor.box!
    // The point lies in the first word, just inside the box, and 2 is the number of clicks.
    pointerDown(editor, { x: left + 8, y: top + 5 }, 2)
    expect(shown(editor)).toBe(expected)
  }
})

test('parts of a text keep their fonts, and bold is switched according to the first selected part', () => {
  const { user, editor } = editing('one two')
  editor.select(4, 7)
  user.press('Control+b')
  expect(styles(editor)).toBe('one *two*')
  editor.moveTo(7)
  user.type('!')
  expect(styles(editor)).toBe('one *two!*')
  // The range covers "e tw". It begins with a plain part, so all of it becomes bold, although "tw"
  // already was.
  editor.select(2, 6)
  applyTextStyle(editor, 'b', null)
  expect(styles(editor)).toBe('on*e two!*')
  user.press('Control+z')
  expect(styles(editor)).toBe('one *two!*')
  editor.moveTo(0)
  // Without a selection the switch applies to the text typed next, and "one " stays plain.
  user.press('Control+b')
  user.type('A ')
  expect(styles(editor)).toBe('*A *one *two!*')
  const bold = Object.assign(DefaultStyles.font.copy(), { bold: true } satisfies Partial<CellFont>).share()
  // The run goes in after "A ", its line break becomes a single "\n", and the caret ends at 1.
  insertFragments(editor, [styledRun('x\r\ny', bold)], 1)
  expect([styles(editor), editor.caret]).toEqual(['*A x\ny*one *two!*', 1])
  expect(() => extractFragments(editor.runs, 10, 99)).toThrow('Can not extract fragment of text')
  // Only "A" is before the caret, so "B" does not match and the text stays unchanged.
  expect(replaceTextBeforeCaret(editor, 'B', 'C')).toBe(false)
  expect(replaceTextBeforeCaret(editor, 'A', 'The')).toBe(true)
  expect(editor.text).toBe('The x\nyone two!')
})

test('text beyond the maximum length of a cell is cut off', () => {
  const { user, editor } = editing('')
  user.press('F2')
  // This leaves room for one UTF-16 unit. The emoji needs two and is not split, so nothing of it
  // is inserted, while "yz" is cut to "y".
  expect(insertText(editor, 'x'.repeat(32_766))).toBe(32_766)
  expect(insertText(editor, '😀')).toBe(0)
  expect(insertText(editor, 'yz')).toBe(1)
  expect(insertText(editor, 'z')).toBe(0)
  expect(editor.text.length).toBe(32_767)
})

test('the editor grows over neighbouring cells, then wraps its text, then grows down', () => {
  const { editor } = editing('Some words')
  const { width } = editor.bookView.canvases.viewSize
  const cell = editor.options!.getGeometry()!
  expect(editor.box).toMatchObject({ left: cell.left, bottom: cell.bottom, wraps: false })
  insertText(editor, ' that go on and on')
  expect(editor.box!.right).toBeGreaterThan(cell.right)
  expect(editor.box!.bottom).toBe(cell.bottom)
  // The box now reaches the right edge of the view, so it can only grow down.
  insertText(editor, ' until the view ends, and then further'.repeat(8))
  expect(editor.box).toMatchObject({ right: width, wraps: true })
  expect(editor.box!.bottom).toBeGreaterThan(cell.bottom)
})

test('the layout of an edited long text equals a new layout of the whole text', () => {
  const { user, editor } = editing('')
  user.press('F2')
  insertText(editor, 'Some words, of a long text. '.repeat(20))
  // The fixed seed repeats the same edits in each run, so a failure can be reproduced.
  const random = new Random(1)
  for (let step = 0; step < 25; step++) {
    editor.moveTo(random.below(editor.text.length))
    if (random.below(3) === 0) user.press(random.pick('Backspace', 'Delete', 'Control+Backspace', 'Alt+Enter'))
    else user.type(random.pick('a', ' ', 'WA', 'fi '))
    const { layout } = editor
    // The new layout shares the context and the flags, so a difference can only come from updating
    // the old layout step by step.
    const fresh = new CellTextLayout(layout.context)
    fresh.setTextFragments(editor.runs, layout.flags)
    expect(layout.layoutWidths).toEqual(fresh.layoutWidths)
    expect(layout.glyphs).toEqual(fresh.glyphs)
  }
})
