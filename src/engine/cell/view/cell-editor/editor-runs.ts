/**
 * Text in several fonts, as the cell editor stores it. Each run has a font, and there is always at least one run.
 * Positions are UTF-16 units.
 */
import type { CellFont } from '../../format/cell-font'
import { type StyledRun, styledRun } from '../../model/cells/cell-text-runs'
import { textOfRuns } from '../../model/cells/cell-value'

export { type StyledRun, styledRun }

/** Returns the runs in a span, without the parts outside of it. Throws an error if the span is not within the text. */
export function extractFragments(runs: readonly StyledRun[], start: number, count: number): readonly StyledRun[] {
  if (start < 0 || count < 0 || start + count > textOfRuns(runs).length) {
    throw new Error('Can not extract fragment of text')
  }
  return cutRuns(runs, start, start + count)
}

function cutRuns(runs: readonly StyledRun[], start: number, end: number): StyledRun[] {
  const pieces: StyledRun[] = []
  let position = 0
  for (const run of runs) {
    const text = run.text.slice(Math.max(0, start - position), Math.max(0, end - position))
    if (text !== '') pieces.push(text === run.text ? run : styledRun(text, run.font))
    position += run.text.length
  }
  return pieces
}

/** Replaces a span with other runs. Neighbouring runs with the same font are joined. */
export function replaceRuns(
  runs: readonly StyledRun[],
  start: number,
  count: number,
  inserted: readonly StyledRun[],
): readonly StyledRun[] {
  const all = [...cutRuns(runs, 0, start), ...inserted, ...cutRuns(runs, start + count, Infinity)]
  const joined: StyledRun[] = []
  for (const run of all) {
    if (run.text === '') continue
    const last = joined.at(-1)
    if (last && hasSameFont(last, run)) joined[joined.length - 1] = styledRun(last.text + run.text, last.font)
    else joined.push(run)
  }
  return joined.length > 0 ? joined : [styledRun('', fontAt(runs, start))]
}

function hasSameFont(one: StyledRun, other: StyledRun): boolean {
  return one.font === other.font || one.font.getKey() === other.font.getKey()
}

/** Returns the font for text that is typed at a position: that of the character before it. */
export function fontAt(runs: readonly StyledRun[], position: number): Readonly<CellFont> {
  let end = 0
  for (const run of runs) {
    end += run.text.length
    if (position <= end) return run.font
  }
  return runs.at(-1)!.font
}

export function areSameRuns(one: readonly StyledRun[], other: readonly StyledRun[]): boolean {
  return (
    one === other ||
    (one.length === other.length &&
      one.every((run, index) => run.text === other[index]!.text && hasSameFont(run, other[index]!)))
  )
}
