/** What a workbook asks of parts that build on it. Each part registers its answers when it loads. */
import type { CellPosition } from '../sheet-selection'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import type { PivotCacheUser, SheetDrawing, SmartArtShape } from './workbook-drawings'
import type { FindOptions } from './workbook-find'
import type { LinkedBook, PastedSource } from './workbook-links'

interface WorkbookSeams {
  getTableNames(sheet: Worksheet): readonly string[]

  /** The next cell of the sheet that is looked for; with `replaceAll` all of them are replaced. */
  findInSheet(
    sheet: Worksheet,
    options: Readonly<FindOptions>,
    how: { readonly replaceAll: boolean },
  ): CellPosition | undefined

  /** The sheet that a payload of the clipboard holds, in a workbook of its own; undefined when it can't be read. */
  readCopiedSheet(payload: string): Worksheet | undefined

  /** Which link cells of that workbook need: the one at a place in the workbook's list, a new one, or none. */
  findLink(workbook: Workbook, source: PastedSource): number | 'new' | undefined
  createLink(source: PastedSource): LinkedBook | undefined

  getDrawings(workbook: Workbook): readonly SheetDrawing[]
  /** Drawings that show something of the sheets, and have to be told when that changes. */
  getRefreshedDrawings(workbook: Workbook): readonly SheetDrawing[]
  findSmartArtShape(drawingId: string): SmartArtShape | undefined
  /** In the order of the sheets. */
  getPivotCacheUsers(workbook: Workbook): readonly PivotCacheUser[]
}

const answersAlone: WorkbookSeams = {
  getTableNames: () => [],
  findInSheet: () => undefined,
  readCopiedSheet: () => undefined,
  findLink: () => undefined,
  createLink: () => undefined,
  getDrawings: () => [],
  getRefreshedDrawings: () => [],
  findSmartArtShape: () => undefined,
  getPivotCacheUsers: () => [],
}

export const workbookSeams: WorkbookSeams = { ...answersAlone }

export function registerWorkbookSeams(answers: Partial<WorkbookSeams>): void {
  Object.assign(workbookSeams, answers)
}
