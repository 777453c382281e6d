import { sizeOf } from './arrange'
import { ChangedData } from './changed-data'
import { layOutDiagram } from './layout/run'
import { PointType } from './model/codes'
import type { CSmartArtPoint } from './model/data-model'
import type { ChildEntry, RelationMaps } from './relation-maps'
import type { CSmartArtDrawing } from './smartart-drawing'
import type { CSmartArtProps } from './smartart-props'

type Ids = ReadonlySet<string>

interface RemovedPoints {
  /** Presentation points that no longer show anything. */
  readonly removedIds: Ids
  /** Presentation points that can't be removed alone: lines, arrows and backgrounds. */
  readonly keptIds: Ids
}

/** Whether a point contains the user's own content. Transitions and the document point don't. */
function isNode({ type = PointType.node }: Readonly<CSmartArtPoint>): boolean {
  return type === PointType.node || type === PointType.asst
}

/**
 * Removes the points shown by deleted shapes, as part of the current undo step. `shapes` contains the ids of the
 * shapes' presentation points. Points below a removed one take its place if they have their own shapes.
 */
export function removePoints(diagram: CSmartArtDrawing, shapes: Ids): RemovedPoints {
  const { relations } = new ChangedData(diagram)
  const nodesOf = (id: string) => (relations.sources.get(id) ?? []).map(({ point }) => point).filter(isNode)
  const keptIds = new Set([...shapes].filter(id => relations.points.has(id) && nodesOf(id).length === 0))
  const gone = new Set<string>()
  const isShownElsewhere = ({ modelId = '' }: Readonly<CSmartArtPoint>): boolean =>
    [...(relations.presOf.get(modelId)?.values() ?? [])].some(({ modelId: id = '' }) => !shapes.has(id))
  const remove = ({ modelId = '' }: Readonly<CSmartArtPoint>): void => {
    if (modelId === '' || gone.has(modelId)) return
    gone.add(modelId)
    for (const { point } of relations.parOf.get(modelId) ?? []) if (!isShownElsewhere(point)) remove(point)
  }
  for (const id of shapes) for (const node of nodesOf(id)) remove(node)
  if (gone.size === 0) return { removedIds: new Set(), keptIds }

  const parents = new Map<string, readonly ChildEntry[]>()
  for (const [parent, children] of relations.parOf) {
    if (!gone.has(parent) && children.some(({ point }) => gone.has(point.modelId ?? ''))) {
      parents.set(
        parent,
        children.flatMap(child => remainingBelow(relations, gone, child)),
      )
    }
  }
  const { changes, removed } = bestRemoval(diagram, gone, parents)
  changes.write()
  return { removedIds: removed, keptIds }
}

/** Children of each parent whose children change, in their new order. */
type NewChildren = ReadonlyMap<string, readonly ChildEntry[]>

interface Removal {
  /** Changes that haven't been written yet. */
  readonly changes: ChangedData
  /** Presentation points that no longer show anything. */
  readonly removed: Ids
}

/**
 * Returns the removal that leaves the most points with a shape. Some layouts only show the first point of the top level
 * and everything below it. If several points would move to the top level, one of the tried removals therefore puts the
 * others below the first of them.
 */
function bestRemoval(diagram: CSmartArtDrawing, gone: Ids, parents: NewChildren): Removal {
  const removal = createRemoval(diagram, gone, parents)
  const regrouped = belowFirst(new ChangedData(diagram).relations, parents)
  if (!regrouped) return removal
  const other = createRemoval(diagram, gone, regrouped)
  const before = [...shownPoints(diagram, diagram.art.dataPart)].filter(id => !gone.has(id))
  const countHidden = ({ changes: { dataPart } }: Removal): number => {
    const after = shownPoints(diagram, dataPart)
    return before.filter(id => !after.has(id)).length
  }
  return countHidden(other) < countHidden(removal) ? other : removal
}

function createRemoval(diagram: CSmartArtDrawing, gone: Ids, parents: NewChildren): Removal {
  const changes = new ChangedData(diagram)
  const { relations } = changes
  const removed = new Set([...gone, ...transitionsOf(relations, gone, parents)])
  const withoutSources = [...relations.points.values()].flatMap(({ modelId = '', type, prSet }) => {
    if (type === PointType.pres && removed.has(modelId)) return [modelId]
    const sources = relations.sources.get(modelId) ?? []
    const isOfRemoved =
      sources.length > 0
        ? sources.every(({ point }) => removed.has(point.modelId ?? ''))
        : removed.has(prSet?.presAssocID ?? '')
    return type === PointType.pres && isOfRemoved ? [modelId] : []
  })
  const newSources = new Map(
    [...parents].flatMap(([srcId, children]) =>
      children.map(({ connection }, srcOrd) => [connection, { srcId, srcOrd }] as const),
    ),
  )
  const cxnLst = (diagram.art.dataPart?.dataModel?.cxnLst ?? []).map(connection => {
    const source = newSources.get(connection)
    return source ? Object.assign(connection.copy(), source) : connection
  })
  changes.remove(new Set([...removed, ...withoutSources]), cxnLst)
  return { changes, removed: new Set(withoutSources) }
}

/**
 * Returns the children with only the first point at the top and the others after its own children, or undefined if
 * there is at most one point at the top.
 */
function belowFirst({ points, parOf }: RelationMaps, parents: NewChildren): NewChildren | undefined {
  const top = [...parents.keys()].find(id => points.get(id)?.type === PointType.doc) ?? ''
  const [first, ...others] = parents.get(top) ?? []
  const id = first?.point.modelId
  if (!first || id === undefined || others.length === 0) return undefined
  return new Map([...parents, [top, [first]], [id, [...(parents.get(id) ?? parOf.get(id) ?? []), ...others]]])
}

/** Returns the ids of the points that have a shape in the layout of the given data. */
function shownPoints(diagram: CSmartArtDrawing, dataPart: CSmartArtProps['dataPart']): Ids {
  const laidOut = layOutDiagram(Object.assign(diagram.art.copy(), { dataPart }), sizeOf(diagram))
  const points = (laidOut?.drawn ?? []).flatMap(({ sources }) => sources.map(({ point }) => point))
  return new Set(points.filter(isNode).map(({ modelId = '' }) => modelId))
}

/** Returns the child itself or, if it is removed, the remaining points below it. */
function remainingBelow(relations: RelationMaps, gone: Ids, child: ChildEntry, depth = 0): readonly ChildEntry[] {
  const { parOf } = relations
  const { modelId = '' } = child.point
  if (!gone.has(modelId)) return [child]
  if (depth > parOf.size) return []
  return (parOf.get(modelId) ?? []).flatMap(below => remainingBelow(relations, gone, below, depth + 1))
}

/**
 * Returns the points that connected removed points with others. They include the arrow after a child that is now the
 * last one, because it leads nowhere.
 */
function transitionsOf({ parOf, presOf }: RelationMaps, gone: Ids, parents: NewChildren): readonly string[] {
  const ids: (string | undefined)[] = []
  for (const [parent, children] of parOf) {
    for (const { point, parTrans, sibTrans } of children) {
      if (gone.has(point.modelId ?? '')) ids.push(parTrans?.modelId, sibTrans?.modelId)
    }
    const last = children.at(-1)
    const newLast = parents.get(parent)?.at(-1)
    const leadsOn = presOf.has(last?.sibTrans?.modelId ?? '')
    if (newLast && newLast !== last && !leadsOn) ids.push(...shownIds(presOf, newLast.sibTrans?.modelId))
  }
  return ids.filter(id => id !== undefined)
}

function shownIds(presOf: RelationMaps['presOf'], id = ''): readonly (string | undefined)[] {
  return [...(presOf.get(id)?.values() ?? [])].map(({ modelId }) => modelId)
}
