/*
 * Checks the commands that screens call on the editor, mostly by what they leave in the document,
 * the history and the selection format. A test usually starts from a pattern in which `|` is the
 * cursor, `[ ]` the selection and `¶` the border between paragraphs, and `describe` returns the
 * document in the same notation. Where text alone would miss a change, `bytesOf` is compared
 * instead. Undoing a known number of times and then asking `canUndo` shows how many steps the
 * commands have added. The engine is reset before each test, because tests change state outside
 * their editor.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LockType } from '../../common/base/co-editing/object-lock'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { themePalette, zyl_CColor } from '../../common/drawing/format/interface-colors'
import type { PagePoint } from '../../common/page/view-port'
import { bytesOf, describe } from '../blocks/container.test-model'
import { pressKey } from '../document/document-keys'
import { settingFields } from '../document/document-settings'
import { TestViewPort } from '../layout/view-port.test-model'
import { selectRows } from '../tables/selected-cells'
import { Table } from '../tables/table'
import { anchorFields, CParagraphDrawing, DrawingType } from '../text/floating/paragraph-drawing'
import { BreakKind } from '../text/item-contract'
import { Jc } from '../text/props/paragraph-props'
import { ReviewType } from '../text/props/review-info'
import { getText, textOfItem } from '../text/paragraph/paragraph-text'
import { addItem } from '../text/run/run-content'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { runsOf } from '../text/paragraph/paragraph-content'
import { registerSpelling } from '../text/paragraph/spelling-pass'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

beforeEach(resetEngine)
// Some tests replace methods of the shared `platform`, which would otherwise stay replaced for the
// tests that follow.
afterEach(() => vi.restoreAllMocks())

const textOf = ({ document }: WordEditor) => describe(document, { withMarks: false })
/**
 * Case is ignored, so "an" also finds the start of "Anna". Tests spread this object and put in
 * their own text.
 */
const plain = { text: 'an', matchCase: false, wholeWords: false }

test('a search starts again at the top after the last match, can go back, and stays at its match when the search text gets longer', () => {
  // Stops the clock, because on a slow machine the rest would be searched later.
  vi.spyOn(platform, 'elapsed').mockReturnValue(0)
  const editor = editorWith('an ant|¶<Anna;b>¶can')
  // The four matches are in "an", "ant", "Anna" and "can". The search starts at the cursor behind
  // "ant", so "Anna" is the first one shown.
  expect(editor.zyl_findText(plain)).toBe(4)
  // Each entry is recorded before its own step. The first therefore shows the result of the search
  // above, and the final step back, to the "an" at the very start, is not in the list.
  const steps = [true, true, true, false].map(forward => {
    const shown = describe(editor.document)
    editor.zyl_findText(plain, forward)
    return shown
  })
  expect(steps).toEqual([
    'an ant¶<[An]|na;b>¶can',
    'an ant¶<Anna;b>¶c[an]|',
    '[an]| ant¶<Anna;b>¶can',
    'an [an]|t¶<Anna;b>¶can',
  ])
  // A longer text is searched from the place where the shorter one was found.
  editor.zyl_findText({ ...plain, text: 'an ' })
  expect(describe(editor.document)).toBe('[an ]|ant¶<Anna;b>¶can')
  editor.zyl_enterText('Then ')
  // The typed text has replaced the selected "an ", which leaves the matches in "ant", "Anna" and
  // "can".
  expect(editor.zyl_findText(plain)).toBe(3)
  expect(editor.zyl_findText({ ...plain, text: 'nowhere' })).toBe(0)
})

test('after undoing "Replace all", the replaced words are counted and marked again', async () => {
  const editor = editorWith('|item¶an item')
  const item = { ...plain, text: 'item' }
  editor.zyl_findText(item)
  expect(editor.zyl_replaceText(item, 'thing', true)).toBe(2)
  const counted = vi.fn()
  // Registered after the replacement, so that only counts reported from the undo onwards are seen.
  editor.zyl_registerCallback('zyl_onSearchCountChanged', counted)
  editor.zyl_undo()
  // The new count arrives later than the undo itself, so the test has to wait for it.
  await vi.waitFor(() => expect(counted).toHaveBeenLastCalledWith(2))
  expect(editor.document.paragraphs.map(({ searchResults }) => searchResults.size)).toEqual([1, 1])
})

test("finding text scrolls only if the text isn't visible, and then shows it a quarter of the view below the top", () => {
  const editor = editorWith(`|one¶${'¶'.repeat(20)}two¶${'¶'.repeat(100)}three`)
  const viewPort = new TestViewPort()
  editor.viewPort = Object.assign(viewPort, {
    // Places pages directly below each other, each 297 further down. A place with `y` 10 on page 1
    // is thus at 307 before the division by the pixel size. Without the page, text far down would
    // seem to be in view.
    toScreen: ({ x, y, page }: PagePoint) => ({ x, y: (y + page * 297) / viewPort.pixelSize }),
  })
  const scrollTo = vi.spyOn(viewPort, 'scrollTo')
  const distances = ['one', 'two', 'three'].map(text => {
    editor.zyl_findText({ ...plain, text })
    // `lastCall` is undefined until something scrolls. The first two entries therefore prove that
    // neither "one" nor "two" has caused a scroll.
    return (scrollTo.mock.lastCall as unknown[] | undefined)?.[1]
  })
  expect(distances).toEqual([undefined, undefined, viewPort.visibleHeight / 4])
})

test('found text is scrolled into view in all of its width, wherever the cursor was before', () => {
  const editor = editorWith('|two words in one line')
  const viewPort = new TestViewPort()
  editor.viewPort = viewPort
  const scrollTo = vi.spyOn(viewPort, 'scrollTo')
  // The order takes the search from the start to the middle, on to the end and then back to the
  // start, so the cursor comes from both sides.
  for (const text of ['words', 'line', 'two']) {
    editor.zyl_findText({ ...plain, text })
    // The place to scroll to must be the whole selected part, not just the cursor at its end.
    expect((scrollTo.mock.lastCall as unknown[])[0]).toEqual(viewPort.selection[0])
  }
})

test('replaces the found text and moves to the next occurrence', () => {
  const editor = editorWith('|a cat, a cat')
  const cat = { ...plain, text: 'cat' }
  // Nothing has been found yet, so the first call only selects the first "cat" and returns 0. The
  // second call replaces it and selects the next one. The search goes on behind the inserted
  // "cats", which itself contains "cat".
  expect(editor.zyl_replaceText(cat, 'cats', false)).toBe(0)
  expect(editor.zyl_replaceText(cat, 'cats', false)).toBe(1)
  expect(describe(editor.document)).toBe('a cats, a [cat]|')
  editor.zyl_undo()
  expect(textOf(editor)).toBe('a cat, a cat')
})

test('a found text is still replaced after a font has arrived, for which all paragraphs are laid out again', () => {
  const editor = editorWith('|a cat¶a cat')
  const cat = { ...plain, text: 'cat' }
  editor.zyl_findText(cat)
  // Stands in for the arrival of a font. If the found match were forgotten here, the next call
  // would only search and return 0.
  editor.document.markAllChanged()
  expect(editor.zyl_replaceText(cat, 'dog', false)).toBe(1)
  expect(describe(editor.document)).toBe('a dog¶a [cat]|')
})

test('replaces all occurrences in one undo step, also with text that contains the search text, or with nothing', () => {
  const editor = editorWith('xaaa|b¶<a;ba>¶a')
  const before = bytesOf(editor.document)
  // Three matches are in the first paragraph, one in each cell and one in the last paragraph.
  // Inserted text isn't searched again, or "aa" for "a" would never come to an end.
  expect(editor.zyl_replaceText({ ...plain, text: 'a' }, 'aa', true)).toBe(6)
  expect(textOf(editor)).toBe('xaaaaaab¶<aa;baa>¶aa')
  editor.zyl_undo()
  // One undo restores the same bytes and leaves nothing to undo, so all six replacements were a
  // single step.
  expect([bytesOf(editor.document), editor.history.canUndo()]).toEqual([before, false])
  expect(editor.zyl_replaceText({ ...plain, text: 'a' }, '', true)).toBe(6)
  expect(textOf(editor)).toBe('xb¶<;b>¶')
})

test('a heading style changes a fully selected paragraph or a selected word, and "Normal" removes it from the word', () => {
  const editor = editorWith('[Introduction]|¶some words')
  const { document } = editor
  const [title, other] = document.paragraphs
  // Tells whether runs have a character style. A set with only `false` means that none has one,
  // while `true` beside `false` means that some have.
  const stylesIn = (paragraph = other) => new Set([...runsOf(paragraph!)].map(({ pr }) => pr.RStyle !== undefined))
  editor.zyl_setParagraphStyle('heading 1')
  // With the whole paragraph selected, the style goes to the paragraph and its runs stay without a
  // character style. For the single word below it is the other way round.
  expect([title!.pr.PStyle !== undefined, stylesIn(title)]).toEqual([true, new Set([false])])
  editor.zyl_findText({ ...plain, text: 'words' })
  editor.zyl_setParagraphStyle('heading 1')
  expect([other!.pr.PStyle, stylesIn().has(true)]).toEqual([undefined, true])
  editor.zyl_setParagraphStyle('Normal')
  expect(stylesIn()).toEqual(new Set([false]))
})

test('replacing a found text keeps the floating pictures in it', () => {
  for (const isTracked of [false, true]) {
    const editor = editorWith('Dear Mr Smi/th, dear Mr Smith|')
    const { document } = editor
    const [first, second] = runsOf(document.paragraphs[0]!)
    const drawings = [new CParagraphDrawing(), new CParagraphDrawing(), new CParagraphDrawing()]
    for (const drawing of drawings) anchorFields.DrawingType.put(drawing, DrawingType.Anchor)
    // The first drawing stands between "Mr " and "Smi", and the second between the "t" and "h" of
    // the next run. Both are thus inside the first match, which also extends over two runs.
    addItem(first!, 'Dear Mr '.length, drawings[0]!)
    addItem(second!, 1, drawings[1]!)
    addItem(second!, 'th, dear M'.length, drawings[2]!)
    // Tracking is set only after the drawings are in place, so that they aren't tracked insertions
    // themselves.
    settingFields.trackRevisions.set(document, isTracked)
    const before = bytesOf(document)
    expect(editor.zyl_replaceText({ ...plain, text: 'Mr Smith' }, 'Ms Jones', true)).toBe(2)
    // Tracked replacement keeps the old text in runs marked as removed. The drawings must be in
    // the other runs, once each and in their order, or accepting the changes would delete them.
    const shown = [...runsOf(document.paragraphs[0]!)].filter(({ reviewType }) => reviewType !== ReviewType.Removed)
    expect(shown.flatMap(({ elements }) => elements).filter(element => element instanceof CParagraphDrawing)).toEqual(
      drawings,
    )
    editor.zyl_AcceptAllChanges()
    expect(getText(document.paragraphs[0]!)).toContain('Dear Ms Jones, dear Ms Jones')
    // Accepting and replacing can be separate steps, so two are undone. The bytes are compared
    // only for the case without tracking.
    editor.zyl_undo()
    editor.zyl_undo()
    if (!isTracked) expect(bytesOf(document)).toEqual(before)
  }
})

test('replaced text at the end of a link stays in the link', () => {
  for (const isTracked of [false, true]) {
    const editor = editorWith('one [big two]| three')
    const { document } = editor
    editor.zyl_addHyperlink({ address: 'https://example.com/' })
    settingFields.trackRevisions.set(document, isTracked)
    // The match ends exactly where the link ends, so the new word could just as well land behind
    // the link. The words of the link are checked on their own for this reason.
    expect(editor.zyl_replaceText({ ...plain, text: 'two' }, 'four', true)).toBe(1)
    expect(editor.zyl_replaceText({ ...plain, text: 'big' }, 'small', true)).toBe(1)
    // Accepting drops the words marked as removed, so both rounds of the loop can expect the same
    // text.
    editor.zyl_AcceptAllChanges()
    const link = document.paragraphs[0]!.content.find(item => item instanceof CHyperlinkContainer)
    expect([textOf(editor), link && textOfItem(link)]).toEqual(['one small four three', 'small four'])
  }
})

test('replacing skips text that another user has locked or that is marked as removed', () => {
  const editor = editorWith('|a cat, a cat¶a cat¶a cat')
  const { document } = editor
  const cat = { ...plain, text: 'cat' }
  settingFields.trackRevisions.set(document, true)
  document.paragraphs[1]!.lock.acquire(LockType.Other, 'somebody')
  // Three of the four matches are replaced, as the second paragraph is locked. The old words stay
  // beside the new ones as tracked removals, which is why the text reads "catdog".
  expect(editor.zyl_replaceText(cat, 'dog', true)).toBe(3)
  expect(textOf(editor)).toBe('a catdog, a catdog¶a cat¶a catdog')
  // The words "cat" that are left are either marked as removed or locked, so there is nothing to
  // replace.
  expect(editor.zyl_replaceText(cat, 'dog', true)).toBe(0)
  editor.zyl_undo()
  editor.zyl_findText(cat)
  // The search just before has already selected a match, so the first call replaces at once and
  // returns 1, not 0. Both replacements fall in the first paragraph.
  expect([1, 2].map(() => editor.zyl_replaceText(cat, 'dog', false))).toEqual([1, 1])
  editor.zyl_AcceptAllChanges()
  expect(textOf(editor)).toBe('a dog, a dog¶a cat¶a cat')
})

test('all changes while a button is held down are undone in one step', () => {
  const editor = editorWith('[one¶two]|')
  const before = bytesOf(editor.document)
  // Changes from "start" to "off" form one undo step.
  editor.zyl_setPreviewPhase('start')
  for (let i = 0; i < 5; i++) {
    editor.zyl_changeFontSize(true)
    // The app can save at any time.
    if (i === 2) editor.zyl_Save(true)
  }
  editor.zyl_setPreviewPhase('off')
  const changed = bytesOf(editor.document)
  // This comes after the button was released and is a step of its own. The first undo takes it
  // back, the second all five size changes, and the one redo brings back only the sizes.
  editor.zyl_changeIndent(true)
  editor.zyl_undo()
  editor.zyl_undo()
  expect([bytesOf(editor.document), editor.history.canUndo()]).toEqual([before, false])
  editor.zyl_redo()
  expect(bytesOf(editor.document)).toBe(changed)
})

test('clearing formatting adds no undo step if there is nothing to clear', () => {
  const editor = editorWith('a[b]|c')
  editor.zyl_clearFormatting()
  editor.zyl_clearFormatting()
  // If both calls had added a step, one would be left after this undo.
  editor.zyl_undo()
  expect(editor.history.canUndo()).toBe(false)
})

test('removes the rows and columns of selected cells, and the table with the last one', () => {
  const editor = editorWith('one|')
  editor.zyl_addTable(2, 2)
  editor.zyl_enterText('a')
  editor.zyl_removeTableColumns()
  // Counts the tables by whether an element has `getTableProps`. One of two columns is gone, so
  // the table must still be there.
  expect(editor.document.content.flatMap(({ getTableProps }) => (getTableProps ? 1 : []))).toHaveLength(1)
  editor.zyl_removeTableRows()
  editor.zyl_removeTableRows()
  expect(editor.zyl_getSelectionFormat().table).toBeUndefined()
  // Five steps: adding the table, typing, removing a column and removing two rows. The table
  // disappears within the last of them, without a step of its own.
  for (let step = 0; step < 5; step++) editor.zyl_undo()
  expect([textOf(editor), editor.history.canUndo()]).toEqual(['one', false])
})

test('the selection format contains what commands have set', () => {
  const editor = editorWith('one|')
  editor.zyl_setParagraphStyle('heading 1')
  editor.zyl_setList('a)')
  // The list format is reported as the same string that the command takes, so a screen can pass it
  // back unchanged.
  expect(editor.zyl_getSelectionFormat()).toMatchObject({ list: 'a)', styleName: 'heading 1', table: undefined })
  editor.zyl_addTable(2, 2)
  editor.zyl_setTableLook('BandedRows', false)
  editor.zyl_setTableProperty('alignment', Jc.Center)
  editor.zyl_setTableProperty('repeatsHeading', true)
  editor.zyl_setTableProperty('background', [1, 2, 3])
  const { table } = editor.zyl_getSelectionFormat()
  // The cursor is in a single cell, which can be split but has nothing to be merged with.
  expect(table).toMatchObject({ repeatsHeading: true, background: [1, 2, 3], canMerge: false, canSplit: true })
  expect([table?.look.BandedRows, table?.props.Jc]).toEqual([false, Jc.Center])
  editor.zyl_setTableStyle('Table Filled Headers 1')
  editor.zyl_setTableProperty('background', null)
  // A removed background has to be reported as `null`. `undefined` would not pass.
  expect(editor.zyl_getSelectionFormat().table?.background).toBeNull()
})

test('table commands and the selection format apply to the innermost table, or to the one with selected cells', () => {
  const editor = editorWith('|')
  editor.zyl_addTable(2, 1)
  // The cursor is in the first cell of the new table, so this one is nested inside it.
  editor.zyl_addTable(1, 1)
  const tables = () => {
    const [outer] = editor.document.content.filter(element => element instanceof Table)
    const [inner] = outer!.rows[0]!.cells[0]!.content.content.filter(element => element instanceof Table)
    // Returns the outer table's setting first and the inner one's second, read anew on each call.
    return [outer!, inner!].map(({ look }) => look.BandedRows)
  }
  const before = tables()
  editor.zyl_setTableLook('BandedRows', !before[1])
  expect(tables()).toEqual([before[0], !before[1]])
  expect(editor.zyl_getSelectionFormat().table?.look.BandedRows).toBe(!before[1])
  editor.zyl_undo()
  // Selecting a row of the outer table makes it the target, although a table is nested in that
  // row.
  selectRows(
    editor.document.content.find(element => element instanceof Table)!,
    0,
    0,
  )
  editor.zyl_setTableLook('BandedRows', !before[0])
  expect(tables()).toEqual([!before[0], before[1]])
})

test.each(['in the body', 'in a cell'])('a style changes a selected word and not its paragraph: %s', where => {
  const editor = editorWith('|')
  if (where === 'in a cell') editor.zyl_addTable(1, 1)
  editor.zyl_enterText('one two')
  // Ctrl+Shift+Left selects the word before the cursor, here "two".
  pressKey(editor.document, { key: 'ArrowLeft', ctrlKey: true, metaKey: false, shiftKey: true })
  editor.zyl_setParagraphStyle('heading 1')
  const { styles, paragraphs } = editor.document
  const looks = paragraphs.flatMap(paragraph =>
    [...runsOf(paragraph)].flatMap(({ pr }) => styles.get(pr.RStyle)?.props.Name ?? []),
  )
  // Exactly one run has got a style, and it is the character style that goes with the heading. The
  // paragraph itself still reports "Normal".
  expect([looks, editor.zyl_getSelectionFormat().styleName]).toEqual([['Heading 1 Char'], 'Normal'])
})

test('choosing a style again removes other formatting of the text, except for links and notes', () => {
  const editor = editorWith('one|')
  const { styles, paragraphs } = editor.document
  const looks = () => Array.from(runsOf(paragraphs[0]!), ({ pr }) => [pr.Bold, styles.get(pr.RStyle)?.props.Name])
  editor.zyl_setParagraphStyle('heading 1')
  editor.zyl_addHyperlink({ text: 'link', address: 'https://example.org' })
  editor.zyl_addFootnote()
  // Leaves the note. Otherwise selecting everything would apply to the text of the note and not to
  // the paragraph.
  pressKey(editor.document, { key: 'Escape', ctrlKey: false, metaKey: false, shiftKey: false })
  const before = looks()
  editor.zyl_selectAll()
  editor.zyl_setTextProperty('bold', true)
  // Gives up the selection. With just a cursor, the style applies to the whole paragraph and
  // clears the bold that was set on its text.
  pressKey(editor.document, { key: 'Home', ctrlKey: false, metaKey: false, shiftKey: false })
  editor.zyl_setParagraphStyle('heading 1')
  expect(looks()).toEqual(before)
  // Proves that the comparison above isn't empty: the link and the note reference had character
  // styles that could have been lost.
  expect(before.flatMap(([, name]) => name ?? [])).toEqual(['Hyperlink', 'footnote reference'])
})

test('accepting all changes keeps the selection if there are none', () => {
  const editor = editorWith('one [two]|')
  editor.zyl_AcceptAllChanges()
  expect([describe(editor.document), editor.history.canUndo()]).toEqual(['one [two]|', false])
})

test('the outline marks the heading at the cursor and moves the cursor to a chosen heading', () => {
  const editor = editorWith('One|¶text¶Two¶text')
  editor.zyl_setParagraphStyle('heading 1')
  // Moves the cursor into the text below the heading, which must still count as being at "One".
  // "Two" is missing from the outline because it has no heading style.
  pressKey(editor.document, { key: 'ArrowDown', ctrlKey: true, metaKey: false, shiftKey: false })
  const outline = editor.zyl_getOutline()
  expect(outline).toMatchObject([{ text: 'One', level: 0, isCurrent: true }])
  editor.zyl_goToHeading(outline[0]!.id)
  expect(describe(editor.document)).toBe('|One¶text¶Two¶text')
  // If a page break precedes the heading, the cursor moves to the place after the break, so that the previous page
  // isn't shown.
  editor.zyl_addBreak(BreakKind.Page)
  // Remembers where the cursor is right after the break was added. Going to the heading from the
  // end of the document must lead back to this place, by an id that was obtained before the break.
  const behindBreak = describe(editor.document)
  pressKey(editor.document, { key: 'End', ctrlKey: true, metaKey: false, shiftKey: false })
  editor.zyl_goToHeading(outline[0]!.id)
  expect(describe(editor.document)).toBe(behindBreak)
})

test('a page break at the end of the document brings the cursor to the new page', () => {
  const editor = editorWith('|One <two>')
  const press = (key: string) => pressKey(editor.document, { key, ctrlKey: true, metaKey: false, shiftKey: false })
  // Gives the pages of the parts of each paragraph, so `[[0], [1]]` means two paragraphs on
  // different pages.
  const paragraphs = () => editor.document.paragraphs.map(({ parts }) => parts.map(({ page }) => page))
  press('End')
  editor.zyl_setParagraphStyle('heading 1')
  editor.zyl_addBreak(BreakKind.Page)
  expect(paragraphs()).toEqual([[0], [1]])
  // The paragraph after the break must not continue the heading, or it would show up in the
  // outline.
  expect(editor.zyl_getSelectionFormat().styleName).not.toBe('heading 1')
  press('Enter')
  expect(paragraphs()).toEqual([[0], [1], [2]])
  press('Home')
  // At the start of the document neither this page break nor the line break makes another
  // paragraph, so there are still three.
  press('Enter')
  editor.zyl_addBreak(BreakKind.Line)
  expect(editor.document.paragraphs).toHaveLength(3)
  // One undo for the style, three for the page breaks and one for the line break.
  for (let step = 0; step < 5; step++) editor.zyl_undo()
  expect(textOf(editor)).toBe('One <two>')
})

test('replaces a misspelled word by a suggestion without repeating the full stop', () => {
  const editor = editorWith('see p|g. 5')
  const { document } = editor
  const [paragraph] = document.paragraphs
  const run = runsOf(paragraph!).next().value!
  const placeAt = (position: number) => ({ run, position })
  // The positions 4 to 6 enclose "pg" in "see pg. 5". The full stop is kept apart in `trailing`,
  // so a suggestion that brings its own can replace both, giving "pp." and not "pp..".
  const word = { text: 'pg', start: placeAt(4), end: placeAt(6), trailing: '.', suggestions: ['pp.'] }
  const found = [word]
  // The checker returns the same array each time, so emptying `found` later takes the misspelled
  // word away.
  registerSpelling({ continue: () => true, wordsOf: () => found })
  editor.zyl_replaceMisspelledWord('pp.')
  // The suggestions are cleared once used, so that they aren't offered again for text that has
  // changed.
  expect([describe(document), word.suggestions]).toEqual(['see pp.| 5', []])
  editor.zyl_undo()
  expect(textOf(editor)).toBe('see pg. 5')
  found.length = 0
  editor.zyl_replaceMisspelledWord('pp.')
  expect(textOf(editor)).toBe('see pg. 5')
})

test('text can have theme colours and any other colour', () => {
  const editor = editorWith('[one]|')
  const { theme } = editor.document
  const [, , , , accent] = themePalette({ theme })
  const fills = [accent!, new zyl_CColor(1, 2, 3), null].map(color => {
    editor.zyl_setTextProperty('color', color)
    const { color: shown, text } = editor.zyl_getSelectionFormat()
    // Only a theme colour is kept as a `Unifill`. The colour set after it must remove that fill,
    // which the `false` in the second result checks.
    return [shown, text.Unifill?.fill !== undefined]
  })
  expect(fills).toEqual([
    [[accent!.r, accent!.g, accent!.b], true],
    [[1, 2, 3], false],
    [null, false],
  ])
})

test('letter spacing is only reported if all of the selection has it', () => {
  const editor = editorWith('[one]| two')
  const spacing = () => editor.zyl_getSelectionFormat().letterSpacing
  // Text that was never given a spacing reports 0, not `undefined`, which is reserved for mixed
  // selections.
  const seen = [spacing()]
  editor.zyl_setTextProperty('letterSpacing', 1)
  seen.push(spacing())
  editor.zyl_selectAll()
  // Now "one" has 1 and the rest has none, so there is no common value.
  seen.push(spacing())
  editor.zyl_setTextProperty('letterSpacing', 0)
  expect([...seen, spacing()]).toEqual([0, 1, undefined, 0])
})

test('paragraphs without a space of their own have it in common with those whose space is zero', () => {
  const editor = editorWith('one¶two|')
  const seen = [0, 3].map(space => {
    // Only "two", where the cursor is, gets the space. "one" has none of its own and counts as 0,
    // so the two agree on 0 but not on 3.
    editor.zyl_setParagraphProperty('spaceBefore', space)
    editor.zyl_selectAll()
    const { Spacing: spacing, KeepNext: isWithNext } = editor.zyl_getSelectionFormat().paragraph
    // The undo must also bring back the cursor. If everything stayed selected, the second round
    // would set 3 on both paragraphs and report 3.
    editor.zyl_undo()
    return [spacing.Before, spacing.Line, isWithNext]
  })
  expect(seen).toEqual([
    [0, 1, false],
    [undefined, 1, false],
  ])
})
