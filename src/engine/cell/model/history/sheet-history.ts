import type { Change } from '../../../common/base/history/change'
import { ChangeRecorder, forEachNewObject } from '../../../common/base/history/change-recorder'
import type { ModelHistory } from '../../../common/base/history/history'
import { findStep, continuesTyping, HistoryItem, type HistoryStep } from '../../../common/base/history/history-point'
import { collectRecalcData, RecalcData, type RecalcEntry } from '../../../common/base/history/recalc-data'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { objectRegistry } from '../../../common/base/object-registry'
import type { EditorHistory } from '../../../common/editor/editor-base'
import type { CircleValue } from '../../formula/calculation/recalculation'
import type { CellRectangle } from '../cell-rectangle'
import { SheetSelection } from '../sheet-selection'
import type { Workbook } from '../workbook'
import { SheetChangeItem, writeItem, type WorkbookItem } from './change-item'
import { ZylCH, type ChangeData, type ChangeKind } from './change-kinds'
import { SheetHistoryPoint, type PointSelection } from './sheet-history-point'
import { rulesOf } from './undo-handlers'
import { replayItems, showPlace, type Replay } from './undo-run'

/** Action that has begun and not ended yet. */
interface OpenAction {
  /** Point of the outermost action. Undefined if nothing is being recorded. */
  readonly point: SheetHistoryPoint | undefined
  /** Number of items in the point when the action began. */
  readonly itemCount: number
}

/** Property of the workbook that is set while changes are replayed. */
type ReplayFlag = 'isUndoing' | 'isRedoing' | 'isApplyingCoEditChanges'

/** Initial size of the stream in bytes. It is small because charts have their own workbooks with few changes. */
const streamCapacity = 65_536
/** Largest number of items in the first of two actions that can be merged into one undo step. */
const maxJoinedItems = 63

/**
 * Undo history of a workbook, with one point per user action. All changes of the workbook are made in `runAction` and
 * recorded with `addChange`. Drawings and texts on sheets record their changes through `ModelHistory`.
 */
export class SheetHistory extends ChangeRecorder implements ModelHistory, EditorHistory {
  readonly workbook: Workbook
  /** Recorded points, the oldest first. Those after `currentIndex` can be redone. */
  points: SheetHistoryPoint[] = []
  /** Index of the last point that isn't undone, or -1 if there is none. */
  currentIndex = -1
  /** Index of the last point whose changes were all sent or saved, or -1 if there is none. */
  sentIndex = -1
  /**
   * Index of the last point that was saved. To find out whether the document has changed since, compare `currentState`
   * with `sentState` instead.
   */
  savedIndex: number | undefined
  /** Nesting depth of calls that turn recording off. Changes are recorded only if it is 0. */
  turnOffCount = 0
  /** Number of actions that have begun and not ended. Inner actions belong to the outermost one. */
  transactionDepth = 0
  heldStep: object | undefined
  /** Description of the action that was undone or redone last. Undefined if there is none. */
  replayedAction: number | undefined
  /** Whether recorded changes are not sent, because every user's copy of the workbook makes them by itself. */
  localOnlyMode = false
  /** Whether recorded changes of drawings need no recalculation. */
  noRecalcMode = false
  recalcData = new RecalcData()
  /**
   * Functions that are called when an action begins and after undo or redo. They can remove what the last action left
   * on the screen.
   */
  readonly stepListeners = new Set<() => void>()

  /** Selection state of the view before the first undo. It is restored when everything was redone. */
  private selectionStateAtTop: unknown
  /** Results of circular formulas before the first undo. */
  private circleValuesAtTop: readonly CircleValue[] = []
  private isRefused = false
  /** Open actions, from the outermost to the innermost. */
  private readonly openActions: OpenAction[] = []
  /** Point of the action that has begun and not ended. */
  private openPoint: SheetHistoryPoint | undefined
  /** Points that could be redone before the open action began. */
  private cutTail: readonly SheetHistoryPoint[] = []
  private lastSent: object | undefined
  /** State before the first point, or undefined if nothing has ever changed. */
  private firstState: object | undefined

  constructor(workbook: Workbook) {
    super(streamCapacity)
    this.workbook = workbook
  }

  isOn(): boolean {
    return this.turnOffCount === 0 && this.currentIndex >= 0
  }

  /** Whether an action has begun and not ended. */
  get isInAction(): boolean {
    return this.openPoint !== undefined
  }

  get inUndoRedo(): boolean {
    return this.workbook.isUndoing || this.workbook.isRedoing
  }

  // Actions

  /** Begins an action. An action inside another one becomes part of it. Returns whether a new undo step was created. */
  startAction(description: number): boolean {
    const isOutermost = this.createPoint(description)
    this.startTransaction()
    const point = this.recordedPoint
    this.openActions.push({ point, itemCount: point?.items.length ?? 0 })
    return isOutermost
  }

  finishAction(): void {
    if (this.openActions.pop()) this.endTransaction({ canRollBack: true })
  }

  removeLastPoint(): void {
    const { point, itemCount = 0 } = this.openActions.at(-1) ?? {}
    if (point) this.takeBack(point, itemCount)
  }

  /** Cancels the whole current action. Its changes are reverted when it ends. */
  refuseAction(): void {
    this.isRefused = true
  }

  /** Creates an undo step. Returns false inside an action, which already has one, and while recording is off. */
  createPoint(description: number = ActionDescription.Unnamed): boolean {
    if (this.turnOffCount > 0 || this.transactionDepth > 0) return false
    this.settleOpenPoint()
    this.joinSteps()
    this.cleanStream(() => [...itemsOf(this.points), ...this.workbook.heldBackChanges.flatMap(({ items }) => items)])
    this.isRefused = false
    if (this.savedIndex !== undefined) this.savedIndex = Math.min(this.savedIndex, this.currentIndex)
    const { workbook } = this
    this.openPoint = new SheetHistoryPoint(description, workbook, this.heldStep)
    this.cutTail = this.cutRedo()
    this.points.push(this.openPoint)
    this.currentIndex++
    this.tellListeners()
    workbook.eventBus.trigger('toggleAutoCorrectOptions', null, true)
    this.addChange(ZylCH.Cell.PointStart, undefined, undefined, undefined)
    return true
  }

  /** Begins a transaction. Until the outermost one ends, no formulas are calculated and no undo steps are created. */
  startTransaction(): void {
    if (this.transactionDepth++ === 0) this.workbook.dependencyGraph.lockRecalc()
  }

  /**
   * Ends a transaction. The end of the outermost one calculates formulas and notifies the view. If `canRollBack` is
   * true, it also reverts a refused action.
   */
  endTransaction({ canRollBack = false } = {}): void {
    if (this.transactionDepth === 0) return
    if (--this.transactionDepth === 0) this.endAction(canRollBack && this.isRefused)
  }

  private endAction(isRefused: boolean): void {
    const { workbook, openPoint } = this
    const changed = this.recordedPoint
    try {
      if (isRefused && openPoint) this.takeBack(openPoint, 0)
      this.settleOpenPoint()
    } finally {
      if (changed) this.refreshAfter([changed])
      const evenWhenClean = workbook.changedLines.finish(workbook)
      workbook.dependencyGraph.unlockRecalc(() => this.tellActionEnd(), { evenWhenClean })
    }
  }

  /** Reverts the items of a point from the index `first` on, and removes them. */
  private takeBack(point: SheetHistoryPoint, first: number): void {
    const items = point.items.splice(first)
    this.withFlag('isUndoing', () => replayItems(this.workbook, items, 'undo'))
    forEachNewObject(items, object => objectRegistry.markNew(object))
    if (!point.lastChange) showPlace(this.workbook, point.selectionBefore?.sheetId, point.selectionBefore)
  }

  /**
   * Closes the open point. If it contains no change, it is removed and the points that could be redone before are
   * restored.
   */
  private settleOpenPoint(): void {
    const { openPoint, cutTail } = this
    this.openPoint = undefined
    this.cutTail = []
    if (!openPoint || openPoint.lastChange) return
    this.points.pop()
    this.currentIndex--
    this.sentIndex = Math.min(this.sentIndex, this.currentIndex)
    this.points.push(...cutTail)
    forEachNewObject(itemsOf(cutTail), object => objectRegistry.markKnown(object))
  }

  /** Notifies the view that an action has ended, so that it updates itself. */
  private tellActionEnd(): void {
    const { eventBus } = this.workbook
    eventBus.trigger('EndTransactionCheckSize')
    eventBus.trigger('updateCellWatches')
    eventBus.trigger('zyl_onUserActionEnd')
  }

  // Recording

  /** Whether changes are being recorded. */
  canAdd(): boolean {
    return this.isOn()
  }

  /**
   * Records a change. `range` contains the changed cells, which views draw again. Without `sheetId`, the change belongs
   * to the workbook.
   */
  addChange<Data extends ChangeData>(
    kind: ChangeKind<Data>,
    sheetId: string | undefined,
    range: CellRectangle | undefined,
    data: NoInfer<Data>,
    { isLocalOnly = this.localOnlyMode } = {},
  ): void {
    const { onlyOnUndo = false, isLocalOnly: isNeverSent = onlyOnUndo } = rulesOf(kind)
    if (!this.canAdd()) return
    const item = new SheetChangeItem(kind, sheetId, range, data, isLocalOnly || isNeverSent)
    const point = this.prepareForItem()
    if (!item.isLocalOnly) writeItem(this.stream, item)
    if (sheetId !== undefined) {
      if (range) point.addRange(sheetId, range)
      // Resulting changes on other sheets have no influence on the sheet that undo shows.
      if (!item.isLocalOnly) point.noteChangedSheet(sheetId)
    }
    point.items.push(item)
  }

  add(change: Change): void {
    change.prepareForAdd?.()
    if (!this.canAdd()) return
    const { items } = this.prepareForItem()
    if (this.localOnlyMode) items.push(new HistoryItem(change, 0, 0, !this.noRecalcMode))
    else this.record(change, items)
  }

  /**
   * Number of items that the current action has recorded, including the one that marks its start. 0 if nothing is being
   * recorded.
   */
  get itemCount(): number {
    return this.recordedPoint?.items.length ?? 0
  }

  /** Runs a step and moves the changes that it records in front of those from index `itemIndex` on. */
  recordAt(itemIndex: number, step: () => void): void {
    const items = this.recordedPoint?.items
    const { length = 0 } = items ?? {}
    step()
    if (!items || items.length === length) return
    const later = items.splice(itemIndex, length - itemIndex)
    for (const item of later) items.push(item)
  }

  private prepareForItem(): SheetHistoryPoint {
    if (this.currentIndex < this.points.length - 1) this.cutRedo()
    this.sentIndex = Math.min(this.sentIndex, this.currentIndex - 1)
    return this.points[this.currentIndex]!
  }

  protected writeNewItem(change: Change): HistoryItem {
    const needsRecalc = !this.noRecalcMode && (change.needsRecalc?.() ?? true)
    const item = new HistoryItem(change, 0, 0, needsRecalc)
    writeItem(this.stream, item)
    return item
  }

  private cutRedo(): SheetHistoryPoint[] {
    const cut = this.points.splice(this.currentIndex + 1)
    forEachNewObject(itemsOf(cut), object => objectRegistry.markNew(object))
    this.sentIndex = Math.min(this.sentIndex, this.currentIndex)
    return cut
  }

  // Selection after undo and redo

  private get recordedPoint(): SheetHistoryPoint | undefined {
    return this.isOn() ? this.points[this.currentIndex] : undefined
  }

  /** Sets the selection after undo. If `range` is undefined, undo doesn't change the selection. */
  setPointSelection(range: CellRectangle | undefined): void {
    const point = this.recordedPoint
    if (point) point.selectionBefore = selectionOf(range)
  }

  /** Sets the selection after redo. Without it, redo selects the same cells as undo. */
  setPointSelectionRedo(selected: CellRectangle | SheetSelection): void {
    const point = this.recordedPoint
    if (point) point.selectionRedo = selectionOf(selected)
  }

  getPointSelection(): CellRectangle | undefined {
    return this.recordedPoint?.selectionBefore?.selection.activeRange
  }

  /** Sets the sheet that undo of the current action shows, instead of one that was changed. */
  setPointUndoSheet(sheetId: string | undefined): void {
    this.recordedPoint?.setUndoSheet(sheetId)
  }

  setPointRedoSheet(sheetId: string | undefined): void {
    const point = this.recordedPoint
    if (point) point.redoSheetId = sheetId
  }

  // Undo and redo

  canUndo(): boolean {
    return (
      this.transactionDepth === 0 && (this.currentIndex > 0 || this.points[this.currentIndex]?.lastChange !== undefined)
    )
  }

  canRedo(): boolean {
    return this.transactionDepth === 0 && this.currentIndex < this.points.length - 1
  }

  /** Undoes the last action, or all of them. Returns false if there is nothing to undo. */
  undo({ all = false } = {}): boolean {
    if (!this.canUndo()) return false
    this.settleOpenPoint()
    this.joinSteps()
    if (!this.canRedo()) {
      this.selectionStateAtTop = this.workbook.eventBus.trigger('getSelectionState')
      this.circleValuesAtTop = this.workbook.dependencyGraph.circleValues
    }
    const undone = this.points.slice(all ? 0 : this.currentIndex, this.currentIndex + 1)
    const first = undone[0]!
    this.travel('undo', undone.reverse(), () => {
      showPlace(this.workbook, first.undoSheetId, first.selectionBefore)
      return first.selectionState
    })
    return true
  }

  /** Repeats the next action. Returns false if there is nothing to redo. */
  redo(): boolean {
    const point = this.canRedo() ? this.points[this.currentIndex + 1] : undefined
    if (!point) return false
    this.travel('redo', [point], () => {
      showPlace(this.workbook, point.redoSheetId ?? point.undoSheetId, point.selectionRedo)
      // This can't use `canRedo`, which returns false during a replay.
      if (this.currentIndex === this.points.length - 1) return this.selectionStateAtTop
      this.workbook.eventBus.trigger('leaveDrawings', point.selectionState)
      return undefined
    })
    return true
  }

  /**
   * Replays points in one direction. `show` selects the cells that belong to the resulting state, and returns the
   * selection state that the view has to restore.
   */
  private travel(direction: Replay, points: readonly SheetHistoryPoint[], show: () => unknown): void {
    const { workbook } = this
    workbook.eventBus.trigger('toggleAutoCorrectOptions', null, true)
    this.replay(direction === 'undo' ? 'isUndoing' : 'isRedoing', () => {
      for (const { items, description } of points) {
        replayItems(workbook, items, direction)
        this.replayedAction = description
        this.currentIndex += direction === 'undo' ? -1 : 1
      }
      const next = this.points[this.currentIndex + 1]
      workbook.dependencyGraph.restoreCircles(next ? next.circleValues : this.circleValuesAtTop)
      const selectionState = show()
      if (selectionState !== undefined) workbook.eventBus.trigger('setSelectionState', selectionState)
      this.refreshAfter(points)
    })
    this.tellListeners()
  }

  /** Runs a step that applies changes of other users. Undone actions can't be redone afterwards. */
  applyChanges(step: () => void): void {
    this.settleOpenPoint()
    this.cutRedo()
    this.replay('isApplyingCoEditChanges', step)
  }

  /** Replays changes, then calculates formulas and notifies the view. */
  private replay(flag: ReplayFlag, step: () => void): void {
    const { dependencyGraph } = this.workbook
    dependencyGraph.lockRecalc()
    try {
      this.withFlag(flag, step)
    } finally {
      const evenWhenClean = this.workbook.changedLines.finish(this.workbook)
      this.withoutRecording(() => dependencyGraph.unlockRecalc(() => this.tellActionEnd(), { evenWhenClean }))
    }
  }

  private withFlag(flag: ReplayFlag, step: () => void): void {
    this.workbook[flag] = true
    // This makes all actions inside `step` inner actions.
    this.transactionDepth++
    try {
      this.withoutRecording(step)
    } finally {
      this.transactionDepth--
      this.workbook[flag] = false
    }
  }

  /** Runs a step without recording its changes, so that they can't be undone. */
  withoutRecording<Result>(step: () => Result): Result {
    this.turnOffCount++
    try {
      return step()
    } finally {
      this.turnOffCount--
    }
  }

  private tellListeners(): void {
    for (const listener of this.stepListeners) listener()
  }

  // Effects of changes

  addRecalcData(entry: RecalcEntry): void {
    this.recalcData.add(entry)
  }

  /**
   * Returns the collected data for the recalculation. Texts on sheets are laid out separately, so no document with
   * paragraphs has to be updated.
   */
  getRecalcData(): RecalcData {
    this.recalcData.refreshDerived(undefined)
    return this.recalcData
  }

  resetRecalcIndex(): void {
    this.recalcData = this.recalcData.next()
  }

  /** Makes the view draw the changed cells again, and marks derived data of changed drawings for their next layout. */
  private refreshAfter(points: readonly SheetHistoryPoint[]): void {
    const { workbook } = this
    for (const { items, changedRanges } of points) {
      for (const [sheetId, range] of changedRanges) workbook.eventBus.trigger('cleanCellCache', sheetId, [range], true)
      for (const item of items) {
        if (!(item instanceof SheetChangeItem) && item.needsRecalc) collectRecalcData(item.change)
      }
    }
    this.getRecalcData()
    this.resetRecalcIndex()
  }

  // Sent changes

  /**
   * Last change that isn't undone. It identifies the current state of the workbook. Undefined if nothing has ever
   * changed.
   */
  get currentState(): object | undefined {
    for (let index = this.currentIndex; index >= 0; index--) {
      const state = this.points[index]?.lastChange
      if (state) return state
    }
    return this.firstState
  }

  /** State that was last sent or saved. */
  get sentState(): object | undefined {
    return this.lastSent
  }

  set sentState(state: object | undefined) {
    this.lastSent = state
    this.savedIndex = this.points.findLastIndex(({ lastChange }) => lastChange !== undefined && lastChange === state)
    this.sentIndex = this.savedIndex
  }

  /** Points that other users haven't received yet. */
  get unsentPoints(): readonly SheetHistoryPoint[] {
    return this.points.slice(this.sentIndex + 1, this.currentIndex + 1)
  }

  /**
   * Merges the last two points if the first one has few changes, all their changes belong to the same group of kinds,
   * and the rules of each change allow it after the one before.
   */
  mergeLastPoints(): void {
    this.joinLastPoints((first, second) => {
      return first.items.length <= maxJoinedItems && canJoin([...first.items, ...second.items])
    })
  }

  /**
   * Merges the last two points if they belong to the same held step, or if the second continues typing where the first
   * has ended.
   */
  private joinSteps(): void {
    this.joinLastPoints((first, second) => {
      const isHeld = second.heldStep !== undefined && second.heldStep === first.heldStep
      return isHeld || continuesTyping(first, second)
    })
  }

  getStep(back: number): HistoryStep | undefined {
    return findStep(this.points, this.currentIndex, back)
  }

  /** Whether a continuous operation is only partly applied, because some of its actions were undone. */
  get isInHeldStep(): boolean {
    const heldStep = this.points[this.currentIndex + 1]?.heldStep
    return heldStep !== undefined && this.points[this.currentIndex]?.heldStep === heldStep
  }

  /**
   * Merges the last two points if `belongTogether` returns true. This isn't possible if only the first one was sent.
   */
  private joinLastPoints(belongTogether: (first: SheetHistoryPoint, second: SheetHistoryPoint) => boolean): void {
    const last = this.points.length - 1
    const second = this.points[last]
    const first = this.points[last - 1]
    if (!first || !second || this.currentIndex !== last || this.sentIndex === last - 1) return
    if (!belongTogether(first, second)) return
    first.join(second)
    this.points.pop()
    if (this.savedIndex !== undefined && this.savedIndex >= last - 1) this.savedIndex = last - 2
    if (this.sentIndex === last) this.sentIndex--
    this.currentIndex--
  }

  /** Removes all undo steps. The workbook itself doesn't change. */
  clear(): void {
    this.firstState = this.currentState
    this.points = []
    this.cutTail = []
    this.openPoint = undefined
    this.currentIndex = this.sentIndex = -1
    this.savedIndex = undefined
  }
}

function canJoin(items: readonly WorkbookItem[]): boolean {
  return items.every((item, i) => {
    const previous = items[i - 1]
    if (item instanceof HistoryItem) return false
    if (!previous) return true
    if (previous instanceof HistoryItem || previous.kind.handler !== item.kind.handler) return false
    return rulesOf(item.kind).canMerge?.(previous.data, item.data) ?? false
  })
}

function selectionOf(selected: CellRectangle | SheetSelection | undefined): PointSelection | undefined {
  if (!selected) return undefined
  if (selected instanceof SheetSelection) return { selection: selected.copy() }
  const selection = new SheetSelection()
  selection.reset(selected)
  return { selection }
}

function* itemsOf(points: readonly SheetHistoryPoint[]): Iterable<WorkbookItem> {
  for (const { items } of points) yield* items
}
