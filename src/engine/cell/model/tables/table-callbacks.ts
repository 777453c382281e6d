import type { Workbook } from '../workbook'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Called when the filtered cells or the conditions of a filter have changed. After the user has filtered,
     * `shownRows` of `dataRows` rows are left.
     */
    zyl_onFilterInfo: [shownRows?: number, dataRows?: number]
  }
}

export interface NamedTable {
  readonly name: string
}

/** Informs the formulas of a workbook about changes of its tables. */
export class TableCallbacks {
  private readonly workbook: Workbook

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  /** Called when a table was added, changed or removed. */
  changeRefTablePart({ name }: NamedTable): void {
    this.workbook.dependencyGraph.notifyTableChange(name)
  }

  /** Called when columns of a table were renamed. */
  changeColumnTablePart({ name }: NamedTable): void {
    this.workbook.dependencyGraph.notifyTableColumnsRenamed(name)
  }

  deleteColumnTablePart(tableName: string, columnNames: Iterable<string>): void {
    this.workbook.dependencyGraph.notifyTableColumnsRemoved(tableName, new Set(columnNames))
  }

  onFilterInfo(): void {
    this.workbook.eventBus.trigger('zyl_onFilterInfo')
  }
}
