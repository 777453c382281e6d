import { ConnectionType, PointType } from './model/codes'
import type { CSmartArtConnection, CSmartArtDataModel, CSmartArtPoint } from './model/data-model'

type Point = Readonly<CSmartArtPoint>

/** A point below another one in the data, with its transitions and its connection to the other point. */
export interface ChildEntry {
  readonly point: Point
  readonly parTrans: Point | undefined
  readonly sibTrans: Point | undefined
  readonly index: number
  readonly connection: Readonly<CSmartArtConnection>
}

/** A presentation point below another one. */
interface PresentationEntry {
  readonly point: Point
  readonly index: number
}

/** A data point that a presentation point shows. */
interface SourceEntry {
  readonly point: Point
  readonly srcOrd: number
  readonly destOrd: number
}

/** Relations between the points of a diagram, by model id. Connections to missing points are left out. */
export interface RelationMaps {
  readonly points: ReadonlyMap<string, Point>
  /** Presentation points by the id of the data point that they show, then by name. */
  readonly presOf: ReadonlyMap<string, ReadonlyMap<string, Point>>
  /** Children by the id of their parent, in order. */
  readonly parOf: ReadonlyMap<string, readonly ChildEntry[]>
  /** Presentation points by the id of the one above them, then by name, in order. */
  readonly presParOf: ReadonlyMap<string, ReadonlyMap<string, readonly PresentationEntry[]>>
  /** Data points by the id of the presentation point that shows them, in order. */
  readonly sources: ReadonlyMap<string, readonly SourceEntry[]>
}

const known = new WeakMap<Readonly<CSmartArtDataModel>, RelationMaps>()

/** Returns the relations in a data model. They are found only once, because data models never change. */
export function getRelationMaps(model: Readonly<CSmartArtDataModel>): RelationMaps {
  const found = known.get(model) ?? relate(model)
  known.set(model, found)
  return found
}

function relate({ ptLst = [], cxnLst = [] }: Readonly<CSmartArtDataModel>): RelationMaps {
  const points = new Map(ptLst.flatMap(point => (point.modelId === undefined ? [] : [[point.modelId, point] as const])))
  const find = (id: string | undefined): Point | undefined => (id === undefined ? undefined : points.get(id))
  const presOf = new Map<string, Map<string, Point>>()
  const parOf = new Map<string, ChildEntry[]>()
  const presParOf = new Map<string, Map<string, PresentationEntry[]>>()
  const sources = new Map<string, SourceEntry[]>()
  for (const connection of cxnLst) {
    const { type = ConnectionType.parOf, srcId, destId, srcOrd = 0, destOrd = 0 } = connection
    const [source, point] = [find(srcId), find(destId)]
    if (!source || !point || srcId === undefined || destId === undefined) continue
    const name = point.prSet?.presName ?? ''
    if (type === ConnectionType.parOf) {
      const { parTransId, sibTransId } = connection
      const entry = { point, parTrans: find(parTransId), sibTrans: find(sibTransId), index: srcOrd, connection }
      listIn(parOf, srcId).push(entry)
    } else if (type === ConnectionType.presOf) {
      mapIn(presOf, srcId).set(name, point)
      if (point.type === PointType.pres) listIn(sources, destId).push({ point: source, srcOrd, destOrd })
    } else listIn(mapIn(presParOf, srcId), name).push({ point, index: srcOrd })
  }
  const byIndex = (a: { readonly index: number }, b: { readonly index: number }): number => a.index - b.index
  for (const children of parOf.values()) children.sort(byIndex)
  for (const byName of presParOf.values()) for (const entries of byName.values()) entries.sort(byIndex)
  for (const entries of sources.values()) entries.sort((a, b) => a.destOrd - b.destOrd)
  return { points, presOf, parOf, presParOf, sources }
}

function listIn<Value>(map: Map<string, Value[]>, key: string): Value[] {
  const found = map.get(key) ?? []
  map.set(key, found)
  return found
}

function mapIn<Value>(map: Map<string, Map<string, Value>>, key: string): Map<string, Value> {
  const found = map.get(key) ?? new Map<string, Value>()
  map.set(key, found)
  return found
}
