import type { Workbook } from '../workbook'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** Other cells are filtered, or by other conditions. After the user has filtered: how many of the rows are left. */
    zyl_onFilterInfo: [shownRows?: number, dataRows?: number]
  }
}

export interface NamedTable {
  readonly name: string
}

/** The tables of a workbook tell here what has changed in them, so that formulas follow. */
export class TableCallbacks {
  private readonly workbook: Workbook

  constructor(workbook: Workbook) {
    this.workbook = workbook
  }

  /** The table has another range. */
  changeRefTablePart({ name }: NamedTable): void {
    this.workbook.dependencyGraph.notifyTableChange(name)
  }

  /** A column has another name. */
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
