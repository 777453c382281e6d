/*
 * Checks what becomes of copied cells on their way into another kind of document. Each test fills
 * a sheet without recording history, turns a range into a payload with `sheetPayload` and converts
 * that with `payloadAsHtml`. Where paragraphs matter, `blocksFromHtml` builds document blocks from
 * the result, so these tests cover both conversions together. Engine state is reset before each
 * test, because the current locale is shared.
 */
import { beforeEach, expect, test } from 'vitest'
import { CDocCoreFields } from '../drawing/format/document-properties'
import { resetEngine } from '../base/reset-engine'
import { currentLocale } from '../../cell/format/numbers/locales'
import { CellAlignment, HorizontalAlign } from '../../cell/format/cell-alignment'
import { CellFormat } from '../../cell/format/cell-format'
import { CellRectangle } from '../../cell/model/cell-rectangle'
import '../../cell/model/registrations'
import { setTypedText } from '../../cell/model/cells/cell-values'
import { createWorksheet } from '../../cell/model/book/workbook-sheets'
import { Workbook } from '../../cell/model/workbook'
import { isParagraph } from '../../word/text/layout/paragraph-spacing'
import { Table } from '../../word/tables/table'
import { CRunSpace } from '../../word/text/run/simple-elements'
import { blocksFromHtml } from './html/html-walk'
import { payloadAsHtml } from './payload-as-html'
import { plainTextOf } from './plain-text'
import { sheetPayload } from './sheet-payload'

beforeEach(resetEngine)

test('copied cells keep the number format of the language in which they were copied', async () => {
  const workbook = new Workbook()
  const sheet = workbook.sheets[0] ?? createWorksheet(workbook)
  workbook.history.withoutRecording(() => sheet.changeCell(0, 0, cell => void setTypedText(cell, '1,234.50')))
  // The text was typed under en-US, where it is the number 1234.5. Only the payload names de-DE,
  // so the separators are exchanged during the conversion.
  const payload = sheetPayload(sheet, [new CellRectangle(0, 0)], new CDocCoreFields({ language: 'de-DE' }).share())
  expect((await payloadAsHtml(payload))?.innerText).toBe('1.234,50')
  // The conversion switches the shared locale for a while and has to restore it.
  expect(currentLocale().tag).toBe('en-US')
})

test('text from indented cells stays indented in a text document', async () => {
  const workbook = new Workbook()
  const sheet = workbook.sheets[0] ?? createWorksheet(workbook)
  const { center, right } = HorizontalAlign
  const cellsWithAlign: readonly (readonly [string, Partial<CellAlignment>])[] = [
    ['a', {}],
    ['a', { indent: 1 }],
    ['a', { indent: 2, horizontal: right }],
    ['a', { indent: 1, horizontal: center }],
    ['7', { indent: 1 }],
  ]
  workbook.history.withoutRecording(() => {
    for (const [column, [text, align]] of cellsWithAlign.entries()) {
      sheet.changeCell(0, column, cell => {
        cell.format = new CellFormat({ align: new CellAlignment(align) }).share()
        void setTypedText(cell, text)
      })
    }
  })
  const payload = sheetPayload(sheet, [new CellRectangle(0, 0, 4, 0)], new CDocCoreFields().share())
  const html = (await payloadAsHtml(payload))!
  const [table] = blocksFromHtml(html, {
    pictures: new Map(),
    width: 160,
    createPicture: () => new CRunSpace(),
  }).content
  const cells = table instanceof Table ? table.rows[0]!.cells : []
  const paragraphs = cells.flatMap(({ content }) => content.content.filter(isParagraph))
  // Each pair holds the left and right indent, about 3 per level, so level 2 at the right gives
  // [0, 6]. Centered text gets none. The 7 is a number, which goes to the right without an
  // alignment of its own, and so does its indent.
  expect(paragraphs.map(({ pr: { Ind } }) => [Ind.Left, Ind.Right].map(width => Math.round(width ?? 0)))).toEqual([
    [0, 0],
    [3, 0],
    [0, 6],
    [0, 0],
    [0, 3],
  ])
})

test('cells whose table would be too long become lines with tabs in a text document', async () => {
  const workbook = new Workbook()
  const sheet = workbook.sheets[0] ?? createWorksheet(workbook)
  const long = 'x'.repeat(30_000)
  // Nine texts of 30,000 characters make 270,000, which is more than the 250,000 that
  // `payloadAsHtml` allows for a table.
  const rows = [['a<b', 'c'], [], ...Array(9).fill(['d', long])]
  workbook.history.withoutRecording(() => {
    for (const [row, texts] of rows.entries()) {
      for (const [column, text] of texts.entries()) sheet.changeCell(row, column, cell => void setTypedText(cell, text))
    }
  })
  const payload = sheetPayload(sheet, [new CellRectangle(0, 0, 1, rows.length - 1)], new CDocCoreFields().share())
  const { content } = blocksFromHtml((await payloadAsHtml(payload))!, {
    pictures: new Map(),
    width: 160,
    createPicture: () => new CRunSpace(),
  })
  // The empty row keeps the tab between its two columns. The last entry is empty because every
  // line, also the last, ends with a line break.
  expect(plainTextOf(content).split('\r\n')).toEqual(['a<b\tc', '\t', ...Array(9).fill(`d\t${long}`), ''])
})
