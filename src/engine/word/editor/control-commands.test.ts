/*
 * Checks how typing, keys, the clipboard, files, undo and the commands of the editor treat content
 * controls. A test builds a small document from a notation in which `|` is the cursor, square
 * brackets are the selection and `¶` ends a paragraph, adds controls, acts as a user would, and
 * compares the resulting text. `addControl` puts a control into a line, while `readBlocks` lays
 * one around whole paragraphs. Tests that need positions on the page call `finishLayout` first,
 * and many repeat an action under a restriction, with tracked changes or after undo.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { c_oZylTableSelectionType } from '../blocks/container-table-commands'
import { c_oZylRestrictionType } from '../../common/base/constants/restriction-type'
import { recordWith } from '../../../../test/random-records'
import { installTestFonts } from '../../../../test/fonts'
import { installTestPhone } from '../../../../test/phone'
import { platform } from '../../common/base/platform'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { addToContent } from '../text/containers/container-items'
import { resetEngine } from '../../common/base/reset-engine'
import { noteControl } from '../../common/binary/word/table-controls'
import { docyCodec } from '../../common/binary/word/docy-codec'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import type { Document } from '../document/document'
import { drawPage } from '../blocks/container-drawing'
import { getSelectionBounds, paragraphsOf } from '../blocks/container-selection'
import { PointerSelection } from '../blocks/pointer-selection'
import { silentRenderer } from '../../common/graphics/renderer.test-model'
import { textsOf, textsWithDrawings } from '../document/document-texts'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import { selectOnly } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runFormatting } from '../text/run/run-changes'
import { CHyperlinkContainer } from '../text/containers/hyperlink-container'
import { createFieldRuns } from '../text/fields/field-char'
import { createTextRun } from '../text/fields/field-result'
import { finishLayout } from '../layout/layout-slices'
import { pressKey } from '../document/document-keys'
import { filledControl } from '../document/control-rights'
import { c_oZylEDocProtect } from '../../common/base/constants/document-protection'
import { enterHeaderFooter, leaveToBody } from '../document/commands/header-footer-commands'
import { settingFields } from '../document/document-settings'
import { moveCursorToPlace } from '../document/field-edits'
import { reviewAllTexts } from '../document/revision-commands'
import { currentText } from '../document/position-types'
import { getCurrentParagraph } from '../blocks/container-cursor'
import { moveToAdjacentForm } from '../document/form-moves'
import { documentToText } from './text-file'
import type { WordEditor } from './word-editor'
import { editorWith, type } from './word-editor.test-model'
import { BreakKind } from '../text/item-contract'
import { ReviewType } from '../text/props/review-info'
import type { CParagraph } from '../text/paragraph/paragraph'
import { Table } from '../tables/table'
import { CDocColor } from '../text/props/doc-color'
import { CRunProps } from '../text/props/run-props'
import { trackChanges } from '../text/props/track-changes-state'
import { getContentPos, getEndPos, getStartPos } from '../text/cursor/paragraph-selection'
import { isTextRun } from '../text/cursor/content-pos'
import { cursorPlace, placeAt } from '../text/cursor/text-walk'
import { getText } from '../text/paragraph/paragraph-text'
import { insertContentItems, runsOf } from '../text/paragraph/paragraph-content'
import { addControl } from '../controls/control.test-model'
import { pictureSizeOf, setControlPicture } from '../controls/picture-form'
import { setPlaceholderText } from '../controls/placeholder'
import {
  CCombProps,
  CComplexFormProps,
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlListItem,
  CFormProps,
  CTextFormProps,
} from '../controls/control-kinds'
import { CBlockContentControl } from '../controls/block-control'
import { CContentControlSettings, ControlLock, kindOfControl, type ControlKind } from '../controls/control-settings'
import { textOfControl } from '../controls/control-value'
import { controlRects } from '../controls/control-place'
import { glossaryOf } from '../controls/doc-part-store'
import { controlsAround, controlsIn } from '../controls/form-list'
import { CInlineContentControl } from '../controls/inline-control'

beforeEach(() => {
  resetEngine()
  // Files contain the time at which they were written.
  platform.now = () => 1_700_000_000_000
})

/**
 * Covers the first paragraph alone. Text that a key moves into a second paragraph is missing here,
 * which some expectations below rely on.
 */
const textOf = ({ document }: WordEditor) => getText(document.paragraphs[0]!, { paragraphSeparator: '' })

/**
 * Places the cursor in the first run of a control. The position counts elements of that run, and
 * the control must have at least one run, which a shown placeholder provides too.
 */
function enter({ document }: WordEditor, control: CInlineContentControl, position = 0): void {
  const [run] = runsOf(control)
  moveCursorToPlace(document, { run: run!, position })
}

test('typed text replaces a placeholder, which comes back when all of the text is removed', () => {
  const editor = editorWith('Name: |')
  const control = addControl(editor.document, { placeholder: 'DefaultPlaceholder_TEXT' })
  expect(textOf(editor)).toBe('Name: Your text here')
  enter(editor, control, 3)
  // The cursor was put at position 3 of the placeholder, yet the soft keyboard must see no text
  // around it. Otherwise it would offer to correct words that nobody has typed.
  expect(editor.input.textAroundCaret(9)).toMatchObject({ before: '', after: '' })
  editor.input.replaceAroundCaret(0, 0, 'A', 1)
  // A composing keyboard replaces its own letter: one character before the caret goes and "An"
  // comes. Both calls belong to one composition, so the single undo below brings back the
  // placeholder.
  editor.input.replaceAroundCaret(1, 0, 'An', 2)
  editor.input.endComposition()
  expect([textOf(editor), textOfControl(control), control.isPlaceholder()]).toEqual(['Name: An', 'An', false])
  editor.zyl_undo()
  expect([textOf(editor), control.isPlaceholder()]).toEqual(['Name: Your text here', true])
  editor.zyl_redo()
  // Two deletions remove "n" and "A". With the second one the control is empty, and the
  // placeholder returns.
  editor.input.replaceAroundCaret(1, 0, '', 0)
  editor.input.replaceAroundCaret(1, 0, '', 0)
  expect([textOf(editor), control.isPlaceholder()]).toEqual(['Name: Your text here', true])
  // While Backspace is held, the control and the text before it stay.
  for (let i = 0; i < 9; i++) editor.input.replaceAroundCaret(1, 0, '', 0)
  expect([textOf(editor), control.isPlaceholder()]).toEqual(['Name: Your text here', true])
})

test('an emptied control without a placeholder shows wide spaces, which Backspace selects and then removes', () => {
  const editor = editorWith('Dear |')
  const control = addControl(editor.document, {}, 'A')
  const press = () => pressKey(editor.document, { key: 'Backspace', ctrlKey: false, shiftKey: false, metaKey: false })
  enter(editor, control, 1)
  press()
  // The control has no placeholder of its own, so four en spaces mark the place where it can be
  // filled in.
  expect([textOf(editor), control.isPlaceholder()]).toEqual(['Dear \u2002\u2002\u2002\u2002', true])
  type(editor, 'B')
  expect([textOf(editor), textOfControl(control)]).toEqual(['Dear B', 'B'])
  // The first press deletes "B" and shows the wide spaces, the second selects them, and the third
  // removes the control. A fourth press, below, then reaches the space after "Dear".
  for (let i = 0; i < 3; i++) press()
  expect([textOf(editor), control.parent]).toEqual(['Dear ', undefined])
  press()
  expect(textOf(editor)).toBe('Dear')
  // Three undo steps cover the four presses, since selecting changes no text. They bring back the
  // space, the control and finally the letter.
  for (let i = 0; i < 3; i++) editor.zyl_undo()
  expect(textOfControl(control)).toBe('B')

  // With the restriction to forms, the same three presses may empty the control but must not take
  // it out of its paragraph.
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  for (let i = 0; i < 3; i++) press()
  expect(control.isPlaceholder()).toBe(true)
  expect(control.parent).toBeDefined()
})

test('Backspace leaves a control whose own placeholder is a blank', () => {
  const editor = editorWith('Name: |')
  const control = addControl(editor.document, {}, 'A')
  // Five en spaces are set as a real placeholder here. They look like the blank of a control
  // without one, but four presses, enough to remove the control in the previous test, must leave
  // them.
  setPlaceholderText(control, '\u2002'.repeat(5))
  enter(editor, control, 1)
  for (let i = 0; i < 4; i++)
    pressKey(editor.document, { key: 'Backspace', ctrlKey: false, shiftKey: false, metaKey: false })
  expect(textOf(editor)).toBe(`Name: ${'\u2002'.repeat(5)}`)
})

test('typing over a selected control replaces only its content', () => {
  // Four cases: the control shows its blank or the text "old", and the selection starts either in
  // the text before the control or at the first position inside it.
  for (const [text, isFromInside] of [[undefined], ['old'], [undefined, true], ['old', true]] as const) {
    const editor = editorWith('a|')
    const control = addControl(
      editor.document,
      { form: new CFormProps({ key: 'a' }), textForm: new CTextFormProps() },
      text,
    )
    const [paragraph] = editor.document.paragraphs
    const [before] = runsOf(paragraph!)
    const behind = paragraph!.content.at(-1)
    if (!before || !behind || !isTextRun(behind)) throw new Error('There is no text around')
    const [inside] = runsOf(control)
    // Position 1 is behind the "a", so this selection covers the control and nothing else. The end
    // is the start of the run that follows the control.
    const start = isFromInside ? { run: inside!, position: 0 } : { run: before, position: 1 }
    editor.document.selectRange(start, { run: behind, position: 0 })
    type(editor, 'Ann')
    // The list must hold the same control object as before. Removing the control and typing "Ann"
    // into the paragraph would give the same text but an empty list.
    expect([textOf(editor), textOfControl(control), [...controlsIn([editor.document])]]).toEqual([
      'aAnn',
      'Ann',
      [control],
    ])
  }
})

/** Returns an editor with a control after the text "Name: ", and a function that presses at a distance from its start. */
function editorWithControl(settings: Parameters<typeof addControl>[1], text?: string) {
  installTestFonts('gg')
  const editor = editorWith('Name: |')
  const control = addControl(editor.document, settings, text)
  // The rectangle of the control is known only once the page is laid out.
  finishLayout(editor.document)
  // The default value stands in for a control without a rectangle, so that the destructuring
  // doesn't throw.
  const [{ x, y, width } = { x: 0, y: 0, width: 0 }] = controlRects(control, 0)
  // Distances count from the left edge of the control, so a negative one lies in the text before
  // it. A value of 2 for `presses` stands for a double press.
  const press = (distance: number, presses = 1) =>
    new PointerSelection(editor.document).press(x + distance, y + 1, 0, { presses })
  return { editor, control, x, width, press }
}

test('typing over the only word of a control keeps the control, also in a field', () => {
  const { editor, control, press } = editorWithControl({}, 'Mary')
  const { document } = editor
  const [paragraph] = document.paragraphs
  const [begin, instruction, separator, end] = createFieldRuns('HYPERLINK "x"')
  // The end of the field goes in first, behind the control. That leaves `index` valid for the
  // three runs in front of it, and the control becomes the result of the field.
  const index = paragraph!.content.indexOf(control)
  runWithoutHistory(() => {
    insertContentItems(paragraph!, index + 1, [end!])
    insertContentItems(paragraph!, index, [begin!, instruction!, separator!])
  })
  finishLayout(document)
  // The double press selects "Mary", which is all that the control contains. Typing over it must
  // not take the control or the field along.
  press(2, 2)
  type(editor, 'X')
  expect([textOf(editor), textOfControl(control), control.parent]).toEqual(['Name: X', 'X', paragraph])
})

test('a tap near the edge of a control leads to its side of the edge, and behind a list at the end out of it', () => {
  // Returns a function that presses at a distance from the chosen edge and types "X". It undoes
  // the letter afterwards, so that several distances can be tried in the same editor.
  const typedAt = (settings: Parameters<typeof addControl>[1], fromStart: boolean) => {
    const { editor, control, width, press } = editorWithControl(settings, 'Mary Stone')
    return (distance: number) => {
      press(distance + (fromStart ? 0 : width))
      type(editor, 'X')
      const texts = [textOf(editor), textOfControl(control)]
      editor.zyl_undo()
      return texts
    }
  }
  const list = { dropDownList: new CContentControlList({}) }
  // A fifth of a unit decides the side: just before the edge the letter lands in front of the
  // control, and just behind the edge it becomes the first letter in it.
  expect([-0.2, 0.2].map(typedAt({}, true))).toEqual([
    ['Name: XMary Stone', 'Mary Stone'],
    ['Name: XMary Stone', 'XMary Stone'],
  ])
  // A plain control at the end of the line takes the letter even from a tap 30 units away. A list
  // accepts no typed text, so a tap 1 unit away changes nothing, and one 3 units away puts the
  // letter behind the list.
  expect([typedAt({}, false)(30), ...[1, 3].map(typedAt(list, false))]).toEqual([
    ['Name: Mary StoneX', 'Mary StoneX'],
    ['Name: Mary Stone', 'Mary Stone'],
    ['Name: Mary StoneX', 'Mary Stone'],
  ])
})

test('after a double tap on a word of a control and Backspace, the new word is in the control', () => {
  // In "Mary Stone" the deleted word leaves " Stone" in the control. "Mary" was the whole text, so
  // the placeholder shows up in between and is replaced by the new word.
  const after = ['Mary Stone', 'Mary'].map(text => {
    const { editor, control, press } = editorWithControl({ placeholder: 'DefaultPlaceholder_TEXT' }, text)
    press(3, 2)
    pressKey(editor.document, { key: 'Backspace', ctrlKey: false, shiftKey: false, metaKey: false })
    const emptied = textOf(editor)
    type(editor, 'Ann')
    return [emptied, textOf(editor), textOfControl(control)]
  })
  expect(after).toEqual([
    ['Name:  Stone', 'Name: Ann Stone', 'Ann Stone'],
    ['Name: Your text here', 'Name: Ann', 'Ann'],
  ])
})

test('a long press on a placeholder selects it from its start to its end, where the handles are', () => {
  const { editor, x, width, press } = editorWithControl({ placeholder: 'DefaultPlaceholder_TEXT' })
  press(3, 2)
  const { start, end } = getSelectionBounds(editor.document) ?? {}
  // Both handles must match the edges of the control's rectangle, although the press was 3 units
  // inside it.
  expect([start?.x, end?.x]).toEqual([x, x + width])
})

test('an emptied control shows its own placeholder again, also in a reopened file', async () => {
  const editor = editorWith('|')
  const codec = docyCodec({ document: editor.document, createDocument: () => editor.document })
  await editor.zyl_addContentControl({ kind: 'plain', placeholder: 'Who are you?' })
  const [control] = controlsIn([editor.document])
  expect(textOf(editor)).toBe('Who are you?')
  // Two of these controls share the default placeholder, and two have the placeholder of the first control.
  const { settings } = control!
  // This makes four controls: for the default placeholder and for that of the first control, one
  // without a given text and one with an empty text. `usual` is the first of the four.
  const [usual] = ['DefaultPlaceholder_TEXT', settings.placeholder].flatMap(placeholder => {
    return [undefined, ''].map(text => addControl(editor.document, { placeholder }, text))
  })
  // The bytes are taken after the setup and before typing. Filling in two controls and undoing it
  // must lead back to them, including whatever the file stores about placeholders.
  const atStart = codec.write()
  enter(editor, usual!)
  type(editor, 'x')
  editor.zyl_undo()
  enter(editor, control!)
  type(editor, 'Ann')
  const filled = codec.write()
  editor.zyl_undo()
  expect(codec.write()).toEqual(atStart)

  const other = editorWith('|')
  const holder = { document: other.document, createDocument: () => other.document }
  const again = docyCodec(holder)
  again.read(filled)
  const [opened] = controlsIn([other.document])
  // Only the length of the second file is compared with that of the first, not its bytes.
  expect([textOfControl(opened!), again.write().length]).toEqual(['Ann', filled.length])
  other.zyl_setControlText(opened!.id, '')
  const [run] = runsOf(opened!)
  // The text is checked by its beginning because the other four controls follow in the same
  // paragraph. The red part 0x80 of the colour shows that the text is the grey of a placeholder
  // and not that of the typed "Ann".
  expect([textOf(other).startsWith('Who are you?'), run?.pr.Color?.r]).toEqual([true, 0x80])
})

test('copied controls take their own placeholder along', async () => {
  installTestPhone()
  const source = editorWith('|')
  await source.zyl_addContentControl({ kind: 'plain', placeholder: 'Who are you?' })
  type(source, 'Ann')
  const [original] = controlsIn([source.document])
  source.zyl_selectAll()
  await source.zyl_Copy()
  // In the second case, the target document uses the same name for another placeholder.
  for (const isTaken of [false, true]) {
    const editor = editorWith('|')
    // The target already uses the name for "Your age?". The pasted controls must still ask "Who
    // are you?", so the name alone may not decide which text they show.
    if (isTaken) glossaryOf(editor.document).newDocPart([createTextRun('Your age?')], original!.settings.placeholder)
    for (let i = 0; i < 2; i++) await editor.zyl_Paste()
    const copies = [...controlsIn([editor.document])]
    // Pasted controls contain "Ann". Only emptying them reveals which placeholder came along.
    for (const { id } of copies) editor.zyl_setControlText(id, '')
    const shown = editor.document.paragraphs.map(paragraph => getText(paragraph, { paragraphSeparator: '' }))
    expect(shown).toEqual(['Who are you?', 'Who are you?', ''])
  }
})

test('an emptied form asks in its own font and in grey, with no more characters than its limit', () => {
  const editor = editorWith('|')
  const [form, textPr] = [new CFormProps({ key: 'a' }), new CRunProps({ Bold: true }).share()]
  const placeholder = 'DefaultPlaceholder_TEXT'
  const settings = { form, textPr, placeholder, textForm: new CTextFormProps({ maxCharacters: 4 }) }
  const short = addControl(editor.document, settings, 'Ann')
  editor.zyl_setControlText(short.id, '')
  const [run] = runsOf(short)
  // The default text "Your text here" is cut to the four characters of the limit. Bold comes from
  // the text properties of the control, the grey from the placeholder.
  expect([textOf(editor), run?.pr.Bold, run?.pr.Color?.r]).toEqual(['Your', true, 0x80])
  // The shortened text isn't that of other controls.
  editor.zyl_setControlText(short.id, 'Bob')
  // This control uses the same placeholder without a limit and must show all of it. The cut above
  // may therefore not be written back into the text that both share.
  const other = addControl(editor.document, { placeholder }, 'x')
  editor.zyl_setControlText(other.id, '')
  expect(textOf(editor)).toContain('Your text here')
})

test('an emptied form asks with text that is a link', () => {
  const editor = editorWith('|')
  // The placeholder consists of a link instead of a plain run, so code that expects only runs in
  // it would show nothing here.
  const link = new CHyperlinkContainer({ address: 'http://a.example' }).fill([createTextRun('Who?')])
  glossaryOf(editor.document).newDocPart([link], 'P')
  const control = addControl(editor.document, { form: new CFormProps({ key: 'a' }), placeholder: 'P' }, 'Ann')
  editor.zyl_setControlText(control.id, '')
  expect(textOf(editor)).toBe('Who?')
})

/** Returns an editor with the saved and reopened document, and one into which all of it was pasted. */
async function openedAndPasted(editor: WordEditor): Promise<readonly WordEditor[]> {
  const opened = editorWith('|')
  // The document goes through the file format directly, from the writer of one codec into the
  // reader of another. The clipboard is tried afterwards with the same source, so both ways can be
  // compared.
  docyCodec({ document: opened.document, createDocument: () => opened.document }).read(
    docyCodec({ document: editor.document, createDocument: () => editor.document }).write(),
  )
  editor.zyl_selectAll()
  await editor.zyl_Copy()
  const pasted = editorWith('|')
  await pasted.zyl_Paste()
  return [opened, pasted]
}

test('files and copies keep the whole placeholder of an emptied form that shows only its beginning', async () => {
  installTestPhone()
  const editor = editorWith('|')
  const settings = { form: new CFormProps({ key: 'a' }), textForm: new CTextFormProps({ maxCharacters: 5 }) }
  const control = addControl(editor.document, settings, 'Ann')
  enter(editor, control)
  // The command acts on the control at the cursor, which is why the cursor is put there first.
  // With a limit of five characters the emptied form can show only "Your ", while the properties
  // must return the whole text.
  editor.zyl_setContentControlProps({ placeholderText: 'Your postcode' })
  editor.zyl_setControlText(control.id, '')
  for (const other of await openedAndPasted(editor)) {
    const [form] = controlsIn([other.document])
    enter(other, form!)
    expect(other.zyl_getContentControlProps()?.placeholderText).toBe('Your postcode')
  }
})

test('files and copies keep a placeholder that only an empty control still shows', async () => {
  installTestPhone()
  const editor = editorWith('|')
  addControl(editor.document, { placeholder: 'P' }, 'Ann')
  // The text of placeholder "P" exists nowhere but in this control, which shows it as content. The
  // first control, once emptied, must find it, so "Who?" appears twice.
  addControl(editor.document, { placeholder: 'P', isPlaceholderShown: true }, 'Who?')
  for (const other of await openedAndPasted(editor)) {
    const [filled] = controlsIn([other.document])
    other.zyl_setControlText(filled!.id, '')
    expect(textOf(other)).toBe('Who?Who?')
  }
})

test('after all but the forms is protected, the cursor is in the form behind it, or else in the first one', async () => {
  const editor = editorWith('a¶b¶c')
  const { document } = editor
  const [first, second, third] = document.paragraphs
  const forms = [first, third].map(paragraph => addControl(document, {}, 'x', paragraph))
  finishLayout(document)
  enterHeaderFooter(document, 0, 'header')
  // A form in the header is added as a distraction. It belongs to another text and must not be
  // chosen in either case.
  addControl(document, {}, 'x', getCurrentParagraph(currentText(document)))
  leaveToBody(document)
  const found: unknown[] = []
  // From the start of the second paragraph the next form is the one in the third. Behind the end
  // of the third paragraph there is none, so the search continues with the first form of the body.
  for (const place of [placeAt(second!, getStartPos(second!)), placeAt(third!, getEndPos(third!))]) {
    moveCursorToPlace(document, place!)
    await editor.zyl_changeProtection(c_oZylEDocProtect.Forms, '')
    found.push(filledControl(document))
    // The protection is lifted again, so that the next round starts from an unprotected document
    // with its own cursor place.
    await editor.zyl_changeProtection(c_oZylEDocProtect.None, '')
  }
  expect(found).toEqual([forms[1], forms[0]])
})

test('a space that a host enters changes the check box of a form', () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { checkBox: new CContentControlCheckBox({}) }, '☐')
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  enter(editor, control)
  // A host that enters text this way passes no key event, so the space has to be recognised as a
  // toggle here as well. Setting and symbol change together, and one undo takes both back.
  editor.zyl_enterText(' ')
  expect([control.settings.checkBox?.checked, textOf(editor)]).toEqual([true, '☒'])
  editor.zyl_undo()
  expect(textOf(editor)).toBe('☐')
})

test('a form accepts only text, and no more characters than its limit', () => {
  const editor = editorWith('|')
  const textForm = new CTextFormProps({ maxCharacters: 5 })
  const control = addControl(editor.document, { form: new CFormProps({ key: 'a' }), textForm })
  enter(editor, control)
  // The tab becomes a space and counts as a character: "ab cd" fills the limit of 5, and "ef" is
  // dropped.
  type(editor, 'ab\tcdef')
  expect(textOfControl(control)).toBe('ab cd')
  // The form is full, so neither a letter nor a longer text may get in, not even in the middle.
  // Enter must not split the paragraph either.
  enter(editor, control, 1)
  type(editor, 'x')
  editor.zyl_enterText('long text')
  expect(textOfControl(control)).toBe('ab cd')
  editor.input.keyDown({ key: 'Enter', code: 'Enter' } as never)
  expect(editor.document.content.length).toBe(1)
})

test('the placeholder of a picture has the size of the photo, even if its removal was a tracked change', () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { isPicture: true })
  setControlPicture(control, 'a.png', { width: 30, height: 40 })
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_removeControlPicture(control.id)
  // While the removal is only marked, the picture is still in the control, so the control doesn't
  // count as empty. It turns into a placeholder when the change is accepted.
  expect(control.isPlaceholder()).toBe(false)
  editor.zyl_AcceptAllChanges()
  // The expected 37.5 by 50 keeps the ratio of 3 to 4 that the photo of 30 by 40 has.
  expect([control.isPlaceholder(), pictureSizeOf(control)]).toEqual([true, { width: 37.5, height: 50 }])
})

test.each([
  ['that asks for a text', { placeholder: 'DefaultPlaceholder_TEXT' }, undefined, true],
  ['for a picture', { isPicture: true }, undefined, true],
  ['with a choice', { dropDownList: new CContentControlList({}) }, 'Red', false],
])('Backspace and Delete beside a control %s select it, and then remove only a choice', (_, settings, text, stays) => {
  for (const isSoft of [false, true]) {
    // The index names the run in which the cursor starts: the one behind the control for
    // Backspace, the one before it for Delete. From the end of that run, the key points at the
    // control.
    for (const [key, itemIndex] of [
      ['Backspace', -2],
      ['Delete', 0],
    ] as const) {
      const editor = editorWith('ab|')
      const [paragraph] = editor.document.paragraphs
      const control = addControl(editor.document, settings, text)
      const before = textOf(editor)
      const run = paragraph!.content.at(itemIndex)
      if (!run || !isTextRun(run)) throw new Error('There is no text beside the control')
      moveCursorToPlace(editor.document, { run, position: run.elements.length })
      const press = () => {
        // A soft keyboard sends no key but asks for one character before or after the caret to be
        // replaced by nothing. Both ways must behave the same.
        if (isSoft) editor.input.replaceAroundCaret(Number(key === 'Backspace'), Number(key === 'Delete'), '', 0)
        else editor.input.keyDown({ key, code: key } as never)
      }
      press()
      // The first press only selects, so text and control are unchanged. The second one removes
      // the list with its choice, but leaves a control that asks for something.
      expect([textOf(editor), control.parent]).toEqual([before, paragraph])
      press()
      expect([textOf(editor), control.parent]).toEqual(stays ? [before, paragraph] : ['ab', undefined])
    }
  }
})

test.each([{ placeholder: 'DefaultPlaceholder_TEXT' }, { isPicture: true }])(
  'only the menu removes a selected control that nobody has filled in, and undo brings it back: %o',
  settings => {
    // Both commands of the menu are tried: deleting the selection and finishing a cut.
    for (const remove of ['zyl_removeSelected', 'completeCut'] as const) {
      const editor = editorWith('ab|')
      const control = addControl(editor.document, settings)
      const [picture] = allDrawings(editor.document)
      // A picture control is selected through its drawing, while for a text placeholder it is
      // enough to put the cursor into it.
      if (picture) selectOnly(drawingsOf(editor.document)!, graphicOf(picture)!)
      else enter(editor, control)
      // Three presses of Backspace must have no effect, even though the control is selected. Only
      // the command after them removes it, and "c" then follows "ab" directly.
      for (let i = 0; i < 3; i++) editor.input.keyDown({ key: 'Backspace', code: 'Backspace' } as never)
      expect([textOf(editor).slice(0, 2), control.isPlaceholder()]).toEqual(['ab', true])
      editor[remove]()
      type(editor, 'c')
      expect([textOf(editor), control.parent]).toEqual(['abc', undefined])
      // The first undo takes back the typed letter, the second the removal of the control.
      for (let i = 0; i < 2; i++) editor.zyl_undo()
      expect([textOf(editor).slice(0, 2), control.isPlaceholder()]).toEqual(['ab', true])
      expect(control.parent).toBeDefined()
    }
  },
)

test('keys only select the placeholder beside the cursor, and Enter leaves it there', () => {
  const items = [new CControlListItem({ text: 'Red', value: 'Red' })]
  for (const settings of [{}, { dropDownList: new CContentControlList({ items }) }]) {
    const editor = editorWith('ab |')
    const control = addControl(editor.document, settings)
    const before = textOf(editor)
    // The three keys are pressed in a row without moving the cursor in between, so each one starts
    // from what the previous one left selected.
    for (const [key, ctrlKey] of [
      ['End', false],
      ['Backspace', true],
      ['Enter', false],
    ] as const) {
      pressKey(editor.document, { key, ctrlKey, shiftKey: false, metaKey: false })
    }
    // The text of the first paragraph is compared. Enter may start another paragraph, but the
    // placeholder must not move into it.
    expect([textOf(editor), control.isPlaceholder()]).toEqual([before, true])
  }
})

// At position 2, Enter breaks "abc" into "ab" and "c" within the paragraph. At position 3 it
// leaves the control and starts a second paragraph, unless forms are being filled in; then the new
// line stays in the control.
test.each([
  ['breaks the line', 2, false, ['ab\nXc', 1]],
  ['at its end starts a new paragraph after it', 3, false, ['abc', 2]],
  ['at its end breaks the line while a form is being filled in', 3, true, ['abc\nX', 1]],
] as const)('Enter in an inline control %s', (_, position, isFilling, expected) => {
  const editor = editorWith('|')
  const control = addControl(editor.document, {}, 'abc')
  if (isFilling) editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  enter(editor, control, position)
  editor.input.keyDown({ key: 'Enter', code: 'Enter' } as never)
  type(editor, 'X')
  expect([textOfControl(control), editor.document.paragraphs.length]).toEqual(expected)
  // Undoing everything leads back to "abc", as the control was added by the setup and not by a
  // step of the history.
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(textOf(editor)).toBe('abc')
})

test('rejecting tracked changes removes a line that Enter has started in a control', () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, {}, 'abc')
  settingFields.trackRevisions.set(editor.document, true)
  enter(editor, control, 2)
  editor.input.keyDown({ key: 'Enter', code: 'Enter' } as never)
  type(editor, 'X')
  // The line break and the "X" are both tracked additions, so rejecting must remove both and join
  // the line again.
  editor.zyl_RejectAllChanges()
  expect(textOfControl(control)).toBe('abc')
})

test('separates lines that are pasted into a single-line form by spaces', async () => {
  installTestPhone()
  const editor = editorWith('|')
  const control = addControl(editor.document, { textForm: new CTextFormProps() })
  enter(editor, control)
  // The second piece ends with a paragraph mark. The mark between "5" and "Northport" becomes a
  // space, while the one at the end leaves nothing behind.
  for (const copied of ['[Main Street ]|5', '[5¶Northport¶]|']) {
    await editorWith(copied).zyl_Copy()
    await editor.zyl_Paste()
  }
  expect(textOfControl(control)).toBe('Main Street 5 Northport')
})

test('only the text of a link is pasted into a combo box', async () => {
  installTestPhone()
  const source = editorWith('|')
  source.zyl_addHyperlink({ address: 'https://a.example/', text: 'Blue' })
  source.zyl_selectAll()
  await source.zyl_Copy()
  const editor = editorWith('|')
  const control = addControl(editor.document, { comboBox: new CContentControlList({ items: [] }) }, 'xy')
  enter(editor, control, 1)
  await editor.zyl_Paste()
  // The control must contain a single item, its run. A second or third item would mean that the
  // link came along with its text.
  expect([textOfControl(control), control.content.length]).toEqual(['xBluey', 1])
})

test('a form with a mask accepts only matching characters, from keys, soft keyboards and the clipboard', async () => {
  installTestPhone()
  // The text is copied before the control exists. Its "x" and "-" don't fit the mask, and pasting
  // has to put slashes in their places.
  const editor = editorWith('[24x12-2026]|')
  await editor.zyl_Copy()
  const control = addControl(editor.document, { textForm: new CTextFormProps({ format: '99/99/9999' }) })
  enter(editor, control)
  // The letters are refused and the digits "3" and "1" stay. The composed word then replaces these
  // two by "312", and the mask adds the slash, which gives "31/2".
  type(editor, 'a3x1')
  // While a word is composed, the soft keyboard sends the whole word again with each letter.
  editor.input.replaceAroundCaret(2, 0, '312', 3)
  editor.input.endComposition()
  expect(textOfControl(control)).toBe('31/2')
  // Four characters before the caret are deleted, slash included, so the paste below starts with
  // an empty form.
  editor.input.replaceAroundCaret(4, 0, '', 0)
  await editor.zyl_Paste()
  expect(textOfControl(control)).toBe('24/12/2026')
  // All places of the mask are taken, so a 7 at the end or after the first digit is refused.
  // Replacing the 4 by a 7 keeps the length and is accepted.
  type(editor, '7')
  enter(editor, control, 1)
  type(editor, '7')
  editor.input.replaceAroundCaret(0, 1, '7', 0)
  expect(textOfControl(control)).toBe('27/12/2026')
  // A format in words isn't a mask.
  const other = addControl(editor.document, { textForm: new CTextFormProps({ format: 'UPPERCASE 9' }) })
  enter(editor, other)
  type(editor, 'xy')
  expect(textOfControl(other)).toBe('xy')
})

test("text that is marked as removed doesn't count towards the limit or the mask of a form", () => {
  const editor = editorWith('|')
  const limited = addControl(editor.document, { textForm: new CTextFormProps({ maxCharacters: 3 }) }, 'abc')
  const masked = addControl(editor.document, { textForm: new CTextFormProps({ format: '99/99' }) }, '12/34')
  editor.document.settings = Object.assign(editor.document.settings.copy(), { trackRevisions: true }).share()
  editor.document.updateTracking()
  enter(editor, limited, 3)
  // With tracking on, "c" stays in the control as marked text. It frees one place of the limit, so
  // "x" fits, and "y" and "z" don't.
  editor.input.replaceAroundCaret(1, 0, '', 0)
  type(editor, 'xyz')
  enter(editor, masked, 5)
  // "34" is marked as removed, which leaves "12/" for the mask. The digits 5 and 6 fill the two
  // free places, and the 7 is refused.
  editor.input.replaceAroundCaret(2, 0, '', 0)
  type(editor, '567')
  expect([limited, masked].map(textOfControl)).toEqual(['abx', '12/56'])
})

test('replacing all skips locked controls, list choices and placeholders', () => {
  const editor = editorWith('text |')
  const { document } = editor
  const items = [new CControlListItem({ text: 'text', value: 't' })]
  const controls = [
    addControl(document, { dropDownList: new CContentControlList({ items }) }, 'text'),
    addControl(document, { lock: ControlLock.ContentLocked }, 'text'),
    addControl(document, { placeholder: 'DefaultPlaceholder_TEXT' }),
    addControl(document, { textForm: new CTextFormProps({ maxCharacters: 5 }) }, 'text'),
  ]
  // Two places are replaced: the plain text at the start and the text of the form. The list, the
  // locked control and the word in "Your text here" aren't counted.
  expect(editor.zyl_replaceText({ text: 'text' }, 'letters', true)).toBe(2)
  // "letters" is longer than the five characters that the form allows, so it ends up as "lette". A
  // control that shows its placeholder has no text of its own and gives an empty string.
  expect(controls.map(textOfControl)).toEqual(['text', 'text', '', 'lette'])
  expect(textOf(editor)).toBe('letters texttextYour text herelette')
})

test('lists, dates and check boxes show the chosen value, and each choice is undone in one step', () => {
  const editor = editorWith('|')
  // The second item has a value but no text, so the list shows the value "blue".
  const items = [new CControlListItem({ text: 'Red', value: 'r' }), new CControlListItem({ value: 'blue' })]
  const list = addControl(editor.document, { dropDownList: new CContentControlList({ items }) }, 'Red')
  const date = addControl(editor.document, { date: new CContentControlDate({ format: 'd MMMM yyyy', language: 1033 }) })
  const group = { groupKey: 'one' }
  // Both check boxes have the same group key and work as radio buttons: checking the second one
  // unchecks the first.
  const radios = [true, false].map(checked => {
    const checkBox = new CContentControlCheckBox({ ...group, checked })
    return addControl(editor.document, { checkBox }, checkBox.symbol)
  })
  editor.zyl_selectControlItem(list.id, 'blue')
  editor.zyl_setControlDate(date.id, '2026-12-24')
  editor.zyl_toggleControl(radios[1]!.id)
  expect(textOf(editor)).toBe('blue24 December 2026○◉')
  // Choosing a button that is already checked does nothing and adds no undo step. Otherwise the
  // first undo below would leave the symbols as they are.
  editor.zyl_toggleControl(radios[1]!.id)
  expect(textOf(editor)).toBe('blue24 December 2026○◉')
  // Copies of radio buttons are unchecked, even that of the checked one. So a copy doesn't bring a
  // second checked button into the group.
  expect(radios.map(radio => textOfControl(radio.copy({}) as CInlineContentControl))).toEqual(['○', '○'])
  editor.zyl_undo()
  expect(textOf(editor)).toBe('blue24 December 2026◉○')
  editor.zyl_undo()
  editor.zyl_undo()
  expect([textOf(editor).slice(0, 3), date.isPlaceholder()]).toEqual(['Red', true])
})

test('a check box that is checked and unchecked again leaves no tracked change', () => {
  const editor = editorWith('|')
  editor.document.settings = Object.assign(editor.document.settings.copy(), { trackRevisions: true }).share()
  const checkBox = new CContentControlCheckBox({ checked: false })
  const control = addControl(editor.document, { checkBox }, checkBox.symbol)
  editor.document.updateTracking()
  editor.zyl_toggleControl(control.id)
  // The new symbol comes first as an addition, and the old one follows, marked as removed.
  expect([...runsOf(control)].map(({ reviewType }) => reviewType)).toEqual([ReviewType.Added, ReviewType.Removed])
  editor.zyl_toggleControl(control.id)
  // Toggling back restores the old symbol as ordinary text and drops the added one. Empty runs can
  // remain and don't count.
  expect([...runsOf(control)].filter(run => !run.isEmpty()).map(({ reviewType }) => reviewType)).toEqual([
    ReviewType.Common,
  ])
  editor.zyl_toggleControl(control.id)
  editor.zyl_RejectAllChanges()
  // Rejecting changes the text, and the setting has to follow it. If `checked` stayed true, the
  // toggle after this would lead to the wrong symbol.
  expect([textOfControl(control), control.settings.checkBox?.checked]).toEqual(['☐', false])
  editor.zyl_toggleControl(control.id)
  expect(textOfControl(control)).toBe('☒')
})

test("users who only fill in forms can't change anything outside them", () => {
  const editor = editorWith('Name|: ')
  const control = addControl(editor.document, { form: new CFormProps({ key: 'a' }) })
  const locked = addControl(editor.document, { lock: ControlLock.ContentLocked }, 'fixed')
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  // The cursor is in the ordinary text, where this letter must have no effect. The next attempt in
  // the locked control must fail as well.
  type(editor, 'x')
  enter(editor, locked, 2)
  type(editor, 'x')
  enter(editor, control)
  expect(editor.input.inputKind()).toBe('text')
  type(editor, 'An')
  // Formatting isn't part of filling in a form, so the command has to be refused even inside the
  // control.
  editor.zyl_setTextProperty('bold', true)
  // Four deletions for two letters: the surplus ones must not reach the colon before the control.
  for (let i = 0; i < 4; i++) editor.input.replaceAroundCaret(1, 0, '', 0)
  // The pattern leaves room for the blank that the emptied control shows between the two fixed
  // texts.
  expect(textOf(editor)).toMatch(/^Name: .*fixed$/)
  expect(control.isPlaceholder()).toBe(true)
  expect([...runsOf(control)].some(({ pr }) => pr.Bold)).toBe(false)
})

test('a file keeps the settings of a list, but not the path of the form file in its field target', () => {
  const editor = editorWith('|')
  const settings = {
    id: 7,
    tag: 't',
    alias: 'Name',
    lock: ControlLock.ControlLocked,
    dropDownList: new CContentControlList({ items: [new CControlListItem({ text: 'Red', value: 'r' })] }),
    form: new CFormProps({ key: 'k', fieldTarget: 'C:\\forms\\x.hform\\fields\\a' }),
  }
  const { settings: before } = addControl(editor.document, settings, 'Red')
  const saved = writeDocyFile(editor.document)
  const { document } = editorWith('|')
  readDocyFile(saved, document)
  const [control] = controlsIn([document])
  // Folder and name of the form file are gone, and the part from "/fields" on remains, with
  // slashes instead of backslashes.
  expect(control?.settings.form?.fieldTarget).toBe('/fields/a')
  const same = control!.settings.copy()
  // The form settings differ on purpose, as just checked. They are replaced by the original ones,
  // so that the comparison covers the other settings.
  same.form = before.form
  expect(same.isEqual(before, true)).toBe(true)
})

test('if several controls have the same id, the later ones get new ids in the file', () => {
  const editor = editorWith('|')
  for (const id of [7, 7, 8, undefined]) addControl(editor.document, { id }, 'x')
  const { document } = editorWith('|')
  readDocyFile(writeDocyFile(editor.document), document)
  // The first 7 and the 8 are kept, and the second 7 becomes 1,000,000,001. A control without an
  // id doesn't get one.
  expect([...controlsIn([document])].map(({ settings }) => settings.id)).toEqual([7, 1_000_000_001, 8, undefined])
})

test('the cursor moves between forms with the same key and continues at the other end', () => {
  const { document } = editorWith('|')
  const forms = ['a', 'b', 'a'].map(key => addControl(document, { form: new CFormProps({ key }) }, key))
  finishLayout(document)
  const [first, , last] = forms
  const [paragraph] = document.paragraphs
  // Returns the control at the cursor, read from the cursor position after each move.
  const holder = () => controlsAround(placeAt(paragraph!, getContentPos(paragraph!))?.run)[0]
  // From the first "a", moving forward skips "b". From the last "a" it continues at the start, and
  // moving back from the first leads to the last.
  moveToAdjacentForm(document, first!, true)
  expect(holder()).toBe(last)
  moveToAdjacentForm(document, last!, true)
  expect(holder()).toBe(first)
  moveToAdjacentForm(document, first!, false)
  expect(holder()).toBe(last)
})

/** Returns an editor with a control around paragraphs, which are marked by angle brackets: `<one¶two>three`. */
function readBlocks(notation: string, settings: ConstructorParameters<typeof CContentControlSettings>[0]): WordEditor {
  // The angle brackets are taken out before the text is built, because `editorWith` uses them for
  // tables. The marks for cursor and selection stay in.
  const editor = editorWith(notation.replaceAll(/[<>]/g, ''))
  const control = new CBlockContentControl(new CContentControlSettings(settings).share())
  const [before = '', inside = ''] = notation.split(/[<>]/)
  // In `a¶<b|¶c>¶d`, the part before the bracket has one paragraph mark, so the control starts at
  // element 1. The inside has two lines, so it covers elements 1 and 2.
  const first = before.split('¶').length - 1
  const count = inside.split('¶').length
  // The elements share one object. That they hold the same control, and not equal ones, makes it a
  // single control around all of them.
  for (const element of editor.document.content.slice(first, first + count)) element.controls = [control]
  return editor
}

/**
 * Writes each paragraph as its text followed by the number of controls around it: "b1" is "b" in
 * one control, and "1" is an empty paragraph in one. The documents in these tests must have no
 * tables at the top level when this is called.
 */
const inControls = ({ document }: WordEditor) =>
  document.content.map(
    element => `${getText(element as CParagraph, { paragraphSeparator: '' })}${element.controls.length}`,
  )

test('a control around paragraphs grows and shrinks with them and is saved around them', () => {
  const editor = readBlocks('a¶<b|¶c>¶d', { tag: 't' })
  editor.zyl_enterText('x\ny')
  // The new line is split off inside the control and has to belong to it. After reading the file,
  // the three paragraphs must again share one control object.
  expect(inControls(editor)).toEqual(['a0', 'bx1', 'y1', 'c1', 'd0'])
  const { document } = editorWith('|')
  readDocyFile(writeDocyFile(editor.document), document)
  const [control] = document.content[1]!.controls
  expect(document.content.map(({ controls }) => controls[0] === control)).toEqual([false, true, true, true, false])
  expect(control?.settings.tag).toBe('t')
})

// In the fourth row the selection covers the text of the control but nothing outside it, so only
// text is pasted. In the second row the same text is selected together with "a", and the control
// comes along. In the last row the target has a control too, so the pasted paragraphs are in two.
test.each([
  // A control is copied if all of it is selected, or a part of it together with other text.
  ['a¶<[b¶c>¶]|d', 'x|y', ['x0', 'b1', 'c1', 'y0']],
  ['[a¶<b¶c]|>¶d', 'x|', ['xa0', 'b1', 'c1']],
  ['[a¶<b¶c]|>¶d', 'x|y', ['xa0', 'b1', 'c1', 'y0']],
  ['a¶<[b¶c]|>¶d', 'x|y', ['xb0', 'cy0']],
  ['a¶<[b¶]|c>¶d', '<x|y>', ['xb1', 'y1']],
  ['a¶<[b¶c>¶]|d', '<x¶y|>', ['x1', 'y1', 'b2', 'c2', '1']],
])(
  'pasting the selection of "%s" into "%s" (controls in angle brackets) gives %j (each text with its number of controls)',
  async (copied, target, after) => {
    installTestPhone()
    const source = readBlocks(copied, { alias: 'A' })
    await source.zyl_Copy()
    const editor = target.includes('<') ? readBlocks(target, {}) : editorWith(target)
    const before = inControls(editor)
    // The second round pastes the same clipboard after an undo. It fails if the first paste has
    // used up or changed the copied content.
    for (let i = 0; i < 2; i++) {
      await editor.zyl_Paste()
      expect(inControls(editor)).toEqual(after)
      editor.zyl_undo()
      expect(inControls(editor)).toEqual(before)
    }
    editor.zyl_redo()
    expect(inControls(editor)).toEqual(after)
    // The pasted control must be a new object. If the two documents shared it, a change in one
    // would show up in the other.
    expect(
      editor.document.content.every(
        ({ controls }) => !controls.some(control => source.document.content[1]!.controls.includes(control)),
      ),
    ).toBe(true)
  },
)

test('the shading and border of a control surround all of its paragraphs, and the placeholder of a form is pale', () => {
  installTestFonts('gg')
  const color = (r: number) => new CDocColor({ r, g: 0, b: 0 })
  const form = new CFormProps({ key: 'a' })
  const settings = { shadingColor: color(1), borderColor: color(2), form, isPlaceholderShown: true }
  const { document } = readBlocks('a|¶<b¶c>¶d', settings)
  document.markAllChanged()
  finishLayout(document)
  const drawn: string[] = []
  const [, first, last] = document.content.map(element => element.getPartBounds(0))
  // A rectangle counts only if it reaches from the top of "b" to the bottom of "c", with a
  // tolerance of 0.01 for both deviations together. Rectangles around a single paragraph are
  // ignored.
  const note = (name: string) => (_x: number, y: number, _width: number, height: number) => {
    if (Math.abs(y - first!.top) + Math.abs(y + height - last!.bottom) < 0.01) drawn.push(name)
  }
  const renderer = silentRenderer({
    fillRect: note('shading'),
    rect: note('border'),
    // The opacity in force is noted for each line that is drawn, which tells pale text from normal
    // text.
    beginCommand(name: string) {
      if (name === 'line') drawn.push(String(renderer.globalAlpha))
    },
    globalAlpha: 1,
  })
  drawPage(document, 0, renderer)
  // The shading comes before the text and the border after it. In between are "a" in full
  // strength, "b" and "c" at half opacity as placeholder, and "d" in full strength again.
  expect(drawn).toEqual(['shading', '1', '0.5', '0.5', '1', 'border'])
})

test('text in automatic colour is white on a dark control', () => {
  installTestFonts('gg')
  const dark = { shadingColor: new CDocColor({ r: 0, g: 0, b: 64 }) }
  const inLine = editorWith('a|')
  addControl(inLine.document, dark, 'b')
  for (const [{ document }, expected] of [
    [inLine, [0, 255]],
    [readBlocks('a|¶<b>¶c', dark), [0, 255, 0]],
  ] as const) {
    document.markAllChanged()
    finishLayout(document)
    const letters: number[] = []
    let red = 0
    // The renderer keeps the red part of the last brush colour and notes it for each glyph. Here 0
    // stands for black and 255 for white letters.
    const renderer = silentRenderer({
      setBrushColor: (r: number) => void (red = r),
      fillGlyph: () => void letters.push(red),
    })
    drawPage(document, 0, renderer)
    expect(letters).toEqual(expected)
  }
})

test('an emptied control around paragraphs shows its own placeholder again, and Enter removes the placeholder', () => {
  const editor = readBlocks('a¶<Type here|>¶d', { placeholder: 'Own', isPlaceholderShown: true })
  type(editor, 'x')
  // The letter replaces the whole placeholder, although the cursor stood at its end.
  expect(inControls(editor)).toEqual(['a0', 'x1', 'd0'])
  editor.input.keyDown({ key: 'Backspace', code: 'Backspace' } as never)
  // The text "Type here" was only shown in the control and has to be remembered when it is typed
  // over, so that it can come back now.
  expect(inControls(editor)).toEqual(['a0', 'Type here1', 'd0'])
  editor.input.keyDown({ key: 'Enter', code: 'Enter' } as never)
  // Enter turns the placeholder into real content: two empty paragraphs, both inside the control.
  expect(inControls(editor)).toEqual(['a0', '1', '1', 'd0'])
  // One undo step each for Enter, Backspace and the typed letter.
  for (let i = 0; i < 3; i++) editor.zyl_undo()
  expect(inControls(editor)).toEqual(['a0', 'Type here1', 'd0'])
})

test("an emptied control around paragraphs shows nothing if the document doesn't have its placeholder", () => {
  const editor = readBlocks('a¶<x|>¶d', { placeholder: 'Missing' })
  editor.input.keyDown({ key: 'Backspace', code: 'Backspace' } as never)
  // The emptied paragraph remains in its control, without text. The previous test differs in that
  // the placeholder was on display at the start.
  expect(inControls(editor)).toEqual(['a0', '1', 'd0'])
})

test('users who fill in forms can write in a control around paragraphs, unless it is locked', () => {
  const editor = readBlocks('a¶<|b>¶d', {})
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  // The cursor is at the start of the control. Joining its first paragraph with "a" would change
  // text outside, so this has no effect.
  editor.input.replaceAroundCaret(1, 0, '', 0)
  type(editor, 'x')
  // Two characters after the caret would be "b" and the end of the paragraph, which leads out of
  // the control. The request is refused as a whole, and "b" stays.
  editor.input.replaceAroundCaret(0, 2, '', 0)
  expect(inControls(editor)).toEqual(['a0', 'xb1', 'd0'])
  editor.zyl_enterText('y\nz')
  // Selecting all is limited to the control here. The letter replaces its two paragraphs by one
  // and leaves "a" and "d" alone.
  editor.zyl_selectAll()
  type(editor, 'q')
  expect(inControls(editor)).toEqual(['a0', 'q1', 'd0'])
  const locked = readBlocks('a¶<|b>¶d', { lock: ControlLock.ContentLocked })
  type(locked, 'x')
  expect(inControls(locked)).toEqual(['a0', 'b1', 'd0'])
})

test.each([
  // text with a form, after deleting the selection, and after typing "x" there
  ['a¶<[one>¶]|d', ['a0', 'Your text here1', 'd0'], ['a0', 'x1', 'd0']],
  ['a¶<[one¶two>¶]|d', ['a0', 'Your text here1', 'd0'], ['a0', 'x1', 'd0']],
  ['a¶<one¶t[wo>¶]|d', ['a0', 'one1', 't1', 'd0'], ['a0', 'one1', 'tx1', 'd0']],
])('deleting the selection of %s while forms are filled in keeps the form', (notation, cleared, typed) => {
  const editor = readBlocks(notation, { placeholder: 'DefaultPlaceholder_TEXT' })
  const before = inControls(editor)
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  editor.zyl_removeSelected()
  // The selection also covers the paragraph mark behind the control. If that mark were deleted,
  // "d" would move into the control.
  expect(inControls(editor)).toEqual(cleared)
  type(editor, 'x')
  expect(inControls(editor)).toEqual(typed)
  for (let i = 0; i < 2; i++) editor.zyl_undo()
  expect(inControls(editor)).toEqual(before)
  // The removal is repeated as a tracked change, on the selection that the undo steps have brought
  // back.
  trackChanges.isOn = true
  editor.zyl_removeSelected()
  reviewAllTexts(editor.document, 'accept')
  // Compares only the last character of each entry, which is the number of controls. The texts may
  // differ, the structure may not.
  const controlCounts = (texts: readonly string[]) => texts.map(text => text.at(-1))
  expect(controlCounts(inControls(editor))).toEqual(controlCounts(cleared))
})

test.each([
  ['that may not be removed', ControlLock.ControlLocked, ['0:a', '1:b', '1:cd'], ['0:a', '1:b', '1:c', '0:d'], 'axyz'],
  ['whose text may not change', ControlLock.ContentLocked, ['0:a', '1:b', '1:c', '0:d'], ['0:q'], 'q'],
])('Backspace and typing respect the lock of a control %s', (_, lock, joined, replaced, line) => {
  // Similar to `inControls`, but the count comes first and is set off by a colon.
  const shape = ({ document }: WordEditor) =>
    document.content.map(
      element => `${element.controls.length}:${getText(element as CParagraph, { paragraphSeparator: '' })}`,
    )
  const editor = readBlocks('a¶<b¶c>¶|d', { lock })
  editor.input.keyDown({ key: 'Backspace', code: 'Backspace' } as never)
  // A control that may not be removed can still take in text, so "d" joins "c". If its text is
  // locked, joining would change it, and the key does nothing.
  expect(shape(editor)).toEqual(joined)
  // In the locked case the key has changed nothing, so there may be no step to undo.
  if (editor.history.canUndo()) editor.zyl_undo()
  editor.zyl_selectAll()
  type(editor, 'q')
  // Typing over everything is refused if the control must stay. With only its text locked, the
  // control can go as a whole, and "q" replaces the document.
  expect(shape(editor)).toEqual(replaced)

  const inLine = editorWith('a|')
  addControl(inLine.document, { lock }, 'xyz')
  inLine.zyl_selectAll()
  type(inLine, 'q')
  expect(textOf(inLine)).toBe(line)
})

test("a control that can't be deleted protects the rows, columns and table around it", () => {
  const editor = editorWith('|')
  const { document } = editor
  editor.zyl_addTable(2, 2)
  // Paragraph 1 is the second cell of the first row, while the cursor is in the first cell.
  addControl(document, { lock: ControlLock.ControlLocked }, 'x', document.paragraphs[1])
  const size = () => [document.content.length, document.paragraphs.length]
  editor.zyl_removeTableRows()
  editor.zyl_removeTable()
  // Five paragraphs are the four cells and the one behind the table. Neither the row nor the table
  // was removed, as both contain the control.
  expect(size()).toEqual([2, 5])
  // The column at the cursor has no locked control and goes, which leaves two cells. The next
  // attempt meets the column with the control and is refused.
  editor.zyl_removeTableColumns()
  expect(size()).toEqual([2, 3])
  editor.zyl_removeTableColumns()
  expect([size(), [...controlsIn([document])].length]).toEqual([[2, 3], 1])
})

// After the row is removed, two cells and the paragraph behind the table remain, which makes 3. If
// the control protects the row, all 5 paragraphs are still there.
test.each([
  ['goes with the row if only its text is locked', ControlLock.ContentLocked, 3],
  ["keeps the row if it can't be deleted", ControlLock.AllLocked, 5],
])('a control in a selected row %s', (_, lock, paragraphs) => {
  const editor = editorWith('|')
  const { document } = editor
  editor.zyl_addTable(2, 2)
  addControl(document, { lock }, 'x', document.paragraphs[1])
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Row)
  editor.zyl_removeTableRows()
  expect(document.paragraphs).toHaveLength(paragraphs)
})

test("users who only fill in forms can't remove the table row with the selected text of a form", () => {
  // Here the angle brackets belong to `editorWith` and make a table with two cells, so there are
  // three paragraphs with the one behind it.
  const editor = editorWith('<|;b>¶')
  const control = addControl(editor.document, {}, 'Ann')
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  enter(editor, control)
  // Selects one letter of the form. The selection lies within the form, but deleting the row would
  // still take the form and the cell "b" along.
  pressKey(editor.document, { key: 'ArrowRight', ctrlKey: false, shiftKey: true, metaKey: false })
  editor.zyl_removeTableRows()
  expect(editor.document.paragraphs).toHaveLength(3)
})

/** Commands that put something in the place of the selection. */
const replacements: readonly ((editor: WordEditor) => unknown)[] = [
  editor => type(editor, 'x'),
  editor => editor.zyl_addTable(1, 1),
  editor => editor.zyl_addBreak(BreakKind.Page),
  editor => editor.zyl_addDateTime({ isUpdated: true, format: 'd', text: '' }),
  editor => editor.zyl_addEquation(''),
  editor => editor.zyl_addHyperlink({ address: 'https://example.com', text: 'x' }),
  editor => editor.zyl_addContentControl({ kind: 'checkBox' }),
  editor => editor.zyl_AddTableOfContents(null),
]

test.each([
  ['a list in a paragraph is replaced', false, undefined, 0],
  ['a list in a selected cell is replaced', true, undefined, 0],
  ["a list in a paragraph stays if it can't be deleted", false, ControlLock.ControlLocked, 1],
  ["a list in a selected cell stays if it can't be deleted", true, ControlLock.ControlLocked, 1],
])('when something is inserted over the selection, %s', async (_, isInCell, lock, remaining) => {
  const dropDownList = new CContentControlList({ items: [new CControlListItem({ text: 'Red', value: 'r' })] })
  for (const replace of replacements) {
    const editor = editorWith('|')
    if (isInCell) editor.zyl_addTable(1, 1)
    // The lock is spread in only if there is one, so the settings of the first two cases have no
    // such key.
    addControl(editor.document, { dropDownList, ...(lock && { lock }) }, 'Red')
    if (isInCell) editor.zyl_selectTablePart(c_oZylTableSelectionType.Cell)
    else editor.zyl_selectAll()
    await replace(editor)
    // One of the commands adds a check box, which is a control as well. Counting just the lists
    // leaves it out.
    const lists = [...controlsIn([editor.document])].filter(({ settings }) => settings.dropDownList)
    // The source text of the function serves as the message, since it names the command that
    // failed.
    expect(lists, String(replace)).toHaveLength(remaining)
  }
})

test('a copied table row can be pasted over a row with a list', async () => {
  installTestPhone()
  const editor = editorWith('|')
  const { document } = editor
  editor.zyl_addTable(1, 2)
  editor.zyl_enterText('one')
  const items = [new CControlListItem({ text: 'Red', value: 'r' })]
  // The table has two rows with one cell each, so paragraph 1 is the cell of the second row.
  addControl(document, { dropDownList: new CContentControlList({ items }) }, 'Red', document.paragraphs[1])
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Row)
  await editor.zyl_Copy()
  // Finding the word moves the selection into the second row, which is then selected as the
  // target.
  editor.zyl_findText({ text: 'Red' })
  editor.zyl_selectTablePart(c_oZylTableSelectionType.Row)
  await editor.zyl_Paste()
  editor.zyl_SpecialPaste('tableOptionAlternative')
  // The list is gone and both rows contain "one". The empty line at the end is the paragraph
  // behind the table.
  expect(documentToText(document)).toBe('one\r\none\r\n\r\n')
})

test("while changes are tracked, locked text can't be deleted, so that no empty control is left", () => {
  const editor = editorWith('a|')
  addControl(editor.document, { lock: ControlLock.ContentLocked }, 'x')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_selectAll()
  editor.zyl_removeSelected()
  editor.zyl_AcceptAllChanges()
  // Not even the "a" in front is deleted: the command is refused for the whole selection, because
  // part of it is locked.
  expect(textOf(editor)).toBe('ax')
})

test.each([
  ['the end of its text', 'a¶<b|>¶d', ['a0', 'b1', '1', 'd0']],
  ['the middle of its text', 'a¶<b|c>¶d', ['a0', 'b1', 'c1', 'd0']],
])('a section break at %s keeps all text in a control', (_, notation, after) => {
  const editor = readBlocks(notation, {})
  editor.zyl_addSectionBreak('nextPage')
  // The break splits the paragraph, and both halves must keep the control. At the end of the text
  // the second half is an empty paragraph in it.
  expect(inControls(editor)).toEqual(after)
})

test('in a cell, all paragraphs of a form are selected and replaced together', () => {
  const editor = editorWith('|')
  editor.zyl_addTable(1, 1)
  editor.zyl_enterText('one\ntwo')
  const control = new CBlockContentControl()
  // The cell has two paragraphs, which get the same control. The third paragraph of the document
  // is the one behind the table and stays outside.
  for (const paragraph of editor.document.paragraphs.slice(0, 2)) paragraph.controls = [control]
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  editor.zyl_selectAll()
  type(editor, 'q')
  // A single "q" in the cell shows that both paragraphs were selected. The second line end belongs
  // to the empty paragraph behind the table.
  expect(documentToText(editor.document)).toBe('q\r\n\r\n')
})

// Keys that would join the control with a neighbour have no effect, and a selected control is
// emptied down to one paragraph. Within the control, paragraphs can still be joined, as in "bc1".
// An empty paragraph in front of it can be deleted.
test.each([
  // text with the control in angle brackets, and after a key or the deletion of the selection
  ['a¶<|b>¶d', 'Backspace', ['a0', 'b1', 'd0']],
  ['a|¶<b>¶d', 'Delete', ['a0', 'b1', 'd0']],
  ['a¶<[b>¶]|d', 'Backspace', ['a0', '1', 'd0']],
  ['a¶<[b¶c>¶]|d', 'Backspace', ['a0', '1', 'd0']],
  ['a¶<b¶|c>¶d', 'Backspace', ['a0', 'bc1', 'd0']],
  ['a¶<|>¶d', 'Backspace', ['a0', '1', 'd0']],
  ['a¶¶<|b>¶d', 'Backspace', ['a0', 'b1', 'd0']],
])("deleting in %s with %s keeps a control that can't be deleted", (notation, key, after) => {
  const editor = readBlocks(notation, { lock: ControlLock.ControlLocked })
  pressKey(editor.document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
  expect(inControls(editor)).toEqual(after)
  // In some rows the key changes nothing. There is no step to undo then, and nothing that tracking
  // could do differently.
  if (!editor.history.canUndo()) return
  editor.zyl_undo()
  editor.zyl_SetTrackRevisions(true)
  pressKey(editor.document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
  editor.zyl_AcceptAllChanges()
  // Accepting the tracked deletion has to give the same paragraphs as deleting them directly.
  expect(inControls(editor)).toEqual(after)
})

test.each([
  ['without a lock', undefined, 'ab'],
  // The whole text can't be removed at once, so the key removes a letter.
  ["that can't be deleted", ControlLock.ControlLocked, 'ab X'],
  ["whose text can't be changed", ControlLock.ContentLocked, 'ab XY'],
])('Ctrl+Backspace after a word in a control %s leaves the control', (_, lock, remaining) => {
  const editor = editorWith('ab |')
  const control = addControl(editor.document, { lock }, 'XY')
  enter(editor, control, 2)
  pressKey(editor.document, { key: 'Backspace', ctrlKey: true, shiftKey: false, metaKey: false })
  // Trimming cuts off the wide spaces of an emptied control together with the space before it, so
  // the first case gives "ab". The control itself must be there in all three.
  expect([textOf(editor).trimEnd(), [...controlsIn([editor.document])]]).toEqual([remaining, [control]])
})

test('text that is typed or chosen in a control has the size and the looks that were set there', () => {
  const editor = editorWith('|')
  const empty = addControl(editor.document, {})
  enter(editor, empty)
  // The size is changed while the control is empty, so it has to be kept somewhere until the first
  // letter is typed.
  for (let i = 0; i < 3; i++) editor.zyl_changeFontSize(true)
  type(editor, 'x')
  expect([...runsOf(empty)][0]?.pr.FontSize).toBe(14)

  const items = ['Red', 'Blue'].map(text => new CControlListItem({ text, value: text }))
  const list = addControl(editor.document, { dropDownList: new CContentControlList({ items }) }, 'Red')
  // The size of 20 is part of the setup. One step up makes it 22, and the new choice must take
  // over this size and the bold look, although its text is a new one.
  runWithoutHistory(() => runFormatting.set([...runsOf(list)][0]!, new CRunProps({ FontSize: 20 }).share()))
  enter(editor, list)
  editor.zyl_setTextProperty('bold', true)
  editor.zyl_changeFontSize(true)
  editor.zyl_selectControlItem(list.id, 'Blue')
  expect([textOfControl(list), [...runsOf(list)][0]?.pr]).toMatchObject(['Blue', { FontSize: 22, Bold: true }])
})

test('a text form accepts no links and no page breaks', () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { textForm: new CTextFormProps() }, 'hello')
  enter(editor, control, 2)
  editor.zyl_addHyperlink({ address: 'https://a.example/', text: 'x' })
  editor.zyl_addBreak(BreakKind.Page)
  // The text must not even be split: it is still one run with its five letters.
  expect(control.content.map(({ itemKind }) => itemKind)).toEqual(['run'])
  expect([...runsOf(control)][0]!.elements).toHaveLength(5)
})

/**
 * Each entry has a name for the title of the test and a command that inserts something other than
 * plain typed text. One test uses them to replace a placeholder, another expects them to be
 * refused.
 */
const insertions: readonly (readonly [string, (editor: WordEditor) => unknown])[] = [
  ['a link', editor => editor.zyl_addHyperlink({ address: 'https://a.example/', text: '1' })],
  ['a page number', editor => editor.zyl_addPageNumberAtCursor()],
  ['a date', editor => editor.zyl_addDateTime({ isUpdated: true, format: 'd', text: '' })],
  ['a note', editor => editor.zyl_addFootnote()],
]

test.each(insertions)(
  '%s replaces the placeholder of a control and stays when the user continues typing',
  (_, insert) => {
    const editor = editorWith('a|')
    const control = addControl(editor.document, { placeholder: 'DefaultPlaceholder_TEXT' })
    enter(editor, control, 3)
    insert(editor)
    // Counts elements instead of comparing text, because a date or page number can show different
    // texts.
    const elements = () => [...runsOf(control)].flatMap(run => run.elements).length
    const count = elements()
    expect([control.isPlaceholder(), count > 0, textOf(editor)]).toEqual([
      false,
      true,
      expect.not.stringContaining('here'),
    ])
    // The cursor goes behind what was inserted, as for a user who continues typing. Exactly one
    // more element shows that "Z" didn't replace the insertion like a placeholder.
    const last = [...runsOf(control)].at(-1)!
    moveCursorToPlace(editor.document, { run: last, position: last.elements.length })
    editor.zyl_enterText('Z')
    expect([elements(), textOf(editor)]).toEqual([count + 1, expect.stringMatching(/^a.*Z$/)])
    // The first undo removes the "Z", the second the insertion, and the placeholder is back.
    editor.zyl_undo()
    editor.zyl_undo()
    expect(textOf(editor)).toBe('aYour text here')
  },
)

test('a link replaces a selected placeholder instead of using it as the link text', () => {
  const editor = editorWith('a|')
  const control = addControl(editor.document, { placeholder: 'DefaultPlaceholder_TEXT' })
  const [run] = runsOf(control)
  editor.document.selectRange({ run: run!, position: 0 }, { run: run!, position: run!.elements.length })
  // A placeholder counts as no text, even if it is selected from start to end. For the same reason
  // the link below, which has no text of its own, shows its address.
  expect(editor.zyl_getSelectedText()).toBe('')
  editor.zyl_addHyperlink({ address: 'https://a.example/' })
  editor.zyl_enterText('Z')
  expect([textOf(editor), control.isPlaceholder()]).toEqual(['ahttps://a.example/Z', false])
})

test.each(insertions)('%s cannot be inserted where only text or a choice is possible', (_, insert) => {
  for (const [settings, text] of [
    [{ textForm: new CTextFormProps({ maxCharacters: 4 }) }, 'abcd'],
    [{ checkBox: new CContentControlCheckBox({}) }, '☐'],
    [{ comboBox: new CContentControlList({ items: [] }) }, 'Red'],
  ] as const) {
    const editor = editorWith('|')
    const control = addControl(editor.document, settings, text)
    const [run] = runsOf(control)
    // With 0 the selection is just a cursor before the first character, and with 1 it covers that
    // character. The insertion must delete neither text nor selection in both cases.
    for (const end of [0, 1]) {
      editor.document.selectRange({ run: run!, position: 0 }, { run: run!, position: end })
      insert(editor)
      // The number of notes is checked too: a refused footnote must not leave a note without a
      // reference in the list.
      expect([textOf(editor), control.content.length, editor.document.noteList.footnotes.contents.length]).toEqual([
        text,
        1,
        0,
      ])
    }
  }
})

test('a temporary control is removed when the user makes a choice in it, and its text stays', () => {
  const items = [new CControlListItem({ text: 'Red', value: 'r' })]
  for (const [settings, choose, text] of [
    [{ dropDownList: new CContentControlList({ items }) }, 'zyl_selectControlItem', 'Red'],
    [{ checkBox: new CContentControlCheckBox({}) }, 'zyl_toggleControl', '☒'],
  ] as const) {
    const editor = editorWith('|')
    // Both cases start with "☐" as text, also the list, so the same text can be expected after the
    // undo.
    const control = addControl(editor.document, { ...settings, isTemporary: true }, '☐')
    // The second argument is the value of the list item. Toggling needs just the id.
    editor[choose](control.id, 'r')
    expect([textOf(editor), [...controlsIn([editor.document])]]).toEqual([text, []])
    editor.zyl_undo()
    // Choice and removal of the control are one undo step, so a single undo brings back both the
    // old text and the control.
    expect([textOf(editor), [...controlsIn([editor.document])].length]).toEqual(['☐', 1])
  }
})

test('controls around table rows and cells are still there after a file is saved again', () => {
  const editor = editorWith('|')
  editor.zyl_addTable(2, 2)
  const { document } = editor
  const [table] = document.content
  if (!(table instanceof Table)) throw new Error('There is no table')
  const [first, second] = table.rows
  const [paragraph] = first!.cells[0]!.content.content
  const items = [new CControlListItem({ text: 'Red', value: 'r' })]
  const control = addControl(
    document,
    { dropDownList: new CContentControlList({ items }) },
    'Red',
    paragraph as CParagraph,
  )
  control.place = 'cell'
  // In addition to the control in the cell, one is noted around both rows, given as the bytes that
  // a file has for it.
  noteControl(document, new Uint8Array([1, 1, 0, 0, 0, 7]), [first!, second!])
  const reopened = (bytes: Uint8Array): Document => {
    const opened = editorWith('|').document
    readDocyFile(bytes, opened)
    // The core properties are taken from the original document, so that they can't cause a
    // difference between the files.
    opened.coreProps.props = document.coreProps.props
    return opened
  }
  const opened = reopened(writeDocyFile(document))
  const [openedControl] = controlsIn([opened])
  expect([openedControl?.place, openedControl && textOfControl(openedControl)]).toEqual(['cell', 'Red'])
  const saved = writeDocyFile(opened)
  // The saved file is read and written once more. Equal bytes mean that nothing about the rows or
  // cells got lost on the way.
  expect(Buffer.from(writeDocyFile(reopened(saved))).equals(saved)).toBe(true)
})

test('adds controls around the selected text or at the cursor, and removing a control keeps its text', () => {
  const editor = editorWith('one [two]| three')
  // Shows the structure of the line: the text of a control in its place, and a dash for other
  // items.
  const shape = () =>
    editor.document.paragraphs[0]!.content.map(item =>
      item instanceof CInlineContentControl ? textOfControl(item) : '-',
    )
  // The result isn't awaited, so the control has to be in the document as soon as the call
  // returns.
  void editor.zyl_addContentControl({ kind: 'plain' })
  expect(shape()).toContain('two')
  const [control] = controlsIn([editor.document])
  enter(editor, control!, 1)
  editor.zyl_removeContentControl()
  expect([textOf(editor), [...controlsIn([editor.document])]]).toEqual(['one two three', []])
  void editor.zyl_addContentControl({ kind: 'checkBox' })
  expect(textOf(editor)).toContain('☐')
  // Takes back the check box, the removal and the first control. After one redo, the control
  // around "two" exists again.
  for (let i = 0; i < 3; i++) editor.zyl_undo()
  expect([textOf(editor), shape().includes('two')]).toEqual(['one two three', false])
  editor.zyl_redo()
  const [again] = controlsIn([editor.document])
  // Position 3 is the end of "two", where the typed mark still has to go into the control.
  enter(editor, again!, 3)
  type(editor, '!')
  expect(shape()).toContain('two!')
})

test('a control is added around a whole selected line', () => {
  const editor = editorWith('[one¶]|two')
  void editor.zyl_addContentControl({ kind: 'plain' })
  // The selection includes the paragraph mark, but the control surrounds only the text of the
  // line.
  expect([...controlsIn([editor.document])].map(textOfControl)).toEqual(['one'])
})

test('a control is added around selected text with a bookmark, and around links as a whole', () => {
  const editor = editorWith('a [b]| cd')
  editor.zyl_addBookmark('Here')
  editor.zyl_findText({ text: 'cd' })
  editor.zyl_addHyperlink({ address: 'https://example.com' })
  // The selection ends in the middle of the link "cd". A link can't be divided, so the control
  // takes in the "d" as well.
  editor.zyl_findText({ text: 'a b c' })
  void editor.zyl_addContentControl({ kind: 'plain' })
  expect([...controlsIn([editor.document])].map(textOfControl)).toEqual(['a b cd'])
  expect(editor.zyl_getBookmarks()).toEqual(['Here'])
})

test('text from bound data is cut to the limit of a form while changes are tracked, too', () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { textForm: new CTextFormProps({ maxCharacters: 3 }) }, 'ab')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_setControlText(control.id, 'abcdef')
  expect(textOfControl(control)).toBe('abc')
})

test('a control around a table surrounds its text when the table becomes text', () => {
  const editor = editorWith('a¶<b|;c>¶d')
  const [, table] = editor.document.content
  // `editorWith` has read the angle brackets as a table with the cells "b" and "c". The control is
  // put around the table as one element.
  table!.controls = [new CBlockContentControl()]
  editor.zyl_convertTableToText({})
  // Both paragraphs that come out of the table inherit its control. Undo gives three elements
  // again, with the control at the table.
  expect(inControls(editor)).toEqual(['a0', 'b1', 'c1', 'd0'])
  editor.zyl_undo()
  expect(editor.document.content.map(({ controls }) => controls.length)).toEqual([0, 1, 0])
})

test("a control isn't removed if its lock forbids it", () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { lock: ControlLock.ControlLocked }, 'a')
  enter(editor, control)
  editor.zyl_removeContentControl()
  expect([...controlsIn([editor.document])]).toEqual([control])
})

test('rejecting another day restores the century of a date that shows only two digits of its year', () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { date: new CContentControlDate({ format: 'dd.MM.yy' }) })
  editor.zyl_setControlDate(control.id, '1998-12-24')
  editor.zyl_SetTrackRevisions(true)
  editor.zyl_setControlDate(control.id, '1999-01-02')
  editor.zyl_RejectAllChanges()
  // The visible "24.12.98" doesn't tell the century. The full date has to come back with the old
  // text and can't be derived from it.
  expect([textOfControl(control), control.settings.date?.fullDate]).toEqual(['24.12.98', '1998-12-24T00:00:00Z'])
})

// The dates lie before 1970, where times counted from the usual starting point are negative. The
// weekday would be wrong if the remainder of a negative number of days weren't handled.
test.each([
  ['1969-12-31', 'Wednesday 31.12.1969'],
  ['1900-01-15', 'Monday 15.1.1900'],
  ['1850-03-01', 'Friday 1.3.1850'],
])('a date control shows %s as "%s"', (date, expected) => {
  const editor = editorWith('|')
  const format = 'dddd d.M.yyyy'
  const control = addControl(editor.document, { date: new CContentControlDate({ format, language: 1033 }) })
  editor.zyl_setControlDate(control.id, date)
  expect(textOfControl(control)).toBe(expected)
})

test("a date control shows its date in a new format, but keeps text that isn't a date", () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { date: new CContentControlDate({ format: 'd.M.yyyy' }) }, '')
  editor.zyl_setControlDate(control.id, '2026-12-24')
  enter(editor, control)
  // The new settings contain a format and no date. The control keeps the date it has, as the full
  // date checked below shows.
  const setFormat = (format: string) => editor.zyl_setContentControlProps({ date: new CContentControlDate({ format }) })
  setFormat('yyyy/M/d')
  expect([textOf(editor), editor.zyl_getContentControlProps()?.settings.date?.fullDate?.slice(0, 10)]).toEqual([
    '2026/12/24',
    '2026-12-24',
  ])
  // "spring" can't be read as a date, so a new format must leave the text alone instead of showing
  // the earlier date.
  editor.zyl_setControlText(control.id, 'spring')
  setFormat('d.M.yyyy')
  expect(textOf(editor)).toBe('spring')
})

test('reads and changes the properties of the control at the cursor', () => {
  const editor = editorWith('|')
  const settings = { form: new CFormProps({ key: 'a' }), textForm: new CTextFormProps() }
  const control = addControl(editor.document, settings, 'abcdef')
  enter(editor, control, 1)
  const props = () => editor.zyl_getContentControlProps()?.settings
  // The key is blank and must not replace the existing one, so "a" is expected below. Role and
  // name are taken over.
  const form = new CFormProps({ key: ' ', role: 'Harbour master', required: true })
  const textForm = new CTextFormProps({ maxCharacters: 3 })
  editor.zyl_setContentControlProps({ alias: 'Name', form, textForm, placeholderText: 'Who?' })
  // The new limit of three characters applies at once to the text that is already there, so
  // "abcdef" becomes "abc".
  expect([props()?.alias, props()?.form?.key, props()?.form?.role, textOfControl(control)]).toEqual([
    'Name',
    'a',
    'Harbour master',
    'abc',
  ])
  expect(editor.zyl_getContentControlProps()?.placeholderText).toBe('Who?')
  editor.zyl_setControlText(control.id, '')
  // The placeholder is also cut to the limit, while the properties still return "Who?".
  expect(textOf(editor)).toBe('Who')
  // `null` removes a setting. Leaving a key out, as in other calls of this command, doesn't.
  editor.zyl_setContentControlProps({ form: null, alias: null })
  expect([props()?.form, props()?.alias]).toEqual([undefined, undefined])
  // Three commands have changed the control, and each one is one undo step: the properties, the
  // emptied text and the removed settings.
  for (let i = 0; i < 3; i++) editor.zyl_undo()
  expect([control.settings.form?.key, control.settings.alias, textOf(editor)]).toEqual(['a', undefined, 'abcdef'])
})

test('the placeholder of a control around paragraphs can be changed, and removing the control keeps the paragraphs', () => {
  const editor = readBlocks('a¶<Type|>¶d', { placeholder: 'Own', isPlaceholderShown: true })
  editor.zyl_setContentControlProps({ placeholderText: 'Remarks?' })
  expect(inControls(editor)).toEqual(['a0', 'Remarks?1', 'd0'])
  editor.zyl_enterText('x\ny')
  const [run] = runsOf(editor.document.paragraphs[1]!)
  // The formatting is set without history, so that the undo below concerns only the removal of the
  // control.
  runWithoutHistory(() => runFormatting.set(run!, new CRunProps({ Underline: true, Bold: true }).share()))
  editor.zyl_removeContentControl()
  expect(inControls(editor)).toEqual(['a0', 'x0', 'y0', 'd0'])
  // Removing the control also takes the underline off its text, but not the bold look.
  expect([run?.pr.Underline, run?.pr.Bold]).toEqual([undefined, true])
  editor.zyl_undo()
  expect(inControls(editor)).toEqual(['a0', 'x1', 'y1', 'd0'])
})

test('adds a control of each kind', async () => {
  const kinds = [
    'checkBox',
    'comboBox',
    'complexForm',
    'date',
    'dropDownList',
    'equation',
    'picture',
    'plain',
    'textForm',
  ]
  for (const kind of kinds as ControlKind[]) {
    const editor = editorWith('|')
    await editor.zyl_addContentControl({ kind })
    // The kind is derived from the settings of the new control, and the list must have exactly
    // this one entry.
    expect(Array.from(controlsIn([editor.document]), ({ settings }) => kindOfControl(settings))).toEqual([kind])
  }
})

test('when a form is full, typing continues in the first part of the next form', () => {
  const editor = editorWith('|')
  const { document } = editor
  const form = new CFormProps({ key: 'a' })
  const textForm = new CTextFormProps({ maxCharacters: 2 })
  const first = addControl(document, { form, textForm })
  const phone = addControl(document, { form, complexForm: new CComplexFormProps({ isComplex: true }) }, '+')
  const parts = [0, 1].map(() => new CInlineContentControl(new CContentControlSettings({ form, textForm })))
  runWithoutHistory(() => {
    // The two parts go behind the "+" in the outer control. Each holds two characters, so the
    // outer form and its parts make "+" and four digits.
    addToContent(phone, 1, parts)
    for (const part of parts) part.fillWithPlaceholder()
  })
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  enter(editor, first)
  // Six characters are typed without moving the cursor: two fill the first form, and the others
  // flow into the two parts. The fixed "+" is skipped.
  type(editor, 'ab4912')
  expect([first, ...parts].map(textOfControl)).toEqual(['ab', '49', '12'])

  // Arrow keys move from part to part, but not out of the form.
  const press = (key: string, times = 1) => {
    for (let i = 0; i < times; i++) pressKey(document, { key, shiftKey: false, ctrlKey: false, metaKey: false })
  }
  // From behind "12", three steps lead back to the end of "49". Backspace deletes the 9 there, and
  // the 8 takes its place.
  press('ArrowLeft', 3)
  press('Backspace')
  type(editor, '8')
  press('ArrowLeft')
  press('ArrowRight')
  // After one step left and one right, Delete takes the 1 of the second part.
  press('Delete')
  // More steps than there are characters: the cursor has to stop at the end of the last part,
  // where the 3 follows the 2.
  press('ArrowRight', 5)
  type(editor, '3')
  expect(parts.map(textOfControl)).toEqual(['48', '23'])
})

test('while forms are filled in, a held key empties a form without a warning', () => {
  const editor = editorWith('one |')
  const warn = vi.fn()
  editor.zyl_registerCallback('zyl_onError', warn)
  const control = addControl(editor.document, { placeholder: 'DefaultPlaceholder_TEXT' }, 'ab')
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  enter(editor, control, 2)
  // Two presses empty the control and three more come from holding the key. These must neither
  // delete "one " nor report an error to the host.
  for (let i = 0; i < 5; i++) editor.input.keyDown({ key: 'Backspace', code: 'Backspace' } as never)
  expect([control.isPlaceholder(), warn.mock.calls]).toEqual([true, []])
})

test.each([
  ['a form', { form: new CFormProps({ key: 'a' }) }, 'ab', 'xaby'],
  ['an empty form', { form: new CFormProps({ key: 'a' }), placeholder: 'DefaultPlaceholder_TEXT' }, undefined, 'xy'],
  ['another control', {}, 'ab', 'xaby'],
])('while forms are filled in, arrow keys keep the cursor in %s', (_, settings, text, expected) => {
  const editor = editorWith('one |')
  const control = addControl(editor.document, settings, text)
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  enter(editor, control)
  editor.zyl_selectAll()
  for (const [key, letter] of [
    ['ArrowRight', 'y'],
    ['ArrowLeft', 'x'],
  ] as const) {
    // Five steps are more than the text has letters, so a cursor that isn't held back would end up
    // outside. The typed letters show where it stopped.
    for (let i = 0; i < 5; i++) pressKey(editor.document, { key, shiftKey: false, ctrlKey: false, metaKey: false })
    type(editor, letter)
  }
  expect(textOfControl(control)).toBe(expected)
})

test('while forms are filled in, arrow keys lead neither to the next form nor out of a control around paragraphs', () => {
  const editor = editorWith('one |')
  // The two controls stand side by side, so a step too far from "ab" would lead straight into
  // "cd".
  const controls = ['ab', 'cd'].map(text => addControl(editor.document, {}, text))
  const blocks = readBlocks('a¶<b|¶c>¶d', {})
  for (const { document } of [editor, blocks]) document.editor?.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  enter(editor, controls[0]!)
  for (const [key, letter] of [
    ['ArrowRight', 'y'],
    ['ArrowLeft', 'x'],
  ] as const) {
    for (const each of [editor, blocks]) {
      for (let i = 0; i < 5; i++) pressKey(each.document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
      type(each, letter)
    }
  }
  expect(controls.map(textOfControl)).toEqual(['xaby', 'cd'])
  // In the control around paragraphs the cursor may pass from "b" to "c". It stops at the end of
  // "c" and at the start of "b".
  expect(inControls(blocks)).toEqual(['a0', 'xb1', 'cy1', 'd0'])
})

test("users who fill in forms can't select anything outside them", () => {
  installTestFonts('gg')
  const editor = editorWith('some text |')
  const { document } = editor
  const control = addControl(document, { form: new CFormProps({ key: 'a' }) }, 'Ann Other')
  editor.document.markAllChanged()
  finishLayout(document)
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  const [{ x, y, width, height } = { x: 0, y: 0, width: 0, height: 0 }] = controlRects(control, 0)
  // The first drag leads from the middle of the form to the corner of the page, the second from
  // its start to a point far behind it. Both leave the form, and the selection must stop at its
  // edge.
  for (const [fromX, toX, toY, selected] of [
    [x + width / 2, 0, 0, 'Ann'],
    [x + 0.1, 500, 200, 'Ann Other'],
  ] as const) {
    enter(editor, control, 3)
    editor.pointer.down({ x: fromX, y: y + height / 2, page: 0 })
    editor.pointer.move({ x: toX, y: toY, page: 0 })
    editor.pointer.up()
    expect(editor.zyl_getSelectedText()).toContain(selected)
    expect(editor.zyl_getSelectedText()).not.toContain('text')
  }
  enter(editor, control, 3)
  // Selecting all covers the form only, so the text before it survives typing.
  editor.zyl_selectAll()
  type(editor, 'Bob')
  expect(textOf(editor)).toBe('some text Bob')
})

test('in a form, repeated presses select a word or paragraph for replacing, and Space toggles a check box', () => {
  installTestFonts('gg')
  const editor = editorWith('Name |')
  const { document } = editor
  const checkBox = new CContentControlCheckBox({})
  const box = addControl(document, { form: new CFormProps({ key: 'b' }), checkBox }, checkBox.symbol)
  const control = addControl(document, { form: new CFormProps({ key: 'a' }) }, 'Ann Other')
  document.markAllChanged()
  finishLayout(document)
  editor.zyl_addRestriction(c_oZylRestrictionType.OnlyForms)
  // The steps build on each other: a double press near the start replaces "Ann", one near the end
  // "Other", and three presses replace the whole text.
  for (const [presses, fraction, typed] of [
    [2, 0.1, '☐Bob Other'],
    [2, 0.9, '☐Bob Bob'],
    [3, 0.1, '☐Bob'],
  ] as const) {
    // The rectangle is read again in each round, as the typed text has changed the width of the
    // form.
    const [rect] = controlRects(control, 0)
    const point = { x: rect!.x + rect!.width * fraction, y: rect!.y + rect!.height / 2, page: 0 }
    // A triple press arrives as three presses numbered 1 to 3, each with its own release.
    for (let i = 1; i <= presses; i++) {
      editor.pointer.down(point, { presses: i })
      editor.pointer.up()
    }
    type(editor, 'Bob')
    expect(textOf(editor)).toBe(`Name ${typed}`)
  }
  enter(editor, box)
  const space = () => editor.input.keyDown({ key: ' ', code: 'Space' } as never)
  // The result says whether the key was handled. In a text form it is false and the text is
  // unchanged, so the space is left to the normal text input.
  expect([space(), textOf(editor)]).toEqual([true, 'Name ☒Bob'])
  editor.zyl_undo()
  enter(editor, control)
  expect([space(), textOf(editor)]).toEqual([false, 'Name ☐Bob'])
})

test('a form can be put into a box and taken out again without losing typed text', async () => {
  installTestFonts('gg')
  const editor = editorWith('one two|')
  const { document } = editor
  const textForm = new CTextFormProps({ autoFit: true })
  const control = addControl(document, { form: new CFormProps({ key: 'a' }), textForm }, 'x')
  finishLayout(document)
  // Two snapshots are kept, this one and one of the framed form, to compare the undone states byte
  // for byte.
  const atStart = writeDocyFile(document)
  enter(editor, control, 1)
  await editor.zyl_setFormFrame(true)
  type(editor, 'y')
  finishLayout(document)
  const framed = writeDocyFile(document)
  // The box is a container of its own around the paragraph of the control, so it is found through
  // the parent of that paragraph.
  expect(containerOf(control.paragraph?.parent)?.isFixedForm).toBe(true)
  await editor.zyl_setFormFrame(false)
  type(editor, 'z')
  // Letters typed in the box and after it was removed are both there, and no drawing is left over.
  expect([textOf(editor), textOfControl(control), allDrawings(document)]).toEqual(['one twoxyz', 'xyz', []])
  // Takes back the "z" and the removal of the box, which is the state that was saved as `framed`.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(writeDocyFile(document)).toEqual(framed)
  while (editor.history.canUndo()) editor.zyl_undo()
  expect(writeDocyFile(document)).toEqual(atStart)
  const opened = editorWith('|').document
  readDocyFile(framed, opened)
  // The text of a box isn't part of the body, so the search has to include the texts of drawings.
  const [again] = controlsIn(textsWithDrawings(opened))
  expect([textOfControl(again!), containerOf(again!.paragraph?.parent)?.isFixedForm]).toEqual(['xy', true])
})

test('rejecting all changes keeps a form that was put into a box while changes were tracked', async () => {
  const editor = editorWith('one|')
  const control = addControl(editor.document, { form: new CFormProps({ key: 'a' }) }, 'x')
  enter(editor, control)
  editor.zyl_SetTrackRevisions(true)
  await editor.zyl_setFormFrame(true)
  reviewAllTexts(editor.document, 'reject')
  // Moving the form into a box must not count as a deletion and an addition, as rejecting would
  // then lose the form or give two of them.
  expect([...controlsIn(textsWithDrawings(editor.document))].map(textOfControl)).toEqual(['x'])
})

test('the cursor moves to forms in boxes in the order of the page', async () => {
  installTestFonts('gg')
  const editor = editorWith('one|')
  const form = new CFormProps({ key: 'a' })
  const controls = ['x', 'y', 'z'].map(text => addControl(editor.document, { form }, text))
  enter(editor, controls[1]!)
  // Only the middle form moves into a box. It now belongs to another text, but still has to be
  // visited between the other two.
  await editor.zyl_setFormFrame(true)
  finishLayout(editor.document)
  enter(editor, controls[0]!)
  // Starting in "x", three moves forward visit "y" in its box, then "z", and then "x" again.
  const order = [0, 0, 0].map(() => {
    editor.zyl_goToForm(true)
    const paragraph = getCurrentParagraph(currentText(editor.document))!
    return textOfControl(controlsAround(cursorPlace(paragraph)?.run)[0]!)
  })
  expect(order).toEqual(['y', 'z', 'x'])
})

test.each([false, true])(
  'a text form that is divided into cells keeps its total width when a character is typed (with tracked changes: %s)',
  isTracked => {
    installTestFonts('gg')
    const editor = editorWith('|')
    const textForm = new CTextFormProps({ comb: new CCombProps({ cellWidth: 8 }), maxCharacters: 5 })
    const control = addControl(editor.document, { textForm }, 'ai')
    editor.document.markAllChanged()
    finishLayout(editor.document)
    // Adds up the widths of all elements. Five cells of 8 make 40, however many of them have a
    // letter.
    const width = () =>
      [...runsOf(control)].flatMap(({ elements }) => elements).reduce((sum, element) => sum + element.width, 0)
    expect(width()).toBeCloseTo(40)
    editor.zyl_SetTrackRevisions(isTracked)
    enter(editor, control, 2)
    type(editor, 'b')
    finishLayout(editor.document)
    // Typing the third letter has to use up an empty cell. If it only added one, the total would
    // be 48.
    expect(width()).toBeCloseTo(40)
  },
)

test('a file contains every setting of a control', () => {
  // The fields come from the class itself, so a setting that is added there later is tested
  // without a change here.
  for (const field of CContentControlSettings.fields) {
    const editor = editorWith('|')
    // Files use different style ids, so these text properties have no style.
    const settings =
      field.name === 'textPr'
        ? new CContentControlSettings({ textPr: new CRunProps({ Bold: true }) })
        : recordWith(CContentControlSettings, field)
    const { document } = editor
    const control = addControl(document, {}, 'a')
    // The settings are replaced as a whole, to give the control just the one field under test.
    control.settings = settings.share()
    const opened = editorWith('|')
    readDocyFile(writeDocyFile(document), opened.document)
    const [openedControl] = controlsIn([opened.document])
    // This checks that the setting arrives in some form, not that its value is the same.
    expect(openedControl && field.get(openedControl.settings), field.name).toBeDefined()
  }
})

test.each([
  ['a¶<Type here>¶|d', 'Backspace'],
  ['a|¶<Type here>¶d', 'Delete'],
  ['a¶<|Type here>¶d', 'Backspace'],
  ['a¶<[Type here]|>¶d', 'Backspace'],
])('while a key is held in %s, the placeholder around paragraphs and the text beside it stay: %s', (notation, key) => {
  const editor = readBlocks(notation, { placeholder: 'Own', isPlaceholderShown: true })
  // The first press may select the placeholder. The next two stand for the held key and must
  // delete neither the placeholder nor "a" or "d".
  for (let i = 0; i < 3; i++) pressKey(editor.document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
  expect(inControls(editor)).toEqual(['a0', 'Type here1', 'd0'])
  type(editor, 'x')
  // Wherever the cursor started, the placeholder is what the typed letter replaces.
  expect(inControls(editor)).toEqual(['a0', 'x1', 'd0'])
})

test.each([{}, { placeholder: 'Own' }])('text joined to a placeholder around paragraphs stays (%j)', settings => {
  // The selection runs from the placeholder to the middle of the last line, so " line" is joined
  // to what is left of the control. It must not be taken for placeholder text, which the next
  // letter would replace.
  for (const [key, lines] of [
    ['Backspace', ['a0', 'x line0']],
    ['Enter', ['a0', '0', 'x line0']],
  ] as const) {
    const editor = readBlocks('a¶<[Type here>¶b¶second] line|', { ...settings, isPlaceholderShown: true })
    pressKey(editor.document, { key, ctrlKey: false, shiftKey: false, metaKey: false })
    type(editor, 'x')
    expect(inControls(editor)).toEqual(lines)
  }
})

test('deleting text with some cells of a table beside it empties all of these cells', () => {
  const editor = editorWith('ab¶<cc;dd;ee>¶fg|')
  const paragraphs = textsOf(editor.document).flatMap(paragraphsOf)
  // Start is the paragraph "ab" and end is the cell "dd", which is third in the list. The
  // selection begins behind "a" and ends in the middle of "dd".
  const [start, , end] = paragraphs.map(paragraph => placeAt(paragraph, getStartPos(paragraph))!)
  editor.document.selectRange({ ...start!, position: 1 }, { ...end!, position: 1 })
  pressKey(editor.document, { key: 'Backspace', ctrlKey: false, shiftKey: false, metaKey: false })
  // The cell "dd" is emptied completely although only one of its letters was selected. "ee" lies
  // outside the selection and stays.
  expect(paragraphs.map(paragraph => getText(paragraph).trim())).toEqual(['a', '', '', 'ee', 'fg'])
})

test('deleting a control with the next paragraph leaves no invisible control', () => {
  const editor = editorWith('ab¶cd|')
  const control = addControl(editor.document, {}, 'Mary')
  const [run] = runsOf(control)
  const [, next] = editor.document.paragraphs
  // The selection starts inside the control and ends in the next paragraph. The emptied control
  // must go with it, as nothing would show that it is still there.
  editor.document.selectRange({ run: run!, position: 0 }, placeAt(next!, getEndPos(next!))!)
  pressKey(editor.document, { key: 'Backspace', ctrlKey: false, shiftKey: false, metaKey: false })
  expect([textOf(editor), [...controlsIn([editor.document])]]).toEqual(['ab', []])
})

test('the menu removes a control around paragraphs with its selected placeholder', () => {
  for (const [notation, before] of [
    ['a¶<[Type here]|>¶d', ['a0', 'Type here1', 'd0']],
    ['a¶<[Type¶text¶here]|>¶d', ['a0', 'Type1', 'text1', 'here1', 'd0']],
  ] as const) {
    const editor = readBlocks(notation, { placeholder: 'Own', isPlaceholderShown: true })
    editor.zyl_removeSelected()
    // The letter goes into a paragraph without a control, which shows that the control is gone and
    // not just emptied. The second case has a placeholder of three paragraphs, which go together.
    type(editor, 'x')
    expect(inControls(editor)).toEqual(['a0', 'x0', 'd0'])
    for (let i = 0; i < 2; i++) editor.zyl_undo()
    expect(inControls(editor)).toEqual(before)
  }
})
