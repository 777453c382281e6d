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
   * How many were passed over: damaged, of an unknown type, for an object that is not here or is of another kind, or a new
   * one that is here. A new object whose record is damaged counts too, and holds what could be read.
   */
  readonly skipped: number
}

/**
 * Applies changes that another instance recorded, each given by its bytes, as if they had come before the own ones that
 * `history` has not sent yet. They are not recorded, and nothing can be redone past them.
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
 * Runs `load`, which hands over changes of another instance one after the other. The own changes that the others don't have
 * yet follow them; `rewrite` gets those that are not the same any more.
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

  /** The reader stands in front of the id of the change's target. */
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

  /** Objects that came together may name each other, so all are there before the first record is read. */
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
   * Runs the step for one change, which answers whether it was made. Damaged bytes can name an object of another kind than the
   * change is for: then the change fails, and the next ones are made all the same.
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
  /** Stands in front of the object's record. */
  readonly reader: BinaryStreamReader
}

/** The own changes that the others don't have, and what to do when loading has altered them. */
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
