/*
 * Checks that a registered source fills the layers of a sheet when a cell is first resolved, not
 * at registration, and that it runs again only after `outdateFormats`.
 */
import { expect, test } from 'vitest'
import { CellFormat, CellNumberFormat } from '../../format/cell-format'
import { CellRectangle } from '../cell-rectangle'
import { testWorkbook } from '../workbook.test-model'
import { registerFormatSource } from './format-sources'
import { resolveCellFormat } from './layers'

test('Formats of tables and rules are collected on first use, and again after `outdateFormats`', () => {
  const format = new CellFormat({ num: new CellNumberFormat({ code: '0%' }) })
  let isOn = true
  let fillCount = 0
  registerFormatSource((_sheet, layers) => {
    fillCount++
    if (isOn) layers.addTableStyle(new CellRectangle(0, 0, 1, 1), format)
  })
  const [sheet] = testWorkbook({ Data: ['1'] }).sheets
  const code = () => resolveCellFormat(sheet!.formattingLayers, sheet!, 1, 1)?.num?.code
  expect([code(), code(), fillCount]).toEqual(['0%', '0%', 1])
  // The flag alone has no effect: '0%' stays until the layers are outdated, and the second fill
  // then removes the old table style.
  isOn = false
  expect(code()).toBe('0%')
  sheet!.outdateFormats()
  expect([code(), fillCount]).toEqual([undefined, 2])
})
