import type { NamedTable } from '../../../cell/model/tables/table-callbacks'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { BinaryCommonReader } from '../../base/records/type-length-records'
import type { Person } from './comments-and-persons'
import { DifferentialFormats } from './differential-formats'
import { NumberFormatTable } from './style-registry'

/** Why a payload is read: as the open document, for pasting, or only for its cells, which charts and links need. */
export type ReadPurpose = 'document' | 'paste' | 'data'

/** State shared by all readers of one payload. */
export class XlsyOpenContext {
  readonly workbook: Workbook
  readonly stream: BinaryStreamReader
  readonly reader: BinaryCommonReader
  readonly purpose: ReadPurpose

  /** Number of each text in the workbook, by the text's index in the file. */
  textIds: readonly number[] = []
  /** Id of each cell format in the style cache, by the format's index in the file. */
  formatIds: readonly number[] = []
  readonly numberFormats = new NumberFormatTable()
  readonly differentialFormats = new DifferentialFormats()
  /** Sheets by the ids that they have in the file. */
  readonly sheetsByFileId = new Map<number, Worksheet>()
  /** Tables by the ids that they have in the file. */
  readonly tablesByFileId = new Map<number, NamedTable>()
  /** Authors of comments, by their ids. */
  persons: ReadonlyMap<string, Readonly<Person>> = new Map()
  /** Entries of the cell metadata that mark dynamic arrays. */
  readonly dynamicArrayEntries = new Set<number>()
  /**
   * Whether a record that is saved unchanged refers to entries of the format lists. The saved file must then contain
   * the same lists.
   */
  keepsLists = false
  /** Range of the copied cells in A1 style, if the payload is pasted. */
  pastedRange: string | undefined
  private readonly lastSteps: (() => void)[] = []

  /** Byte ranges of the payload that sheets have read their cells from. */
  private readonly claimed: (readonly [start: number, end: number])[] = []

  constructor(workbook: Workbook, stream: BinaryStreamReader, purpose: ReadPurpose) {
    this.workbook = workbook
    this.stream = stream
    this.reader = new BinaryCommonReader(stream)
    this.purpose = purpose
  }

  /**
   * Marks bytes of the payload as the cells of one sheet. Throws an error if they overlap those of another sheet,
   * because damaged positions could make the same cells be read again and again. Also throws one if the payload is
   * already known to be damaged.
   */
  claimCells(start: number, end: number): void {
    if (this.claimed.some(([from, to]) => start < to && from < end)) this.stream.damaged = true
    this.claimed.push([start, end])
    if (this.stream.damaged) throw new Error('The payload is damaged')
  }

  /** Runs the step once all sheets exist. Their cells may not have been read yet. */
  whenSheetsAreRead(step: () => void): void {
    this.lastSteps.push(step)
  }

  /** Runs the steps that were given to `whenSheetsAreRead`. */
  sheetsAreRead(): void {
    for (const step of this.lastSteps) step()
  }
}
