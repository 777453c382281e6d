import type { NamedTable } from '../../../cell/model/tables/table-callbacks'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { BinaryCommonReader } from '../../base/records/type-length-records'
import type { Person } from './comments-and-persons'
import { DifferentialFormats } from './differential-formats'
import { NumberFormatTable } from './style-registry'

/** Why a payload is read: to be the open document, to be pasted, or for its cells alone, as those of charts and links are. */
export type ReadPurpose = 'document' | 'paste' | 'data'

/** What the reading of one payload has found so far. */
export class XlsyOpenContext {
  readonly workbook: Workbook
  readonly stream: BinaryStreamReader
  readonly reader: BinaryCommonReader
  readonly purpose: ReadPurpose

  /** The numbers that texts and formats have here, by their places in the file. */
  textIds: readonly number[] = []
  formatIds: readonly number[] = []
  readonly numberFormats = new NumberFormatTable()
  readonly differentialFormats = new DifferentialFormats()
  /** By the numbers that the file gives them. */
  readonly sheetsByFileId = new Map<number, Worksheet>()
  readonly tablesByFileId = new Map<number, NamedTable>()
  /** The authors of comments, by their ids. */
  persons: ReadonlyMap<string, Readonly<Person>> = new Map()
  /** The entries of the cell metadata that mark dynamic arrays. */
  readonly dynamicArrayEntries = new Set<number>()
  /** Some record names places of the lists of formats, and is written as it came: a saved file has the same ones. */
  keepsLists = false
  /** Where the copied cells stood. */
  pastedRange: string | undefined
  private readonly lastSteps: (() => void)[] = []

  private readonly claimed: (readonly [start: number, end: number])[] = []

  constructor(workbook: Workbook, stream: BinaryStreamReader, purpose: ReadPurpose) {
    this.workbook = workbook
    this.stream = stream
    this.reader = new BinaryCommonReader(stream)
    this.purpose = purpose
  }

  /** Each sheet has cells of its own: damaged positions could have the same ones read over and over. */
  claimCells(start: number, end: number): void {
    if (this.claimed.some(([from, to]) => start < to && from < end)) this.stream.damaged = true
    this.claimed.push([start, end])
    if (this.stream.damaged) throw new Error('The payload is damaged')
  }

  /** Runs the step when all sheets are there, but not yet their cells. */
  whenSheetsAreRead(step: () => void): void {
    this.lastSteps.push(step)
  }

  sheetsAreRead(): void {
    for (const step of this.lastSteps) step()
  }
}
