import { beforeEach, expect, test } from 'vitest'
import { readHtml } from '../../../common/clipboard/html/read-html'
import { resetEngine } from '../../../common/base/reset-engine'
import type { SideName } from '../../format/cell-border'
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
