import type { Change } from '../../../common/base/history/change'
import { HistoryItem, type HistoryStep } from '../../../common/base/history/history-point'
import { StreamOnlyChange } from '../../../common/base/history/stream-only-changes'
import { platform } from '../../../common/base/platform'
import type { CircleValue } from '../../formula/calculation/recalculation'
import type { CellRectangle } from '../cell-rectangle'
import type { SheetSelection } from '../sheet-selection'
import type { Workbook } from '../workbook'
import type { WorkbookSnapshot } from '../book/workbook-snapshot'
import type { WorkbookItem } from './change-item'
import { ZylCH } from './change-kinds'

/** What is selected on a sheet; without an id on the one that is shown. */
export interface PointSelection {
  readonly sheetId?: string | undefined
  readonly selection: SheetSelection
}

/** What one user action changed in a workbook, and where the user was: the step that undo and redo take. */
export class SheetHistoryPoint implements HistoryStep {
  /** In the order of recording. The first one only says that the action began. */
  readonly items: WorkbookItem[] = []
  /** By the id of a sheet, the smallest range around everything that was touched there. */
  readonly changedRanges = new Map<string, CellRectangle>()
  readonly description: number
  time = platform.now()
  /** What the view answered to "getSelectionState" when the action began. */
  readonly selectionState: unknown
  /** What the workbook's names stood for when the action began. */
  readonly snapshot: WorkbookSnapshot
  /** What formulas that read themselves gave when the action began. */
  readonly circleValues: readonly CircleValue[]
  /** Points with the same one become one. */
  readonly heldStep: object | undefined
  /** The sheet that is shown after undo. */
  undoSheetId: string | undefined
  /** The sheet that is shown after redo; without one it is that of undo. */
  redoSheetId: string | undefined
  selectionBefore: PointSelection | undefined
  selectionRedo: PointSelection | undefined

  constructor(
    description: number,
    { activeSheet, dependencyGraph, eventBus, snapshot }: Workbook,
    heldStep: object | undefined,
  ) {
    this.description = description
    this.heldStep = heldStep
    this.selectionState = eventBus.trigger('getSelectionState')
    this.snapshot = snapshot
    this.circleValues = dependencyGraph.circleValues
    this.undoSheetId = activeSheet?.id
    this.selectionBefore = activeSheet && { sheetId: activeSheet.id, selection: activeSheet.selection.copy() }
    this.selectionRedo = this.selectionBefore
  }

  /** Those of texts and drawings. */
  get changes(): readonly Change[] {
    return this.items.flatMap(item => (item instanceof HistoryItem ? item.change : []))
  }

  get isEmpty(): boolean {
    return this.lastChange === undefined
  }

  /** Names the state of the workbook after the action; undefined when it has changed nothing. */
  get lastChange(): WorkbookItem | undefined {
    return this.items.findLast(isChange)
  }

  /** Takes over what the next action did: undo leads to where this one began, redo to where that one ended. */
  join(next: SheetHistoryPoint): void {
    for (const item of next.items) this.items.push(item)
    for (const [sheetId, range] of next.changedRanges) this.addRange(sheetId, range)
    this.time = next.time
    this.redoSheetId = next.redoSheetId ?? next.undoSheetId
    this.selectionRedo = next.selectionRedo
  }

  addRange(sheetId: string, range: CellRectangle): void {
    const before = this.changedRanges.get(sheetId)
    if (!before?.contains(range)) this.changedRanges.set(sheetId, before?.union(range) ?? range)
  }
}

function isChange(item: WorkbookItem): boolean {
  return item instanceof HistoryItem ? !(item.change instanceof StreamOnlyChange) : item.kind !== ZylCH.Cell.PointStart
}
