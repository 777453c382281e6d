import type { NamedTable } from '../../../cell/model/table-callbacks'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { BinaryCommonReader } from '../../base/records/type-length-records'
import { DifferentialFormats } from './differential-formats'

/** Why a payload is read: to be the open document, to be pasted, or for its cells alone, as those of charts and links are. */
export type ReadPurpose = 'document' | 'paste' | 'data'

/** What the reading of one payload has found so far. */
export class XlsyOpenContext {
  readonly workbook: Workbook
  readonly stream: BinaryStreamReader
  readonly reader: BinaryCommonReader
  readonly purpose: ReadPurpose
  readonly differentialFormats = new DifferentialFormats()
  /** By the numbers that the file gives them. */
  readonly sheetsByFileId = new Map<number, Worksheet>()
  readonly tablesByFileId = new Map<number, NamedTable>()
  private readonly last: (() => void)[] = []

  constructor(workbook: Workbook, stream: BinaryStreamReader, purpose: ReadPurpose) {
    this.workbook = workbook
    this.stream = stream
    this.reader = new BinaryCommonReader(stream)
    this.purpose = purpose
  }

  /** Runs the step when all sheets are there, with their cells. */
  whenRead(step: () => void): void {
    this.last.push(step)
  }

  finish(): void {
    for (const step of this.last) step()
  }
}
