import { NameData } from '../../formula/defined-names'
import type { Workbook } from '../workbook'
import { workbookSeams } from './workbook-seams'

interface SheetSnapshot {
  readonly id: string
  readonly name: string
  readonly tableNames: readonly string[]
}

/**
 * All names that formulas can refer to, as they were at some moment. Immutable. A workbook only creates a new snapshot
 * after a name has changed, so all actions in between share one.
 */
export class WorkbookSnapshot {
  readonly sheets: readonly SheetSnapshot[]
  /** Defined names of the workbook and of its sheets. */
  readonly names: readonly NameData[]

  constructor({ sheets, dependencyGraph }: Workbook) {
    this.sheets = sheets.map(sheet => {
      return { id: sheet.id, name: sheet.name, tableNames: workbookSeams.getTableNames(sheet) }
    })
    this.names = dependencyGraph.names.all().map(name => new NameData(name))
  }
}
