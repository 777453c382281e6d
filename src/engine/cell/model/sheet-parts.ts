/** What stands on sheets besides cells, rows and columns: each kind of such things registers here. */
import type { OpenData } from './book/workbook-opening'
import type { Worksheet } from './worksheet'

/** What a sheet and the things on it are called on the copy. */
export interface CopiedNames {
  readonly oldSheetName: string
  readonly newSheetName: string
  /** By the names of the source's tables, in their order. */
  readonly tables: Map<string, string>
  readonly slicers: Map<string, string>
  /** Some slicer got no name, and was left out: the caller tells the user. */
  hasLostSlicer: boolean
}

/** One kind of things that stand on sheets. */
interface SheetPart {
  /**
   * Copies what no change records: undo and redo take the whole copy away and bring it back, and other users' copies are made
   * in the same way. A name that stands in `names` already is to be taken; otherwise the part finds one and adds it.
   */
  copy?(source: Worksheet, target: Worksheet, names: CopiedNames): void
  /** Copies what records its changes itself. The target stands in the workbook by then. */
  copyRecorded?(source: Worksheet, target: Worksheet, names: CopiedNames): void
  /** The sheet has another name, also after undo and redo. Formulas follow by themselves; this is for texts that name it. */
  renamed?(sheet: Worksheet, oldName: string): void
  /** The workbook was read, and all that the sheet names is there. */
  finishOpened?(sheet: Worksheet, data: OpenData): void
  /** The sheet has come to its workbook, or is about to leave it, in undo and redo too. */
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

export function tellPartsOfPlace(sheet: Worksheet, isThere: boolean): void {
  for (const part of sheetParts) part.placed?.(sheet, isThere)
}

export function tellPartsOfName(sheet: Worksheet, oldName: string): void {
  for (const part of sheetParts) part.renamed?.(sheet, oldName)
}
