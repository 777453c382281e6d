import { beforeEach, expect, test } from 'vitest'
import { readHtml } from '../../../common/clipboard/html/read-html'
import { resetEngine } from '../../../common/base/reset-engine'
import type { SideName } from '../../format/cell-border'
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
  expect(cells).toEqual(['3. May', 'more', '4. June', 'a. x', '9. y', '• z', 'w', '1.1. v'])
})
