import { isCombiningMark } from '../../common/libfont/unicode/general-category'
import { isTextRun } from '../text/cursor/content-pos'
import { RunElementKind } from '../text/item-contract'
import type { CRunElement } from '../text/run/run-element'
import { pairAcceptedChanges } from './accepted-changes'
import { pairCopies, rowOfPieces } from './pair-copies'
import { samePieces, type PiecePair } from './same-pieces'
import type { PieceReader, TextPieces } from './text-pieces'

/**
 * Replacement of a range of atoms in the base by a range of the second text. The ends of both ranges are exclusive. See
 * `TextPieces` for atoms.
 */
export interface TextEdit {
  readonly from: number
  readonly to: number
  readonly secondFrom: number
  readonly secondTo: number
  /** Whether the edit only changes some letters of a word. */
  readonly isPart?: boolean
}

export interface TextDifference {
  /** Edits in text order. They neither overlap nor touch each other. */
  readonly edits: readonly TextEdit[]
  readonly pairs: readonly PiecePair[]
}

export function pairPieces(base: TextPieces, second: TextPieces, reader: PieceReader): TextDifference {
  const edits: TextEdit[] = []
  const pairs: PiecePair[] = []
  let [from, secondFrom] = [0, 0]
  const end = [base.keys.length, second.keys.length] as const
  const copied = reader.ofCopies ? pairCopies(rowOfPieces(base), rowOfPieces(second), reader) : undefined
  for (const pair of [...(copied ?? joinChanges(findPairs(base, second, reader), base, second)), end]) {
    const [to, secondTo] = pair
    if (to > from || secondTo > secondFrom) {
      for (const edit of editsOf({ from, to, secondFrom, secondTo }, base, second, reader)) {
        addEdit(edits, pairs, edit, base, !reader.ofCopies)
      }
    }
    if (to < base.keys.length) pairs.push(pair)
    from = to + 1
    secondFrom = secondTo + 1
  }
  return { edits, pairs }
}

function findPairs(base: TextPieces, second: TextPieces, reader: PieceReader): readonly PiecePair[] {
  const accepted = reader.ofCopies ? pairAcceptedChanges(base, second, reader) : []
  if (accepted.length === 0) return samePieces(base.keys, second.keys, reader)
  const pairs: PiecePair[] = []
  let [from, secondFrom] = [0, 0]
  for (const pair of [...accepted, [base.keys.length, second.keys.length] as const]) {
    const [keys, others] = [base.keys.slice(from, pair[0]), second.keys.slice(secondFrom, pair[1])]
    for (const [i, j] of samePieces(keys, others, reader)) pairs.push([from + i, secondFrom + j])
    if (pair[0] < base.keys.length) pairs.push(pair)
    from = pair[0] + 1
    secondFrom = pair[1] + 1
  }
  return pairs
}

/**
 * Moves an unchanged space between two changes to an equal space at the edge of a change, if there is one, so that both
 * changes become one.
 */
function joinChanges(pairs: readonly PiecePair[], base: TextPieces, second: TextPieces): readonly PiecePair[] {
  const joined: PiecePair[] = []
  for (const [index, [piece, other]] of pairs.entries()) {
    const [before, secondBefore] = joined.at(-1) ?? [-1, -1]
    const [next, secondNext] = pairs[index + 1] ?? [base.keys.length, second.keys.length]
    const [removedBefore, addedBefore] = [piece - before - 1, other - secondBefore - 1]
    const [removedBehind, addedBehind] = [next - piece - 1, secondNext - other - 1]
    const key = base.keys[piece]
    const isBlank = elementAt(base, base.starts[piece]!)?.kind === RunElementKind.Space
    const isBetween = removedBefore + addedBefore > 0 && removedBehind + addedBehind > 0
    if (!isBlank || !isBetween) joined.push([piece, other])
    else if (removedBehind === 0 && second.keys[secondNext - 1] === key) joined.push([piece, secondNext - 1])
    else if (addedBehind === 0 && base.keys[next - 1] === key) joined.push([next - 1, other])
    else if (removedBefore === 0 && second.keys[secondBefore + 1] === key) joined.push([piece, secondBefore + 1])
    else if (addedBefore === 0 && base.keys[before + 1] === key) joined.push([before + 1, other])
    else joined.push([piece, other])
  }
  return joined
}

/**
 * Returns the edits for a range of pieces. Words that differ only slightly are changed letter by letter. Everything
 * else is replaced as a whole.
 */
function editsOf(range: TextEdit, base: TextPieces, second: TextPieces, reader: PieceReader): readonly TextEdit[] {
  const { from, to, secondFrom, secondTo } = range
  const whole = (start: number, end: number, secondStart: number, secondEnd: number): TextEdit => ({
    from: base.starts[start]!,
    to: base.starts[end]!,
    secondFrom: second.starts[secondStart]!,
    secondTo: second.starts[secondEnd]!,
  })
  const count = to - from
  const isWord = ({ keys }: TextPieces, piece: number): boolean => reader.isWord(keys[piece]!)
  const areFacing =
    count === secondTo - secondFrom &&
    base.keys.slice(from, to).every((_, i) => isWord(base, from + i) === isWord(second, secondFrom + i))
  if (!areFacing) return [whole(from, to, secondFrom, secondTo)]
  const edits: TextEdit[] = []
  let start = 0
  for (let i = 0; i <= count; i++) {
    const letters = i < count && isWord(base, from + i) ? changedLetters(base, from + i, second, secondFrom + i) : []
    if (i < count && letters.length === 0) continue
    if (i > start) edits.push(whole(from + start, from + i, secondFrom + start, secondFrom + i))
    edits.push(...letters)
    start = i + 1
  }
  return edits
}

/**
 * Returns the edits that change single letters of a word. Empty if the words differ in length, contain combining marks
 * or share less than half of their letters.
 */
function changedLetters(base: TextPieces, piece: number, second: TextPieces, other: number): readonly TextEdit[] {
  const [start, end] = [base.starts[piece]!, base.starts[piece + 1]!]
  const [secondStart, secondEnd] = [second.starts[other]!, second.starts[other + 1]!]
  if (end - start !== secondEnd - secondStart) return []
  const edits: TextEdit[] = []
  let same = 0
  for (let i = 0; i < end - start; i++) {
    const [a, b] = [elementAt(base, start + i), elementAt(second, secondStart + i)]
    if ([a, b].some(element => isCombiningMark(element?.codePoint ?? 0))) return []
    if (a?.codePoint === b?.codePoint) {
      same++
      continue
    }
    const last = edits.at(-1)
    const next = {
      from: start + i,
      to: start + i + 1,
      secondFrom: secondStart + i,
      secondTo: secondStart + i + 1,
      isPart: true,
    }
    if (last?.to === next.from) edits.splice(-1, 1, { ...next, from: last.from, secondFrom: last.secondFrom })
    else edits.push(next)
  }
  return same > 0 && same * 2 >= end - start ? edits : []
}

/** Returns the run element of an atom. Undefined if the atom isn't in a run. */
export function elementAt({ items, positions }: TextPieces, atom: number): CRunElement | undefined {
  const item = items[atom]
  return item && isTextRun(item) ? item.elements[positions[atom]!] : undefined
}

const isReplacement = ({ from, to, secondFrom, secondTo, isPart }: TextEdit): boolean =>
  !isPart && to > from && secondTo > secondFrom

/**
 * Adds an edit. If only a space separates it from the previous replacement, the space is replaced too, because the
 * result would be hard to read otherwise.
 */
function addEdit(edits: TextEdit[], pairs: PiecePair[], edit: TextEdit, base: TextPieces, takesBlanks: boolean): void {
  const last = edits.at(-1)
  const isBlankBetween =
    takesBlanks &&
    last !== undefined &&
    edit.from - last.to === 1 &&
    isReplacement(last) &&
    isReplacement(edit) &&
    elementAt(base, last.to)?.kind === RunElementKind.Space
  if (!last || !(isBlankBetween || edit.from === last.to)) {
    edits.push(edit)
    return
  }
  if (isBlankBetween) pairs.pop()
  edits.splice(-1, 1, { ...edit, from: last.from, secondFrom: last.secondFrom })
}
