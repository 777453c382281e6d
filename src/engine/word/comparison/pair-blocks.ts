import { pairNodes, TreeMatcher, type TreeMatching } from '../../common/base/trees/tree-matcher'
import { commonWords, type CCompareNode } from './comparison-node'
import type { ParagraphBreaks } from './paragraph-breaks'
import type { TrackedBreaks } from './tracked-breaks'

/**
 * Largest number of comparisons in one round. Comparing two long texts with hardly anything in common would take
 * minutes. Pairs found before the limit is reached are kept.
 */
const mostPairs = 2_000_000

class TooMuchToCompare extends Error {}

/**
 * Finds corresponding blocks in two texts: first those with the same text, then those with similar text, and finally
 * single paragraphs in the same place. Each round continues below the pairs of the previous one. Where a paragraph was
 * split or joined, both texts get the same paragraph breaks.
 */
export function pairBlocks(
  a: CCompareNode,
  b: CCompareNode,
  breaks: ParagraphBreaks,
  trackedBreaks: TrackedBreaks,
): TreeMatching<CCompareNode> {
  const matching: TreeMatching<CCompareNode> = new Map()
  pairNodes(matching, a, b)
  for (let known = 0; known < matching.size;) {
    known = matching.size
    trackedBreaks.align(matching)
    pairSame(matching, a, b)
    trackedBreaks.align(matching)
    pairSimilar(matching, a, b)
    trackedBreaks.align(matching)
    breaks.align(matching, a, b)
    pairSingle(matching, a, b)
  }
  return matching
}

type IsSame = (a: CCompareNode, b: CCompareNode) => boolean

function match(
  matching: TreeMatching<CCompareNode>,
  [a, b]: readonly [CCompareNode, CCompareNode],
  isCandidate: (node: CCompareNode) => boolean,
  isSame: IsSame,
): void {
  let count = 0
  const matcher = new TreeMatcher(a, b, {
    candidates: node => (isCandidate(node) ? [node] : []),
    isSame(one, other) {
      if (++count > mostPairs) throw new TooMuchToCompare()
      return isSame(one, other)
    },
    mayPair(one, other) {
      pairCells(matching, one, other)
      return true
    },
  })
  try {
    matcher.matchUnmatchedRuns(matching)
  } catch (cause) {
    if (!(cause instanceof TooMuchToCompare)) throw cause
  }
}

/** Pairs the cells of two corresponding rows by their positions. */
function pairCells(matching: TreeMatching<CCompareNode>, a: CCompareNode, b: CCompareNode): void {
  if (a.element.kind !== 'row') return
  for (const [i, cell] of a.children.entries()) pairNodes(matching, cell, b.children[i]!)
}

function pairSame(matching: TreeMatching<CCompareNode>, a: CCompareNode, b: CCompareNode): void {
  const [inA, inB] = [a, b].map(root => new Set(freeNodes(matching, root).map(({ text }) => text)))
  match(
    matching,
    [a, b],
    ({ text }) => inA!.has(text) && inB!.has(text),
    (one, other) => one.text === other.text,
  )
}

function pairSimilar(matching: TreeMatching<CCompareNode>, a: CCompareNode, b: CCompareNode): void {
  const [inA, inB] = [a, b].map(root => {
    const found = new Set<number>()
    for (const { words } of freeNodes(matching, root)) for (const word of words) found.add(word)
    return found
  })
  match(
    matching,
    [a, b],
    ({ element, words }) => element.kind === 'table' || isQuarterIn(words, inA!, inB!),
    (one, other) =>
      one.element.kind === other.element.kind &&
      one.shape === other.shape &&
      (one.element.kind === 'table' || shareHalf(one.words, other.words)),
  )
}

/**
 * Whether at least a quarter of the words exist in both texts. Blocks that share half of their words always fulfil
 * this.
 */
function isQuarterIn(words: readonly number[], a: ReadonlySet<number>, b: ReadonlySet<number>): boolean {
  let count = 0
  for (const word of words) if (a.has(word) && b.has(word)) count++
  return count > 0 && count * 4 >= words.length
}

/** Returns the blocks that have no partner, but whose parent has one. */
function freeNodes(matching: TreeMatching<CCompareNode>, root: CCompareNode): readonly CCompareNode[] {
  const found: CCompareNode[] = []
  const visit = ({ children }: CCompareNode): void => {
    for (const child of children) {
      if (matching.has(child)) visit(child)
      else found.push(child)
    }
  }
  visit(root)
  return found
}

/** Whether at least half of the words of both blocks are common to both. */
function shareHalf(a: readonly number[], b: readonly number[]): boolean {
  const needed = (a.length + b.length) / 4
  if (Math.min(a.length, b.length) < needed) return false
  const common = commonWords(a, b)
  return common > 0 && common >= needed
}

/**
 * Pairs single paragraphs that are in the same place, so that a changed number stays in its cell. A paragraph that ends
 * a section is always paired, with the last paragraph that took its place.
 */
function pairSingle(matching: TreeMatching<CCompareNode>, a: CCompareNode, b: CCompareNode): void {
  const found: (readonly [CCompareNode, CCompareNode])[] = []
  new TreeMatcher(a, b, { isSame: () => false }).walkUnmatched(matching, a.children, b.children, (runA, runB) => {
    const one = runA.length === 1 && runB.length === 1 ? runA[0] : runA.find(endsSection)
    const other = runB.findLast(({ element }) => element.kind === 'paragraph')
    if (one?.element.kind === 'paragraph' && other) found.push([one, other])
  })
  for (const [one, other] of found) pairNodes(matching, one, other)
}

const endsSection = ({ element }: CCompareNode): boolean =>
  element.kind === 'paragraph' && element.paragraph.sectPr !== undefined
