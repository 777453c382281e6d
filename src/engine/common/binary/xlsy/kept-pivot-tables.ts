import type { Worksheet } from '../../../cell/model/worksheet'

/** A pivot table that couldn't be read, as XML. */
export interface KeptTable {
  readonly cacheId: string
  readonly definition: Uint8Array
}

const tablesOfSheets = new WeakMap<Worksheet, readonly KeptTable[]>()

/** Returns the pivot tables of the sheet that couldn't be read. They are saved again unchanged. */
export const keptTablesOf = (sheet: Worksheet): readonly KeptTable[] => tablesOfSheets.get(sheet) ?? []

export function keepTables(sheet: Worksheet, tables: readonly KeptTable[]): void {
  tablesOfSheets.set(sheet, tables)
}
