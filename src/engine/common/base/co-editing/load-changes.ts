import { BinaryStreamReader } from '../binary-stream-reader'
import type { Change, HistoryTarget, UserColor } from '../history/change'
import { ContentChange } from '../history/content-change'
import type { History } from '../history/history'
import type { HistoryItem } from '../history/history-point'
import { runWithoutHistory } from '../history/run-without-history'
import { writeItem } from '../history/sent-changes'
import { NewObjectChange } from '../history/stream-only-changes'
import { createChange } from '../history/zyl-dfh'
import { objectRegistry, type RecordedObject } from '../object-registry'
import { FieldChange } from '../records/recorded-fields'
import { coEditing } from './co-editing-manager'
import { ContentChangeLog } from './content-change-log'

interface LoadedChanges {
  readonly changes: readonly Change[]
  /**
   * Number of changes that were skipped because they were damaged, of unknown type, for a missing or unsuitable object,
   * or for a new object that already exists. A new object with a damaged record is also counted, but keeps what could
   * be read.
   */
  readonly skipped: number
}

/**
 * Applies changes of another user, given by their bytes, as if they had been made before the unsent changes in
 * `history`. They are not recorded in the history. All steps that could be redone are dropped.
 */
export function loadChanges(
  history: History,
  sent: readonly Uint8Array[],
  color: UserColor | null = null,
): LoadedChanges {
  history.dropRedo()
  const unsent = history.points.slice(history.savedIndex + 1, history.index + 1).flatMap(({ items }) => items)
  const load = (loader: ChangeLoader): void => {
    for (const bytes of sent) {
      const reader = new BinaryStreamReader(bytes)
      if (history.hasLengthPrefix) reader.skip(4)
      loader.load(reader)
    }
  }
  return loadBeforeUnsent(unsent, item => writeItem(history, item), load, color)
}

/**
 * Runs `load`, which passes changes of another user to the loader. They are applied as if they had been made before the
 * unsent ones. `rewrite` is called for each unsent change that is altered by this.
 */
export function loadBeforeUnsent(
  unsent: readonly HistoryItem[],
  rewrite: (item: HistoryItem) => void,
  load: (loader: ChangeLoader) => void,
  color: UserColor | null = null,
): LoadedChanges {
  const pending = pendingChanges(unsent, rewrite)
  const loader = new ChangeLoader(color)
  runWithoutHistory(() =>
    objectRegistry.whileLoading(() =>
      coEditing.whileLoadingChanges(pending, () => {
        load(loader)
        loader.finish()
      }),
    ),
  )
  pending.refresh()
  return loader
}

export class ChangeLoader implements LoadedChanges {
  readonly changes: Change[] = []
  skipped = 0
  private newObjects: NewObject[] = []
  private readonly color: UserColor | null

  constructor(color: UserColor | null) {
    this.color = color
  }

  /** Applies one change. The reader must be at the id of the change's target. */
  load(reader: BinaryStreamReader): void {
    this.attempt(() => {
      const target = objectRegistry.readReference(reader)
      const change = target && createChange(reader.readInt32(), target)
      if (!(change instanceof NewObjectChange)) this.finish()
      change?.readBody(reader)
      if (!change || reader.damaged) return false
      coEditing.loadedChanges.push(change)
      if (change instanceof NewObjectChange) {
        if (change.object) this.newObjects.push({ object: change.object, reader })
        return change.object !== undefined
      }
      if (change.load) change.load(this.color)
      else change.redo()
      this.changes.push(change)
      return true
    })
  }

  /**
   * Registers and reads the new objects that have arrived. All are registered first, because their records can refer to
   * each other.
   */
  finish(): void {
    const arrived = this.newObjects
    this.newObjects = []
    for (const { object } of arrived) objectRegistry.register(object)
    for (const { object, reader } of arrived) {
      this.attempt(() => {
        object.readRecord(reader)
        return !reader.damaged
      })
    }
  }

  /**
   * Runs `step`, which applies one change and returns whether it succeeded. If damaged bytes refer to an object of the
   * wrong kind, `step` throws. The change is then only counted as skipped.
   */
  attempt(step: () => boolean): void {
    try {
      if (!step()) this.skipped++
    } catch {
      this.skipped++
    }
  }
}

interface NewObject {
  readonly object: RecordedObject
  /** Reader that is at the start of the object's record. */
  readonly reader: BinaryStreamReader
}

/** Returns the unsent changes of this user, and a function that rewrites those that loading has altered. */
function pendingChanges(unsent: readonly HistoryItem[], rewrite: (item: HistoryItem) => void) {
  const fields = new Map<HistoryTarget, FieldChange[]>()
  const logs = new Map<HistoryTarget, Map<object, ContentChangeLog>>()
  const refreshers: (() => unknown)[] = []
  for (const item of unsent) {
    const { change } = item
    if (change instanceof FieldChange) {
      const { before } = change
      entryOf(fields, change.target, () => []).push(change)
      refreshers.push(() => change.before !== before && rewrite(item))
    }
    if (!(change instanceof ContentChange)) continue
    const ofTarget = entryOf(logs, change.target, () => new Map<object, ContentChangeLog>())
    const log = entryOf(ofTarget, change.list, () => new ContentChangeLog())
    const before = change.itemPositions()
    const positions = log.add(change.isAdd, before)
    refreshers.push(() => {
      if (positions.every((position, i) => position === before[i])) return
      change.moveItems(positions)
      rewrite(item)
    })
  }
  return { logs, fields, refresh: () => refreshers.forEach(refresh => refresh()) }
}

function entryOf<Key, Value>(map: Map<Key, Value>, key: Key, create: () => Value): Value {
  const found = map.get(key)
  if (found !== undefined) return found
  const created = create()
  map.set(key, created)
  return created
}
