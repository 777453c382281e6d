import { AlgorithmType, ChildOrder, type ConstraintType, ElementType, PointType } from '../model/codes'
import type { CSmartArtPoint } from '../model/data-model'
import {
  CSmartArtChoose,
  CSmartArtForEach,
  CSmartArtLayoutNode,
  type CSmartArtAlg,
  type CSmartArtConstraint,
  type CSmartArtContainer,
  type CSmartArtLayoutDef,
  type CSmartArtRule,
  type CSmartArtShapeReference,
} from '../model/layout-definition'
import { getTypedValue, type ParameterValue } from '../model/parameters'
import type { CSmartArtVarList } from '../model/variables'
import type { RelationMaps } from '../relation-maps'
import { evaluateIf } from './conditions'
import { collectIterationPoints, SelectionWork, type CSmartArtTreeNode } from './data-tree'
import { CSmartArtShadowShape } from './shadow-shape'

/** A layout node that has been applied to one point of the data. */
export class CSmartArtPresNode {
  readonly definition: Readonly<CSmartArtLayoutNode>
  readonly data: CSmartArtTreeNode
  readonly parent: CSmartArtPresNode | undefined
  /** Presentation point that the data already has for this node. Undefined for a new node. */
  readonly known: Readonly<CSmartArtPoint> | undefined
  readonly children: CSmartArtPresNode[] = []
  readonly shape = new CSmartArtShadowShape()
  /** Data points whose text the shape shows. The first one also determines its style. */
  sources: readonly CSmartArtTreeNode[] = []
  algorithm: Readonly<CSmartArtAlg> | undefined = undefined
  parameters: ReadonlyMap<number, ParameterValue> = new Map()
  shapeReference: Readonly<CSmartArtShapeReference> | undefined = undefined
  readonly constraints: Readonly<CSmartArtConstraint>[] = []
  readonly rules: Readonly<CSmartArtRule>[] = []
  variables: Readonly<CSmartArtVarList> | undefined = undefined
  /** Values set by constraints: lengths in mm, font sizes and margins in points. */
  readonly values = new Map<ConstraintType, number>()
  /** Values that constraints set as multiples of the font size. */
  readonly perFontSize = new Map<ConstraintType, number>()
  /** Whether a constraint sets the ratio of width and height. */
  hasAspectRatio = false

  constructor(
    definition: Readonly<CSmartArtLayoutNode>,
    data: CSmartArtTreeNode,
    parent: CSmartArtPresNode | undefined,
    known: Readonly<CSmartArtPoint> | undefined,
  ) {
    this.definition = definition
    this.data = data
    this.parent = parent
    this.known = known
  }

  get name(): string {
    return this.definition.name ?? ''
  }

  get type(): AlgorithmType | undefined {
    return this.algorithm?.type
  }

  /** Whether this is a connector, which is placed after the shapes that it joins. */
  get isConnector(): boolean {
    return this.type === AlgorithmType.conn
  }

  /**
   * Name of the style and colours of the shape. If neither the definition nor the data has one, it depends on the form
   * of a connector, which must already be laid out. Other shapes then have none.
   */
  get styleLabel(): string | undefined {
    const { definition, known, isConnector, shape } = this
    const label = definition.styleLbl ?? known?.prSet?.presStyleLbl
    if (label !== undefined || !isConnector || !shape.type) return label
    if (shape.type !== 'path') return 'sibTrans2D1'
    return shape.path.some(({ kind }) => kind === 'arc') ? 'sibTrans1D1' : 'parChTrans1D2'
  }

  /** This node and all its descendants, each node before its children. */
  get subtree(): readonly CSmartArtPresNode[] {
    return [this, ...this.children.flatMap(child => child.subtree)]
  }

  /** This node and all its descendants, from back to front. */
  get inDrawingOrder(): readonly CSmartArtPresNode[] {
    const { chOrder } = this.definition
    const children = chOrder === ChildOrder.t ? this.children.toReversed() : this.children
    return [this, ...children.flatMap(child => child.inDrawingOrder)]
  }

  parameter(id: number): ParameterValue | undefined {
    return this.parameters.get(id)
  }

  filterByPointType(filter: ElementType): this | undefined {
    const { type = PointType.node } = this.data.point
    const fits =
      filter === ElementType.all ||
      (filter === ElementType.sibTrans && type === PointType.sibTrans) ||
      (filter === ElementType.parTrans && type === PointType.parTrans) ||
      (filter === ElementType.node && (type === PointType.node || type === PointType.asst)) ||
      (filter === ElementType.asst && type === PointType.asst) ||
      (filter === ElementType.nonAsst && type !== PointType.asst)
    return fits ? this : undefined
  }
}

const mostNodes = 5_000
/** Largest number of containers that are applied. Nested loops can apply far more without creating a single node. */
const mostSteps = 50_000
const deepest = 64

/** Creates the tree of layout nodes from a layout definition and the points of the data. */
export class PresentationTreeBuilder {
  private readonly relations: RelationMaps
  private readonly iterations = new Map<string, Readonly<CSmartArtForEach>>()
  /** Presentation points that already belong to a node of the new tree. */
  private readonly used = new Set<Readonly<CSmartArtPoint>>()
  private count = 0
  private steps = 0
  private readonly work = new SelectionWork()
  /** Whether the definition creates too many nodes, nests them too deeply or takes too many steps. */
  isTooLarge = false

  constructor(relations: RelationMaps) {
    this.relations = relations
  }

  build({ layoutNode }: Readonly<CSmartArtLayoutDef>, data: CSmartArtTreeNode): CSmartArtPresNode | undefined {
    if (!layoutNode) return undefined
    this.findIterations(layoutNode)
    const root = this.instantiateLayoutNode(layoutNode, data, undefined, 0)
    return this.isTooLarge ? undefined : root
  }

  private findIterations(container: Readonly<CSmartArtContainer>): void {
    for (const element of container.list ?? []) {
      if (element instanceof CSmartArtForEach && element.name !== undefined) this.iterations.set(element.name, element)
      if (element instanceof CSmartArtChoose) {
        for (const branch of element.if ?? []) this.findIterations(branch)
        if (element.else) this.findIterations(element.else)
      } else if (element instanceof CSmartArtForEach || element instanceof CSmartArtLayoutNode) {
        this.findIterations(element)
      }
    }
  }

  private instantiateLayoutNode(
    definition: Readonly<CSmartArtLayoutNode>,
    data: CSmartArtTreeNode,
    parent: CSmartArtPresNode | undefined,
    depth: number,
  ): CSmartArtPresNode | undefined {
    if (++this.count > mostNodes || depth > deepest) this.isTooLarge = true
    if (this.isTooLarge) return undefined
    const node = new CSmartArtPresNode(definition, data, parent, this.findPoint(definition.name ?? '', data, parent))
    parent?.children.push(node)
    this.walk(definition, node, data, depth + 1)
    return node
  }

  /**
   * Returns the presentation point that the data already has for the node called `name`, and marks it as used. Returns
   * undefined if there is no unused one.
   */
  private findPoint(
    name: string,
    { point }: CSmartArtTreeNode,
    parent: CSmartArtPresNode | undefined,
  ): Readonly<CSmartArtPoint> | undefined {
    const { presOf, presParOf } = this.relations
    const candidates = parent
      ? (presParOf.get(parent.known?.modelId ?? '')?.get(name) ?? []).map(entry => entry.point)
      : [presOf.get(point.modelId ?? '')?.get(name)]
    const isFor = (id: string | undefined): boolean => id === undefined || id === point.modelId
    const found = candidates.find(
      candidate => candidate && !this.used.has(candidate) && isFor(candidate.prSet?.presAssocID),
    )
    if (found) this.used.add(found)
    return found
  }

  /** Applies the content of a container to `node`, the layout node around it. */
  private walk(
    container: Readonly<CSmartArtContainer>,
    node: CSmartArtPresNode,
    data: CSmartArtTreeNode,
    depth: number,
  ): void {
    if (++this.steps > mostSteps || depth > deepest || this.work.isTooMuch) this.isTooLarge = true
    if (this.isTooLarge) return
    const { alg, shape, presOf, constrLst = [], ruleLst = [], varLst, list = [] } = container
    if (alg) {
      node.algorithm = alg
      node.parameters = new Map((alg.param ?? []).map(param => [param.type ?? -1, getTypedValue(param)]))
    }
    if (shape) node.shapeReference = shape
    if (presOf) node.sources = collectIterationPoints(presOf, data, this.work)
    node.constraints.push(...constrLst)
    node.rules.push(...ruleLst)
    if (varLst) node.variables = varLst
    for (const element of list) {
      if (element instanceof CSmartArtLayoutNode) this.instantiateLayoutNode(element, data, node, depth)
      else if (element instanceof CSmartArtForEach) {
        const repeated = element.ref === undefined ? element : (this.iterations.get(element.ref) ?? element)
        for (const point of collectIterationPoints(repeated, data, this.work))
          this.walk(repeated, node, point, depth + 1)
      } else if (element instanceof CSmartArtChoose) {
        const conditionPlace = { data, variables: variablesAround(node), work: this.work }
        const branch = element.if?.find(condition => evaluateIf(condition, conditionPlace)) ?? element.else
        if (branch) this.walk(branch, node, data, depth + 1)
      }
    }
  }
}

/** Returns the variable lists from this node to the root. For each node, the user's choices come first. */
function variablesAround(node: CSmartArtPresNode): readonly Readonly<CSmartArtVarList>[] {
  const ownLists = [node.known?.prSet?.presLayoutVars, node.variables].filter(list => list !== undefined)
  return node.parent ? [...ownLists, ...variablesAround(node.parent)] : ownLists
}
