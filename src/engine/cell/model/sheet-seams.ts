/** What a sheet asks of parts that build on it. Each part registers its answers when it loads. */
import type { CellRectangle } from './cell-rectangle'
import type { Worksheet } from './worksheet'

/** The hash of a password, and how it was made. */
export interface PasswordHash {
  /** The name that files have for it. */
  readonly algorithm: string
  readonly hashValue: string
  readonly saltValue: string
  readonly spinCount: number
}

export interface SheetSeams {
  /** The hashes are compared whole. */
  passwordMatches(password: string, hash: PasswordHash): Promise<boolean>
  /** Undefined when nobody has signed in. */
  getCurrentUserId(): string | undefined
  /** Adds a slicer, with an action of its own; undefined when there are none. */
  addSlicer(sheet: Worksheet, name: string): object | undefined
  /** The cells of each pivot table of the sheet. */
  getPivotRanges(sheet: Worksheet): readonly CellRectangle[]
  /** The cells of each table of the sheet. */
  getTableRanges(sheet: Worksheet): readonly CellRectangle[]
  /** Comments on cells of the range go; this is recorded. */
  removeComments(sheet: Worksheet, range: CellRectangle): void
}

export const sheetSeams: SheetSeams = {
  passwordMatches: async () => false,
  getCurrentUserId: () => undefined,
  addSlicer: () => undefined,
  getPivotRanges: () => [],
  getTableRanges: () => [],
  removeComments() {},
}

export function registerSheetSeams(answers: Partial<SheetSeams>): void {
  Object.assign(sheetSeams, answers)
}
