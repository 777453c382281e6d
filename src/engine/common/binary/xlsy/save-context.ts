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

/** Cells that are copied: of the workbook only what belongs to them is written. */
export interface CopiedSelection {
  readonly sheet: Worksheet
  readonly range: CellRectangle
}

/** Rows that a filter hides are not copied, and the others close up. */
export function copiesShownRowsOnly({ sheet }: Pick<CopiedSelection, 'sheet'>): boolean {
  return [sheet, ...sheet.tables].some(({ autoFilter }) => autoFilter?.isApplied())
}

/** Lists whose places are named by records that are kept as they were read. */
export interface KeptLists {
  readonly differentialFormats: DifferentialFormats['all']
  readonly numberFormats: NumberFormatTable['codes']
}

/** What the writing of one payload has collected so far. */
export class XlsySaveContext {
  readonly workbook: Workbook
  readonly stream = new MemoryStream()
  readonly writer = new BinaryCommonWriter(this.stream)
  readonly selection: CopiedSelection | undefined
  /** What is told of the document: a copy tells nothing unless it is given something. */
  properties: Readonly<CDocCoreFields> | undefined

  readonly strings: SharedStringTable
  readonly styles: StyleWriteRegistry
  readonly differentialFormats: DifferentialFormats
  readonly persons: PersonList
  metadata: Readonly<WorkbookMetadata> | undefined
  /** The numbers that the file gives them, from 1. */
  readonly sheetIds = new Map<Worksheet, number>()
  readonly tableIds = new Map<string, number>()
  /** Where the rows and cells of each sheet begin. */
  readonly sheetDataPositions = new Map<Worksheet, number>()

  constructor(workbook: Workbook, selection?: CopiedSelection, kept?: KeptLists) {
    this.workbook = workbook
    this.selection = selection
    this.properties = selection ? undefined : workbook.coreProps.props
    this.metadata = workbook.metadata
    this.persons = new PersonList(workbook)
    this.strings = new SharedStringTable(workbook.sharedStrings)
    const numberFormats = new NumberFormatTable()
    for (const [id, code] of kept?.numberFormats ?? []) numberFormats.add(id, code)
    this.styles = new StyleWriteRegistry(numberFormats)
    this.differentialFormats = new DifferentialFormats(kept?.differentialFormats)
    for (const sheet of selection ? [selection.sheet] : workbook.sheets) {
      this.sheetIds.set(sheet, this.sheetIds.size + 1)
      for (const { name } of sheet.tables) this.tableIds.set(name, this.tableIds.size + 1)
    }
  }

  get sheets(): readonly Worksheet[] {
    return [...this.sheetIds.keys()]
  }

  /** Where the cells stand in the payload. Undefined when they are left out, since none of them is copied. */
  placeOf(range: CellRectangle): CellRectangle | undefined {
    const { selection } = this
    if (!selection) return range
    if (!selection.range.intersects(range)) return undefined
    if (!copiesShownRowsOnly(selection)) return range
    const { sheet } = selection
    const { r1: first, r2: last } = selection.range
    const closeUp = (row: number): number =>
      row - sheet.countHiddenRows(first, Math.max(first, Math.min(row, last + 1)))
    // What holds for whole columns goes on to the end: as a range, it would be a million cells.
    const [r1, end] = [closeUp(range.r1), range.r2 === lastSheetRow ? lastSheetRow + 1 : closeUp(range.r2 + 1)]
    return r1 < end ? new CellRectangle(range.c1, r1, range.c2, end - 1, range.absolute) : undefined
  }

  /** The entry of the cell metadata, from 1, that marks a dynamic array. */
  get dynamicArrayEntry(): number {
    const [known] = this.metadata?.findDynamicArrays() ?? []
    if (known !== undefined) return known
    this.metadata = (this.metadata ?? new WorkbookMetadata()).withDynamicArray()
    return this.dynamicArrayEntry
  }
}
