import { SequenceDiff } from './sequence-diff'

export interface TreeNode<Node> {
  readonly children: readonly Node[]
}

/**
 * Pairs of corresponding nodes in two trees. Each node is a key with its partner as value. Use `pairNodes` to add a
 * pair.
 */
export type TreeMatching<Node> = Map<Node, Node>

export function pairNodes<Node>(matching: TreeMatching<Node>, a: Node, b: Node): void {
  matching.set(a, b)
  matching.set(b, a)
}

interface MatchingRules<Node> {
  isSame(a: Node, b: Node, matching: TreeMatching<Node>): boolean
  /** Returns the nodes that can be paired instead of an unmatched node. By default, this is the node itself. */
  candidates?(node: Node): readonly Node[]
  /** Returns whether two equal nodes in the right order may be paired. By default, they may. */
  mayPair?(a: Node, b: Node, matching: TreeMatching<Node>): boolean
}

/** Receives the unmatched nodes before the pair `a` and `b`. After the last pair, `a` and `b` are undefined. */
type ReportRuns<Node> = (runA: readonly Node[], runB: readonly Node[], a?: Node, b?: Node) => void

/** Finds pairs of corresponding nodes in two trees. */
export class TreeMatcher<Node extends TreeNode<Node>> {
  private readonly rootA: Node
  private readonly rootB: Node
  private readonly rules: MatchingRules<Node>

  constructor(rootA: Node, rootB: Node, rules: MatchingRules<Node>) {
    this.rootA = rootA
    this.rootB = rootB
    this.rules = rules
  }

  /** Reports the unmatched nodes before each pair, then those below that pair, and finally the rest. */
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
   * Pairs equal unmatched nodes between the same existing pairs. The nodes below new pairs are only compared in the
   * next call.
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

/** A run of unmatched neighbours in each tree, and the pair after them. */
interface UnmatchedRuns<Node> {
  /** Index of the run among the children of the first tree's node. */
  readonly start: number
  readonly runA: readonly Node[]
  readonly runB: readonly Node[]
  /** The next pair, or undefined at the end of the children. */
  readonly partners: readonly [a: Node, b: Node] | undefined
}

/**
 * Returns the runs of unmatched children before each pair and after the last one. Throws an error with the message
 * `inconsistent` if the pairs have a different order or aren't among these children.
 */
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
