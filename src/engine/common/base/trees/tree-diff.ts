import { runsBetweenPartners, type TreeMatching, type TreeNode } from './tree-matcher'

/** What a change replaces: a node itself, or neighbours among its children. */
const TreeChangeKind = { Node: 1, Children: 2 } as const

type TreeChangeKind = (typeof TreeChangeKind)[keyof typeof TreeChangeKind]

interface TreeAnchor<Node> {
  /** The root of the tree that `node` stands in. */
  readonly root: Node
  readonly node: Node
  /** The place among the children of `node` where the change begins; missing when the node itself changed. */
  readonly index?: number
}

export interface TreeChange<Node> {
  readonly anchor: TreeAnchor<Node>
  readonly kind: TreeChangeKind
  /** The places among the children that lead from the root to the anchor, its index included. */
  readonly path: readonly number[]
  readonly remove: readonly Node[]
  /** Nodes of the other tree. */
  readonly insert: readonly Node[]
}

/** What turns the tree of `rootA` into that of `rootB`, whose nodes have been paired. */
export class TreeDiff<Node extends TreeNode<Node>> {
  private readonly matching: TreeMatching<Node>
  private readonly rootA: Node
  private readonly rootB: Node
  private readonly isSame: (a: Node, b: Node) => boolean

  /** `isSame` says whether partners are equal, apart from their children. */
  constructor(
    matching: TreeMatching<Node>,
    rootA: Node,
    rootB: Node,
    isSame: (a: Node, b: Node) => boolean = () => true,
  ) {
    this.matching = matching
    this.rootA = rootA
    this.rootB = rootB
    this.isSame = isSame
  }

  /** Changes come in the order of the tree. Below a changed node there may be more. */
  forEachChange(
    callback: (change: TreeChange<Node>) => void,
    a = this.rootA,
    b = this.rootB,
    path: readonly number[] = [],
  ): void {
    const { matching, rootA: root } = this
    if (matching.get(a) !== b) throw new Error('Parameter error, root_a and root_b must be partners')
    if (!this.isSame(a, b)) {
      callback({ anchor: { root, node: a }, kind: TreeChangeKind.Node, path, remove: [a], insert: [b] })
    }
    const runs = runsBetweenPartners(matching, a.children, b.children, 'Matching is not consistent.')
    for (const { start: index, runA: remove, runB: insert, partners } of runs) {
      if (remove.length > 0 || insert.length > 0) {
        const anchor = { root, node: a, index }
        callback({ anchor, kind: TreeChangeKind.Children, path: [...path, index], remove, insert })
      }
      if (partners) this.forEachChange(callback, ...partners, [...path, index + remove.length])
    }
  }
}
