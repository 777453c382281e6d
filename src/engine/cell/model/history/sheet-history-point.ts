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

/** Selection on a sheet. Without `sheetId`, it belongs to the active sheet. */
export interface PointSelection {
  readonly sheetId?: string | undefined
  readonly selection: SheetSelection
}

/**
 * Changes made by one user action, with the selections before and after it. Undo and redo always apply a whole point.
 */
export class SheetHistoryPoint implements HistoryStep {
  /** Changes in the order of recording. The first item only marks the start of the action. */
  readonly items: WorkbookItem[] = []
  /** Smallest range around all changed cells of each sheet, by sheet id. */
  readonly changedRanges = new Map<string, CellRectangle>()
  readonly description: number
  time = platform.now()
  /** Result of the event "getSelectionState" when the action began. */
  readonly selectionState: unknown
  /** Names of the workbook that formulas can refer to, as they were when the action began. */
  readonly snapshot: WorkbookSnapshot
  /** Results of circular formulas when the action began. */
  readonly circleValues: readonly CircleValue[]
  /**
   * Object that is the same for all actions of a continuous operation, such as a held button. Consecutive points with
   * the same object are joined.
   */
  readonly heldStep: object | undefined
  /** Id of the sheet that was active when the action began. */
  private readonly firstSheetId: string | undefined
  /** Id of the sheet that is shown after undo. */
  undoSheetId: string | undefined
  /** Whether `undoSheetId` is final. Until then, it is the sheet of the last change. */
  private isUndoSheetKnown = false
  /** Id of the sheet that is shown after redo. If it is undefined, the sheet of undo is shown. */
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
    this.firstSheetId = activeSheet?.id
    this.undoSheetId = this.firstSheetId
    this.selectionBefore = activeSheet && { sheetId: activeSheet.id, selection: activeSheet.selection.copy() }
    this.selectionRedo = this.selectionBefore
  }

  /** Recorded changes of texts and drawings. */
  get changes(): readonly Change[] {
    return this.items.flatMap(item => (item instanceof HistoryItem ? item.change : []))
  }

  get isEmpty(): boolean {
    return this.lastChange === undefined
  }

  /** Last change of the action. It identifies the state of the workbook after it. Undefined if nothing has changed. */
  get lastChange(): WorkbookItem | undefined {
    return this.items.findLast(isChange)
  }

  /**
   * Adds the changes of the next action to this one. Undo then restores the state before both, and redo the state after
   * both.
   */
  join(next: SheetHistoryPoint): void {
    for (const item of next.items) this.items.push(item)
    for (const [sheetId, range] of next.changedRanges) this.addRange(sheetId, range)
    this.time = next.time
    this.redoSheetId = next.redoSheetId ?? next.undoSheetId
    this.selectionRedo = next.selectionRedo
  }

  /**
   * Notes that a sheet was changed. Undo shows the sheet on which the user was when the action began, if it was
   * changed, because changes of other sheets can follow from that. Otherwise it shows the one that was changed last,
   * such as that of a formula that was completed while another sheet was shown.
   */
  noteChangedSheet(sheetId: string): void {
    if (this.isUndoSheetKnown) return
    this.isUndoSheetKnown = sheetId === this.firstSheetId
    this.undoSheetId = sheetId
  }

  /** Sets the sheet that undo shows, whatever is changed later. */
  setUndoSheet(sheetId: string | undefined): void {
    this.undoSheetId = sheetId
    this.isUndoSheetKnown = true
  }

  addRange(sheetId: string, range: CellRectangle): void {
    const before = this.changedRanges.get(sheetId)
    if (!before?.contains(range)) this.changedRanges.set(sheetId, before?.union(range) ?? range)
  }
}

function isChange(item: WorkbookItem): boolean {
  return item instanceof HistoryItem ? !(item.change instanceof StreamOnlyChange) : item.kind !== ZylCH.Cell.PointStart
}
