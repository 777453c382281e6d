/*
 * Checks commands for lists, indents, dates, tables and add-in fields on small documents. The test
 * model writes a document as a string in which ¶ separates paragraphs and | marks the cursor. The
 * tests run a command on such a document and compare the resulting properties, fields or text with
 * fixed values. The engine is reset before each test, so that no state passes from one to the
 * next.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../../common/base/reset-engine'
import { describe } from '../../blocks/container.test-model'
import { moveCursorToElement } from '../../blocks/container-cursor'
import { setParagraphIndent } from '../../blocks/format-commands'
import { CListInstance, CListInstanceProps } from '../../text/numbering/list-instance'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { CParagraphProps, CParagraphBorders } from '../../text/props/paragraph-props'
import { listRef } from '../../text/props/list-ref'
import { BorderValue, CBorder } from '../../text/props/shading-border-measure'
import { createListDefinition } from '../list-presets'
import { textDocument } from '../document.test-model'
import { CFieldCharGroup } from '../../text/fields/complex-field'
import type { Document } from '../document'
import { addElements } from '../../blocks/container-content'
import { Table } from '../../tables/table'
import { tableMinimumHeight } from '../../tables/table-sizes'
import { convertTableToText } from '../../tables/table-to-text'
import { createTextRun } from '../../text/fields/field-result'
import { getAddinFields, updateAddinFields } from '../fields/addin-fields'
import { insertFieldAtCursor } from '../fields/insert-field'
import { continuePreviousList } from './continue-list'
import { insertDateTime } from './date-time'

beforeEach(resetEngine)

/**
 * Registers a definition and a list that refers to it by id. The id returned is that of the list,
 * because paragraphs refer to the list and not to its definition. Two calls with the same preset
 * therefore give separate lists with the same format.
 */
function addList(document: Document, preset: string): string {
  const definition = createListDefinition(preset)
  const list = new CListInstance(new CListInstanceProps({ Definition: definition.id }))
  for (const item of [definition, list]) document.numbering.add(item)
  return list.id
}

// The cursor is in "c", the first item of the second bulleted list. The numbered list of "b" lies
// between the two bulleted ones and must be passed over, as its format differs.
test('joins a list to an earlier one with the same format, without its deeper items', () => {
  const document = textDocument('a¶b¶|c¶d¶e')
  const [first, other, second] = ['•', '1.', '•'].map(preset => addList(document, preset))
  const put = (index: number, list: string, level = 0) => {
    document.paragraphs[index]!.pr = new CParagraphProps({ NumPr: listRef(list, level) }).share()
  }
  put(0, first!)
  put(1, other!)
  put(2, second!)
  // "d" is the only item on a deeper level. It has to stay in the second list, while "c" and "e"
  // on level 0 move to the first.
  put(3, second!, 1)
  put(4, second!)
  continuePreviousList(document)
  expect(document.paragraphs.map(({ listLevel }) => listLevel?.listId)).toEqual([first, other, first, second, first])
})

// The cursor is only in "b", yet "a" and "c" are indented too, because the three share equal
// borders. "d" has no border and keeps an undefined indent.
test('indents all paragraphs inside the same border', () => {
  const document = textDocument('a¶b¶c¶d')
  const line = new CBorder({ Value: BorderValue.Single, Size: 1 })
  const Brd = new CParagraphBorders({ Top: line, Bottom: line })
  for (const paragraph of document.paragraphs.slice(0, 3)) paragraph.pr = new CParagraphProps({ Brd }).share()
  moveCursorToElement(document, document.content[1]!, 'start')
  setParagraphIndent(document, { Left: 10 })
  expect(document.paragraphs.map((paragraph: CParagraph) => paragraph.pr.Ind.Left)).toEqual([10, 10, 10, undefined])
})

test('inserts a date as a field with its format, or as text', () => {
  const document = textDocument('on |')
  // With `isUpdated` set, only the format reaches the field, in quotes inside the instruction. The
  // text isn't used.
  insertDateTime(document, { isUpdated: true, format: 'dd.MM.yyyy', text: '' })
  const [field] = document.fields.fields.filter(candidate => candidate instanceof CFieldCharGroup)
  expect(field?.instructionText).toBe(' TIME \\@ "dd.MM.yyyy" ')
  insertDateTime(document, { language: 1031, isUpdated: false, format: '', text: '!' })
  // The field comes before the "!" of the second call. Its result is left open by the pattern,
  // which only asks for at least one character, so the test doesn't depend on the current date.
  expect(describe(document, { withMarks: false })).toMatch(/^on .+!$/)
})

// Without a separator, each cell becomes a paragraph of its own. With one, the cells of a row are
// joined into one paragraph, so two rows give two paragraphs.
test.each([
  [undefined, 'a¶b¶c¶d¶'],
  ['; ', 'a; b¶c; d¶'],
])('converts a table to text with %j between the cells', (separator, text) => {
  const document = textDocument('|')
  const table = new Table(document, { rows: 2, columns: 2, grid: [20, 20] })
  // The cells of both rows are flattened into one list, so the index runs on from row to row: "a"
  // and "b" fill the first row, "c" and "d" the second.
  table.rows
    .flatMap(({ cells }) => cells)
    .forEach(({ content }, i) => (content.content[0] as CParagraph).fill([createTextRun('abcd'[i]!)]))
  addElements(document, 0, [table])
  expect(tableMinimumHeight(table)).toBeCloseTo(9)
  convertTableToText(table, { separator })
  expect(describe(document, { withMarks: false })).toBe(text.slice(0, -1) + '¶')
})

test('finds the fields of add-ins by id, and changes their value and content', () => {
  const document = textDocument('|')
  insertFieldAtCursor(document, ' ADDIN old ')
  const [field] = getAddinFields(document)
  expect(field).toMatchObject({ value: 'old', content: '' })
  // This update changes the content and the later one the value, and each must leave the other
  // part as it was. The entry with an unknown id must neither fail nor add a field.
  updateAddinFields(document, [
    { id: field!.id, value: '', content: 'shown' },
    { id: 'other', value: 'x', content: 'x' },
  ])
  expect(getAddinFields(document)).toEqual([{ ...field, content: 'shown' }])
  updateAddinFields(document, [{ id: field!.id, value: 'new', content: '' }])
  expect(getAddinFields(document)).toEqual([{ ...field, value: 'new', content: 'shown' }])
})
