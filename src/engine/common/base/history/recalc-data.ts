import type { RegisteredObject } from '../object-registry'
import { objectRegistry } from '../object-registry'
import type { Change } from './change'
import type { ModelHistory } from './history'
import { ZylDFH } from './zyl-dfh'

/** One thing to recalculate. Its kinds, and further members of a kind, belong to the editors' documents. */
export interface RecalcEntry {
  readonly type: number
  readonly object?: unknown
}

/** What the history asks of a paragraph. */
export interface RecalcParagraph {
  readonly styleId?: string | undefined
  readonly listLevel?: ListLevel | undefined
  refreshCompiledProps(): void
}

export interface ListLevel {
  readonly listId: string
  /** 0 to 8; missing: every level. */
  readonly level?: number | undefined
}

export type ParagraphFilter = { readonly styleIds: readonly string[] } | { readonly list: ListLevel }

/** Where the paragraphs are found. */
export interface ParagraphSource {
  getAllParagraphs(options: { readonly all: true }): readonly RecalcParagraph[]
  getParagraphsByList(listId: string, level: number): readonly RecalcParagraph[]
}

/** A drawing object whose geometry follows from others, as a connector's does. */
export interface DerivedGeometryOwner extends RegisteredObject {
  readonly derivedGeometry: readonly number[]
  recomputeDerivedGeometry(): void
  /** Marks the object for recalculation and adds its recalculation data. */
  derivedGeometryChanged(): void
}

/** Holds what many objects derive something from: the styles of a document, or a theme. */
export interface SharedSource<Part = unknown> {
  /** Marks every object that derives something from these parts, in the way in which a change of the object does it. */
  markUsers(changed: ReadonlySet<Part>): void
}

const listLevels = 9
const geometryTolerance = 0.001

/**
 * What the next layout pass has to do besides laying out the objects that changes have marked. What many objects derive
 * from one is only named here when it changes: the pass begins by marking those objects (`refreshDerived`).
 */
export class RecalcData {
  readonly entries: RecalcEntry[] = []
  /** Ids of drawing objects whose derived geometry may have changed. */
  readonly geometryOwners = new Set<string>()
  /** Ids of lists whose paragraphs have to look up their properties again. */
  readonly lists = new Set<string>()
  private sources = new Map<SharedSource, Set<unknown>>()
  /** False while the data that follow from the others are refreshed: what this touches is not to be refreshed again. */
  isCollecting = true
  private readonly seen = new Map<number, Set<unknown>>()

  /** An object is held once for each type. */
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

  /** A part that other objects derive something from has changed. */
  addSource<Part>(source: SharedSource<Part>, part: Part): void {
    const parts = this.sources.get(source)
    if (parts) parts.add(part)
    else this.sources.set(source, new Set([part]))
  }

  /** Takes over what was named in `earlier` and not refreshed since. */
  takeOver(earlier: RecalcData): void {
    for (const id of earlier.geometryOwners) this.geometryOwners.add(id)
    for (const id of earlier.lists) this.lists.add(id)
    for (const [source, parts] of earlier.sources) for (const part of parts) this.addSource(source, part)
  }

  /** What the pass after this one begins with. */
  next(): RecalcData {
    const next = new RecalcData()
    next.takeOver(this)
    return next
  }

  /** Marks the objects that derive something from what has changed. */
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
            for (const paragraph of document.getParagraphsByList(listId, level)) paragraph.refreshCompiledProps()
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

/** Asks a change for what it touches. */
export function collectRecalcData(change: Change): void {
  if (change.addOwnRecalcData) change.addOwnRecalcData()
  else change.target.refreshRecalcData?.(change)
}

/** Stands in a point for something to recalculate that no change tells of. */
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
