import { beforeEach, expect, test } from 'vitest'
import { CDocCoreFields } from '../drawing/format/document-properties'
import { resetEngine } from '../base/reset-engine'
import { currentLocale } from '../../cell/format/numbers/locales'
import { CellRectangle } from '../../cell/model/cell-rectangle'
import '../../cell/model/registrations'
import { setTypedText } from '../../cell/model/cells/cell-values'
import { createWorksheet } from '../../cell/model/book/workbook-sheets'
import { Workbook } from '../../cell/model/workbook'
import { payloadAsHtml } from './payload-as-html'
import { sheetPayload } from './sheet-payload'

beforeEach(resetEngine)

test('copied cells keep the number format of the language in which they were copied', async () => {
  const workbook = new Workbook()
  const sheet = workbook.sheets[0] ?? createWorksheet(workbook)
  workbook.history.withoutRecording(() => sheet.changeCell(0, 0, cell => void setTypedText(cell, '1,234.50')))
  const payload = sheetPayload(sheet, [new CellRectangle(0, 0)], new CDocCoreFields({ language: 'de-DE' }).share())
  expect((await payloadAsHtml(payload))?.innerText).toBe('1.234,50')
  expect(currentLocale().tag).toBe('en-US')
})
