import type { RegisteredObject } from '../object-registry'
import { objectRegistry } from '../object-registry'
import type { Change } from './change'
import type { ModelHistory } from './history'
import { ZylDFH } from './zyl-dfh'

/** One thing to recalculate. Each editor's document defines its own types, which can have additional members. */
export interface RecalcEntry {
  readonly type: number
  readonly object?: unknown
}

/** The parts of a paragraph that the history uses. */
export interface RecalcParagraph {
  readonly styleId?: string | undefined
  readonly listLevel?: ListLevel | undefined
  onContentChanged(): void
}

export interface ListLevel {
  readonly listId: string
  /** List level from 0 to 8. Undefined for all levels. */
  readonly level?: number | undefined
}

export type ParagraphFilter = { readonly styleIds: readonly string[] } | { readonly list: ListLevel }

/** A document whose paragraphs can be searched. */
export interface ParagraphSource {
  getAllParagraphs(options: { readonly all: true }): readonly RecalcParagraph[]
  getParagraphsByList(listId: string, level: number): readonly RecalcParagraph[]
}

/** A drawing object whose geometry depends on other objects, such as a connector. */
export interface DerivedGeometryOwner extends RegisteredObject {
  readonly derivedGeometry: readonly number[]
  recomputeDerivedGeometry(): void
  /** Marks the object for recalculation and adds its recalculation data. */
  derivedGeometryChanged(): void
}

/** An object on whose parts many other objects depend, such as the styles of a document or a theme. */
export interface SharedSource<Part = unknown> {
  /** Marks every object that depends on the changed parts, as if the object itself had changed. */
  markUsers(changed: ReadonlySet<Part>): void
}

const listLevels = 9
const geometryTolerance = 0.001

/**
 * The work for the next layout pass, in addition to the objects that changes have marked. If many objects depend on a
 * changed one, only the changed one is stored. The pass begins by marking the others (`refreshDerived`).
 */
export class RecalcData {
  readonly entries: RecalcEntry[] = []
  /** Ids of drawing objects whose derived geometry may have changed. */
  readonly geometryOwners = new Set<string>()
  /** Ids of lists whose paragraphs must update their properties. */
  readonly lists = new Set<string>()
  private sources = new Map<SharedSource, Set<unknown>>()
  /**
   * Whether changed lists and geometry are collected. False during `refreshDerived`, so that its own effects don't
   * cause another refresh.
   */
  isCollecting = true
  private readonly seen = new Map<number, Set<unknown>>()

  /** Adds an entry, unless there is already one with the same type and object. */
  add(entry: RecalcEntry): void {
    if (entry.object !== undefined) {
      let objects = this.seen.get(entry.type)
      if (!objects) this.seen.set(entry.type, (objects = new Set()))
      if (objects.has(entry.object)) return
      objects.add(entry.object)
    }
    this.entries.push(entry)
  }

  addGeometryOwner(id: string): void {
    if (this.isCollecting) this.geometryOwners.add(id)
  }

  addList(id: string): void {
    if (this.isCollecting) this.lists.add(id)
  }

  /** Adds a changed part on which other objects depend. */
  addSource<Part>(source: SharedSource<Part>, part: Part): void {
    const parts = this.sources.get(source)
    if (parts) parts.add(part)
    else this.sources.set(source, new Set([part]))
  }

  /** Removes a source that nothing in the open document uses, such as the styles of a temporary document. */
  dropSource<Part>(source: SharedSource<Part>): void {
    this.sources.delete(source)
  }

  /**
   * Adds the changed sources, lists and geometry from `earlier` that haven't been refreshed yet, but not its entries.
   */
  takeOver(earlier: RecalcData): void {
    for (const id of earlier.geometryOwners) this.geometryOwners.add(id)
    for (const id of earlier.lists) this.lists.add(id)
    for (const [source, parts] of earlier.sources) for (const part of parts) this.addSource(source, part)
  }

  /** Returns the data for the following layout pass. */
  next(): RecalcData {
    const next = new RecalcData()
    next.takeOver(this)
    return next
  }

  /** Marks all objects that depend on what has changed. */
  refreshDerived(document: ParagraphSource | undefined): void {
    this.isCollecting = false
    try {
      const { sources } = this
      this.sources = new Map()
      for (const [source, parts] of sources) source.markUsers(parts)
      for (const id of this.geometryOwners) refreshGeometry(objectRegistry.get(id))
      this.geometryOwners.clear()
      if (document) {
        for (const listId of this.lists) {
          for (let level = 0; level < listLevels; level++) {
            for (const paragraph of document.getParagraphsByList(listId, level)) paragraph.onContentChanged()
          }
        }
      }
      this.lists.clear()
    } finally {
      this.isCollecting = true
    }
  }
}

function refreshGeometry(object: RegisteredObject | undefined): void {
  if (!object || !hasDerivedGeometry(object)) return
  const before = object.derivedGeometry.slice()
  object.recomputeDerivedGeometry()
  const now = object.derivedGeometry
  if (now.length !== before.length) return
  if (now.some((value, i) => Math.abs(value - (before[i] ?? 0)) > geometryTolerance)) object.derivedGeometryChanged()
}

function hasDerivedGeometry(object: RegisteredObject): object is DerivedGeometryOwner {
  return 'derivedGeometry' in object && object.derivedGeometry !== undefined
}

/** Adds the recalculation data of a change to the history. */
export function collectRecalcData(change: Change): void {
  if (change.addOwnRecalcData) change.addOwnRecalcData()
  else change.target.refreshRecalcData?.(change)
}

/** An item in a history point for something to recalculate that doesn't belong to a change. */
export class RecalcEntryChange implements Change {
  readonly target = objectRegistry
  readonly type = ZylDFH.RecalcEntry
  private readonly history: Pick<ModelHistory, 'addRecalcData'>
  private readonly entry: RecalcEntry

  constructor(history: Pick<ModelHistory, 'addRecalcData'>, entry: RecalcEntry) {
    this.history = history
    this.entry = entry
  }

  undo(): void {}
  redo(): void {}
  writeBody(): void {}
  readBody(): void {}
  addOwnRecalcData(): void {
    this.history.addRecalcData(this.entry)
  }
}

export function filterParagraphs(
  paragraphs: readonly RecalcParagraph[],
  filter: ParagraphFilter,
): readonly RecalcParagraph[] {
  if ('styleIds' in filter) {
    const styleIds = new Set<string | undefined>(filter.styleIds)
    return paragraphs.filter(({ styleId }) => styleId !== undefined && styleIds.has(styleId))
  }
  const { listId, level } = filter.list
  return paragraphs.filter(
    ({ listLevel }) => listLevel?.listId === listId && (level === undefined || listLevel.level === level),
  )
}
