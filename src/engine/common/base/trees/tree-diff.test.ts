/*
 * Runs `TreeMatcher` and `TreeDiff` together on small trees of named nodes. The matcher fills a
 * map of pairs level by level, and the diff walks these pairs and reports each change, which the
 * tests compare as short strings. The last test passes matchings that don't fit the trees and
 * expects errors.
 */
import { expect, test } from 'vitest'
import { TreeDiff, type TreeChange } from './tree-diff'
import { pairNodes, TreeMatcher, type TreeMatching } from './tree-matcher'

interface Named {
  readonly name: string
  readonly children: readonly Named[]
}

const node = (name: string, ...children: Named[]): Named => ({ name, children })

const names = (nodes: readonly Named[]) => nodes.map(({ name }) => name).join()

/** Returns the matching of nodes with the same names in two trees, from the roots down to `depth` levels. */
function matchNames(a: Named, b: Named, depth = 3): TreeMatching<Named> {
  const matching: TreeMatching<Named> = new Map()
  // The roots must be paired first: the matcher starts with their children, and the diff throws
  // without this pair.
  pairNodes(matching, a, b)
  // Ignores case, while the diff below compares names exactly. So "one" and "ONE" become partners
  // and are reported as a changed node, not as a removal and an insertion.
  const matcher = new TreeMatcher(a, b, { isSame: (x, y) => x.name.toLowerCase() === y.name.toLowerCase() })
  // Nodes below a new pair wait for the next call, so "a" below "one" is paired in the second one.
  for (let level = 0; level < depth; level++) matcher.matchUnmatchedRuns(matching)
  return matching
}

function changes(matching: TreeMatching<Named>, a: Named, b: Named): string[] {
  const found: string[] = []
  const describeChange = ({ anchor, kind, path, remove, insert }: TreeChange<Named>) =>
    `${kind} ${anchor.node.name}[${path.join()}] -${names(remove)} +${names(insert)}`
  new TreeDiff(matching, a, b, (x, y) => x.name === y.name).forEachChange(change => found.push(describeChange(change)))
  return found
}

/**
 * Creates new nodes on each call. Pairs are keyed by object, so the two trees must not share
 * nodes.
 */
const text = () => node('text', node('one', node('a'), node('b')), node('two', node('c')), node('three'))

// The strings hold kind, anchor, path, removed and inserted names. `2 text[3] - +four` inserts at
// index 3, after the three old children. A changed node comes before the changes below it, and a
// removed node such as "two" is reported without its child "c".
test.each([
  ['an equal tree', text(), []],
  [
    'another child in the middle and at the end',
    node('text', node('one', node('a'), node('x'), node('b')), node('two', node('c')), node('three'), node('four')),
    ['2 one[0,1] - +x', '2 text[3] - +four'],
  ],
  [
    'a changed node with a changed child and a replaced one',
    node('text', node('ONE', node('A'), node('y'), node('z')), node('three')),
    ['1 one[0] -one +ONE', '1 a[0,0] -a +A', '2 one[0,1] -b +y,z', '2 text[1] -two +'],
  ],
])('reports the changes to %s', (_what, other, expected) => {
  const tree = text()
  expect(changes(matchNames(tree, other), tree, other)).toEqual(expected)
})

test("throws if the matching doesn't fit the trees", () => {
  const tree = text()
  const other = text()
  const diff = (matching: TreeMatching<Named>) => () => changes(matching, tree, other)
  expect(diff(new Map())).toThrow('Parameter error, root_a and root_b must be partners')

  const crossed: TreeMatching<Named> = new Map()
  pairNodes(crossed, tree, other)
  // Pairs a grandchild with a child of the root. Among the root's children only the second tree
  // then has a paired node, which is inconsistent.
  pairNodes(crossed, tree.children[0]!.children[0]!, other.children[0]!)
  // The final full stop tells the diff's message from the matcher's, so both patterns are
  // anchored.
  expect(diff(crossed)).toThrow(/^Matching is not consistent\.$/)
  expect(() => new TreeMatcher(tree, other, { isSame: Object.is }).matchUnmatchedRuns(crossed)).toThrow(
    /^Matching is not consistent$/,
  )
})
