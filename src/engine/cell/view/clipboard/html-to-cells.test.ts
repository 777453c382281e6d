/*
 * Checks the conversion of web pages to cells from end to end: each test parses a piece of HTML,
 * passes it to `htmlToCells` and reads the resulting sheet cell by cell. The cases cover borders
 * of merged cells, markers of lists and colours of links. The engine is reset before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { readHtml } from '../../../common/clipboard/html/read-html'
import { resetEngine } from '../../../common/base/reset-engine'
import type { SideName } from '../../format/cell-border'
import { CellThemeSlot, ThemeColor } from '../../format/cell-colors'
import { displayedText } from '../../model/cells/displayed-text'
import { htmlToCells } from './html-to-cells'

beforeEach(resetEngine)

test('a merged cell of a web page has its whole border', () => {
  const html =
    '<table><tr><td colspan="2" rowspan="2" style="border:1px solid">a<td>b<tr><td>c<tr><td>d<td>e<td>f</table>'
  const { sheet, range } = htmlToCells(readHtml(html)!)!
  const sides: readonly SideName[] = ['top', 'end', 'bottom', 'start']
  const borders = Array.from({ length: range.height }, (_, row) =>
    Array.from({ length: range.width }, (__, column) =>
      sheet.visitCell(row, column, cell => sides.filter(side => cell?.format?.border?.[side]?.hasLine()).join(' ')),
    ),
  )
  // The merged cell covers rows 0 and 1 of columns 0 and 1, and each of its four cells keeps just
  // the two sides at the outer edge. Names follow the order of `sides`, hence `end bottom`.
  expect(borders).toEqual([
    ['top start', 'top end', ''],
    ['bottom start', 'end bottom', ''],
    ['', '', ''],
  ])
})

test('lists of a web page keep their numbers and bullets, which remain text', () => {
  const html = `<ol start=3><li><p>May</p><p>more</p></li><li><b>June</b><ol type=a><li>x</ol></li><li value=9>y</ol>
    <ul><li>z</li><li style="list-style-type:none">w</ul><ol><li style="list-style-type:'1.1. '">v</ol>`
  const { sheet, range } = htmlToCells(readHtml(html)!)!
  const cells = Array.from({ length: range.height }, (_, row) =>
    sheet.visitCell(row, 0, cell => cell && displayedText(cell)),
  )
  // The second paragraph of an item has no marker, `value=9` overrides the count, and the marker
  // that ends with a space is still followed by only one.
  expect(cells).toEqual(['3. May', 'more', '4. June', 'a. x', '9. y', '• z', 'w', '1.1. v'])
})

test('a link of a web page has the colour of links instead of that of the text around it', () => {
  const link = (style: string): string => `<p style="color:red">see <a href="https://a.example/"${style}>a</a></p>`
  const { sheet } = htmlToCells(readHtml(`${link('')}${link(' style="color:lime"')}`)!)!
  const colors = [0, 1].map(row =>
    sheet.visitCell(row, 0, cell => cell?.runs?.map(({ font }) => font?.color?.getRgb(sheet.workbook.theme))),
  )
  // Taken from the sheet's own theme, so the test holds for any link colour.
  const ofLinks = new ThemeColor({ theme: CellThemeSlot.hlink }).getRgb(sheet.workbook.theme)
  expect(colors).toEqual([
    [0xff0000, ofLinks],
    [0xff0000, 0x00ff00],
  ])
})
