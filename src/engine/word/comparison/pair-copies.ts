import { isTextRun } from '../text/cursor/content-pos'
import type { ParagraphItem } from '../text/item-contract'
import { CMathObject } from '../math/objects/math-object'
import { firstAddition } from '../text/revisions/pending-revisions'
import { samePieces, type PiecePair } from './same-pieces'
import type { PieceReader, TextPieces } from './text-pieces'

/** Pieces of a text from one of two copies that were edited with tracked changes. */
export interface CopiedRow {
  /** Number of each piece. The numbers of added pieces depend on their author. */
  readonly keys: readonly number[]
  /** Whether each piece was added as a tracked change, even if it was removed later. */
  readonly areAdded: readonly boolean[]
}

export function rowOfPieces({ keys, items, starts }: TextPieces): CopiedRow {
  return { keys, areAdded: keys.map((_, piece) => isAdded(items[starts[piece]!]!)) }
}

const isAdded = (item: ParagraphItem): boolean =>
  (isTextRun(item) || item instanceof CMathObject) && firstAddition(item.reviewInfo) !== undefined

/**
 * Pairs the pieces of two copies. Without what was added as a tracked change, both have the same pieces, so only the
 * additions between two of these are compared. Undefined if the copies differ in more than tracked changes.
 */
export function pairCopies(a: CopiedRow, b: CopiedRow, reader: PieceReader): readonly PiecePair[] | undefined {
  const [originals, secondOriginals] = [originalsIn(a), originalsIn(b)]
  if (
    originals.length !== secondOriginals.length ||
    originals.some((piece, i) => a.keys[piece] !== b.keys[secondOriginals[i]!])
  )
    return undefined
  const pairs: PiecePair[] = []
  let [from, secondFrom] = [0, 0]
  for (let i = 0; i <= originals.length; i++) {
    const [to, secondTo] = [originals[i] ?? a.keys.length, secondOriginals[i] ?? b.keys.length]
    if (to > from && secondTo > secondFrom) {
      const [added, addedToo] = [a.keys.slice(from, to), b.keys.slice(secondFrom, secondTo)]
      for (const [one, other] of pairAdditions(added, addedToo, reader)) pairs.push([from + one, secondFrom + other])
    }
    if (i < originals.length) pairs.push([to, secondTo])
    ;[from, secondFrom] = [to + 1, secondTo + 1]
  }
  return pairs
}

const originalsIn = ({ areAdded }: CopiedRow): readonly number[] =>
  areAdded.flatMap((wasAdded, piece) => (wasAdded ? [] : piece))

/** Pairs additions at the same place. If two authors have added the same text, it counts as one addition. */
function pairAdditions(a: readonly number[], b: readonly number[], reader: PieceReader): readonly PiecePair[] {
  const isSame = a.length === b.length && a.every((key, i) => reader.withoutAuthor(key) === reader.withoutAuthor(b[i]!))
  return isSame ? a.map((_, i) => [i, i]) : samePieces(a, b, reader)
}
