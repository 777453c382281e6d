import { CMathObject } from '../math/objects/math-object'
import { isTextRun } from '../text/cursor/content-pos'
import { RunElementKind } from '../text/item-contract'
import { ReviewType } from '../text/props/review-info'
import { samePieces, type PiecePair } from './same-pieces'
import type { PieceReader, TextPieces } from './text-pieces'

/**
 * Returns pairs of equal pieces where one of two copies still shows tracked changes and the other contains the accepted
 * result. This also applies if two people have made the same change.
 */
export function pairAcceptedChanges(base: TextPieces, second: TextPieces, reader: PieceReader): readonly PiecePair[] {
  const [a, b] = [new FinalText(base), new FinalText(second)]
  if (!a.isChanged && !b.isChanged) return []
  const [inSecond, inBase] = [new Map<number, number>(), new Map<number, number>()]
  for (const [i, j] of samePieces(a.words, b.words, reader)) {
    for (const [letter, atom] of a.atoms[i]!.entries()) {
      const other = b.atoms[j]![letter]!
      inSecond.set(atom, other)
      inBase.set(other, atom)
    }
  }
  const found = new Map(acceptedIn(a, b, inSecond))
  for (const [other, atom] of acceptedIn(b, a, inBase)) found.set(atom, other)
  if (found.size === 0) return []
  const [pieces, others] = [base, second].map(({ starts }) => new Map(starts.map((atom, piece) => [atom, piece])))
  const pairs: PiecePair[] = []
  for (const [atom, other] of [...found].toSorted(([one], [next]) => one - next)) {
    const [piece, partner] = [pieces!.get(atom), others!.get(other)]
    if (piece !== undefined && partner !== undefined) pairs.push([piece, partner])
  }
  return pairs
}

/** Text as it is when all tracked changes are accepted, split into words and single characters. */
class FinalText {
  readonly words: string[] = []
  /** Indexes of the atoms in each word. See `TextPieces` for atoms. */
  readonly atoms: number[][] = []
  /** Kind of tracked change for each atom of the whole text. */
  readonly changes: readonly ReviewType[]
  readonly isChanged: boolean

  constructor({ items, positions, keys, starts }: TextPieces) {
    this.changes = items.map(item =>
      isTextRun(item) || item instanceof CMathObject ? (item.reviewInfo?.Type ?? ReviewType.Common) : ReviewType.Common,
    )
    this.isChanged = this.changes.some(change => change !== ReviewType.Common)
    let isInWord = false
    let piece = 0
    for (const [atom, item] of items.entries()) {
      while (starts[piece + 1]! <= atom) piece++
      if (this.changes[atom] === ReviewType.Removed) continue
      const element = isTextRun(item) ? item.elements[positions[atom]!] : undefined
      const isLetter = element?.kind === RunElementKind.Text && element.codePoint !== undefined
      const sign = element?.codePoint === undefined ? `\0${keys[piece]}` : String.fromCodePoint(element.codePoint)
      if (isLetter && isInWord) {
        this.words.push(this.words.pop()! + sign)
        this.atoms.at(-1)!.push(atom)
      } else {
        this.words.push(sign)
        this.atoms.push([atom])
      }
      isInWord = isLetter
    }
  }

  /** Returns the index of the next atom that isn't removed, or the number of atoms if there is none. */
  nextFinal(atom: number): number {
    let next = atom + 1
    while (this.changes[next] === ReviewType.Removed) next++
    return next
  }
}

/**
 * Returns the atoms of tracked changes whose accepted result is in the other text between the same neighbours, each
 * with its partner there.
 */
function acceptedIn(
  changed: FinalText,
  other: FinalText,
  partners: ReadonlyMap<number, number>,
): readonly (readonly [atom: number, partner: number])[] {
  const found: (readonly [number, number])[] = []
  const { length } = changed.changes
  const partnerOf = (atom: number): number | undefined => {
    if (atom < 0) return -1
    return atom < length ? partners.get(atom) : other.changes.length
  }
  for (let from = 0, to = 0; from < length; from = to + 1) {
    to = from
    const pairs: (readonly [number, number])[] = []
    let [isWhole, last] = [true, partnerOf(from - 1)]
    for (; to < length && changed.changes[to] !== ReviewType.Common; to++) {
      if (changed.changes[to] === ReviewType.Removed) continue
      const partner = partners.get(to)
      isWhole &&= partner !== undefined && last !== undefined && partner === other.nextFinal(last)
      if (partner !== undefined) pairs.push([to, partner])
      last = partner
    }
    const isAccepted = isWhole && last !== undefined && partnerOf(to) === other.nextFinal(last)
    // A paragraph can contain a whole book, which is too much for the arguments of one call.
    if (isAccepted) for (const pair of pairs) found.push(pair)
  }
  return found
}
