/** Registry of the parts of a sheet other than cells, rows and columns, such as tables and slicers. */
import type { OpenData } from './book/workbook-opening'
import type { Worksheet } from './worksheet'

/** Names of a copied sheet and of its tables and slicers. */
export interface CopiedNames {
  readonly oldSheetName: string
  readonly newSheetName: string
  /** New table names by the names of the source's tables, in the order of these tables. */
  readonly tables: Map<string, string>
  /** New slicer names by the names of the source's slicers. */
  readonly slicers: Map<string, string>
  /** Whether a slicer was left out because it couldn't be copied. The caller informs the user. */
  hasLostSlicer: boolean
}

/** Callbacks for one kind of sheet part, such as tables. */
interface SheetPart {
  /**
   * Copies data for which no changes are recorded. Undo and redo remove and restore the whole copy, and other users'
   * copies are made in the same way. If `names` already has a new name for something, the copy gets that name.
   * Otherwise this function chooses one and adds it.
   */
  copy?(source: Worksheet, target: Worksheet, names: CopiedNames): void
  /** Copies data whose changes are recorded. Called when the target is already in the workbook. */
  copyRecorded?(source: Worksheet, target: Worksheet, names: CopiedNames): void
  /**
   * Called when the sheet has been renamed, also by undo and redo. Formulas are updated elsewhere; this is for other
   * texts that contain the name.
   */
  renamed?(sheet: Worksheet, oldName: string): void
  /** Called when the whole workbook has been read, so that everything that the sheet refers to exists. */
  finishOpened?(sheet: Worksheet, data: OpenData): void
  /** Called when the formulas of an opened workbook have been calculated. Changes are not recorded. */
  calculatedAfterOpen?(sheet: Worksheet): void
  /** Called after the sheet has been added to its workbook and before it is removed, also in undo and redo. */
  placed?(sheet: Worksheet, isThere: boolean): void
}

const sheetParts: SheetPart[] = []

export function registerSheetPart(part: SheetPart): void {
  sheetParts.push(part)
}

export function copyParts(source: Worksheet, target: Worksheet, names: CopiedNames): void {
  for (const part of sheetParts) part.copy?.(source, target, names)
}

export function copyRecordedParts(source: Worksheet, target: Worksheet, names: CopiedNames): void {
  for (const part of sheetParts) part.copyRecorded?.(source, target, names)
}

export function finishOpenedParts(sheet: Worksheet, data: OpenData): void {
  for (const part of sheetParts) part.finishOpened?.(sheet, data)
}

export function tellPartsOfCalculation(sheet: Worksheet): void {
  for (const part of sheetParts) part.calculatedAfterOpen?.(sheet)
}

export function tellPartsOfPlace(sheet: Worksheet, isThere: boolean): void {
  for (const part of sheetParts) part.placed?.(sheet, isThere)
}

export function tellPartsOfName(sheet: Worksheet, oldName: string): void {
  for (const part of sheetParts) part.renamed?.(sheet, oldName)
}
