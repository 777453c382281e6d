import { SequenceDiff } from './sequence-diff'

export interface TreeNode<Node> {
  readonly children: readonly Node[]
}

/** Partners of two trees, each under the other. `pairNodes` puts them in. */
export type TreeMatching<Node> = Map<Node, Node>

export function pairNodes<Node>(matching: TreeMatching<Node>, a: Node, b: Node): void {
  matching.set(a, b)
  matching.set(b, a)
}

interface MatchingRules<Node> {
  isSame(a: Node, b: Node, matching: TreeMatching<Node>): boolean
  /** Who may find a partner when a node has none: the node itself unless told otherwise. */
  candidates?(node: Node): readonly Node[]
  /** The last word on two nodes that are the same and stand in the same order. */
  mayPair?(a: Node, b: Node, matching: TreeMatching<Node>): boolean
}

/** Nodes without a partner; then the partners `a` and `b`, which are missing at the end of the children. */
type ReportRuns<Node> = (runA: readonly Node[], runB: readonly Node[], a?: Node, b?: Node) => void

/** Finds partners for the nodes of two trees. */
export class TreeMatcher<Node extends TreeNode<Node>> {
  private readonly rootA: Node
  private readonly rootB: Node
  private readonly rules: MatchingRules<Node>

  constructor(rootA: Node, rootB: Node, rules: MatchingRules<Node>) {
    this.rootA = rootA
    this.rootB = rootB
    this.rules = rules
  }

  /** Reports what stands in front of each pair of partners, there and then below them, and the rest at the end. */
  walkUnmatched(
    matching: TreeMatching<Node>,
    childrenA: readonly Node[],
    childrenB: readonly Node[],
    report: ReportRuns<Node>,
  ): void {
    for (const { runA, runB, partners } of runsBetweenPartners(matching, childrenA, childrenB)) {
      if (partners) {
        const [a, b] = partners
        report(runA, runB, a, b)
        this.walkUnmatched(matching, a.children, b.children, report)
      } else if (runA.length > 0 || runB.length > 0) {
        report(runA, runB)
      }
    }
  }

  /**
   * Pairs nodes without a partner that are the same and stand between the same partners. What lies below new partners
   * is left to the next call.
   */
  matchUnmatchedRuns(matching: TreeMatching<Node>): void {
    const { rules } = this
    const candidates = (run: readonly Node[]) => run.flatMap(node => rules.candidates?.(node) ?? [node])
    this.walkUnmatched(matching, this.rootA.children, this.rootB.children, (runA, runB) => {
      const as = candidates(runA)
      const bs = candidates(runB)
      new SequenceDiff(as, bs, (a, b) => rules.isSame(a, b, matching)).forEachCommonSymbol((i, j) => {
        const [a, b] = [as[i]!, bs[j]!]
        if (rules.mayPair?.(a, b, matching) ?? true) pairNodes(matching, a, b)
      })
    })
  }
}

/** Neighbours without a partner, and the partners behind them. */
interface UnmatchedRuns<Node> {
  /** The place of the run among the children of a. */
  readonly start: number
  readonly runA: readonly Node[]
  readonly runB: readonly Node[]
  /** Missing at the end of the children. */
  readonly partners: readonly [a: Node, b: Node] | undefined
}

/** Fails with the message `inconsistent` where partners don't stand in the same order, or not among these children. */
export function* runsBetweenPartners<Node>(
  matching: TreeMatching<Node>,
  childrenA: readonly Node[],
  childrenB: readonly Node[],
  inconsistent = 'Matching is not consistent',
): Generator<UnmatchedRuns<Node>> {
  for (let i = 0, j = 0; ; i++, j++) {
    const start = i
    const startB = j
    while (i < childrenA.length && !matching.has(childrenA[i]!)) i++
    while (j < childrenB.length && !matching.has(childrenB[j]!)) j++
    const a = childrenA[i]
    const b = childrenB[j]
    if (a === undefined ? b !== undefined : matching.get(a) !== b) throw new Error(inconsistent)
    const partners = a === undefined || b === undefined ? undefined : ([a, b] as const)
    yield { start, runA: childrenA.slice(start, i), runB: childrenB.slice(startB, j), partners }
    if (!partners) return
  }
}
