/*
 * Checks the CSV text made from a sheet, and the type and options offered for its download. The
 * tests open small workbooks described by rows of text, in which `|` separates the cells.
 */
import { expect, test } from 'vitest'
import { c_oZylFileType } from '../../common/editor/document-io/file-types'
import { zyl_CDownloadOptions } from '../../common/editor/document-io/write-document'
import { setNumberFormat } from '../model/range/range-format'
import { sheetToCsv } from './csv-writer'
import { TestScreens } from './spreadsheet.test-model'

test('cells are written as they are shown, in quotes if necessary', async () => {
  const { sheet, editor } = await TestScreens.open({ Sheet1: ['a,b | "c" | 1;2', '', '| 0.5 | 中文'] })
  sheet.getRangeByAddress('A3')!.setValueText('two\nlines')
  // The format reaches F3, but D3 to F3 are empty and so add no columns to the file.
  setNumberFormat(sheet.getRangeByAddress('B3:F3')!, '0%')
  expect(sheetToCsv(sheet, ',')).toBe('"a,b","""c""",1;2\r\n,,\r\n"two\nlines",50%,中文\r\n')
  // With another delimiter the quotes move: `a,b` no longer needs them and `1;2` now does.
  expect(sheetToCsv(sheet, ';').split('\r\n')[0]).toBe('a,b;"""c""";"1;2"')
  expect(editor.zyl_getDownloadTypes()).toEqual([c_oZylFileType.CSV])
  const options = new zyl_CDownloadOptions(c_oZylFileType.CSV)
  options.zyl_setAdvancedOptions({ codePage: 54936, delimiter: '\t' })
  expect(options).toMatchObject({ codePage: 54936, delimiter: '\t' })
})

test('an empty sheet gives an empty file', async () => {
  const { sheet } = await TestScreens.open({ Sheet1: [] })
  expect(sheetToCsv(sheet, ',')).toBe('')
})
