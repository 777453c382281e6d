/*
 * Answers every call of the graph contract without tracking a formula: listeners and dirty marks
 * are dropped, and lookups come back empty. The only state is the lock count, which decides
 * whether unlocking goes through `recalculate` or calls back directly.
 */
import type { DependencyGraph as GraphContract, StructureChange } from './dependency-graph-contract'
import type { NameRecord } from './notices'

/**
 * One object serves all structure changes, so its sets must stay empty; `finish` can run any
 * number of times.
 */
const noChange: StructureChange = { formulas: new Set(), splitGroups: new Set(), finish() {} }

/** Counts its locks and calls back. It knows no formulas yet, and nothing is calculated again. */
export class DependencyGraph implements GraphContract {
  private lockCount = 0

  addListener(): void {}
  removeListener(): void {}
  addNameListener(): void {}
  removeNameListener(): void {}

  markCellDirty(): void {}
  markRangeDirty(): void {}
  markNameDirty(): void {}

  recalculate(done?: () => void): void {
    // Runs before `recalculate` returns, whether or not a lock is held.
    done?.()
  }

  lockRecalc(): void {
    this.lockCount++
  }

  unlockRecalc(done?: () => void): void {
    // Counted down before the test: after two locks, the first unlocking leaves 1 and calls back
    // directly, the second reaches 0 and recalculates.
    this.lockCount--
    if (this.lockCount === 0) this.recalculate(done)
    else done?.()
  }

  notifyShift(): StructureChange {
    return noChange
  }

  notifyMove(): StructureChange {
    return noChange
  }

  prepareSheetRename(): StructureChange {
    return noChange
  }

  prepareSheetMove(): StructureChange {
    return noChange
  }

  prepareSheetRemoval(): StructureChange {
    return noChange
  }

  copySheet(): void {}

  queueForParsing(): void {}
  flushReparseQueues(): void {}
  queueRangeRepair(): void {}
  buildAfterOpen(): void {}

  visitCellFormulas(): void {}
  visitNameFormulas(): void {}

  formulasReadingSheet(): ReadonlySet<never> {
    return new Set()
  }

  findName(_name: string, _sheetId: string | undefined): NameRecord | undefined {
    return undefined
  }

  editName(): NameRecord | undefined {
    // By the contract, undefined tells the caller that the name was refused and nothing changed.
    return undefined
  }

  removeName(): void {}

  namesOf(): readonly NameRecord[] {
    return []
  }

  notifyTableChange(): void {}
  notifyTableColumnsRenamed(): void {}
  notifyTableColumnsRemoved(): void {}

  nextTableName(): string {
    return 'Table1'
  }

  nextPivotTableName(): string {
    return 'PivotTable1'
  }
}
