/*
 * Checks how content controls and the XML data or document properties they are bound to keep each
 * other up to date. A typical test adds bound controls, then gives the document a manager with one
 * data part, and from there the data decides what the controls show. Edits go through editor
 * commands or actions, and the tests compare both the shown texts and the exact source of the
 * data, since an edit may touch nothing but the bound value. Undo, rejected changes and reopened
 * files must bring back controls and data together. Tests that need data in a file store it as a
 * kept table before writing.
 */
import { beforeEach, expect, test } from 'vitest'
import { CDocCoreFields } from '../../common/drawing/format/document-properties'
import { MemoryStream } from '../../common/base/memory-stream'
import { runWithCode } from '../../common/base/needs-code'
import { string } from '../../common/base/records/records'
import { BinaryCommonWriter } from '../../common/base/records/type-length-records'
import { resetEngine } from '../../common/base/reset-engine'
import { readDocyFile } from '../../common/binary/word/docy-file-reader'
import { writeDocyFile } from '../../common/binary/word/docy-file-writer'
import { keptTables } from '../../common/binary/word/kept-tables'
import { moveCursorToStart } from '../blocks/container-cursor'
import { CBlockContentControl } from '../controls/block-control'
import { textOfItems } from '../controls/doc-part-store'
import { controlsIn } from '../controls/form-list'
import {
  CContentControlCheckBox,
  CContentControlDate,
  CContentControlList,
  CControlListItem,
  CDataBinding,
  CTextFormProps,
} from '../controls/control-kinds'
import { CContentControlSettings } from '../controls/control-settings'
import { addControl } from '../controls/control.test-model'
import { textOfControl } from '../controls/control-value'
import { keepPictureOf, pictureIdOf } from '../controls/custom-xml/bound-picture'
import { CCustomXmlManager } from '../controls/custom-xml/custom-xml-manager'
import { CCustomXmlPart } from '../controls/custom-xml/custom-xml-part'
import { findBoundPlace, setValueAt, valueAt } from '../controls/custom-xml/data-binding'
import { CCustomXmlSchemaList, CXmlNamespaceMap } from '../controls/custom-xml/xml-namespaces'
import type { CInlineContentControl } from '../controls/inline-control'
import { setControlPicture } from '../controls/picture-form'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import type { Document } from '../document/document'
import { moveCursorToPlace } from '../document/field-edits'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import { selectOnly } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { insertOrReplaceImage } from '../drawings/replace-drawings'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getText } from '../text/paragraph/paragraph-text'
import type { WordEditor } from './word-editor'
import { editorWith } from './word-editor.test-model'

beforeEach(resetEngine)

/**
 * The source mixes an XML declaration, single quotes, a comment, an entity, an empty element and a
 * second m:name. Comparing it as text after an edit therefore shows whether anything beside the
 * bound value was rewritten.
 */
const data = `<?xml version="1.0"?>
<m:member xmlns:m="urn:member" since='2026-05-04'><!-- of the club -->
  <m:name>Ann &amp; Bob</m:name><m:paid>1</m:paid><m:note/><m:name>Second</m:name>
</m:member>`

/** Adds XML data to a document, as if it had been in its file. */
function keepInFile(document: Document, xml: string): void {
  // The records are nested: item 0 holds the id as value 0, the schema list as item 1 and the XML
  // as UTF-8 in item 2. The order and numbers must match what the file reader expects, or the
  // reopened document has no such data.
  const stream = new MemoryStream()
  const writer = new BinaryCommonWriter(stream)
  writer.writeItem(0, () => {
    writer.writeValue(0, string, '{A}')
    writer.writeItem(1, () => new CCustomXmlSchemaList(['urn:member']).write(stream))
    writer.writeItem(2, () => stream.writeUtf8(xml))
  })
  // The map replaces whatever tables were kept for this document before. The data reaches the file
  // from here, not from the document's customXml, so a test must call this again with the current
  // content after an edit.
  keptTables.set(document, new Map([[12, stream.getData()]]))
}

const open = (payload: Uint8Array) =>
  runWithCode(() => {
    // The editor is made inside the callback, so no run of it reads into a document that an
    // earlier run has filled.
    const opened = editorWith('|').document
    readDocyFile(payload, opened)
    return opened
  })

/**
 * Texts and values differ, so a test can tell whether the value "r" or the text "Red" ended up in
 * the data or in a control.
 */
const colours = new CContentControlList({
  items: [new CControlListItem({ text: 'Red', value: 'r' }), new CControlListItem({ text: 'Blue', value: 'b' })],
})

/**
 * The paths use the prefix x while the data uses m for the same namespace. A match therefore has
 * to go by the namespace address, not by the prefix.
 */
const to = (path: string) => new CDataBinding({ path, prefixMappings: "xmlns:x='urn:member'", storeItemId: '{A}' })

test('a value is shown in all controls that are bound to it, and typing there changes only that value in the data', () => {
  const editor = editorWith('|')
  const { document } = editor
  // The data has two names, and the path picks the first, so "Second" must never appear in these
  // controls.
  const name = to('/x:member[1]/x:name[1]')
  const first = addControl(document, { binding: name, textForm: new CTextFormProps() }, 'old')
  const second = addControl(document, { binding: name }, 'old')
  const paid = addControl(document, { binding: to('/x:member/x:paid'), checkBox: new CContentControlCheckBox({}) }, '☐')
  const date = new CContentControlDate({ format: 'd.M.yyyy', language: 1033 })
  const since = addControl(document, { binding: to('/x:member/@since'), date }, '')
  const note = addControl(document, { binding: to('/x:member/x:note/text()') }, 'x')
  // The part's id is in lower case while the bindings ask for "{A}", so ids have to match
  // regardless of case.
  const part = new CCustomXmlPart('{a}', data)
  // The controls already exist with other texts when the manager is set. From here on they show
  // the data: "1" checks the box, the date follows its format as 4.5.2026, and the empty note
  // replaces "x".
  document.customXml = new CCustomXmlManager([part], document)
  const shown = () => [first, second, paid, since, note].map(textOfControl)
  expect(shown()).toEqual(['Ann & Bob', 'Ann & Bob', '☒', '4.5.2026', ''])

  const [run] = runsOf(first)
  moveCursorToPlace(document, { run: run!, position: 0 })
  editor.zyl_enterText('<')
  expect(shown().slice(0, 2)).toEqual(['<Ann & Bob', '<Ann & Bob'])
  // The typed "<" has to be escaped in the source, or the data would no longer be XML. The
  // replacement affects the first name alone, as the second doesn't begin with "Ann".
  expect(part.content).toBe(data.replace('>Ann', '>&lt;Ann'))
  editor.zyl_undo()
  expect([part.content, shown()[1]]).toEqual([data, 'Ann & Bob'])
  // Redoing and undoing once more leaves the data at its start, so the next three edits can be
  // compared with the original source.
  editor.zyl_redo()
  editor.zyl_undo()
  editor.zyl_toggleControl(paid.id)
  editor.zyl_setControlDate(since.id, '2027-01-02')
  editor.zyl_setControlText(note.id, 'new')
  // Unchecking turns "1" into "false", and the day gets a time at midnight in UTC. The rewritten
  // attribute also changes from single to double quotes, and the empty note element is opened to
  // hold its text, even though its path ends in text().
  const changed = data.replace('>1<', '>false<').replace('2026-05-04', '2027-01-02T00:00:00Z')
  expect(part.content).toBe(
    changed.replace("'2027-01-02T00:00:00Z'", '"2027-01-02T00:00:00Z"').replace('<m:note/>', '<m:note>new</m:note>'),
  )
})

test("a picture in the data is shown in its controls and can be replaced, but other text isn't shown as a picture", () => {
  const editor = editorWith('|')
  const { document } = editor
  // Each picture is just the signature of a PNG file and a digit, encoded as Base64. That is
  // enough to be taken for a picture, and the digit makes the two differ.
  const [green, red] = [1, 2].map(i => btoa(`\x89PNG\r\n\x1a\n${i}`))
  const [photo, copy] = [0, 1].map(() => addControl(document, { binding: to('/x:member/x:photo'), isPicture: true }))
  const wrong = addControl(document, { binding: to('/x:member/x:name'), isPicture: true })
  const xml = `<m:member xmlns:m="urn:member"><m:name>Ann</m:name><m:photo>${green}</m:photo></m:member>`
  const part = new CCustomXmlPart('{A}', xml)
  document.customXml = new CCustomXmlManager([part], document)
  const shown = () => [photo!, copy!, wrong].map(pictureIdOf)
  // The fallback "none" differs from the empty id of a control without a picture, so a picture
  // that isn't recognised can't pass by accident.
  const idOf = (value = '') => keepPictureOf(value) ?? 'none'
  expect(shown()).toEqual([idOf(green), idOf(green), ''])
  runAction(document, DocumentAction.FormValue, () => setControlPicture(copy!, idOf(red), { width: 10, height: 10 }))
  expect([shown(), part.content]).toEqual([[idOf(red), idOf(red), ''], xml.replace(green!, red!)])
  editor.zyl_undo()
  expect([shown(), part.content]).toEqual([[idOf(green), idOf(green), ''], xml])
  // Removing the picture in one control empties it in the other too. The photo element stays in
  // the data without content.
  editor.zyl_removeControlPicture(photo!.id)
  expect([shown(), part.content]).toEqual([['', '', ''], xml.replace(green!, '')])
})

test('changing a value leaves the rest of the data unchanged, however close its elements are', () => {
  // Each element is a trap for a reader that searches for plain characters: ">" within an
  // attribute, a closing tag within CDATA, elements without content, single quotes, and spaces
  // inside tags.
  const content = '<a x="1>2"><b/><c>1</c><d><e>2</e></d><f><![CDATA[</f>]]></f><g y=\'3\'></g><h >4</h ></a>'
  const part = new CCustomXmlPart('{A}', content)
  const paths = ['/a/b', '/a/c', '/a/d/e', '/a/f', '/a/g', '/a/h', '/a/@x', '/a/g/@y']
  // The places are looked up again for each reading, because every edit changes the length of the
  // source and so moves what follows.
  const values = () => paths.map(path => valueAt(findBoundPlace(part, new CDataBinding({ path }))!))
  for (const [i, path] of paths.entries()) {
    const before = values()
    // The new value has characters that need escaping in attributes as well as in text. For i = 0,
    // the element b turns from an empty tag into one around &lt;&quot;0&quot;&gt;.
    setValueAt(findBoundPlace(part, new CDataBinding({ path }))!, `<"${i}">`)
    expect(values()).toEqual(before.with(i, `<"${i}">`))
  }
  const v = (i: number) => `&lt;&quot;${i}&quot;&gt;`
  // The CDATA section gives way to escaped text, and the space in the closing tag of h survives.
  // Attributes come later in the list of paths, which is why x has 6 and y has 7.
  expect(part.content).toBe(
    `<a x="${v(6)}"><b>${v(0)}</b><c>${v(1)}</c><d><e>${v(2)}</e></d><f>${v(3)}</f><g y="${v(7)}">${v(4)}</g><h >${v(5)}</h ></a>`,
  )
})

test('a control around paragraphs shows each line of the data as a paragraph', () => {
  const editor = editorWith('a¶old|¶old too¶b')
  const { document } = editor
  const control = new CBlockContentControl(new CContentControlSettings({ binding: to('/x:member/x:note') }).share())
  // The block control surrounds the second and third paragraphs by being listed in the controls of
  // both. Every paragraph that is made from the data must be given the same list.
  for (const element of document.content.slice(1, 3)) element.controls = [control]
  const second = addControl(document, { binding: to('/x:member/x:note') }, '')
  const xml = '<m:member xmlns:m="urn:member"><m:note>one\ntwo\nthree</m:note></m:member>'
  const part = new CCustomXmlPart('{A}', xml)
  document.customXml = new CCustomXmlManager([part], document)
  // Each entry is the text of a paragraph followed by the number of controls around it, so "one1"
  // is inside the block control and "b0" is outside.
  const shown = () =>
    document.content.map(
      element => `${getText(element as CParagraph, { paragraphSeparator: '' })}${element.controls.length}`,
    )
  const atStart = ['aone two three0', 'one1', 'two1', 'three1', 'b0']
  expect(shown().slice(1)).toEqual(atStart.slice(1))
  // The third paragraph is "two", and position 3 is its end. Typing a line break there splits the
  // paragraph, and the data gets a line break at the same place, with "more" still inside the
  // control.
  const [run] = runsOf(document.content[2] as CParagraph)
  moveCursorToPlace(document, { run: run!, position: 3 })
  editor.zyl_enterText('!\nmore')
  expect([part.content, shown().slice(2)]).toEqual([
    xml.replace('two', 'two!\nmore'),
    ['two!1', 'more1', 'three1', 'b0'],
  ])
  // One undo takes back the split as well as the data, which leaves the five paragraphs a, one,
  // two, three and b.
  editor.zyl_undo()
  expect([part.content, shown().length]).toEqual([xml, 5])
  // A value of one line, set through the inline control, shrinks the block control from three
  // paragraphs to one, so three paragraphs remain in all.
  editor.zyl_setControlText(second.id, 'all')
  expect([part.content, shown()]).toEqual([xml.replace('one\ntwo\nthree', 'all'), ['aall0', 'all1', 'b0']])
  editor.zyl_undo()
  expect([part.content, shown().length]).toEqual([xml, 5])
})

// Each row has a name, the settings of the control, the value in the data and the text shown for
// it. The two may differ: with at most 3 characters, "abcdef" is shown as "abc", and the shortened
// text must not be written back.
test.each<[string, ConstructorParameters<typeof CContentControlSettings>[0], string, string]>([
  ['text that is no date', { date: new CContentControlDate({ format: 'd.M.yyyy' }) }, 'spring', 'spring'],
  ['the text of a list item', { dropDownList: colours }, 'r', 'Red'],
  ['a value that is not in the list', { comboBox: colours }, 'grey', 'grey'],
  ['the start of a long value', { textForm: new CTextFormProps({ maxCharacters: 3 }) }, 'abcdef', 'abc'],
  ['an unchecked box for an unknown value', { checkBox: new CContentControlCheckBox({}) }, 'yes', '☐'],
])('a bound control shows %s, and typing beside it leaves the data unchanged', async (_, settings, value, shown) => {
  const editor = editorWith('a|')
  const { document } = editor
  const control = addControl(document, { binding: new CDataBinding({ path: '/a' }), ...settings }, '☐')
  const part = new CCustomXmlPart('{A}', `<a>${value}</a>`)
  document.customXml = new CCustomXmlManager([part], document)
  const state = () => [textOfControl(control), part.content]
  expect(state()).toEqual([shown, `<a>${value}</a>`])
  // This edit is outside the control but still makes the document compare controls with data. The
  // shown form, such as "Red" for "r", must not count as a change.
  editor.zyl_enterText('x')
  expect(state()).toEqual([shown, `<a>${value}</a>`])
  editor.zyl_setControlText(control.id, 'b')
  // Setting the text of a check box changes what it shows, but "b" isn't written into the data.
  expect(state()).toEqual(['b', settings?.checkBox ? `<a>${value}</a>` : '<a>b</a>'])
  editor.zyl_undo()
  // Typing at the start of the document repeats the check after an undo, with the cursor at
  // another place.
  moveCursorToStart(document)
  editor.zyl_enterText('y')
  expect(state()).toEqual([shown, `<a>${value}</a>`])
  keepInFile(document, part.content)
  const payload = writeDocyFile(document)
  const opened = editorWith('|')
  await runWithCode(() => readDocyFile(payload, opened.document))
  // The same must hold for a control that was read from a file, where the first edit follows
  // directly after opening.
  opened.zyl_enterText('z')
  expect([...controlsIn([opened.document])].map(textOfControl)).toEqual([shown])
  expect(opened.document.customXml?.parts.map(({ content }) => content)).toEqual([`<a>${value}</a>`])
})

test('choosing an item of a bound list writes its value into the data, and its text into other controls', () => {
  const editor = editorWith('|')
  const { document } = editor
  const binding = new CDataBinding({ path: '/a' })
  const lists = [{ dropDownList: colours }, { comboBox: colours }].map(list =>
    addControl(document, { binding, ...list }, ''),
  )
  const part = new CCustomXmlPart('{A}', '<a>r</a>')
  document.customXml = new CCustomXmlManager([part], document)
  // The command takes the value, not the text. "b" goes into the data, and both kinds of list look
  // up "Blue" for it.
  editor.zyl_selectControlItem(lists[0]!.id, 'b')
  expect([part.content, ...lists.map(textOfControl)]).toEqual(['<a>b</a>', 'Blue', 'Blue'])
})

test('a choice in a temporary control is written into the data before the control is removed', () => {
  const editor = editorWith('|')
  const [first, second] = [true, false].map(isTemporary =>
    addControl(editor.document, { binding: new CDataBinding({ path: '/a' }), dropDownList: colours, isTemporary }, ''),
  )
  const part = new CCustomXmlPart('{A}', '<a>r</a>')
  editor.document.customXml = new CCustomXmlManager([part], editor.document)
  // A control without a parent has been taken out of the text, so the second entry tells whether
  // the temporary control is still there.
  const state = () => [part.content, first!.parent !== undefined, textOfControl(second!)]
  editor.zyl_selectControlItem(first!.id, 'b')
  expect(state()).toEqual(['<a>b</a>', false, 'Blue'])
  // Choice, data and removal are one undo step, so a single undo also puts the control back.
  editor.zyl_undo()
  expect(state()).toEqual(['<a>r</a>', true, 'Red'])
})

test('a control that is added later shows the value in the data and can change it', () => {
  const editor = editorWith('|')
  const { document } = editor
  const binding = to('/x:member/x:name')
  const first = addControl(document, { binding }, '')
  const part = new CCustomXmlPart('{A}', data)
  document.customXml = new CCustomXmlManager([part], document)
  // This control joins after the data was set, with a text that contradicts it. After the next
  // edit the data has won, and the text hasn't been written into it.
  const copy = addControl(document, { binding }, 'of another day')
  editor.zyl_enterText('x')
  expect([first, copy].map(textOfControl)).toEqual(['Ann & Bob', 'Ann & Bob'])
  editor.zyl_setControlText(copy.id, 'Cid')
  expect([textOfControl(first), part.content]).toEqual(['Cid', data.replace('Ann &amp; Bob', 'Cid')])
})

test("data that isn't XML isn't shown in controls, a namespace keeps its last prefix, and no schema is listed twice", () => {
  const editor = editorWith('|')
  const control = addControl(editor.document, { binding: to('/x:member') }, 'old')
  // The element b is never closed, so the part has no root, and the control keeps the text it had.
  const part = new CCustomXmlPart('{A}', '<a><b></a>')
  editor.document.customXml = new CCustomXmlManager([part], editor.document)
  expect([textOfControl(control), part.root]).toEqual(['old', undefined])
  const map = new CXmlNamespaceMap()
  map.add('a', 'urn:1')
  // The second prefix takes over the namespace, and looking up the first then finds nothing.
  map.add('b', 'urn:1')
  expect([map.prefixOf('urn:1'), map.uriOf('a'), map.first]).toEqual(['b', undefined, 'urn:1'])
  const schemas = new CCustomXmlSchemaList(['urn:1'])
  // The result tells whether a schema was added. Blank names and those already listed are refused.
  expect([schemas.add('  '), schemas.add('urn:1'), schemas.add('urn:2')]).toEqual([false, false, true])
})

test('data with many empty elements is read in a short time', () => {
  const part = new CCustomXmlPart('{A}', `<x>${'<a/>'.repeat(60_000)}<a>1</a></x>`)
  // The root stands above the outermost element, so x is its first child. That one has the 60,000
  // empty elements and the last one with content.
  const [outer] = part.root!.children
  expect(outer!.children).toHaveLength(60_001)
  const last = outer!.children.at(-1)!
  // The positions of an element's content count from the start of the source, so they must still
  // be exact after all the elements before it. The time limit of ten seconds makes the test fail
  // if reading slows down too much with the number of elements.
  expect(part.content.slice(last.contentStart, last.contentEnd)).toBe('1')
}, 10_000)

test('a file keeps its data and shows it in the controls that are bound to it', async () => {
  const { document } = editorWith('|')
  addControl(document, { binding: to('/x:member/x:name') }, 'old')
  // The document itself gets no manager here. The data travels through the file alone, and reading
  // has to build the manager and fill the controls.
  keepInFile(document, data)
  const bytes = writeDocyFile(document)
  const opened = await open(bytes)
  const [control] = controlsIn([opened])
  expect([control && textOfControl(control), opened.customXml?.parts[0]?.content]).toEqual(['Ann & Bob', data])
  // Writing the opened document again without an edit checks that the id and the schemas survive a
  // second round as well.
  const again = await open(writeDocyFile(opened))
  expect(again.customXml?.parts.map(({ itemId, schemas }) => [itemId, schemas.all])).toEqual([['{A}', ['urn:member']]])
})

test('a control whose value is empty keeps the placeholder that its file shows', async () => {
  const { document } = editorWith('|')
  // The note is empty in the data. The shown text "[Note]" differs from the placeholder setting
  // "Missing", which reveals whether opening the file replaces the text.
  addControl(document, { binding: to('/x:member/x:note'), placeholder: 'Missing', isPlaceholderShown: true }, '[Note]')
  keepInFile(document, data)
  const opened = await open(writeDocyFile(document))
  const [control] = controlsIn([opened])
  expect([textOfItems(control!.content), control!.isPlaceholder()]).toEqual(['[Note]', true])
})

/**
 * The tests add no data part for this id and map no prefixes, yet the binding leads to the title
 * in the core properties.
 */
const title = new CDataBinding({
  path: '/ns1:coreProperties[1]/ns0:title[1]',
  storeItemId: '{6C3C8BC8-F283-45AE-878A-BAB7291924A1}',
})

test('a control that is bound to the document title changes the title and follows it', () => {
  const { document } = editorWith('|')
  const binding = title
  for (let i = 0; i < 2; i++) addControl(document, { binding }, 'Old')
  // The title is set to the same text as the controls before writing, so the opened file starts
  // with all of them in agreement.
  document.coreProps.props = new CDocCoreFields({ title: 'Old' }).share()
  const editor = editorWith('|')
  const opened = editor.document
  readDocyFile(writeDocyFile(document), opened)
  const controls = [...controlsIn([opened])]
  const shown = () => [opened.coreProps.props.title, ...controls.map(textOfControl)]
  editor.zyl_setControlText(controls[1]!.id, 'New')
  expect(shown()).toEqual(['New', 'New', 'New'])
  editor.zyl_undo()
  expect(shown()).toEqual(['Old', 'Old', 'Old'])
  // This goes the other way: the property is changed directly, and the controls must follow within
  // the same action.
  runAction(opened, DocumentAction.Controls, () => opened.coreProps.setProps(new CDocCoreFields({ title: 'Third' })))
  expect(shown()).toEqual(['Third', 'Third', 'Third'])
  editor.zyl_undo()
  // The cursor is in the first control, so typing there changes the title, and through it the
  // second control.
  editor.zyl_enterText('x')
  expect(shown()).toEqual(['xOld', 'xOld', 'xOld'])
})

test('a control that is bound to the company name in the document properties changes it, also in the file', () => {
  const editor = editorWith('|')
  const path = '/ns0:Properties[1]/ns0:Company[1]'
  const binding = new CDataBinding({ path, storeItemId: '{6668398D-A668-4E3E-A5EB-62B293D839F1}' })
  const control = addControl(editor.document, { binding }, 'Old')
  editor.zyl_setControlText(control.id, 'Sails & Co')
  const opened = editorWith('|')
  readDocyFile(writeDocyFile(editor.document), opened.document)
  const company = () => opened.document.appProps.Company
  expect(company()).toBe('Sails & Co')
  // The control is taken from the opened document, because a command finds a control by its id,
  // and the one above belongs to the first editor.
  const [again] = controlsIn([opened.document])
  opened.zyl_setControlText(again!.id, 'Ropes')
  expect(company()).toBe('Ropes')
  opened.zyl_undo()
  expect(company()).toBe('Sails & Co')
})

// None of the formats shows the time, and "MMMM yyyy" doesn't even show the day. The shown text is
// therefore not enough to restore 18:30 on the fourth, so the full date has to be kept with the
// tracked change.
test.each([
  ['dd.MM.yyyy', '2026-05-04T00:00:00Z'],
  ["d. MMMM 'in' yy", '2026-05-04T00:00:00Z'],
  ['MMMM yyyy', '2026-05-04T18:30:00Z'],
])('rejecting other days restores the time of a control with the format %s, and that in the data', (format, time) => {
  const editor = editorWith('|')
  const { document } = editor
  const date = new CContentControlDate({ format })
  const since = addControl(document, { binding: to('/x:member[1]/@since'), date }, '')
  const part = new CCustomXmlPart('{a}', data.replace('2026-05-04', time))
  document.customXml = new CCustomXmlManager([part], document)
  const text = textOfControl(since)
  editor.zyl_SetTrackRevisions(true)
  // Two days are set one after the other, so rejecting has to go back to the time before both, not
  // to the first new day.
  for (const day of ['2027-01-02', '2027-03-04']) {
    editor.zyl_setControlDate(since.id, day)
    expect(part.content).toContain(day)
  }
  editor.zyl_RejectAllChanges()
  expect([textOfControl(since), since.settings.date?.fullDate]).toEqual([text, time])
  expect(part.content).toContain(`"${time}"`)
})

const [firstPhoto, otherPhoto] = [1, 2].map(i => btoa(`\x89PNG\r\n\x1a\n${i}`))
const day = new CContentControlDate({ format: 'd.M.yyyy', language: 1033 })

// Each row has a name, the settings of the control, the value in the data and the edit that is
// tracked and then rejected.
test.each<[string, object, string | undefined, (editor: WordEditor, control: CInlineContentControl) => void]>([
  ['a removed text', {}, 'Ann', (editor, { id }) => editor.zyl_setControlText(id, '')],
  ['another day', { date: day }, '2026-05-04', (editor, { id }) => editor.zyl_setControlDate(id, '2027-01-02')],
  ['a removed photo', { isPicture: true }, firstPhoto, (editor, { id }) => editor.zyl_removeControlPicture(id)],
  [
    'another photo',
    { isPicture: true },
    firstPhoto,
    ({ document }, control) =>
      runAction(document, DocumentAction.FormValue, () =>
        setControlPicture(control, keepPictureOf(otherPhoto!)!, { width: 10, height: 10 }),
      ),
  ],
  [
    'a replaced photo that was selected',
    { isPicture: true },
    firstPhoto,
    ({ document }) => {
      // The picture is replaced as a selected drawing, not through a command for the control. The
      // data has to follow this way too.
      const manager = drawingsOf(document)!
      selectOnly(manager, graphicOf(allDrawings(document)[0]!)!)
      const image = { src: keepPictureOf(otherPhoto!)!, Image: { width: 10, height: 10 } }
      runAction(document, DocumentAction.Drawings, () => insertOrReplaceImage(manager, image))
    },
  ],
])('rejecting %s restores the control and its data, also in a reopened file', async (_, settings, value, change) => {
  const editor = editorWith('|')
  const { document } = editor
  const control = addControl(document, { binding: to('/x:a'), ...settings })
  const xml = (text = '') => `<m:a xmlns:m="urn:member">${text}</m:a>`
  document.customXml = new CCustomXmlManager([new CCustomXmlPart('{A}', xml(value))], document)
  // The state has each element with the kind of its tracked change, and the data without a
  // midnight time. A restored date may be written with that time, and it still equals the original
  // day.
  const shown = ({ document: { customXml, paragraphs } }: WordEditor) => [
    [...runsOf(paragraphs[0]!)].flatMap(({ elements, reviewInfo }) =>
      elements.map(({ codePoint, kind }) => [codePoint ?? kind, reviewInfo?.Type]),
    ),
    customXml?.parts[0]?.content.replace('T00:00:00Z', ''),
  ]
  const before = shown(editor)
  editor.zyl_SetTrackRevisions(true)
  change(editor, control)
  const changed = shown(editor)
  expect(changed[1]).not.toEqual(before[1])
  // Accepting keeps the changed data, and the control must not be left without content. Undoing
  // this brings the tracked changes back, so that they can be written into the file.
  editor.zyl_AcceptAllChanges()
  expect([shown(editor)[1], control.isEmpty()]).toEqual([changed[1], false])
  editor.zyl_undo()
  keepInFile(document, document.customXml.parts[0]!.content)
  const payload = writeDocyFile(document)
  const opened = editorWith('|')
  await runWithCode(() => readDocyFile(payload, opened.document))
  expect(shown(opened)).toEqual(changed)
  // The reopened document has no undo history of the edit, so rejecting there relies on what the
  // file holds about the earlier value.
  for (const reviewed of [editor, opened]) {
    reviewed.zyl_RejectAllChanges()
    expect(shown(reviewed)).toEqual(before)
  }
})

test('the control around the title paragraph of a cover page changes the document title too', () => {
  const { document } = editorWith('|')
  // The control is made as an inline one and marked as standing around its paragraph, which is how
  // it is written into the file.
  addControl(document, { binding: title, isPlainText: true }, 'Old').place = 'block'
  document.coreProps.props = new CDocCoreFields({ title: 'Old' }).share()
  const editor = editorWith('|')
  const opened = editor.document
  const bytes = writeDocyFile(document)
  readDocyFile(bytes, opened)
  // An equal length after reading and writing again indicates that the place around the paragraph
  // isn't lost.
  expect(writeDocyFile(opened)).toHaveLength(bytes.length)
  editor.zyl_enterText('x')
  // The paragraph lists no block control, so the control was read as an inline one. That is why
  // typing in it reaches the title like in any other inline control.
  expect([opened.coreProps.props.title, opened.paragraphs[0]!.controls]).toEqual(['xOld', []])
})
