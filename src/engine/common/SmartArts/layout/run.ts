import { layOutComposite, prepareComposite } from '../algorithms/composite'
import { layOutConnectors } from '../algorithms/connector'
import { layOutCycle } from '../algorithms/cycle'
import { layOutHierarchyChildren, layOutHierarchyRoot } from '../algorithms/hierarchy'
import { layOutLinear } from '../algorithms/linear'
import { layOutPyramid } from '../algorithms/pyramid'
import { layOutSnake } from '../algorithms/snake'
import { hasArea, setNodeSize, type Algorithm } from '../algorithms/areas'
import { AlgorithmType, ConstraintType } from '../model/codes'
import { getRelationMaps } from '../relation-maps'
import type { CSmartArtProps } from '../smartart-props'
import { applyConstraints, lengthOf } from './constraints'
import { applyCustomOffsets } from './custom-offsets'
import { buildDataTree } from './data-tree'
import { type CSmartArtPresNode, PresentationTreeBuilder } from './presentation-tree'

const algorithms: ReadonlyMap<AlgorithmType, Algorithm> = new Map([
  [AlgorithmType.composite, layOutComposite],
  [AlgorithmType.lin, layOutLinear],
  [AlgorithmType.snake, layOutSnake],
  [AlgorithmType.cycle, layOutCycle],
  [AlgorithmType.pyra, layOutPyramid],
  [AlgorithmType.hierChild, layOutHierarchyChildren],
  [AlgorithmType.hierRoot, layOutHierarchyRoot],
])

export interface LayoutSize {
  readonly width: number
  readonly height: number
}

interface LaidOutDiagram {
  readonly root: CSmartArtPresNode
  /** Visible shapes from back to front. Their positions are in mm from the diagram's corner. */
  readonly drawn: readonly CSmartArtPresNode[]
}

/**
 * Calculates the arrangement of a diagram in a frame without changing the diagram. Returns undefined if there is no
 * layout or its result is invalid. The shapes shown so far are kept then.
 */
export function layOutDiagram(art: Readonly<CSmartArtProps>, size: LayoutSize): LaidOutDiagram | undefined {
  const model = art.dataPart?.dataModel
  const relations = model && getRelationMaps(model)
  const data = relations && buildDataTree(relations)
  const root = data && art.layoutDef && new PresentationTreeBuilder(relations).build(art.layoutDef, data)
  if (!root) return undefined
  root.values.set(ConstraintType.w, size.width)
  root.values.set(ConstraintType.h, size.height)
  // With a distance of 1, constraints give the gaps at a connector's ends as fractions of its length, which isn't known
  // yet.
  for (const node of root.subtree) if (node.isConnector) node.values.set(ConstraintType.connDist, 1)
  applyConstraints(root)
  for (const node of root.subtree) {
    setShapeForm(node)
    if (node.type === AlgorithmType.composite) prepareComposite(node)
  }
  place(root)
  measureFromDiagram(root, 0, 0)
  const [connectors, others] = [root.subtree.filter(isConnector), root.subtree.filter(node => !isConnector(node))]
  applyCustomOffsets(others, size)
  layOutConnectors(connectors)
  applyCustomOffsets(connectors, size)
  const drawn = root.inDrawingOrder.filter(isDrawn)
  const isSound = drawn.every(({ shape: { x, y, width, height } }) =>
    [x, y, width, height].every(value => Number.isFinite(value)),
  )
  return isSound ? { root, drawn } : undefined
}

const isConnector = (node: CSmartArtPresNode): boolean => node.isConnector

/** Sets the preset, rotation and adjustments of the node's shape. Text without a visible outline gets a rectangle. */
function setShapeForm({ shape, shapeReference: form, type }: CSmartArtPresNode): void {
  const isSeen = form?.type !== undefined && form.type !== 'none' && !form.hideGeom
  shape.type = isSeen ? form.type : type === AlgorithmType.tx ? 'rect' : undefined
  shape.rotation = ((form?.rot ?? 0) * Math.PI) / 180
  shape.adjustments = new Map((form?.adjLst ?? []).map(({ idx = 1, val = 0 }) => [idx, val]))
}

/** Arranges and sizes all nodes below this one, then the node itself. */
function place(node: CSmartArtPresNode): void {
  for (const child of node.children) place(child)
  const algorithm = node.type === undefined || node.children.length === 0 ? undefined : algorithms.get(node.type)
  const isEmpty = node.type !== undefined && algorithms.has(node.type) && !hasArea(node)
  if (algorithm) algorithm(node)
  else if (isEmpty) node.shape.setSize(0, 0)
  else setNodeSize(node, lengthOf(node, ConstraintType.w), lengthOf(node, ConstraintType.h))
}

function measureFromDiagram({ shape, children }: CSmartArtPresNode, x: number, y: number): void {
  shape.moveBy(x, y)
  for (const child of children) measureFromDiagram(child, shape.x, shape.y)
}

function isDrawn({ shape, type }: CSmartArtPresNode): boolean {
  if (shape.type === undefined) return false
  return type === AlgorithmType.conn || (shape.width > 0 && shape.height > 0)
}
