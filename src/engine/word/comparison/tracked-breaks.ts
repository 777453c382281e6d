import { pairNodes, type TreeMatching } from '../../common/base/trees/tree-matcher'
import { CInlineContentControl } from '../controls/inline-control'
import { parentsOf } from '../text/containers/item-rows'
import { isTextRun } from '../text/cursor/content-pos'
import type { TextPlace } from '../text/cursor/text-walk'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import type { CReviewInfo } from '../text/props/review-info'
import { paragraphOf, readParagraph, type CCompareNode } from './comparison-node'
import { pairCopies, rowOfPieces, type CopiedRow } from './pair-copies'
import { partParagraph } from './paragraph-breaks'
import { firstAddition } from '../text/revisions/pending-revisions'
import { samePieces, type PiecePair } from './same-pieces'
import { outsideDocument } from './second-document'
import type { PieceReader, TextPieces } from './text-pieces'

/**
 * Gives two copies the same paragraph breaks if some were added as tracked changes. Without these, the copies have the
 * same paragraphs, so nothing has to be searched.
 */
export class TrackedBreaks {
  /** For each paragraph of the base whose end mark was missing in one of the copies, the copy that had the mark. */
  readonly origins = new Map<CParagraph, 'base' | 'second'>()
  private readonly reader: PieceReader
  private readonly aligned = new Set<CCompareNode>()

  constructor(reader: PieceReader) {
    this.reader = reader
  }

  /** Pairs paragraphs in all pairs of texts and cells that are new since the last call. */
  align(matching: TreeMatching<CCompareNode>): void {
    if (!this.reader.ofCopies) return
    for (const [a, b] of [...matching]) {
      if (!('text' in a.element) || this.aligned.has(a)) continue
      this.aligned.add(a).add(b)
      if ([a, b].some(hasRevisions)) this.alignTexts(matching, a, b)
    }
  }

  private alignTexts(matching: TreeMatching<CCompareNode>, a: CCompareNode, b: CCompareNode): void {
    const [firstChains, secondChains] = [this.chainsIn(a), this.chainsIn(b)]
    const numbersOf = (chains: readonly Chain[]): readonly number[] => chains.map(({ number }) => number)
    const pairs = samePieces(numbersOf(firstChains), numbersOf(secondChains), this.reader)
    const ends = [[-1, -1], ...pairs, [firstChains.length, secondChains.length]] as const
    const isPair = (index: number, i: number, j: number): boolean => ends[index]![0] === i && ends[index]![1] === j
    // The last ones come first, so that the indexes of the others stay valid.
    for (const [index, [i, j]] of [...pairs.entries()].toReversed()) {
      // A paragraph that only one copy has could be an accepted addition. In the other copy, it is then part of the
      // neighbouring chain.
      const isCertain = isPair(index, i - 1, j - 1) && isPair(index + 2, i + 1, j + 1)
      if (isCertain) this.alignChains(matching, [a, firstChains[i]!], [b, secondChains[j]!])
    }
  }

  private chainsIn({ children }: CCompareNode): readonly Chain[] {
    const chains: Chain[] = []
    for (let start = 0; start < children.length;) {
      const paragraphs: CParagraph[] = []
      let next = paragraphOf(children[start])
      while (next) {
        paragraphs.push(next)
        const beside: CParagraph | undefined = paragraphOf(children[start + paragraphs.length])
        const continues: boolean = addedBreak(next) !== undefined && !next.sectPr && beside?.index === next.index + 1
        next = continues ? beside : undefined
      }
      const last = paragraphs.at(-1)
      const isWhole = last !== undefined && !addedBreak(last)
      const number = isWhole ? this.numberOf(paragraphs) : children[start]!.text
      chains.push({ start, paragraphs: isWhole ? paragraphs : [], number })
      start += Math.max(paragraphs.length, 1)
    }
    return chains
  }

  /** Returns the number of a text without its additions. */
  private numberOf(paragraphs: readonly CParagraph[]): number {
    const rows = paragraphs.map(paragraph => rowOfPieces(this.reader.read(paragraph)))
    const keys = rows.flatMap(({ keys: pieceKeys, areAdded }) => pieceKeys.filter((_, piece) => !areAdded[piece]))
    return this.reader.numberOfAll('chain', keys)
  }

  private alignChains(
    matching: TreeMatching<CCompareNode>,
    [a, one]: readonly [CCompareNode, Chain],
    [b, other]: readonly [CCompareNode, Chain],
  ): void {
    if (one.paragraphs.length === 0 || other.paragraphs.length === 0) return
    let count = 1
    if (one.paragraphs.length + other.paragraphs.length > 2) {
      const [first, second] = [new ChainText(one, this.reader), new ChainText(other, this.reader)]
      const pairs = pairCopies(first, second, this.reader)
      // Between two partners, the additions of the base come first.
      const turned = pairs?.map(([i, j]) => [j, i] as const)
      const cuts = pairs && first.placesFor(second, pairs, 'before')
      const secondCuts = turned && second.placesFor(first, turned, 'behind')
      if (!cuts || !secondCuts) return
      for (const { origin } of secondCuts) this.origins.set(origin.paragraph, 'base')
      first.part(cuts, (paragraph, next) => {
        const origin = this.origins.get(paragraph)
        if (origin) this.origins.set(next, origin)
        this.origins.set(paragraph, 'second')
      })
      outsideDocument(() => second.part(secondCuts))
      this.readAgain(a, one, first)
      this.readAgain(b, other, second)
      count = first.paragraphs.length
    }
    for (let i = 0; i < count; i++) pairNodes(matching, a.children[one.start + i]!, b.children[other.start + i]!)
  }

  private readAgain({ children }: CCompareNode, { start, paragraphs: before }: Chain, { paragraphs }: ChainText): void {
    children.splice(start, before.length, ...paragraphs.map(paragraph => readParagraph(paragraph, this.reader)))
  }
}

/** Paragraphs that were one before breaks were added between them, or another element of a text. */
interface Chain {
  /** Index of the first paragraph among the children of its text. */
  readonly start: number
  /** Empty for other elements, and if the text doesn't end with an original break. */
  readonly paragraphs: readonly CParagraph[]
  /** Chains that had the same text before all additions have the same number. */
  readonly number: number
}

/** Break of one copy, and the place in the other copy where it is missing. */
interface Cut {
  readonly origin: AddedBreak
  /** Index of the paragraph in its chain. */
  readonly index: number
  readonly atom: number
  readonly place: TextPlace
}

interface AddedBreak {
  readonly paragraph: CParagraph
  readonly piece: number
  readonly info: Readonly<CReviewInfo>
}

/** Text of a chain as one row of pieces. The breaks are pieces, too. */
class ChainText implements CopiedRow {
  readonly paragraphs: CParagraph[]
  readonly keys: number[] = []
  readonly areAdded: boolean[] = []
  private readonly breaks: AddedBreak[] = []
  private readonly texts: readonly TextPieces[]

  constructor({ paragraphs }: Chain, reader: PieceReader) {
    this.paragraphs = [...paragraphs]
    this.texts = paragraphs.map(paragraph => reader.read(paragraph))
    for (const [index, paragraph] of paragraphs.entries()) {
      const { keys, areAdded } = rowOfPieces(this.texts[index]!)
      for (const key of keys) this.keys.push(key)
      for (const wasAdded of areAdded) this.areAdded.push(wasAdded)
      const info = index < paragraphs.length - 1 ? addedBreak(paragraph) : undefined
      if (!info) continue
      this.breaks.push({ paragraph, piece: this.keys.length, info })
      this.keys.push(reader.numberOfBreak(info))
      this.areAdded.push(true)
    }
  }

  /**
   * Returns the places in this text for the breaks that only `other` has: directly after the last piece before them
   * that both copies have, or directly before the next one. Undefined if one of these places can't have a break.
   */
  placesFor(other: ChainText, pairs: readonly PiecePair[], side: 'behind' | 'before'): readonly Cut[] | undefined {
    const cuts: Cut[] = []
    for (const origin of other.breaks) {
      const next = pairs.findIndex(([, second]) => second >= origin.piece)
      if (pairs[next]?.[1] === origin.piece) continue
      const last = next < 0 ? pairs.at(-1) : pairs[next - 1]
      const piece = side === 'behind' ? (last ? last[0] + 1 : 0) : (pairs[next]?.[0] ?? this.keys.length)
      const cut = this.placeAt(piece)
      if (!cut) return undefined
      cuts.push({ origin, ...cut })
    }
    return cuts
  }

  private placeAt(piece: number): Omit<Cut, 'origin'> | undefined {
    const index = this.breaks.filter(other => other.piece < piece).length
    const start = index === 0 ? 0 : this.breaks[index - 1]!.piece + 1
    const { starts, items, positions } = this.texts[index]!
    const atom = starts[piece - start]!
    const paragraph = this.paragraphs[index]!
    const places = [atom - 1, atom].flatMap(beside => {
      const run = items[beside]
      if (!run || !isTextRun(run) || parentsOf(run).some(parent => parent instanceof CInlineContentControl)) return []
      return { run, position: positions[beside]! + (beside < atom ? 1 : 0) }
    })
    const place =
      atom === items.length ? endOf(paragraph) : (places.find(({ run }) => run.parent === paragraph) ?? places[0])
    return place && { index, atom, place }
  }

  /** Inserts breaks, from last to first. `onParted` gets both halves of each paragraph. */
  part(cuts: readonly Cut[], onParted?: (paragraph: CParagraph, next: CParagraph) => void): void {
    let last: Cut | undefined
    for (const cut of cuts.toReversed()) {
      const { index, atom, origin } = cut
      const paragraph = this.paragraphs[index]!
      // The text after this place has already moved to the next paragraph.
      const isAtEnd = last?.index === index && last.atom === atom
      const next = partParagraph(paragraph, isAtEnd ? endOf(paragraph) : cut.place, origin.info)
      this.paragraphs.splice(index + 1, 0, next)
      onParted?.(paragraph, next)
      last = cut
    }
  }
}

const hasRevisions = ({ children }: CCompareNode): boolean =>
  children.some(node => [...runsOf(paragraphOf(node) ?? { content: [] })].some(run => run.reviewInfo !== undefined))

function endOf(paragraph: CParagraph): TextPlace {
  const run = endRunOf(paragraph)!
  return { run, position: run.lastPosition }
}

/**
 * Returns the tracked changes of the break at the end of a paragraph. Undefined if the break wasn't added as a tracked
 * change.
 */
function addedBreak(paragraph: CParagraph | undefined): Readonly<CReviewInfo> | undefined {
  const info = paragraph && endRunOf(paragraph)?.reviewInfo
  return firstAddition(info) && info
}
