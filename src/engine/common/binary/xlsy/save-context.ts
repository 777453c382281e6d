import type { CellRectangle } from '../../../cell/model/cell-rectangle'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { MemoryStream } from '../../base/memory-stream'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import { DifferentialFormats } from './differential-formats'

/** Cells that are copied: nothing else of the workbook is written. */
export interface CopiedSelection {
  readonly sheet: Worksheet
  readonly range: CellRectangle
}

/** What the writing of one payload has collected so far. */
export class XlsySaveContext {
  readonly workbook: Workbook
  readonly stream = new MemoryStream()
  readonly writer = new BinaryCommonWriter(this.stream)
  readonly selection: CopiedSelection | undefined
  readonly differentialFormats: DifferentialFormats
  /** The numbers that the file gives them, from 1. */
  readonly sheetIds = new Map<Worksheet, number>()
  readonly tableIds = new Map<string, number>()

  constructor(workbook: Workbook, differentialFormats: DifferentialFormats, selection?: CopiedSelection) {
    this.workbook = workbook
    this.differentialFormats = differentialFormats
    this.selection = selection
    const sheets = selection ? [selection.sheet] : workbook.sheets
    for (const sheet of sheets) {
      this.sheetIds.set(sheet, this.sheetIds.size + 1)
      for (const { name } of sheet.tables) this.tableIds.set(name, this.tableIds.size + 1)
    }
  }

  get sheets(): readonly Worksheet[] {
    return [...this.sheetIds.keys()]
  }
}
