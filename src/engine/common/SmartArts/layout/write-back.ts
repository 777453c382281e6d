/*
 * Turns a laid-out tree of nodes into a data model that stores it. Each node first gets a model id
 * and a place among the nodes with its style label, and from these come its presentation point and
 * the connections to its data and its children. Old points and connections are then matched with
 * the needed ones: matches stay in their order, unmatched ones are dropped, and what is left over
 * is appended. The layout must be finished first, because a connector's style label can depend on
 * its shape.
 */
import { groupBy } from '../../base/groups'
import { ConnectionType, PointType } from '../model/codes'
import { CSmartArtConnection, CSmartArtDataModel, CSmartArtPoint } from '../model/data-model'
import { CSmartArtPresProps } from '../model/presentation-properties'
import type { CSmartArtPresNode } from './presentation-tree'
import { CSmartArtRandom } from './seeded-random'
import type { LabelPlace } from './shape-colours'

/**
 * Data after a layout, with the model id of each layout node and its position among the nodes with the same style
 * label.
 */
interface WrittenLayout {
  readonly model: Readonly<CSmartArtDataModel>
  readonly ids: ReadonlyMap<CSmartArtPresNode, string>
  readonly labelPlaces: ReadonlyMap<CSmartArtPresNode, LabelPlace>
}

/**
 * Leaves out the order numbers, so a connection that only moved still finds its old entry.
 */
const keyOf = (type: ConnectionType, source: string, target: string): string => `${type} ${source} ${target}`

/**
 * Replaces the presentation points in the data with those of a new layout. Unchanged points and connections stay the
 * same objects, so that repeating a layout changes nothing.
 */
export function writePresTreeBack(before: Readonly<CSmartArtDataModel>, root: CSmartArtPresNode): WrittenLayout {
  const { ptLst = [], cxnLst = [] } = before
  // The seed consists of the existing point ids, so the same data and tree give the same new ids.
  const random = new CSmartArtRandom(ptLst.map(({ modelId = '' }) => modelId).join(' '))
  const nodes = root.subtree
  const ids = new Map(nodes.map(node => [node, node.known?.modelId ?? random.nextId()]))
  const labelPlaces = placesByLabel(nodes)
  const idOf = (node: CSmartArtPresNode): string => ids.get(node) ?? ''

  const points = new Map(nodes.map(node => [idOf(node), pointFor(node, idOf(node), labelPlaces.get(node))]))
  const keptPoints = ptLst.flatMap(point => {
    if (point.type !== PointType.pres) return [point]
    const next = points.get(point.modelId ?? '')
    // Whatever remains in the map after this pass is new and is appended to the model.
    points.delete(point.modelId ?? '')
    return next ? [next.isEqual(point, true) ? point : next] : []
  })

  const neededConnections = new Map<string, CSmartArtConnection>()
  const connect = (type: ConnectionType, srcId: string, destId: string, srcOrd: number, destOrd: number): void => {
    neededConnections.set(keyOf(type, srcId, destId), new CSmartArtConnection({ type, srcId, destId, srcOrd, destOrd }))
  }
  // Number of nodes so far that show each data point. If two nodes show the same point, their
  // connections get `srcOrd` 0 and 1, while `destOrd` counts the sources within one node.
  const shown = new Map<string, number>()
  for (const node of nodes) {
    // A root without sources is linked to its own data point, since a root's known point is looked
    // up through `presOf`, not through a parent.
    const sources = node.parent || node.sources.length > 0 ? node.sources : [node.data]
    sources.forEach(({ point: { modelId = '' } }, destOrd) => {
      const srcOrd = shown.get(modelId) ?? 0
      shown.set(modelId, srcOrd + 1)
      connect(ConnectionType.presOf, modelId, idOf(node), srcOrd, destOrd)
    })
    node.children.forEach((child, index) => connect(ConnectionType.presParOf, idOf(node), idOf(child), index, 0))
  }
  const connections = cxnLst.flatMap(connection => {
    const { type = ConnectionType.parOf, srcId = '', destId = '' } = connection
    // Connections between data points, including those without a type, are not part of the layout
    // and stay.
    if (type === ConnectionType.parOf) return [connection]
    const next = neededConnections.get(keyOf(type, srcId, destId))
    neededConnections.delete(keyOf(type, srcId, destId))
    if (!next) return []
    const { srcOrd, destOrd } = next
    if (connection.srcOrd === srcOrd && connection.destOrd === destOrd) return [connection]
    return [Object.assign(connection.copy(), { srcOrd, destOrd })]
  })
  // Only unmatched connections draw an id, so a repeated layout needs none here.
  for (const connection of neededConnections.values()) connection.modelId = random.nextId()

  const model = before.copy()
  model.ptLst = [...keptPoints, ...points.values()]
  model.cxnLst = [...connections, ...neededConnections.values()]
  return { model, ids, labelPlaces }
}

/** Returns the position of each node among the nodes with the same style label. */
function placesByLabel(nodes: readonly CSmartArtPresNode[]): ReadonlyMap<CSmartArtPresNode, LabelPlace> {
  // Three nodes with one label get the indexes 0, 1 and 2, each with a count of 3.
  const byLabel = groupBy(nodes, ({ styleLabel }) => styleLabel)
  return new Map(
    [...byLabel.values()].flatMap(group => group.map((node, index) => [node, { index, count: group.length }] as const)),
  )
}

function pointFor(node: CSmartArtPresNode, modelId: string, place: LabelPlace | undefined): CSmartArtPoint {
  const { definition, known, data, variables, styleLabel } = node
  // The definition's variables only fill a new point. A known point keeps its own, which hold the
  // user's choices.
  const prSet = known?.prSet?.copy() ?? new CSmartArtPresProps({ presLayoutVars: variables })
  prSet.presAssocID = data.point.modelId
  prSet.presName = definition.name
  prSet.presStyleLbl = styleLabel
  if (styleLabel !== undefined) {
    prSet.presStyleIdx = place?.index
    prSet.presStyleCnt = place?.count
  }
  // Works on a copy, so that the caller can still compare the result with the old point.
  const point = known?.copy() ?? new CSmartArtPoint({ modelId, type: PointType.pres })
  point.prSet = prSet
  return point
}
