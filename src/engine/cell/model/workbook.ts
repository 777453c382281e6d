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
  readonly tableCallbacks = new TableCallbacks(this)
  /** The named cell styles. */
  cellStyles = new CellStyles([])
  readonly tableStyles = new TableStyleSet()
  /** Records its own changes. */
  theme = createDefaultTheme()
  coreProps = new CDocCoreProps()
  appProps: Readonly<CDocAppProps> = new CDocAppProps()
  /** Its dates count from 1904. While the workbook is open, `DateSystemSetting` says the same. */
  uses1904 = false
  /** Of the default font, in pixels: column widths are counted in it. The view measures it. */
  maxDigitWidth = 7
  /** Other documents that formulas refer to by their place here, from 1. */
  readonly externalReferences: WorkbookLink[] = []
  /** By their ids; see `findPivotCache`. */
  readonly pivotCaches = new Map<string, Readonly<PivotCacheDefinition>>()
  slicerCaches: readonly Readonly<SlicerCacheInfo>[] = []
  timelineCaches: readonly Readonly<TimelineCache>[] = []
  /** What may be done to the list of sheets. */
  protection: Readonly<BookProtectionInfo> | undefined
  fileSharing: Readonly<FileSharingInfo> | undefined
  properties: Readonly<WorkbookProperties> = new WorkbookProperties()
  metadata: Readonly<WorkbookMetadata> | undefined
  /** As the document has them. They are kept and written back: nothing of them is run. */
  macros: string | undefined
  readonly customFunctions = new CustomFunctionRegistry(this)
  xmlMaps: readonly Readonly<XmlMap>[] = []
  readonly changedLines = new ChangedLines()
  /** Of the search that goes on, if there is one. */
  findState: FindState | undefined

  readonly eventBus: EventBus<WorkbookEvents>
  readonly history = new SheetHistory(this)
  coEditOffsets: CoEditOffsets = noOffsets
  /** Changes that go out with the next ones, in front of them. */
  heldBackChanges: readonly Pick<SheetHistoryPoint, 'items' | 'description'>[] = []
  /** The workbook as the others have it. */
  sentSnapshot: WorkbookSnapshot | undefined
  isUndoing = false
  isRedoing = false
  /** Other users' changes are being applied. */
  isApplyingCoEditChanges = false

  private lastSnapshot: WorkbookSnapshot | undefined
  private ownCalculationSettings: Readonly<CalculationSettings> = new CalculationSettings().setDefaults().share()

  /** `passOn` gets the events that are meant for the interface. */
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

  /** Makes the sheet the active one; the view follows. */
  showSheet({ index }: Worksheet): void {
    this.activeSheetIndex = index
    this.eventBus.trigger('undoRedoHideSheet', index)
  }

  /** Of cells without a format of their own. */
  get defaultFont(): Readonly<CellFont> {
    return DefaultStyles.font
  }

  /** In any case: two names that differ in nothing else are the same. */
  getWorksheetByName(name: string): Worksheet | undefined {
    const wanted = name.toUpperCase()
    return this.sheets.find(sheet => sheet.name.toUpperCase() === wanted)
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
