import { expect, test } from 'vitest'
import { renameWorksheet } from '../../../cell/model/sheet-settings'
import { insertRows } from '../../../cell/model/structure/insert-delete'
import { Workbook } from '../../../cell/model/workbook'
import { pivotWorkbook, placesOf, sourceOf, tableXml } from '../../../cell/pivot/pivot.test-model'
import './pivot-records'
import './registrations'
import { XlsyFileReader } from './xlsy-file-reader'
import { XlsyFileWriter } from './xlsy-file-writer'

function reopen(workbook: Workbook): Workbook {
  const opened = new Workbook()
  new XlsyFileReader().read(new XlsyFileWriter(workbook).write(), opened)
  return opened
}

test('a workbook is saved as it came, and again after changes around its tables were undone', () => {
  const opened = reopen(pivotWorkbook())
  const { history, sheets } = opened
  const before = new XlsyFileWriter(opened).write()
  expect(new XlsyFileWriter(reopen(opened)).write()).toEqual(before)
  expect(placesOf(opened)).toEqual([[], ['One A3:B6', 'Two E3:F6']])

  renameWorksheet(sheets[0]!, "Ann's data")
  insertRows(sheets[0]!, 0, 1)
  insertRows(sheets[1]!, 0)
  expect([sourceOf(opened), placesOf(opened)[1]]).toEqual(["Ann's data!A3:D7", ['One A4:B7', 'Two E4:F7']])
  const moved = reopen(opened)
  expect([sourceOf(moved), placesOf(moved)[1]]).toEqual(["Ann's data!A3:D7", ['One A4:B7', 'Two E4:F7']])
  while (history.undo());
  expect(new XlsyFileWriter(opened).write()).toEqual(before)
  while (history.redo());
  expect([sourceOf(opened), placesOf(opened)]).toEqual([sourceOf(moved), placesOf(moved)])
})

test('what cannot be read stays in the file, and its cells are plain', () => {
  const workbook = pivotWorkbook()
  const sheet = workbook.sheets[1]!
  const [one, two] = sheet.pivotTables
  const damaged = tableXml('Three', 'A20:B23').slice(0, -40)
  const strange = tableXml('Four', 'nowhere')
  const write = (text: string) => ({ whole: undefined, write: () => new TextEncoder().encode(text) })
  sheet.pivotTables = [
    one!,
    ...[damaged, strange, tableXml('Five', 'B4:C9')].map(text =>
      Object.assign(two!.copy(), { late: write(text) }).share(),
    ),
    Object.assign(two!.copy(), { cache: 'missing' }).share(),
  ]
  const opened = reopen(workbook)
  // One that is cut off later on shows, as far as it goes.
  expect(placesOf(opened)[1]).toEqual(['One A3:B6', 'Three A20:B23'])
  expect(new XlsyFileWriter(reopen(opened)).write()).toEqual(new XlsyFileWriter(opened).write())
})
