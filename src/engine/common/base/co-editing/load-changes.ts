import { BinaryStreamReader } from '../binary-stream-reader'
import type { Change, HistoryTarget, UserColor } from '../history/change'
import { ContentChange } from '../history/content-change'
import type { History } from '../history/history'
import { runWithoutHistory } from '../history/run-without-history'
import { writeItem } from '../history/sent-changes'
import { NewObjectChange } from '../history/stream-only-changes'
import { createChange } from '../history/zyl-dfh'
import { objectRegistry, type RecordedObject } from '../object-registry'
import { FieldChange } from '../records/recorded-fields'
import { coEditing } from './co-editing-manager'
import { ContentChangeLog } from './content-change-log'

export interface LoadedChanges {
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
  const pending = pendingChanges(history)
  const changes: Change[] = []
  let skipped = 0
  let newObjects: NewObject[] = []

  /** Damaged bytes can name an object of another kind than the change is for: then the change fails. */
  const attempt = (step: () => boolean): void => {
    try {
      if (!step()) skipped++
    } catch {
      skipped++
    }
  }
  /** Objects that came together may name each other, so all are there before the first record is read. */
  const readNewObjects = (): void => {
    const arrived = newObjects
    newObjects = []
    for (const { object } of arrived) objectRegistry.register(object)
    for (const { object, reader } of arrived) {
      attempt(() => {
        object.readRecord(reader)
        return !reader.damaged
      })
    }
  }
  const load = (bytes: Uint8Array): boolean => {
    const reader = new BinaryStreamReader(bytes)
    if (history.hasLengthPrefix) reader.skip(4)
    const target = objectRegistry.readReference(reader)
    const change = target && createChange(reader.readInt32(), target)
    if (!(change instanceof NewObjectChange)) readNewObjects()
    change?.readBody(reader)
    if (!change || reader.damaged) return false
    coEditing.loadedChanges.push(change)
    if (change instanceof NewObjectChange) {
      if (change.object) newObjects.push({ object: change.object, reader })
      return change.object !== undefined
    }
    if (change.load) change.load(color)
    else change.redo()
    changes.push(change)
    return true
  }
  history.dropRedo()
  runWithoutHistory(() =>
    objectRegistry.whileLoading(() =>
      coEditing.whileLoadingChanges(pending, () => {
        for (const bytes of sent) attempt(() => load(bytes))
        readNewObjects()
      }),
    ),
  )
  pending.refresh()
  return { changes, skipped }
}

interface NewObject {
  readonly object: RecordedObject
  /** Stands in front of the object's record. */
  readonly reader: BinaryStreamReader
}

/** The own changes that the others don't have, and what to do when loading has altered them. */
function pendingChanges(history: History) {
  const fields = new Map<HistoryTarget, FieldChange[]>()
  const logs = new Map<HistoryTarget, Map<object, ContentChangeLog>>()
  const refreshers: (() => unknown)[] = []
  for (const { items } of history.points.slice(history.savedIndex + 1, history.index + 1)) {
    for (const item of items) {
      const { change } = item
      if (change instanceof FieldChange) {
        const { before } = change
        entryOf(fields, change.target, () => []).push(change)
        refreshers.push(() => change.before !== before && writeItem(history, item))
      }
      if (!(change instanceof ContentChange)) continue
      const ofTarget = entryOf(logs, change.target, () => new Map<object, ContentChangeLog>())
      const log = entryOf(ofTarget, change.list, () => new ContentChangeLog())
      const before = change.itemPositions()
      const positions = log.add(change.isAdd, before)
      refreshers.push(() => {
        if (positions.every((position, i) => position === before[i])) return
        change.moveItems(positions)
        writeItem(history, item)
      })
    }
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
