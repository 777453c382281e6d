import type { MathTokenKind } from './token-kinds'
import type { MathToken } from './tokenizer'

/**
 * Returns for each token the index of its matching bracket, or -1. A vertical bar after an operand closes the last open
 * bracket if that is the same bar.
 */
export function findPartners(tokens: readonly MathToken[]): Int32Array {
  const partners = new Int32Array(tokens.length).fill(-1)
  const open: number[] = []
  /** Number of open brackets, without vertical bars. */
  let brackets = 0
  const pair = (end: number): void => {
    const start = open.pop()!
    partners[start] = end
    partners[end] = start
  }
  tokens.forEach(({ kind, text }, i) => {
    if (kind === 'open') {
      open.push(i)
      brackets++
    } else if (kind === 'close' && brackets > 0) {
      while (tokens[open.at(-1)!]?.kind === 'bar') open.pop()
      pair(i)
      brackets--
    } else if (kind === 'bar') {
      const last = open.at(-1)
      const isBehindBar = tokens[i - 1]?.kind === 'bar' && partners[i - 1]! < 0
      const closes =
        last !== undefined && tokens[last]?.text === text && !isBehindBar && endsOperand(tokens[i - 1]?.kind)
      if (closes) pair(i)
      else open.push(i)
    }
  })
  return partners
}

/** Whether an operand can end with a token of this kind, so that a vertical bar after it is a closing one. */
export function endsOperand(kind: MathTokenKind | undefined): boolean {
  return kind !== undefined && !['open', 'operator', 'fraction', 'script', 'separator', 'space'].includes(kind)
}
