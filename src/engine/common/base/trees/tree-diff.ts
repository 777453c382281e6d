import { runsBetweenPartners, type TreeMatching, type TreeNode } from './tree-matcher'

/** Whether a change replaces a node itself or some of its children. */
const TreeChangeKind = { Node: 1, Children: 2 } as const

type TreeChangeKind = (typeof TreeChangeKind)[keyof typeof TreeChangeKind]

interface TreeAnchor<Node> {
  /** Root of the tree that contains `node`. */
  readonly root: Node
  readonly node: Node
  /** Index of the first changed child of `node`, or undefined if the node itself has changed. */
  readonly index?: number
}

export interface TreeChange<Node> {
  readonly anchor: TreeAnchor<Node>
  readonly kind: TreeChangeKind
  /** Child indices that lead from the root to the change, including the index of the anchor. */
  readonly path: readonly number[]
  readonly remove: readonly Node[]
  /** Nodes of the other tree that replace the removed ones. */
  readonly insert: readonly Node[]
}

/**
 * Finds the changes that turn the tree of `rootA` into the tree of `rootB`. `matching` must contain the pairs of
 * corresponding nodes.
 */
export class TreeDiff<Node extends TreeNode<Node>> {
  private readonly matching: TreeMatching<Node>
  private readonly rootA: Node
  private readonly rootB: Node
  private readonly isSame: (a: Node, b: Node) => boolean

  /** `isSame` returns whether two corresponding nodes are equal, apart from their children. */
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

  /** Reports all changes in the order of the tree. There can be further changes below a changed node. */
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
