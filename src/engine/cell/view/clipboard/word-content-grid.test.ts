/*
 * Checks how copied document content turns into cells, by starting from short HTML strings. The
 * HTML becomes document blocks, these are packed into a clipboard payload, and `readWordPayload`
 * builds a sheet from it, so a failure can come from any of these steps. The layout cases compare
 * the sheet as plain strings with its merged areas, while the tests for charts and formats look
 * into the sheet itself. The last test pastes the payload into an open spreadsheet instead.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { resetEngine } from '../../../common/base/reset-engine'
import { loadEquations } from '../../../common/binary/math/equation-forms'
import { ClipboardDataType } from '../../../common/clipboard/clipboard-kinds'
import { blocksFromHtml } from '../../../common/clipboard/html/html-walk'
import { readHtml } from '../../../common/clipboard/html/read-html'
import { textPayload } from '../../../common/clipboard/text-payload'
import { CSelectedFragment } from '../../../word/blocks/selected-fragment'
import { holderFor } from '../../../word/drawings/insert-drawing'
import { createPicture } from '../../../common/drawing/control/commands/drawing-builders'
import { registerCharts } from '../../../common/binary/charts/frame-content'
import { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { ChartType } from '../../../common/charts/model/types/chart-type'
import { CChartDrawing } from '../../../common/charts/model/chart-drawing'
import { chartOf, describeData } from '../../../common/charts/model/charts.test-model'
import { placed } from '../../../common/drawing/objects/drawings.test-model'
import { TestScreens } from '../../editor/spreadsheet.test-model'
import { displayedText } from '../../model/cells/displayed-text'
import { readWordPayload } from './word-content-grid'

registerCharts()

beforeAll(loadEquations)
beforeEach(() => {
  resetEngine()
  installTestFonts()
})

/** Converts HTML to the payload of a text document. */
function payloadOf(
  html: string,
  createGraphic: (...of: Parameters<typeof createPicture>) => GraphicObjectBase = createPicture,
): string {
  // The key `p` is what `src=p` in the test HTML refers to.
  const { content, document } = blocksFromHtml(readHtml(html)!, {
    pictures: new Map([['p', 'p.png']]),
    width: 160,
    // Whatever `createGraphic` returns takes the place of the image, which lets a test put a chart
    // into the document.
    createPicture: (id, width, height) => holderFor(createGraphic(id, width, height)),
  })
  const fragment = new CSelectedFragment()
  for (const element of content) fragment.add(element, true)
  // The result still begins with `docData;`. Pasting takes it whole, but `readWordPayload` needs
  // it without this prefix.
  return textPayload(fragment, document)
}

/**
 * Converts HTML to a text document, and the document to cells. Returns the rows with "|" between the cells, and the
 * merged areas.
 */
function cellsOf(...of: Parameters<typeof payloadOf>) {
  const { sheet, range } = readWordPayload(payloadOf(...of).replace('docData;', ''))!
  const rows: string[] = []
  for (let row = 0; row <= range.r2; row++) {
    const texts: string[] = []
    for (let column = 0; column <= range.c2; column++) {
      // Empty cells and those covered by a merged area both give an empty string, so only `merges`
      // tells them apart.
      texts.push(sheet.visitCell(row, column, cell => (cell ? displayedText(cell) : '')))
    }
    rows.push(texts.join('|'))
  }
  return { sheet, rows, merges: sheet.merges.all().map(({ range: area }) => area.toA1()) }
}

/**
 * HTML collapses a plain tab character to a space, so the tab is written the way Word marks it.
 */
const tab = '<span style="mso-tab-count:1"> </span>'

// In the second case, "a", "b" and "c" need three columns, so the first table column gets width 3,
// "d" moves to column D, and "e" is merged over A2:C2. With `rowspan=2`, the rows are 1 and 2
// high, so "a" extends over A1:A3. The picture of 80 pixels takes four rows. In a table they are
// added below the row's texts after the cells have got their height, so "a" stays unmerged.
test.each([
  ['paragraphs become rows, and tabs separate cells', `<p>a${tab}b<p>c<br>d`, ['a|b', 'c\nd|'], []],
  [
    'a table cell with tabs widens its column',
    `<table><tr><td>a${tab}b${tab}c<td>d<tr><td>e<td>f</table>`,
    ['a|b|c|d', 'e|||f'],
    ['A2:C2'],
  ],
  ['a mathematical formula becomes text', '<p>a <math><mfrac><mi>x</mi><mn>2</mn></mfrac></math>', ['a x/2'], []],
  [
    'a table cell with several paragraphs makes its row higher',
    '<table><tr><td><p>a<p>b<td>c</table>',
    ['a|c', 'b|'],
    ['B1:B2'],
  ],
  [
    'merged table cells grow by whole rows',
    '<table><tr><td rowspan=2>a<td>b<tr><td><p>c<p>d<tr><td>e<td>f</table>',
    ['a|b', '|c', '|d', 'e|f'],
    ['A1:A3'],
  ],
  [
    'a table within a table cell gets its own rows and columns',
    '<table><tr><td>a<table><tr><td>b<td>c</table><tr><td>d</table>',
    ['a|', 'b|c', '|', 'd|'],
    ['A1:B1', 'A3:B3', 'A4:B4'],
  ],
  [
    'text after a tab is not hidden by a merged area',
    `<table><tr><td><table><tr><td>a</table>b${tab}c<td>d</table>`,
    ['a||d', 'b|c|'],
    ['C1:C2'],
  ],
  [
    'lists keep their numbers and bullets',
    '<ol><li>May<li>5<ol type=a><li>b</ol></ol><ul><li>c</ul><table><tr><td><ol><li></ol><td>d</table>',
    ['1. May|', '2. 5|', 'a. b|', '• c|', '1.|d'],
    [],
  ],
  ['a picture gets its own rows', '<p>a<img src=p width=80 height=80><p>b', ['a', '', '', '', '', 'b'], []],
  [
    'a picture in a table cell is placed below the texts of its row',
    '<table><tr><td><img src=p width=80 height=80><td>a<tr><td>b<td>c</table>',
    ['|a', '|', '|', '|', '|', 'b|c'],
    [],
  ],
])('%s', (_name, html, rows, merges) => {
  // `toMatchObject` ignores the additional `sheet`, but arrays must still have the same length.
  expect(cellsOf(html)).toMatchObject({ rows, merges })
})

// The empty paragraph covers content that has charts but no text.
test.each(['<p>a', '<p>'])('charts after the HTML "%s" remain charts with their data, below each other', text => {
  const image = '<img src=p width=80 height=80>'
  // The images only supply position and size. Each one is replaced by a chart.
  const { sheet } = cellsOf(text + image + image, (_id, width, height) =>
    placed(chartOf(ChartType.line, 'Apples: 1 2'), { width, height }),
  )
  const [chart, next] = sheet.drawings.list
  expect(chart instanceof CChartDrawing && describeData(chart)).toEqual(['Apples: 1 2'])
  const { offY = 0, extY = 0 } = chart!.getFrame()
  // The second chart must start exactly where the first ends, so the rows reserved for a chart
  // have to match its height.
  expect(next!.getFrame().offY).toBeCloseTo(offY + extY)
})

test('texts and cells keep their formats', () => {
  const { sheet } = cellsOf(
    `<table><tr><td style="background-color:#aabbcc;border-top:1px solid red;vertical-align:bottom">
     <p style="text-align:center">a<b style="font-family:Courier New">b</b><td>c
     <td><p dir="rtl" style="text-align:left">שלום</table>`,
  )
  const [first, second, hebrew] = [0, 1, 2].map(column =>
    sheet.visitCell(0, column, cell => ({ format: cell?.format?.toObject(), runs: cell?.runs })),
  )
  // Cells without a vertical alignment get `top`, so `bottom` shows that the value was really read
  // from the table cell.
  expect(first?.format).toMatchObject({
    fill: { fgColor: { rgb: 0xaabbcc } },
    align: { horizontal: 'center', vertical: 'bottom' },
    border: { top: { color: { rgb: 0xff0000 } } },
  })
  // The font name is compared as a boolean, so the test doesn't depend on the name of the default
  // font.
  expect(first?.runs?.map(({ text, font }) => [text, font?.bold, font?.name === 'Courier New'])).toEqual([
    ['a', false, false],
    ['b', true, true],
  ])
  // The fill belongs to the first cell alone and must not spread to its neighbour.
  expect(second?.format).not.toHaveProperty('fill')
  // Left must stay left even though the paragraph runs from right to left.
  expect(hebrew?.format).toMatchObject({ align: { horizontal: 'left' } })
})

// This needs a real paste, because the cells built from the payload only carry a mark that their
// text must not be interpreted.
test('items of a list remain text, even if they look like dates', async () => {
  const screens = await TestScreens.open({ Sheet1: [''] })
  await screens.editor.pasteData(ClipboardDataType.Internal, payloadOf('<ol><li>May<li>June</ol>'))
  expect(screens.rows()).toEqual(['1. May', '2. June'])
})
