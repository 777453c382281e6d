/*
 * Checks that picture data survives saving and opening when only the theme, or a control that
 * can't be read, refers to it. Each test keeps a picture as a data URL, writes a workbook with
 * `XlsyFileWriter` and opens the payload again. The first test then compares theme properties, and
 * the second searches the bytes of another save for the URL. The engine is reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { DrawingAnchor } from '../../../cell/model/drawings/drawing-anchor'
import { testWorkbook } from '../../../cell/model/workbook.test-model'
import { recordList } from '../../base/records/forms'
import { resetEngine } from '../../base/reset-engine'
import { rgbColor } from '../../drawing/format/colors'
import { CFillSpec, CPictureFillSpec } from '../../drawing/format/fills'
import { placedPicture } from '../../drawing/objects/drawings.test-model'
import { setBlipFill } from '../../drawing/objects/picture/picture-fill-changes'
import { AnchorKind, CAnchorCoords } from '../../drawing/objects/sheet-anchor'
import { keepPictureData } from '../../images/user-pictures'
import { numbered } from '../stored-fields'
import './form-controls'
import './registrations'
import { sheetRecords } from './record-kinds'
import { listEntry, sheetDrawingNumbers, SheetRecord } from './record-numbers'
import { placedDrawingForms, StoredDrawing, storeDrawing } from './stored-drawing'
import { XlsyFileWriter } from './xlsy-file-writer'
import { openWorkbook } from './reopened-workbook.test-model'

beforeEach(resetEngine)

test('the theme and its pictures stay the same each time the workbook is saved', () => {
  const workbook = testWorkbook()
  const { theme } = workbook
  theme.setSlotColor(0, rgbColor(1, 2, 3))
  const rasterImageId = keepPictureData('data:image/png;base64,AAAA')
  const picture = new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId }) })
  const fmtScheme = Object.assign(theme.props.fmtScheme.copy(), { bgFillStyleLst: [picture] })
  theme.props = Object.assign(theme.props.copy(), { fmtScheme }).share()
  const opened = openWorkbook(new XlsyFileWriter(workbook).write())
  // Covers two generations: the workbook from the first payload, and the one from a save of that
  // workbook. Both are compared with the original theme, so a loss that only shows on the second
  // save fails too.
  for (const { theme: read } of [opened, openWorkbook(new XlsyFileWriter(opened).write())]) {
    expect(read.props.isEqual(theme.props)).toBe(true)
  }
})

test('pictures of unreadable controls stay in the saved workbook', () => {
  const picture = placedPicture()
  const coords = new CAnchorCoords({ posX: 0, posY: 0, extX: 9, extY: 9 }).share()
  picture.drawingBase = new DrawingAnchor(picture, { kind: AnchorKind.Absolute, coords })
  const rasterImageId = keepPictureData('data:image/png;base64,AAAA')
  setBlipFill(picture, new CPictureFillSpec({ rasterImageId }))
  const stored = recordList(StoredDrawing, numbered(sheetDrawingNumbers, placedDrawingForms))
  // Bound before the spy replaces the method, so that the mock can write the usual records without
  // calling itself.
  const write = sheetRecords.write.bind(sheetRecords)
  const withDrawing = vi.spyOn(sheetRecords, 'write').mockImplementation((sheet, context) => {
    write(sheet, context)
    const { writer, stream } = context
    // The added list entry holds nothing but the drawing.
    writer.writeItem(SheetRecord.Controls, () =>
      writer.writeItem(listEntry, () => stored.write(stream, storeDrawing(picture, context))),
    )
  })
  const payload = new XlsyFileWriter(testWorkbook()).write()
  withDrawing.mockRestore()
  // The spy is gone by now, so the URL can only come from what was kept on opening.
  const again = new XlsyFileWriter(openWorkbook(payload)).write({ form: 'raw' })
  expect(Buffer.from(again).includes(Buffer.from('data:image/png;base64,AAAA', 'utf16le'))).toBe(true)
})
