/*
 * Runs the editor through the calls that a host, a keyboard or a pointer makes and compares the
 * resulting document with a short notation: `|` is the cursor, brackets enclose the selection, `¶`
 * ends a paragraph and angle brackets enclose a table. `editorWith` builds the starting text
 * outside the history, so undo reaches only what a test has done. The tests of protected documents
 * first put range marks into the text, also outside the history, then set the protection and then
 * try a command. Tests that depend on positions on the page request a layout before they use them.
 */
import { beforeEach, describe as group, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { loadChanges } from '../../common/base/co-editing/load-changes'
import { LockType } from '../../common/base/co-editing/object-lock'
import { c_oZylEDocProtect, type DocumentProtectionType } from '../../common/base/constants/document-protection'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { computePasswordHashes } from '../../common/base/password-hash'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { changeBytes } from '../../common/base/history/sent-changes'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { readHtml } from '../../common/clipboard/html/read-html'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import type { PagePoint } from '../../common/page/view-port'
import { describe } from '../blocks/container.test-model'
import { ActionFlag, request } from '../document/actions'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import { CDocProtect, CDocProtectProps, setProtection } from '../document/document-protection'
import { getSelectedParagraphs, selectBodyRange } from '../document/document-selection'
import { settingFields } from '../document/document-settings'
import { pressKey } from '../document/document-keys'
import { moveCursorToPlace, selectBetween } from '../document/field-edits'
import type { Document } from '../document/document'
import { getPositionState, loadDocumentState, saveDocumentState, setPositionState } from '../document/held-selection'
import { currentText } from '../document/position-types'
import { CRangeMark, CRangePermission, EditorGroup } from '../document/range-marks'
import { Table } from '../tables/table'
import { insertAtPlace } from '../text/containers/item-rows'
import { finishLayout } from '../layout/layout-slices'
import { TestViewPort } from '../layout/view-port.test-model'
import type { PageRect } from '../text/block-element'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { CParagraphContentPos, isTextRun } from '../text/cursor/content-pos'
import { placeAt } from '../text/cursor/text-walk'
import { correctContent } from '../text/paragraph/content-correction'
import { Jc } from '../text/props/paragraph-props'
import { trackChanges } from '../text/props/track-changes-state'
import type { ParagraphProperty } from './paragraph-commands'
import { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

// State such as `trackChanges` belongs to the engine and not to one editor. Without the reset, a
// test that switches tracking on would influence the next one.
beforeEach(resetEngine)

/** Presses a key. The properties of the event are inherited, as in events of browsers. */
const press = ({ document }: WordEditor, key: string, { ctrl = false, shift = false } = {}): boolean =>
  pressKey(document, Object.create({ key, ctrlKey: ctrl, shiftKey: shift, metaKey: false }))

/**
 * Gives `undefined` for a paragraph without an alignment of its own, and `false` for a table.
 */
const alignments = ({ document }: WordEditor) => document.content.map(element => isParagraph(element) && element.pr.Jc)

group('commands are one undo step each', () => {
  test.each<[string, string, (editor: WordEditor) => void, string]>([
    ['typing', 'a|b', editor => editor.zyl_enterText('xy'), 'axy|b'],
    ['Enter', 'a|b', editor => press(editor, 'Enter'), 'a¶|b'],
    ['Backspace over a word', 'one two|', editor => press(editor, 'Backspace', { ctrl: true }), 'one |'],
    ['Tab in text', 'a|', editor => press(editor, 'Tab'), 'a{3}|'],
    ['Shift+Tab in text', 'a|', editor => press(editor, 'Tab', { shift: true }), 'a|'],
    ['a page break', 'a|b', editor => press(editor, 'Enter', { ctrl: true }), 'a{4}|b'],
    [
      'text inserted with smart spacing',
      'a|b',
      editor => editor.zyl_insertText('x', { hasSmartSpacing: true }),
      'a x |b',
    ],
    [
      'text inserted with smart spacing before a space',
      'a| b',
      editor => editor.zyl_insertText('x', { hasSmartSpacing: true }),
      'a x| b',
    ],
  ])('%s', (_name, before, command, after) => {
    const editor = editorWith(before)
    command(editor)
    expect(describe(editor.document)).toBe(after)
    editor.zyl_undo()
    expect(describe(editor.document)).toBe(before)
    // One undo must empty the history. A command that was recorded in two steps, such as a removal
    // and an insertion, would leave one of them here.
    expect(editor.history.canUndo()).toBe(false)
    editor.zyl_redo()
    expect(describe(editor.document)).toBe(after)
  })
})

test('choosing the current alignment again removes it, or justifies text that is aligned to its start', () => {
  const editor = editorWith('one|')
  const pressed = (alignment: Jc) => {
    editor.zyl_toggleAlignment(alignment)
    return alignments(editor)[0]
  }
  // The calls build on each other. Center is set, then removed by the second press, which reads as
  // left. Pressing left on text that is already at the left justifies it, and right is then simply
  // set.
  expect([Jc.Center, Jc.Center, Jc.Left, Jc.Right].map(pressed)).toEqual([Jc.Center, Jc.Left, Jc.Justify, Jc.Right])
  // In right-to-left text, the right side is stored as "left".
  editor.zyl_setParagraphProperty('rightToLeft', true)
  // The stored "left" is the right side here. Pressing right therefore meets the current alignment
  // and justifies, then left is stored as "right", and right as "left".
  editor.zyl_setParagraphProperty('alignment', Jc.Left)
  expect([Jc.Right, Jc.Left, Jc.Right].map(pressed)).toEqual([Jc.Justify, Jc.Right, Jc.Left])
})

test('alignments mean the sides of the page, also in right-to-left paragraphs', () => {
  const editor = editorWith('one¶two|')
  editor.zyl_setParagraphProperty('rightToLeft', true)
  // Selects both paragraphs, of which only `two` runs from right to left. One command for the
  // right side must thus store two different values.
  selectBodyRange(editor.document, 0, 1)
  editor.zyl_toggleAlignment(Jc.Right)
  expect(alignments(editor)).toEqual([Jc.Right, Jc.Left])
})

test('the selection format has the indents of the first paragraph if they differ', () => {
  const editor = editorWith('one¶two|')
  // Only `two`, where the cursor is, gets the indent of 10. The format of the whole selection then
  // shows 0, the value of `one`.
  editor.zyl_setParagraphProperty('leftIndent', 10)
  selectBodyRange(editor.document, 0, 1)
  const { Ind: indent, Jc: alignment } = editor.zyl_getSelectionFormat().paragraph
  expect([indent.Left, alignment]).toEqual([0, Jc.Left])
})

test('typed empty lines are as high as the text around them, also after saving', () => {
  installTestFonts('gg')
  const editor = editorWith('|')
  editor.zyl_setTextProperty('fontSize', 30)
  editor.zyl_enterText('a\n\n\nb')
  // Takes the height of the first line of each paragraph, rounded so that tiny differences in the
  // arithmetic don't count. Lines exist only after the layout, so `finishLayout` has to run
  // before.
  const heightsOf = (document: Document) =>
    document.paragraphs.map(({ lines: [line] }) => Math.round(line!.bottom - line!.top))
  finishLayout(editor.document)
  const reopened = editor.createDocument()
  readDocyFile(writeDocyFile(editor.document), reopened)
  finishLayout(reopened)
  // A set of size 1 means that the empty lines are as high as those with `a` and `b`. The second
  // part compares the reopened document line by line.
  expect([new Set(heightsOf(editor.document)).size, heightsOf(reopened)]).toEqual([1, heightsOf(editor.document)])
})

test('inserted text gets the given text properties in every line', () => {
  const editor = editorWith('a|b')
  editor.zyl_insertText('x\ny', { props: { Bold: true }, isSelected: true })
  expect(describe(editor.document)).toBe('a[x¶y]|b')
  // The inserted text is still selected, so this format is that of the new lines and not of `a` or
  // `b`.
  expect(editor.zyl_getSelectionFormat().text.Bold).toBe(true)
})

test("tracked changes can't be rejected while another user edits one of their paragraphs", () => {
  const editor = editorWith('one¶two|')
  settingFields.trackRevisions.set(editor.document, true)
  editor.zyl_enterText('x')
  press(editor, 'Home', { ctrl: true })
  // The typed `x` is in the second paragraph, so a lock there is enough to refuse the whole
  // command. The cursor was moved away before, which shows that a refused command leaves it alone
  // too.
  const { lock } = editor.document.paragraphs[1]!
  lock.acquire(LockType.Other, 'somebody')
  editor.zyl_RejectAllChanges()
  expect(describe(editor.document)).toBe('|one¶twox')
  lock.release()
  editor.zyl_RejectAllChanges()
  expect(describe(editor.document, { withMarks: false })).toBe('one¶two')
})

// Text removed with tracking stays in the document, so `bc` is still there in the result. If the
// selection spans two paragraphs, the `x` goes to the end of the selected part of the first one,
// before the paragraph mark.
test.each([
  ['a[bc]|d', 'abcx|d'],
  ['a[b¶c]|d', 'abx|¶cd'],
])('with tracked changes, text that is typed over %s is inserted after it', (before, after) => {
  const editor = editorWith(before)
  settingFields.trackRevisions.set(editor.document, true)
  editor.zyl_enterText('x')
  expect(describe(editor.document)).toBe(after)
})

test.each([
  ['ab|¶cd', ['Delete', 'Backspace'], 'a'],
  ['ab¶|cd', ['Backspace', 'Delete'], 'd'],
])(
  'with tracked changes, in %s the keys %j remove a paragraph end and then a character beyond it',
  (notation, keys, remaining) => {
    const editor = editorWith(notation)
    settingFields.trackRevisions.set(editor.document, true)
    for (const key of keys) press(editor, key)
    // This text leaves out what was removed with tracking. In the first row Delete takes the
    // paragraph end and Backspace the `b`, so `a` remains. In the second row Backspace takes the
    // paragraph end and Delete the `c`, so `d` remains.
    const { before, after } = editor.input.textAroundCaret(9)
    expect(before + after).toBe(remaining)
  },
)

test('tracked changes have the name of the user that the host sets', async () => {
  installTestFonts()
  const editor = editorWith('one|')
  editor.user = { id: '7', name: 'Ada' }
  await editor.documentOpened()
  settingFields.trackRevisions.set(editor.document, true)
  editor.zyl_enterText('x')
  const runs = editor.document.paragraphs[0]!.content.filter(isTextRun)
  // Runs without review information, such as the original `one`, add nothing to the list. The
  // single name belongs to the typed `x`.
  expect(runs.flatMap(({ reviewInfo }) => reviewInfo?.UserName || [])).toEqual(['Ada'])
})

test.each<ParagraphProperty>([
  ...(['keepLines', 'keepNext', 'pageBreakBefore', 'widowControl', 'contextualSpacing', 'rightToLeft'] as const),
])('a tracked change of %s can be rejected', name => {
  const editor = editorWith('one|')
  const [paragraph] = editor.document.paragraphs
  const before = paragraph!.pr
  trackChanges.isOn = true
  // The new value has to differ from the old one, or there would be no change to reject. So
  // `widowControl` is switched off and the others are switched on.
  editor.zyl_setParagraphProperty(name, name !== 'widowControl')
  // The paragraph keeps its former properties inside the new ones, and rejecting goes back to
  // them.
  expect(paragraph!.pr.PrChange?.before.isEqual(before)).toBe(true)
  editor.zyl_RejectAllChanges()
  expect(paragraph!.pr.isEqual(before)).toBe(true)
})

test('a cursor position in a header can be restored after the header was left', () => {
  const { document } = editorWith('one|')
  request(document, ActionFlag.All)
  enterHeaderFooter(document, 0, 'header')
  // The position is taken while the cursor is in the header. Restoring it has to make the header
  // the current text again, not only move a cursor within the body.
  const position = getPositionState(document)
  leaveToBody(document)
  setPositionState(document, position)
  expect(currentText(document)).toBe(document.headersFooters.currentPart?.content)
})

test('lists, styles and text properties are applied to all selected paragraphs', () => {
  const editor = editorWith('one¶two¶three|')
  // A negative index counts from the end, so with three paragraphs -3 is the first one. The
  // selection covers `one` and `two`, and `three` has to stay as it is.
  selectBodyRange(editor.document, -3, 1)
  editor.zyl_setList('1.')
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_setParagraphStyle('heading 2')
  const [one, two, three] = editor.document.paragraphs
  expect([one, two, three].map(paragraph => paragraph?.markPr.Bold)).toEqual([true, true, undefined])
  expect(editor.document.styles.get(one?.styleId)?.props.Name).toBe('heading 2')
  // Takes back only the style, the last of the three commands. The list numbers 1 and 2 must still
  // be there.
  editor.zyl_undo()
  expect([one, two, three].map(paragraph => paragraph && editor.document.getNumbers(paragraph)?.[0])).toEqual([
    1,
    2,
    undefined,
  ])
})

test('a table added at the start of a paragraph is inserted before it, unless a section ends there', () => {
  const editor = editorWith('|one¶two')
  editor.zyl_addTable(1, 1)
  expect(describe(editor.document, { withMarks: false })).toBe('<>¶one¶two')
  editor.zyl_undo()
  // The break leaves an empty first paragraph that ends a section. The table must not go before
  // it, so an empty paragraph stays above the table and another one below.
  editor.zyl_addSectionBreak('nextPage')
  press(editor, 'Home', { ctrl: true })
  editor.zyl_addTable(1, 1)
  expect(describe(editor.document, { withMarks: false })).toBe('¶<>¶¶one¶two')
})

test('the body still ends with a paragraph after the text below a table is removed', () => {
  const editor = editorWith('one|¶two')
  editor.zyl_addTable(2, 1)
  expect(describe(editor.document, { withMarks: false })).toBe('one¶<;>¶¶two')
  // The elements are `one`, the table, an empty paragraph and `two`. Selecting 2 to 3 covers all
  // that follows the table, and deleting it must still leave a paragraph at the end.
  selectBodyRange(editor.document, 2, 3)
  press(editor, 'Delete')
  expect(isParagraph(editor.document.content.at(-1))).toBe(true)
})

group('a protected document', () => {
  test('can be changed only in ranges that are open to the user, and is unprotected with its password', async () => {
    const editor = editorWith('one| two')
    const [paragraph] = editor.document.paragraphs
    const everyone = new CRangePermission({ group: EditorGroup.Everyone })
    press(editor, 'Enter')
    // Works on a copy, so the protection of the document changes only through the call that checks
    // the password.
    const protection = editor.document.protection.copy()
    protection.zyl_setEditType(c_oZylEDocProtect.ReadOnly)
    protection.zyl_setPassword('secret')
    expect(await editor.zyl_setDocumentProtection(protection)).toBe(true)
    // No range is open yet, so this text is refused and the document stays as it was.
    editor.zyl_enterText('x')
    expect(describe(editor.document)).toBe('one¶| two')

    runWithoutHistory(() => {
      paragraph?.fill([new CRangeMark('1', false)])
      paragraph?.putIn(0, [new CRangeMark('1', true, everyone)])
    })
    // Moves the cursor behind the `o`, into the range that now encloses `one`. The same command
    // that was refused before works here.
    press(editor, 'Home', { ctrl: true })
    press(editor, 'ArrowRight')
    editor.zyl_enterText('x')
    expect(describe(editor.document)).toBe('ox|ne¶ two')
    // A restriction by the host is stronger than an open range: the `y` is refused although the
    // `x` was accepted at the same place.
    editor.zyl_addRestriction(c_oZylRestrictionType.View)
    editor.zyl_enterText('y')
    expect(describe(editor.document)).toBe('ox|ne¶ two')
    editor.zyl_removeRestriction(c_oZylRestrictionType.View)

    const lifted = editor.document.protection.copy()
    lifted.zyl_setEditType(c_oZylEDocProtect.None)
    // A wrong password gives `false` and leaves the protection on, so the right one can be tried
    // with the same object.
    lifted.zyl_setPassword('wrong')
    expect(await editor.zyl_setDocumentProtection(lifted)).toBe(false)
    lifted.zyl_setPassword('secret')
    expect(await editor.zyl_setDocumentProtection(lifted)).toBe(true)
    expect(editor.permits('edit')).toBe(true)
  })

  // Hashes of the password "Example" as other programs store them, with SHA-1 and no further rounds.
  test.each([
    [{ hashAlgorithm: 5 }, 'Example'],
    [{ legacyAlgorithm: 4 }, '7EEDCE64'],
  ])('is unprotected with its password if another program has protected it: %j', async (algorithm, hashed) => {
    const editor = editorWith('one|')
    const [hashValue] = await computePasswordHashes([{ password: hashed, salt: '', spinCount: 0, algorithm: 'SHA-1' }])
    const props = new CDocProtectProps({ ...algorithm, editType: c_oZylEDocProtect.Forms, isEnforced: true, hashValue })
    setProtection(editor.document, props.share(), '')
    // Upper and lower case matter in a password, also for a protection from another program.
    expect(await editor.zyl_changeProtection(c_oZylEDocProtect.None, 'example')).toBe(false)
    expect(await editor.zyl_changeProtection(c_oZylEDocProtect.None, 'Example')).toBe(true)
  })
})

group('in a range that is open to the user', () => {
  /**
   * Opens a protected document in which only the characters 6 to 8 can be changed, such as "abc". The cursor is before
   * the character at `index`.
   */
  function openRange(index: number, text = 'Name: abc end'): WordEditor {
    const editor = editorWith(`${text}|`)
    const [run] = editor.document.paragraphs[0]!.content.filter(isTextRun)
    const everyone = new CRangePermission({ group: EditorGroup.Everyone })
    runWithoutHistory(() => {
      // The end mark goes in first. An insertion at 9 leaves position 6 where it was, while a mark
      // at 6 would change the positions behind it.
      insertAtPlace({ run: run!, position: 9 }, [new CRangeMark('1', false)])
      insertAtPlace({ run: run!, position: 6 }, [new CRangeMark('1', true, everyone)])
    })
    const props = new CDocProtectProps({ editType: c_oZylEDocProtect.ReadOnly, isEnforced: true })
    setProtection(editor.document, props.share(), '')
    // The cursor is set after the protection. Each ArrowRight passes one character, so an index of
    // 6 ends right before the `a`.
    press(editor, 'Home', { ctrl: true })
    for (let steps = index; steps > 0; steps--) press(editor, 'ArrowRight')
    return editor
  }

  // Acts like a soft keyboard, which asks to remove some characters on both sides of the caret and
  // to insert a text in one call.
  const keyboard = (before: number, after: number, text = '') => {
    return (editor: WordEditor) => editor.input.replaceAroundCaret(before, after, text, 0)
  }
  // A command that reaches beyond the range is refused as a whole, not cut to the part that is
  // allowed. At index 7 the keyboard wants to remove the `a` and the space before it, and even the
  // `a` stays.
  test.each<[string, number, (editor: WordEditor) => unknown, string]>([
    ['text can be typed at its start', 6, keyboard(0, 0, 'x'), 'Name: x|abc end'],
    ['text can be typed at its end', 9, keyboard(0, 0, 'x'), 'Name: abcx| end'],
    ["text can't be typed before it", 5, keyboard(0, 0, 'x'), 'Name:| abc end'],
    ['Delete at its start removes its first character', 6, editor => press(editor, 'Delete'), 'Name: |bc end'],
    ['Backspace at its start removes nothing', 6, editor => press(editor, 'Backspace'), 'Name: |abc end'],
    ["a soft keyboard can't remove text before it", 7, keyboard(2, 0), 'Name: a|bc end'],
    ["a soft keyboard can't replace text after it", 8, keyboard(0, 2, 'x'), 'Name: ab|c end'],
    ["page numbers can't be added", 8, editor => editor.zyl_addPageNumber('header', Jc.Left), 'Name: ab|c end'],
  ])('%s', (_name, index, command, after) => {
    const editor = openRange(index)
    command(editor)
    expect(describe(editor.document)).toBe(after)
    // A refused page number must not leave an empty header behind.
    expect(editor.document.sections.parts).toHaveLength(0)
  })

  // Corrections often change characters before the typed one. Here those lie outside the range,
  // such as the two hyphens in `Name--`, and have to stay. The apostrophe in the last row is
  // itself in the range, so it does become a curly quote.
  test.each([
    ['Name--abc end', '- ', 'Name--- |abc end'],
    ['a@b.c-abc end', 'd ', 'a@b.c-d |abc end'],
    ['Name: abc end', "'s ", 'Name: ‘s |abc end'],
  ])('in %j, typing %j autocorrects nothing outside the range', (text, typed, after) => {
    const editor = openRange(6, text)
    for (const letter of typed) keyboard(0, 0, letter)(editor)
    expect(describe(editor.document)).toBe(after)
  })

  test("selected table rows aren't removed if some of them aren't editable", () => {
    const editor = editorWith('a¶<b;;c;>¶d|')
    const { document } = editor
    // The range begins at the fourth paragraph, inside the table, and ends with `d`. Cells before
    // it, such as the one with `b`, stay protected.
    const [start, end] = [document.paragraphs[3]!, document.paragraphs.at(-1)!]
    runWithoutHistory(() => {
      end.fill([new CRangeMark('1', false)])
      start.putIn(0, [new CRangeMark('1', true, new CRangePermission({ group: EditorGroup.Everyone }))])
      for (const paragraph of [start, end]) correctContent(paragraph)
    })
    const props = new CDocProtectProps({ editType: c_oZylEDocProtect.ReadOnly, isEnforced: true })
    setProtection(document, props.share(), '')
    // The selection covers the whole table and `d`. Although `d` could be changed by itself,
    // nothing at all may be removed.
    selectBodyRange(document, 1, 2)
    press(editor, 'Delete')
    expect(describe(document, { withMarks: false })).toBe('a¶<b;;c;>¶d')
  })

  test.each<[string, (editor: WordEditor) => unknown, readonly [inCell: string, inRow: string, inTable: string]]>([
    ['deleted', editor => editor.zyl_removeTableRows(), ['3', '2', '2']],
    ['added', editor => editor.zyl_addTableRows('after'), ['3', '4', '4']],
    ['added with the Tab key', editor => press(editor, 'Tab'), ['3', '4', '4']],
    ['converted to text', editor => editor.zyl_convertTableToText({}), ['3', '3', '0']],
    ['deleted with their table', editor => editor.zyl_removeTable(), ['3', '3', '0']],
  ])('table rows are only %s if all changed cells are in it', (_, command, rows) => {
    // Opens the paragraphs from `first` to `last` and returns the number of rows after the
    // command. Paragraph 0 is `a` and the six cells follow, so 6 to 6 is the last cell, 5 to 6 the
    // last row and 1 to 6 the whole table.
    const rowsAfter = (first: number, last: number) => {
      const editor = editorWith('a¶|¶d')
      const { document } = editor
      editor.zyl_addTable(2, 3)
      for (const letter of 'uvwxyz') {
        editor.zyl_enterText(letter)
        // No Tab after the last letter, because in the last cell it would add a row.
        if (letter !== 'z') press(editor, 'Tab')
      }
      const texts = document.paragraphs
      runWithoutHistory(() => {
        const permission = new CRangePermission({ group: EditorGroup.Everyone })
        const end = texts[last]!
        // The end mark is inserted before the start mark. If both are in the same paragraph, a
        // mark at its start would shift this index.
        end.putIn(end.content.length - 1, [new CRangeMark('1', false)])
        texts[first]!.putIn(0, [new CRangeMark('1', true, permission)])
      })
      const props = new CDocProtectProps({ editType: c_oZylEDocProtect.ReadOnly, isEnforced: true })
      setProtection(document, props.share(), '')
      command(editor)
      const table = document.content.find(element => element instanceof Table)
      // A table that was removed or converted counts as 0 rows.
      return String(table?.rows.length ?? 0)
    }
    expect([rowsAfter(6, 6), rowsAfter(5, 6), rowsAfter(1, 6)]).toEqual(rows)
  })

  test('a table that is pasted into an empty cell never replaces the protected cells around it', async () => {
    const editor = editorWith('<x|;;3>¶')
    const [paragraph] = editor.document.paragraphs
    const [run] = paragraph!.content.filter(isTextRun)
    runWithoutHistory(() => {
      paragraph!.putIn(paragraph!.content.length - 1, [new CRangeMark('1', false)])
      paragraph!.putIn(0, [new CRangeMark('1', true, new CRangePermission({ group: EditorGroup.Everyone }))])
    })
    const props = new CDocProtectProps({ editType: c_oZylEDocProtect.ReadOnly, isEnforced: true })
    setProtection(editor.document, props.share(), '')
    // Puts the cursor behind the `x`, the only letter of the open cell, so that Backspace empties
    // the cell but leaves its marks.
    moveCursorToPlace(editor.document, { run: run!, position: 1 })
    press(editor, 'Backspace')
    await editor.pasteData(ClipboardDataType.HtmlElement, readHtml('<table><tr><td>a<tr><td>b</table>')!)
    // The first round checks the normal paste, the second one the result of the alternative for
    // tables. Both must nest the table in the cell, as filling the neighbouring cells would change
    // protected ones.
    for (let times = 0; times < 2; times++) {
      expect(describe(editor.document, { withMarks: false })).toBe('<<a;b>¶;;3>¶')
      editor.zyl_SpecialPaste('tableOptionAlternative')
    }
  })

  test('protecting the document limits the selection to the range', async () => {
    const editor = openRange(0)
    const { document } = editor
    const protect = async (type: DocumentProtectionType) => {
      const protection = document.protection.copy()
      protection.zyl_setEditType(type)
      await editor.zyl_setDocumentProtection(protection)
    }
    await protect(c_oZylEDocProtect.None)
    // Selects the whole line while nothing is protected. When the protection returns, the
    // selection has to shrink to `abc`, or a command could act on the text around it.
    press(editor, 'End', { shift: true })
    await protect(c_oZylEDocProtect.ReadOnly)
    expect(describe(document)).toBe('Name: [abc]| end')
  })

  test('text can be typed into the range after it was emptied', () => {
    const editor = openRange(9)
    // Five presses for three letters: the last two meet the start of the range and must remove
    // nothing, nor lose the marks.
    for (let times = 5; times > 0; times--) press(editor, 'Backspace')
    press(editor, 'Home')
    // Six steps lead behind `Name: `, to the range that is now empty. The second letter then
    // checks that the cursor is still inside it after the first.
    for (let steps = 6; steps > 0; steps--) press(editor, 'ArrowRight')
    keyboard(0, 0, 'x')(editor)
    keyboard(0, 0, 'y')(editor)
    expect(describe(editor.document)).toBe('Name: xy| end')
  })
})

test('deleting up to the start of a line keeps the first letter of that line', () => {
  const editor = editorWith('abcd|')
  const { document } = editor
  const press = (key: string) => pressKey(document, { key, ctrlKey: false, metaKey: false, shiftKey: false })
  const runAt = (index: number) => document.paragraphs[index]!.content.find(isTextRun)!
  moveCursorToPlace(document, { run: runAt(0), position: 2 })
  press('Enter')
  // After Enter the lines are `ab` and `cd`. The selection goes from behind the `a` to position 0
  // of the second line, so it contains the `b` and the paragraph end but not the `c`.
  selectBetween(document, { run: runAt(0), position: 1 }, { run: runAt(1), position: 0 })
  press('Delete')
  expect(describe(document, { withMarks: false })).toBe('acd')
})

test('a command during text composition is an undo step of its own', () => {
  const editor = editorWith('one|')
  // A composed length of 2 means that the keyboard hasn't finished `ab` yet. The alignment must
  // not join this step, so undo takes back only the alignment.
  editor.input.replaceAroundCaret(0, 0, 'ab', 2)
  editor.zyl_toggleAlignment(Jc.Center)
  editor.zyl_undo()
  expect([describe(editor.document), alignments(editor)[0]]).toEqual(['oneab|', undefined])
})

test('document protection is sent to other users and can be undone', async () => {
  const editor = editorWith('one|')
  const changedBy: unknown[] = []
  editor.zyl_registerCallback('zyl_onChangeDocumentProtection', userId => changedBy.push(userId))
  const protection = new CDocProtect()
  // These two fields have nothing to do with the chosen protection. They are set to see that they
  // reach the other user unchanged.
  protection.props = new CDocProtectProps({ legacy7: 'kept', legacy11: 7 }).share()
  protection.zyl_setEditType(c_oZylEDocProtect.TrackedChanges)
  await editor.zyl_setDocumentProtection(protection)
  expect(trackChanges.isOn).toBe(true)
  // The changes are collected before the undo, while the protection is still part of the history.
  const sent = changeBytes(editor.history)
  editor.zyl_undo()
  expect([editor.zyl_getDocumentProtection(), trackChanges.isOn]).toEqual([undefined, false])
  // Setting the protection reports the current user. Undoing it also calls the callback, but
  // without a user.
  expect(changedBy).toEqual([trackChanges.userId, undefined])
  // The second editor stands for another user, who has only the bytes that were sent.
  resetEngine()
  const other = new WordEditor()
  expect(loadChanges(other.history, sent).skipped).toBe(0)
  expect(other.document.protection.props.toObject()).toEqual(protection.props.toObject())
})

test.each<[string, string, (editor: WordEditor) => unknown, string]>([
  ['text', 'one¶two', editor => press(editor, 'Backspace'), 'one¶'],
  ['table', 'one¶<two>¶four', editor => editor.zyl_removeTable(), 'one¶four'],
])('an editable range keeps both of its marks when its %s is removed', (_name, before, remove, after) => {
  const editor = editorWith(`${before}|`)
  const [one, two] = editor.document.paragraphs
  runWithoutHistory(() => {
    one?.putIn(0, [new CRangeMark('1', true, new CRangePermission({ group: EditorGroup.Everyone }))])
    two?.fill([new CRangeMark('1', false)])
  })
  const hasBoth = () => Object.values(editor.document.rangeMarks.all.get('1') ?? {}).every(mark => mark !== undefined)
  expect(hasBoth()).toBe(true)
  // Element 1 is the paragraph or the table that holds the end mark, while the start mark is in
  // `one`. Removing the element must keep the end mark in the document, or the range would be open
  // at one side.
  selectBodyRange(editor.document, 1, 1)
  remove(editor)
  expect([describe(editor.document, { withMarks: false }), hasBoth()]).toEqual([after, true])
  editor.zyl_undo()
  expect([describe(editor.document, { withMarks: false }), hasBoth()]).toEqual([before, true])
})

test('a saved selection stays on its text when text is inserted before it', () => {
  const editor = editorWith('one¶t[w]|o')
  const { document } = editor
  const state = saveDocumentState(document)
  press(editor, 'Home', { ctrl: true })
  // Adds a paragraph before the saved place, so a state that held plain paragraph numbers would
  // now point to the wrong text.
  editor.zyl_enterText('new\n')
  loadDocumentState(document, state)
  expect(describe(document)).toBe('new¶one¶t[w]|o')
  state.release()
  // The first press empties the selection, and the next ones extend it to the other side, over the
  // `t` and into the paragraph before. This gives a selection whose cursor is at its start.
  for (const key of ['ArrowLeft', 'ArrowLeft', 'ArrowLeft']) press(editor, key, { shift: true })
  const shown = describe(document)
  const backwards = saveDocumentState(document)
  press(editor, 'End', { ctrl: true })
  loadDocumentState(document, backwards)
  expect(describe(document)).toBe(shown)
  backwards.release()
})

test('a drag that begins in selected text selects from there, and a click places the cursor', () => {
  const editor = editorWith('[one two three]|')
  const { document, pointer } = editor
  // The bounds of the paragraph are known only after a layout.
  request(document, ActionFlag.All)
  const { left, top } = document.content[0]!.getPartBounds(0)
  const at = (distance: number) => ({ x: left + distance, y: top + 1, page: 0 })
  // Pressing inside the selection changes nothing yet, because it isn't known whether a drag or a
  // click follows. Only the move begins a new selection at the pressed point.
  pointer.down(at(5))
  expect(describe(document)).toBe('[one two three]|')
  pointer.move(at(10))
  pointer.up()
  expect(describe(document)).toMatch(/^on?e? ?\[[a-z ]+\]\|.*ee$/)
  press(editor, 'a', { ctrl: true })
  pointer.down(at(5))
  // Without a move in between, releasing ends the selection and puts the cursor at the point. The
  // pattern allows any position within the text, as it depends on the widths of the letters.
  pointer.up()
  expect(describe(document)).toMatch(/^[a-z ]+\|[a-z ]+$/)
})

test('after a double tap has opened a header, the next tap places the cursor there', () => {
  const editor = editorWith('one|')
  const { document } = editor
  request(document, ActionFlag.All)
  enterHeaderFooter(document, 0, 'header')
  editor.zyl_enterText('page 7')
  leaveToBody(document)
  // The first tap falls into the body, the second makes it a double tap that opens the header, and
  // the third has to move the cursor there. The pattern accepts a place within the first three
  // letters of `page 7`.
  for (const presses of [1, 2, 3]) {
    editor.pointer.down({ x: 30, y: 14, page: 0 }, { presses })
    editor.pointer.up()
  }
  expect(describe(currentText(document))).toMatch(/^pa?g?\|.*7$/)
})

test.each([false, true])(
  'a double click below the text adds paragraphs down to that point; right to left: %s',
  isRightToLeft => {
    const editor = editorWith('one|')
    const { document } = editor
    if (isRightToLeft) editor.zyl_setParagraphProperty('rightToLeft', true)
    request(document, ActionFlag.All)
    // A double tap adds no paragraphs.
    const point = { x: 170, y: 60, page: 0 }
    // Without `isMouse` the presses are taps of a finger, so the document still has one paragraph
    // afterwards.
    editor.pointer.down(point, { presses: 2 })
    editor.pointer.up()
    expect(document.content).toHaveLength(1)
    editor.pointer.down(point, { presses: 2, isMouse: true })
    const last = document.content.at(-1)
    // The last paragraph must reach below the clicked height of 60.
    expect(last?.getPartBounds(0).bottom).toBeGreaterThan(60)
    // The new paragraph is aligned right, which is stored as "left" in right-to-left text.
    expect(alignments(editor).at(-1)).toBe(isRightToLeft ? Jc.Left : Jc.Right)
    // A single undo removes all added paragraphs together with the alignment.
    editor.zyl_undo()
    expect(document.content).toHaveLength(1)
  },
)

test.each([
  [0, 1, '[a¶<b;c>¶d', '|[a¶<b;c>¶d'],
  [1, 2, 'a¶[<b;c>]|¶d', 'a¶[<b;c>]|¶d'],
  [1, 3, 'a¶[<b;c>¶]|d', 'a¶|[<b;c>¶]d'],
])(
  'a selection from paragraph %i to %i includes whole cells, also after it was saved and restored',
  (from, to, forwards, backwards) => {
    const { document } = editorWith('a¶<b;c>¶d|')
    const [start, end] = [from, to].map(index => placeAt(document.paragraphs[index]!, new CParagraphContentPos(0, 0))!)
    // Both directions select the same text but have the cursor at different ends. Only the
    // selection of the whole table looks the same either way, as the second row shows.
    for (const isBackwards of [false, true]) {
      selectBetween(document, start!, end!, { isBackwards })
      const expected = isBackwards ? backwards : forwards
      expect(describe(document)).toBe(expected)
      const state = saveDocumentState(document)
      // The selection is removed first, so the result can come only from the saved state.
      document.removeSelection()
      loadDocumentState(document, state)
      state.release()
      expect(describe(document)).toBe(expected)
    }
  },
)

test('the view knows the number of pages when it scrolls to the end of a long text', () => {
  const editor = editorWith('|')
  const viewPort = new TestViewPort()
  const scrolls: (readonly [page: number, pagesCount: number])[] = []
  // Notes the page count at the moment of the scroll. If the view learned the count later, the
  // last entry would have one that is too small.
  const scrollTo = ({ page }: PageRect): void => void scrolls.push([page, viewPort.pagesCount])
  editor.viewPort = Object.assign(viewPort, { scrollTo })
  editor.zyl_enterText('\n'.repeat(500))
  const [page, pagesCount] = scrolls.at(-1)!
  expect(page).toBeGreaterThan(5)
  // Pages are counted from 0, so the count has to be greater than the number of any existing page.
  expect(pagesCount).toBeGreaterThan(page)
})

test('a paragraph gets the direction of its first letter, and a foreign name below Hebrew text turns nothing', () => {
  const editor = editorWith('|')
  const isTurned = () => editor.document.paragraphs.map(({ pr }) => pr.Bidi === true)
  // Digits and punctuation give no direction, so the Hebrew word decides for the first paragraph.
  // `Ford` and `Fiat` follow Hebrew text directly and keep its direction.
  editor.zyl_enterText('1. ')
  editor.zyl_enterText('שלום')
  editor.zyl_enterText(' Ltd.\nFord\n')
  editor.zyl_enterText('Fiat')
  expect(isTurned()).toEqual([true, true, true])
  // Four calls have entered text, so four undos must empty the history. A change of direction
  // belongs to the step of the text that caused it.
  for (let i = 0; i < 4; i++) editor.zyl_undo()
  expect([isTurned(), editor.history.canUndo()]).toEqual([[false], false])
})

test('an emptied line keeps its direction until a letter is typed', () => {
  const editor = editorWith('|')
  const isTurned = () => editor.document.paragraphs.map(({ pr }) => pr.Bidi === true)
  editor.zyl_enterText('שלום')
  editor.zyl_selectAll()
  // This text has no letter, so it can't decide a direction and the line keeps the one of the
  // Hebrew word it replaces.
  editor.zyl_enterText('8-16')
  expect(isTurned()).toEqual([true])
  editor.zyl_selectAll()
  press(editor, 'Backspace')
  expect(isTurned()).toEqual([true])
  editor.zyl_enterText('Ford')
  expect(isTurned()).toEqual([false])
  // Undo brings back the former direction along with the text, and redo sets both again.
  editor.zyl_undo()
  expect(isTurned()).toEqual([true])
  editor.zyl_redo()
  expect(isTurned()).toEqual([false])
})

test('a foreign text below an empty line runs from the left, also if a keyboard inserts all lines at once', () => {
  const lines = ['שלום', '', 'Dear friends,', 'welcome!', 'שלום', 'Ford']
  // The first variant enters the lines one by one, each with its line end, as the pattern splits
  // behind the break. The second one enters all six in a single call, and the directions must be
  // the same.
  for (const parts of [lines.join('\n').split(/(?<=\n)/), [lines.join('\n')]]) {
    const editor = editorWith('|')
    for (const part of parts) editor.zyl_enterText(part)
    // The empty line keeps the direction of the Hebrew line above. `Dear friends,` comes after
    // that empty line and so runs from the left, and `welcome!` follows it. `Ford` stands directly
    // below Hebrew and stays turned.
    expect(editor.document.paragraphs.map(({ pr }) => pr.Bidi === true)).toEqual([true, true, false, false, true, true])
  }
})

test('a foreign name in a cell runs from the left, unless another cell begins with Hebrew', () => {
  for (const [cells, expected] of [
    ['<|;one>', false],
    ['<|;שלום>', true],
  ] as const) {
    const editor = editorWith(cells)
    const [cell] = getSelectedParagraphs(editor.document)
    editor.zyl_enterText('שלום')
    // Replaces the four Hebrew letters by `Ford` in one call, as a keyboard does with a
    // correction. Now only the other cell can tell the direction: `one` lets the name run from the
    // left, a Hebrew word keeps it turned.
    editor.input.replaceAroundCaret(4, 0, 'Ford', 0)
    expect(cell?.pr.Bidi === true).toBe(expected)
  }
})

test("formatting a long selection doesn't scroll the view, but moving its end does", () => {
  const editor = editorWith('|')
  editor.zyl_enterText('Words\n'.repeat(60))
  const pages: number[] = []
  editor.viewPort = Object.assign(new TestViewPort(), {
    // Places the pages below each other, 297 mm apart and enlarged ten times, so the end of the
    // text lies far down on the screen.
    toScreen: ({ x, y, page }: PagePoint) => ({ x, y: 10 * (y + page * 297) }),
    scrollTo: ({ page }: PageRect) => void pages.push(page),
  })
  // Forgets scrolls that happened while the view was being set, so that only the following
  // commands count.
  pages.length = 0
  editor.zyl_selectAll()
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_undo()
  expect(pages).toEqual([])
  // Moves the end of the selection, which lies on the second page, number 1. Here the view has to
  // follow.
  press(editor, 'ArrowLeft', { shift: true })
  expect(pages).toEqual([1])
})
