import { SequenceDiff } from '../../common/base/trees/sequence-diff'
import type { PieceReader } from './text-pieces'

/** Indexes of two pieces that are the same in both texts. */
export type PiecePair = readonly [piece: number, second: number]

/**
 * Largest number of comparisons in one paragraph, which can hold a whole book. Pairs found before the limit is reached
 * are kept, and the rest is replaced as a whole.
 */
const mostInParagraph = 20_000_000
/**
 * Largest number of comparisons in a document. It is reached after a few seconds, in long texts that share only common
 * words.
 */
const mostInDocument = 200_000_000

class TooMuchToCompare extends Error {}

/** Returns the indexes of the longest common subsequence of two lists of keys. */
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
