import { EventBus } from '../../common/base/event-bus'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { CDocAppProps, CDocCoreProps } from '../../common/drawing/format/document-properties'
import type { CellFont } from '../format/cell-font'
import { CellStyles } from '../format/cell-styles'
import { DefaultStyles } from '../format/style-cache'
import { DependencyGraph } from '../formula/calculation/dependency-graph'
import { FormulaRegistry } from '../formula/formula-registry'
import { CalculationSettings } from './calculation-settings'
import type { WorkbookMetadata } from './cell-metadata'
import { ChangedLines } from './lines/changed-lines'
import { OpenCells } from './cells/open-cells'
import { SharedStrings } from './cells/shared-strings'
import { CustomFunctionRegistry } from './custom-functions'
import { noOffsets, type CoEditOffsets } from './co-editing/co-edit-offsets'
import { SheetHistory } from './history/sheet-history'
import type { SheetHistoryPoint } from './history/sheet-history-point'
import type { BookProtectionInfo } from './protection/book-protection-info'
import type { FileSharingInfo } from './protection/file-sharing-info'
import { TableStyleSet } from './tables/table-styles'
import { TableCallbacks } from './tables/table-callbacks'
import type { PivotCacheDefinition } from '../pivot/cache/pivot-cache'
import type { SlicerCacheInfo } from '../pivot/slicer/slicer-records'
import type { TimelineCache } from './timelines'
import type { WorkbookEvents } from './book/workbook-events'
import type { FindState } from './book/workbook-find'
import type { WorkbookLink } from './book/workbook-links'
import { WorkbookProperties } from './book/workbook-properties'
import { WorkbookSnapshot } from './book/workbook-snapshot'
import type { Worksheet } from './worksheet'
import type { XmlMap } from './xml-map'

/** Root object of an open spreadsheet. */
export class Workbook {
  /** Sheets in the order of their tabs. The `index` of each sheet is its position here. */
  readonly sheets: Worksheet[] = []
  readonly sheetsById = new Map<string, Worksheet>()
  activeSheetIndex = 0
  readonly sharedStrings = new SharedStrings()
  readonly formulaRegistry = new FormulaRegistry()
  readonly openCells = new OpenCells()
  readonly dependencyGraph = new DependencyGraph(this)
  readonly tableCallbacks = new TableCallbacks(this)
  cellStyles = new CellStyles([])
  readonly tableStyles = new TableStyleSet()
  /** Theme of the workbook. It records its changes itself. */
  theme = createDefaultTheme()
  coreProps = new CDocCoreProps()
  appProps: Readonly<CDocAppProps> = new CDocAppProps()
  /**
   * Whether dates count from 1904 instead of 1900. While the workbook is open, `DateSystemSetting` has the same value.
   */
  uses1904 = false
  /** Whether the workbook only contains what was copied. Its charts can then show cells that are missing. */
  isExcerpt = false
  /** Width of the widest digit in the default font, in pixels. Column widths are measured in it. */
  maxDigitWidth = 7
  /** Links to other documents. Formulas refer to them by their position here, counted from 1. */
  readonly externalReferences: WorkbookLink[] = []
  /** Pivot caches by id. Use `findPivotCache` to look one up. */
  readonly pivotCaches = new Map<string, Readonly<PivotCacheDefinition>>()
  slicerCaches: readonly Readonly<SlicerCacheInfo>[] = []
  timelineCaches: readonly Readonly<TimelineCache>[] = []
  /** Protection of the workbook's sheets, windows and revisions, or undefined. */
  protection: Readonly<BookProtectionInfo> | undefined
  fileSharing: Readonly<FileSharingInfo> | undefined
  properties: Readonly<WorkbookProperties> = new WorkbookProperties()
  metadata: Readonly<WorkbookMetadata> | undefined
  /** Macros as the document stores them. They are kept and written back, but never run. */
  macros: string | undefined
  readonly customFunctions = new CustomFunctionRegistry(this)
  xmlMaps: readonly Readonly<XmlMap>[] = []
  readonly changedLines = new ChangedLines()
  /** State of the current search, or undefined. */
  findState: FindState | undefined

  readonly eventBus: EventBus<WorkbookEvents>
  readonly history = new SheetHistory(this)
  coEditOffsets: CoEditOffsets = noOffsets
  /** Changes that were held back. They are sent to other users before all newer changes. */
  heldBackChanges: readonly Pick<SheetHistoryPoint, 'items' | 'description'>[] = []
  /** State of the workbook that the other users know. */
  sentSnapshot: WorkbookSnapshot | undefined
  isUndoing = false
  isRedoing = false
  /** Whether changes of other users are being applied. */
  isApplyingCoEditChanges = false

  private lastSnapshot: WorkbookSnapshot | undefined
  private ownCalculationSettings: Readonly<CalculationSettings> = new CalculationSettings().setDefaults().share()

  /** `passOn` receives the events that are meant for the user interface. */
  constructor(passOn?: (name: string, args: readonly unknown[]) => void) {
    this.eventBus = new EventBus(passOn)
  }

  get activeSheet(): Worksheet | undefined {
    return this.sheets[this.activeSheetIndex]
  }

  get calculationSettings(): Readonly<CalculationSettings> {
    return this.ownCalculationSettings
  }

  set calculationSettings(settings: Readonly<CalculationSettings>) {
    this.ownCalculationSettings = settings.share()
    this.dependencyGraph.iteration = settings.iteration
  }

  /** Makes the sheet the active one and notifies the view. */
  showSheet({ index }: Worksheet): void {
    this.activeSheetIndex = index
    this.eventBus.trigger('undoRedoHideSheet', index)
  }

  /** Font of cells without a format of their own. */
  get defaultFont(): Readonly<CellFont> {
    return DefaultStyles.font
  }

  /** Finds a sheet by its name. Upper and lower case make no difference. */
  getWorksheetByName(name: string): Worksheet | undefined {
    const upperCaseName = name.toUpperCase()
    return this.sheets.find(sheet => sheet.name.toUpperCase() === upperCaseName)
  }

  /** Names of the current sheets, tables and defined names. */
  get snapshot(): WorkbookSnapshot {
    return (this.lastSnapshot ??= new WorkbookSnapshot(this))
  }

  /** Must be called when a sheet, a defined name or a table has been added, removed or renamed. */
  outdateSnapshot(): void {
    this.lastSnapshot = undefined
  }

  /**
   * Whether recorded changes are being replayed, by undo, redo or for another user. Their consequences are in the
   * records too, so they must not be triggered again.
   */
  get isReplaying(): boolean {
    return this.isUndoing || this.isRedoing || this.isApplyingCoEditChanges
  }
}
