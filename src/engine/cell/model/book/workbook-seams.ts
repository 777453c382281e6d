/**
 * Functions that workbooks need from modules that build on them. Each of these modules registers its functions when it
 * loads.
 */
import type { CellPosition } from '../sheet-selection'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import type { PivotCacheUser, SheetDrawing, SmartArtShape } from './workbook-drawings'
import type { FindOptions } from './workbook-find'
import type { LinkedBook, PastedSource } from './workbook-links'

interface WorkbookSeams {
  getTableNames(sheet: Worksheet): readonly string[]

  /** Finds the next matching cell of the sheet. With `replaceAll`, all matches are replaced. */
  findInSheet(
    sheet: Worksheet,
    options: Readonly<FindOptions>,
    how: { readonly replaceAll: boolean },
  ): CellPosition | undefined

  /**
   * Returns the sheet that a clipboard text contains, in a workbook of its own, or undefined if the text can't be read.
   */
  readCopiedSheet(payload: string): Worksheet | undefined

  /**
   * Returns the link for cells of the source workbook: its position in the workbook's list, "new" if it has to be
   * created, or undefined if no link is needed.
   */
  findLink(workbook: Workbook, source: PastedSource): number | 'new' | undefined
  createLink(source: PastedSource): LinkedBook | undefined

  getDrawings(workbook: Workbook): readonly SheetDrawing[]
  /** Returns the drawings that depend on the contents of sheets and must be updated when these change. */
  getRefreshedDrawings(workbook: Workbook): readonly SheetDrawing[]
  findSmartArtShape(drawingId: string): SmartArtShape | undefined
  /** Returns the pivot tables and slicers in the order of the sheets. */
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
