import type { Change } from '../../../common/base/history/change'
import { ChangeRecorder, forEachNewObject } from '../../../common/base/history/change-recorder'
import type { ModelHistory } from '../../../common/base/history/history'
import { findStep, goesOnTyping, HistoryItem, type HistoryStep } from '../../../common/base/history/history-point'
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

/** What the editor of a workbook adds to its history. */
interface SheetHistoryHooks {
  /** An action has changed something for the first time. */
  firstChange?(): void
  /** Does what was put off, as part of the action that ends. */
  finishPendingWork?(): void
  /** While it is there, several actions belong together. It is called at the end of each, in place of showing it. */
  endGroupedAction?(): void
}

/** An action that has begun and not ended. */
interface OpenAction {
  /** That of the outermost one; missing while nothing is recorded. */
  readonly point: SheetHistoryPoint | undefined
  /** How many items the point had when the action began. */
  readonly itemCount: number
}

/** What tells the model that changes are replayed, and how. */
type ReplayFlag = 'isUndoing' | 'isRedoing' | 'isApplyingCoEditChanges'

/** Charts have workbooks of their own, and few changes in them. */
const streamCapacity = 65_536
/** Two actions become one step of undo only while the first has at most so many items. */
const maxJoinedItems = 63

/**
 * The undo history of a workbook, grouped by user action. Whatever changes the workbook runs in `runAction` and records its
 * changes with `addChange`; drawings and texts on sheets add changes of their own through `ModelHistory`.
 */
export class SheetHistory extends ChangeRecorder implements ModelHistory, EditorHistory {
  readonly workbook: Workbook
  /** Oldest first. Those above `currentIndex` can be redone. */
  points: SheetHistoryPoint[] = []
  /** Of the last point that holds; -1 when there is none. */
  currentIndex = -1
  /** Of the last point of which everything was sent or saved; -1 when there is none. */
  sentIndex = -1
  /** Of the point up to which the document was saved. Whether it has changed since, `currentState` tells. */
  savedIndex: number | undefined
  /** Above 0 nothing is recorded. */
  turnOffCount = 0
  /** How many actions are inside each other. They belong to the outermost one. */
  transactionDepth = 0
  heldStep: object | undefined
  /** While true, what is recorded is not sent: every user's copy makes these changes by itself. */
  localOnlyMode = false
  /** While true, what drawings record needs no recalculation. */
  noRecalcMode = false
  recalcData = new RecalcData()
  hooks: SheetHistoryHooks = {}
  /** Called when an action begins and after an undo or redo: what the last action left on the screen is out of date. */
  readonly stepListeners = new Set<() => void>()

  /** What the view answered when the last point was undone: it comes back when everything is redone. */
  private selectionStateAtTop: unknown
  /** What formulas that read themselves gave then. */
  private circleValuesAtTop: readonly CircleValue[] = []
  private isRefused = false
  /** From the outermost to the innermost. */
  private readonly openActions: OpenAction[] = []
  /** Of the action that has begun and not ended. */
  private openPoint: SheetHistoryPoint | undefined
  /** What could be redone before that action. */
  private cutTail: readonly SheetHistoryPoint[] = []
  private lastSent: object | undefined
  /** The state before the first point; undefined before the first change of all. */
  private firstState: object | undefined

  constructor(workbook: Workbook) {
    super(streamCapacity)
    this.workbook = workbook
  }

  isOn(): boolean {
    return this.turnOffCount === 0 && this.currentIndex >= 0
  }

  get inUndoRedo(): boolean {
    return this.workbook.isUndoing || this.workbook.isRedoing
  }

  // Actions

  /** Begins an action, or a part of the outermost one. Answers whether a step was opened. */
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

  /** The whole action may not happen: what it has changed is taken back at its end. */
  refuseAction(): void {
    this.isRefused = true
  }

  /** Opens an undo step. False inside an action, whose step goes on, and while recording is off. */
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

  /** Until the end of the outermost transaction no formula is calculated and no undo step is opened. */
  startTransaction(): void {
    if (this.transactionDepth++ === 0) this.workbook.dependencyGraph.lockRecalc()
  }

  /** The outermost end calculates and tells the view. With `canRollBack` an action that was refused is taken back there. */
  endTransaction({ canRollBack = false } = {}): void {
    if (this.transactionDepth === 0) return
    try {
      if (this.transactionDepth === 1) this.hooks.finishPendingWork?.()
    } finally {
      if (--this.transactionDepth === 0) this.endAction(canRollBack && this.isRefused)
    }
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

  /** Takes back the items from `first` on. */
  private takeBack(point: SheetHistoryPoint, first: number): void {
    const items = point.items.splice(first)
    this.withFlag('isUndoing', () => replayItems(this.workbook, items, 'undo'))
    forEachNewObject(items, object => objectRegistry.markNew(object))
    if (!point.lastChange) showPlace(this.workbook, point.selectionBefore?.sheetId, point.selectionBefore)
  }

  /** The open point stays if it holds a change. Otherwise everything is as if it had not been opened. */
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

  /** The view brings itself up to date. */
  private tellActionEnd(): void {
    const { eventBus } = this.workbook
    const { endGroupedAction } = this.hooks
    if (!endGroupedAction) eventBus.trigger('EndTransactionCheckSize')
    eventBus.trigger('updateCellWatches')
    eventBus.trigger('zyl_onUserActionEnd')
    endGroupedAction?.()
  }

  // Recording

  /** What changes now is recorded. */
  canAdd(): boolean {
    return this.isOn()
  }

  /**
   * Records a change. `range` are the cells that it touches; views draw them anew. A change without a sheet belongs to the
   * workbook.
   */
  addChange<Data extends ChangeData>(
    kind: ChangeKind<Data>,
    sheetId: string | undefined,
    range: CellRectangle | undefined,
    data: NoInfer<Data>,
    { isLocalOnly = this.localOnlyMode } = {},
  ): void {
    const { onlyOnUndo = false } = rulesOf(kind)
    if (!this.canAdd()) return
    const item = new SheetChangeItem(kind, sheetId, range, data, isLocalOnly || onlyOnUndo)
    const point = this.prepareForItem()
    if (!item.isLocalOnly) writeItem(this.stream, item)
    if (sheetId !== undefined) {
      if (range) point.addRange(sheetId, range)
      // What follows on other sheets does not lead undo there.
      if (!item.isLocalOnly) point.undoSheetId = sheetId
    }
    this.tellFirstChange(point.items.push(item) - 1)
  }

  add(change: Change): void {
    change.prepareForAdd?.()
    if (!this.canAdd()) return
    const { items } = this.prepareForItem()
    const { length } = items
    if (this.localOnlyMode) items.push(new HistoryItem(change, 0, 0, !this.noRecalcMode))
    else this.record(change, items)
    this.tellFirstChange(length)
  }

  private prepareForItem(): SheetHistoryPoint {
    if (this.currentIndex < this.points.length - 1) this.cutRedo()
    this.sentIndex = Math.min(this.sentIndex, this.currentIndex - 1)
    return this.points[this.currentIndex]!
  }

  /** `before`: how many items the point had; the first one is only its start. */
  private tellFirstChange(before: number): void {
    if (before === 1) this.hooks.firstChange?.()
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

  // Where undo and redo lead

  private get recordedPoint(): SheetHistoryPoint | undefined {
    return this.isOn() ? this.points[this.currentIndex] : undefined
  }

  /** What is selected after undo; undefined leaves the selection alone. */
  setPointSelection(range: CellRectangle | undefined): void {
    const point = this.recordedPoint
    if (point) point.selectionBefore = selectionOf(range)
  }

  setPointSelectionRedo(range: CellRectangle | undefined): void {
    const point = this.recordedPoint
    if (point) point.selectionRedo = selectionOf(range)
  }

  getPointSelection(): CellRectangle | undefined {
    return this.recordedPoint?.selectionBefore?.selection.activeRange
  }

  setPointUndoSheet(sheetId: string | undefined): void {
    const point = this.recordedPoint
    if (point) point.undoSheetId = sheetId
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

  /** Takes back the last action, or all. False when there is none. */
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

  /** Makes the next action again. False when there is none. */
  redo(): boolean {
    const point = this.canRedo() ? this.points[this.currentIndex + 1] : undefined
    if (!point) return false
    this.travel('redo', [point], () => {
      showPlace(this.workbook, point.redoSheetId ?? point.undoSheetId, point.selectionRedo)
      // No `canRedo`: that is false as long as the step is replayed.
      return this.currentIndex < this.points.length - 1 ? undefined : this.selectionStateAtTop
    })
    return true
  }

  /** `show` selects what belongs to the state that was reached, and answers what the view has to restore. */
  private travel(way: Replay, points: readonly SheetHistoryPoint[], show: () => unknown): void {
    const { workbook } = this
    this.replay(way === 'undo' ? 'isUndoing' : 'isRedoing', () => {
      for (const { items } of points) {
        replayItems(workbook, items, way)
        this.currentIndex += way === 'undo' ? -1 : 1
      }
      const next = this.points[this.currentIndex + 1]
      workbook.dependencyGraph.restoreCircles(next ? next.circleValues : this.circleValuesAtTop)
      const selectionState = show()
      if (selectionState !== undefined) workbook.eventBus.trigger('setSelectionState', selectionState)
      this.refreshAfter(points)
    })
    this.tellListeners()
  }

  /** Runs a step that makes the changes of others. Nothing can be redone past them. */
  applyChanges(step: () => void): void {
    this.settleOpenPoint()
    this.cutRedo()
    this.replay('isApplyingCoEditChanges', step)
  }

  /** Afterwards formulas are calculated, and then the view is told. */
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
    // Actions that the step runs end with it.
    this.transactionDepth++
    try {
      this.withoutRecording(step)
    } finally {
      this.transactionDepth--
      this.workbook[flag] = false
    }
  }

  /** What the step changes is not recorded: undo does not take it back. */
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

  // What follows from changes

  addRecalcData(entry: RecalcEntry): void {
    this.recalcData.add(entry)
  }

  /** Texts on sheets lay out themselves: there is no document whose paragraphs would have to be marked. */
  getRecalcData(): RecalcData {
    this.recalcData.refreshDerived(undefined)
    return this.recalcData
  }

  resetRecalcIndex(): void {
    this.recalcData = this.recalcData.next()
  }

  /** The view draws the changed cells anew, and what derives from changed drawings is marked for their next layout. */
  private refreshAfter(points: readonly SheetHistoryPoint[]): void {
    const { workbook } = this
    const kinds = new Set<ChangeKind>()
    for (const { items, changedRanges } of points) {
      for (const [sheetId, range] of changedRanges) workbook.eventBus.trigger('cleanCellCache', sheetId, [range], true)
      for (const item of items) {
        if (item instanceof SheetChangeItem) kinds.add(item.kind)
        else if (item.needsRecalc) collectRecalcData(item.change)
      }
    }
    for (const kind of kinds) rulesOf(kind).refresh?.(workbook)
    this.getRecalcData()
    this.resetRecalcIndex()
  }

  // What was sent

  /** Names the state that the workbook is in: the last change that holds, undefined before the first. */
  get currentState(): object | undefined {
    for (let index = this.currentIndex; index >= 0; index--) {
      const state = this.points[index]?.lastChange
      if (state) return state
    }
    return this.firstState
  }

  /** The state that was sent or saved last. */
  get sentState(): object | undefined {
    return this.lastSent
  }

  set sentState(state: object | undefined) {
    this.lastSent = state
    this.savedIndex = this.points.findLastIndex(({ lastChange }) => lastChange !== undefined && lastChange === state)
    this.sentIndex = this.savedIndex
  }

  /** The points that others don't have yet. */
  get unsentPoints(): readonly SheetHistoryPoint[] {
    return this.points.slice(this.sentIndex + 1, this.currentIndex + 1)
  }

  /**
   * Makes one step of the last two when all their changes are of one family and the rules of each let it follow the one before.
   */
  mergeLastPoints(): void {
    this.joinLastPoints((first, second) => {
      return first.items.length <= maxJoinedItems && canJoin([...first.items, ...second.items])
    })
  }

  /** Makes one step of the last two when they belong to one held step, or the second went on typing where the first had come to. */
  private joinSteps(): void {
    this.joinLastPoints((first, second) => {
      const isHeld = second.heldStep !== undefined && second.heldStep === first.heldStep
      return isHeld || goesOnTyping(first, second)
    })
  }

  getStep(back: number): HistoryStep | undefined {
    return findStep(this.points, this.currentIndex, back)
  }

  /** Of a held step, the workbook has a part. */
  get isInHeldStep(): boolean {
    const heldStep = this.points[this.currentIndex + 1]?.heldStep
    return heldStep !== undefined && this.points[this.currentIndex]?.heldStep === heldStep
  }

  /** Nothing joins what was sent without it. */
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

  /** Forgets all steps; the workbook stays as it is. */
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

function selectionOf(range: CellRectangle | undefined): PointSelection | undefined {
  if (!range) return undefined
  const selection = new SheetSelection()
  selection.reset(range)
  return { selection }
}

function* itemsOf(points: readonly SheetHistoryPoint[]): Iterable<WorkbookItem> {
  for (const { items } of points) yield* items
}
