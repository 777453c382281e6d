/**
 * Returns all members of each line from the outermost on, because lines store only the members that differ from the
 * line before.
 */
import type { AxisLine } from './axis-items'

type Line = Pick<AxisLine, 'repeated' | 'members'>

export function linePaths(lines: readonly Line[]): readonly (readonly number[])[] {
  let path: readonly number[] = []
  return lines.map(({ repeated, members }) => (path = [...path.slice(0, repeated), ...members]))
}
