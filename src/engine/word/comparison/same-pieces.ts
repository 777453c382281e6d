import { SequenceDiff } from '../../common/base/trees/sequence-diff'
import type { PieceReader } from './text-pieces'

/** Pieces that are the same in both texts, by their indexes. */
export type PiecePair = readonly [piece: number, second: number]

/** A book can stand in one paragraph. What is found by then stays, and the rest is replaced as a whole. */
const mostInParagraph = 20_000_000
/** Some seconds for long texts that only have common words in common. */
const mostInDocument = 200_000_000

class TooMuchToCompare extends Error {}

/** The longest row of symbols that both have, in order. */
export function samePieces<Key extends number | string>(
  base: readonly Key[],
  second: readonly Key[],
  reader: PieceReader,
): readonly PiecePair[] {
  if (base.length === 0 || second.length === 0) return []
  const pairs: PiecePair[] = []
  let count = 0
  const isSame = (a: Key, b: Key): boolean => {
    if (++count > mostInParagraph || ++reader.comparisonCount > mostInDocument) throw new TooMuchToCompare()
    return a === b
  }
  try {
    new SequenceDiff(base, second, isSame).forEachCommonSymbol((i, j) => pairs.push([i, j]))
  } catch (cause) {
    if (!(cause instanceof TooMuchToCompare)) throw cause
  }
  return pairs
}
