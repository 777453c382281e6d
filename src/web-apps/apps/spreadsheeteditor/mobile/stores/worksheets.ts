import { makeAutoObservable } from 'mobx'

/** A sheet as tabs and lists show it. */
interface SheetEntry {
  readonly id: string
  readonly name: string
  /** Its place in the workbook. */
  readonly index: number
  readonly hidden: boolean
  /** Six hex digits. */
  readonly color?: string | undefined
}

export class WorksheetsStore {
  /** In the order of the workbook, hidden ones too. */
  sheets: readonly SheetEntry[] = []
  activeWorksheet = 0
  /** What the protection of the active sheet forbids, by the names of `wsLockOptions`. */
  wsProps: Readonly<Record<string, boolean>> = {}
  wsLock = false
  isWorkbookLocked = false

  constructor() {
    makeAutoObservable(this, undefined, { deep: false })
  }

  get visibleSheets(): readonly SheetEntry[] {
    return this.sheets.filter(({ hidden }) => !hidden)
  }

  resetSheets(sheets: readonly SheetEntry[]): void {
    this.sheets = sheets
  }

  /** By the position in the list. */
  setActiveWorksheet(position: number): void {
    this.activeWorksheet = position
  }

  setProtection({ wsLock = false, wsProps = {} }: SheetProtection, isWorkbookLocked: boolean): void {
    this.wsLock = wsLock
    this.wsProps = wsProps
    this.isWorkbookLocked = isWorkbookLocked
  }
}

export interface SheetProtection {
  readonly wsLock?: boolean
  readonly wsProps?: Readonly<Record<string, boolean>>
}

export const storeWorksheets = new WorksheetsStore()
