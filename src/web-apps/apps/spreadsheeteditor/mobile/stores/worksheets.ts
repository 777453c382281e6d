import { makeAutoObservable } from 'mobx'

/** Sheet, for display in tabs and lists. */
interface SheetEntry {
  readonly id: string
  readonly name: string
  /** Index in the workbook, which also counts hidden sheets. */
  readonly index: number
  readonly hidden: boolean
  /** Colour of the tab, as six hex digits. */
  readonly color?: string | undefined
}

export class WorksheetsStore {
  /** All sheets in the order of the workbook, including hidden ones. */
  sheets: readonly SheetEntry[] = []
  activeWorksheet = 0
  /** Actions that the protection of the active sheet forbids, by the names of `wsLockOptions`. */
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

  /** Sets the active sheet by its index in `sheets`. */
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
