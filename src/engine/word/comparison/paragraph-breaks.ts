import { pairNodes, type TreeMatching } from '../../common/base/trees/tree-matcher'
import { splitAtCursor } from '../blocks/enter-and-delete'
import { CInlineContentControl } from '../controls/inline-control'
import { parentsOf } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import type { TextPlace } from '../text/cursor/text-walk'
import { moveCursorTo } from '../text/paragraph/content-correction'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { endRunOf } from '../text/paragraph/paragraph-content'
import type { CReviewInfo } from '../text/props/review-info'
import { runReviewInfo } from '../text/run/run-changes'
import { commonWords, paragraphOf, readParagraph, type CCompareNode } from './comparison-node'
import type { ComparisonOptions } from './comparison-options'
import type { RevisionRules } from './revision-rules'
import { samePieces } from './same-pieces'
import { outsideDocument } from './second-document'
import { PieceReader } from './text-pieces'

/**
 * Splits paragraphs where the other text has the same words in two paragraphs. Then only the paragraph break counts as
 * added or removed, and not half of the words.
 */
export class ParagraphBreaks {
  private readonly rules: RevisionRules
  private readonly reader: PieceReader
  /** Splits texts into words, even if `reader` compares them letter by letter. */
  private readonly words: PieceReader

  constructor(rules: RevisionRules, reader: PieceReader, options: ComparisonOptions) {
    this.rules = rules
    this.reader = reader
    this.words = new PieceReader(options)
  }

  /** Gives both texts the same paragraph breaks and pairs the resulting paragraphs. */
  align(matching: TreeMatching<CCompareNode>, a: CCompareNode, b: CCompareNode): void {
    for (let i = 0, j = 0; i < a.children.length; i++) {
      const node = a.children[i]!
      const partner = matching.get(node)
      if (!partner) continue
      while (b.children[j] !== partner) j++
      if (paragraphOf(node) === undefined) this.align(matching, node, partner)
      else if (node.text !== partner.text) {
        const first = this.alignAt(matching, { a, b, i, j })
        // Each half can correspond to two paragraphs again.
        if (first) [i, j] = [first.i - 1, first.j]
      }
    }
  }

  /** Splits one of two paired paragraphs if the other text has it as two. Returns the first of the two new pairs. */
  private alignAt(matching: TreeMatching<CCompareNode>, pair: PlacedPair): PlacedPair | undefined {
    const { a, b, i, j } = pair
    const isFree = (node: CCompareNode | undefined): boolean => node !== undefined && !matching.has(node)
    // Offsets from the pair: of the first of the two parts, and of the part that has no partner yet.
    for (const [first, free] of [
      [0, 1],
      [-1, -1],
    ] as const) {
      const [inBase, inSecond] = [i + first, j + first]
      if (isFree(b.children[j + free]) && this.part(matching, { whole: a, at: i, parts: b, first: inSecond }, true)) {
        return { ...pair, j: inSecond }
      }
      if (isFree(a.children[i + free]) && this.part(matching, { whole: b, at: j, parts: a, first: inBase }, false)) {
        return { ...pair, i: inBase }
      }
    }
    return undefined
  }

  private part(matching: TreeMatching<CCompareNode>, { whole, at, parts, first }: Parting, isOfBase: boolean): boolean {
    const [node, one, other] = [whole.children[at]!, parts.children[first]!, parts.children[first + 1]!]
    const [paragraph, before, behind] = [node, one, other].map(paragraphOf)
    if (!paragraph || !before || !behind) return false
    const free = matching.has(one) ? other : one
    if (commonWords(free.words, node.words) * 4 < free.words.length) return false
    const place = this.findBreak(paragraph, before, behind)
    const mark = endRunOf(before)
    if (!place || !mark) return false
    let next: CParagraph | undefined
    if (isOfBase) {
      const info = this.rules.added(mark.reviewInfo)
      if (info === 'dropped') return false
      next = partParagraph(paragraph, place, info)
    } else {
      // The base has the end of a section here.
      if (before.sectPr) return false
      next = outsideDocument(() => partParagraph(paragraph, place))
      runReviewInfo.set(mark, this.rules.removed(mark.reviewInfo))
    }
    const halves = [paragraph, next].map(half => readParagraph(half, this.reader))
    matching.delete(node)
    whole.children.splice(at, 1, ...halves)
    for (const [i, part] of [one, other].entries()) {
      if (isOfBase) pairNodes(matching, halves[i]!, part)
      else pairNodes(matching, part, halves[i]!)
    }
    return true
  }

  /**
   * Returns where to split `whole`. Undefined if either half differs too much from its counterpart, or if the place is
   * in a content control or isn't in a run.
   */
  private findBreak(whole: CParagraph, before: CParagraph, behind: CParagraph): TextPlace | undefined {
    const pieces = this.words.read(whole)
    const [one, other] = [this.words.read(before), this.words.read(behind)]
    const border = one.keys.length
    const pairs = samePieces(pieces.keys, [...one.keys, ...other.keys], this.words)
    const cut = pairs.find(([, piece]) => piece >= border)?.[0]
    if (cut === undefined) return undefined
    const countWords = (keys: readonly number[]): number => keys.filter(key => this.words.isWord(key)).length
    const isSimilar = (half: readonly number[], part: readonly number[], common: readonly number[]): boolean =>
      countWords(common) > 0 && countWords(common) * 4 >= countWords(half) + countWords(part)
    const commonIn = (isBehind: boolean): readonly number[] =>
      pairs.flatMap(([piece, second]) => (second >= border === isBehind ? pieces.keys[piece]! : []))
    const areSimilar =
      isSimilar(pieces.keys.slice(0, cut), one.keys, commonIn(false)) &&
      isSimilar(pieces.keys.slice(cut), other.keys, commonIn(true))
    const atom = pieces.starts[cut]!
    const [run, position] = [pieces.items[atom]!, pieces.positions[atom]!]
    const isInControl = parentsOf(run).some(parent => parent instanceof CInlineContentControl)
    return areSimilar && isTextRun(run) && !isInControl ? { run, position } : undefined
  }
}

/** Two partners, with their indexes among the children of `a` and `b`. */
interface PlacedPair {
  readonly a: CCompareNode
  readonly b: CCompareNode
  readonly i: number
  readonly j: number
}

interface Parting {
  readonly whole: CCompareNode
  readonly at: number
  readonly parts: CCompareNode
  /** Index of the first of the two paragraphs that correspond to the whole one. */
  readonly first: number
}

/**
 * Splits a paragraph and returns the second half, which keeps the old end mark. `info` is the tracked change of the new
 * mark.
 */
export function partParagraph(paragraph: CParagraph, place: TextPlace, info?: Readonly<CReviewInfo>): CParagraph {
  const before = endRunOf(paragraph)?.reviewInfo
  moveCursorTo(paragraph, place)
  const next = splitAtCursor(containerOf(paragraph.parent)!, paragraph, { isExact: true })
  const [mark, old] = [endRunOf(paragraph), endRunOf(next)]
  if (mark) runReviewInfo.set(mark, info)
  if (old) runReviewInfo.set(old, before)
  return next
}
