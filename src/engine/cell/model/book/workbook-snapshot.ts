import { NameData } from '../../formula/defined-names'
import type { Workbook } from '../workbook'
import { workbookSeams } from './workbook-seams'

interface SheetSnapshot {
  readonly id: string
  readonly name: string
  readonly tableNames: readonly string[]
}

/**
 * What formulas know of a workbook by name, as it was at some moment. It never changes; a workbook makes a new one only after
 * a name has changed, so that the actions in between share it.
 */
export class WorkbookSnapshot {
  readonly sheets: readonly SheetSnapshot[]
  /** Defined names, of the workbook and of its sheets. */
  readonly names: readonly NameData[]

  constructor({ sheets, dependencyGraph }: Workbook) {
    this.sheets = sheets.map(sheet => {
      return { id: sheet.id, name: sheet.name, tableNames: workbookSeams.getTableNames(sheet) }
    })
    this.names = dependencyGraph.names.all().map(name => new NameData(name))
  }
}
