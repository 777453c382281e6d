import { expect, test } from 'vitest'
import { describeWorkbook, testWorkbook } from '../../../cell/model/workbook.test-model'
import { Workbook } from '../../../cell/model/workbook'
import './registrations'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'

function reopen(workbook: Workbook): Workbook {
  const opened = new Workbook()
  new XlsyFileReader().read(new XlsyFileWriter(workbook).write(), opened)
  return opened
}

test('a workbook comes back', () => {
  const workbook = testWorkbook({
    Data: ['1 | text | =A1+A2', '2 | TRUE | =Other!A1'],
    Other: ['7 | =Data!A1*2 | =1/0'],
  })
  const opened = reopen(workbook)
  const describe = (each: Workbook) => describeWorkbook(each).replaceAll(/ #\d+/g, '')
  expect(describe(opened)).toBe(describe(workbook))
})
