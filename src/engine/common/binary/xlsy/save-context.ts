import { WorkbookMetadata } from '../../../cell/model/cell-metadata'
import { CellRectangle, lastSheetRow } from '../../../cell/model/cell-rectangle'
import type { Workbook } from '../../../cell/model/workbook'
import type { Worksheet } from '../../../cell/model/worksheet'
import { MemoryStream } from '../../base/memory-stream'
import { BinaryCommonWriter } from '../../base/records/type-length-records'
import type { CDocCoreFields } from '../../drawing/format/document-properties'
import { PersonList } from './comments-and-persons'
import { DifferentialFormats } from './differential-formats'
import { SharedStringTable } from './shared-strings'
import { NumberFormatTable, StyleWriteRegistry } from './style-registry'

/** Cells that are being copied. Only what belongs to them is written. */
export interface CopiedSelection {
  readonly sheet: Worksheet
  readonly range: CellRectangle
}

/** Whether hidden rows are left out of a copy, because the sheet is filtered. The remaining rows then close up. */
export function copiesShownRowsOnly({ sheet }: Pick<CopiedSelection, 'sheet'>): boolean {
  return [sheet, ...sheet.tables].some(({ autoFilter }) => autoFilter?.isApplied())
}

/** Format lists that must be saved unchanged, because unread records refer to entries by their index. */
export interface KeptLists {
  readonly differentialFormats: DifferentialFormats['all']
  readonly numberFormats: NumberFormatTable['codes']
}

/** State shared by all writers of one payload. */
export class XlsySaveContext {
  readonly workbook: Workbook
  readonly stream = new MemoryStream()
  readonly writer = new BinaryCommonWriter(this.stream)
  readonly selection: CopiedSelection | undefined
  /** Title, author and other properties of the document. A copy of cells has none, unless the caller gives some. */
  properties: Readonly<CDocCoreFields> | undefined

  readonly strings: SharedStringTable
  readonly styles: StyleWriteRegistry
  readonly differentialFormats: DifferentialFormats
  readonly persons: PersonList
  metadata: Readonly<WorkbookMetadata> | undefined
  /** Id of each sheet in the file, from 1. */
  readonly sheetIds = new Map<Worksheet, number>()
  /** Id of each table in the file, from 1, by the table's name. */
  readonly tableIds = new Map<string, number>()
  /** Position in the payload at which the rows and cells of each sheet begin. */
  readonly sheetDataPositions = new Map<Worksheet, number>()

  constructor(workbook: Workbook, selection?: CopiedSelection, keptLists?: KeptLists) {
    this.workbook = workbook
    this.selection = selection
    this.properties = selection ? undefined : workbook.coreProps.props
    this.metadata = workbook.metadata
    this.persons = new PersonList(workbook)
    this.strings = new SharedStringTable(workbook.sharedStrings)
    const numberFormats = new NumberFormatTable()
    for (const [id, code] of keptLists?.numberFormats ?? []) numberFormats.add(id, code)
    this.styles = new StyleWriteRegistry(numberFormats)
    this.differentialFormats = new DifferentialFormats(keptLists?.differentialFormats)
    for (const sheet of selection ? [selection.sheet] : workbook.sheets) {
      this.sheetIds.set(sheet, this.sheetIds.size + 1)
      for (const { name } of sheet.tables) this.tableIds.set(name, this.tableIds.size + 1)
    }
  }

  /** Sheets that are written: all, or only the one with the copied cells. */
  get sheets(): readonly Worksheet[] {
    return [...this.sheetIds.keys()]
  }

  /** Returns where the cells of `range` are in the payload, or undefined if none of them is copied. */
  rangeInPayload(range: CellRectangle): CellRectangle | undefined {
    const { selection } = this
    if (!selection) return range
    if (!selection.range.intersects(range)) return undefined
    if (!copiesShownRowsOnly(selection)) return range
    const { sheet } = selection
    const { r1: first, r2: last } = selection.range
    const closeUp = (row: number): number =>
      row - sheet.countHiddenRows(first, Math.max(first, Math.min(row, last + 1)))
    // A range of whole columns stays one. Otherwise it would become a range of a million cells.
    const [r1, end] = [closeUp(range.r1), range.r2 === lastSheetRow ? lastSheetRow + 1 : closeUp(range.r2 + 1)]
    return r1 < end ? new CellRectangle(range.c1, r1, range.c2, end - 1, range.absolute) : undefined
  }

  /** Entry of the cell metadata, from 1, that marks dynamic arrays. Added if there is none yet. */
  get dynamicArrayEntry(): number {
    const [known] = this.metadata?.findDynamicArrays() ?? []
    if (known !== undefined) return known
    this.metadata = (this.metadata ?? new WorkbookMetadata()).withDynamicArray()
    return this.dynamicArrayEntry
  }
}
