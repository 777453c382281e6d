/** Loads the code for slicers with the first workbook that contains one, because most workbooks don't. */
import { FrameContent, registerLaterFrameContent } from '../../common/binary/drawing/frame-records'
import { registerLaterRecords } from '../../common/binary/xlsy/later-records'
import { SheetRecord, WorkbookRecord } from '../../common/binary/xlsy/record-numbers'

export const loadSlicers = (): Promise<unknown> =>
  Promise.all([import('../../common/binary/xlsy/slicer-forms'), import('./commands/slicer-commands')])

registerLaterRecords({ sheet: [SheetRecord.Slicers], workbook: [WorkbookRecord.SlicerCaches] }, loadSlicers)
for (const frame of [FrameContent.PivotSlicer, FrameContent.TableSlicer]) registerLaterFrameContent(frame, loadSlicers)
