import { EventBus } from '../../common/base/event-bus'
import { CellStyles } from '../format/cell-styles'
import { DependencyGraph } from '../formula/dependency-graph'
import { FormulaRegistry } from '../formula/formula-registry'
import { OpenCells } from './cells/open-cells'
import { SharedStrings } from './cells/shared-strings'
import { CoEditOffsets } from './co-editing/co-edit-offsets'
import { SheetHistory } from './history/sheet-history'
import type { WorkbookEvents } from './workbook-events'
import { WorkbookSnapshot } from './workbook-snapshot'
import type { Worksheet } from './worksheet'

/** The root of a spreadsheet. */
export class Workbook {
  /** In the order of their tabs; each knows its place. */
  readonly sheets: Worksheet[] = []
  readonly sheetsById = new Map<string, Worksheet>()
  activeSheetIndex = 0
  readonly sharedStrings = new SharedStrings()
  readonly formulaRegistry = new FormulaRegistry()
  readonly openCells = new OpenCells()
  readonly dependencyGraph = new DependencyGraph(this)
  /** The named cell styles. */
  cellStyles = new CellStyles([])
  readonly eventBus: EventBus<WorkbookEvents>
  readonly history = new SheetHistory(this)
  coEditOffsets = new CoEditOffsets()
  isUndoing = false
  isRedoing = false
  /** Other users' changes are being applied. */
  isApplyingCoEditChanges = false

  private lastSnapshot: WorkbookSnapshot | undefined

  /** `passOn` gets the events that are meant for the interface. */
  constructor(passOn?: (name: string, args: readonly unknown[]) => void) {
    this.eventBus = new EventBus(passOn)
  }

  get activeSheet(): Worksheet | undefined {
    return this.sheets[this.activeSheetIndex]
  }

  /** The sheets and names as they are now. */
  get snapshot(): WorkbookSnapshot {
    return (this.lastSnapshot ??= new WorkbookSnapshot(this))
  }

  /** A sheet, a defined name or a table has come, gone or got another name. */
  outdateSnapshot(): void {
    this.lastSnapshot = undefined
  }

  /** Changes are replayed that were recorded before: what follows from them stands in the records too. */
  get isReplaying(): boolean {
    return this.isUndoing || this.isRedoing || this.isApplyingCoEditChanges
  }
}
