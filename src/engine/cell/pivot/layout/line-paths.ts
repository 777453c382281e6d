/** The members of lines, from the outermost on: lines say only where they differ from those before. */
import type { AxisLine } from './axis-items'

type Line = Pick<AxisLine, 'repeated' | 'members'>

export function linePaths(lines: readonly Line[]): readonly (readonly number[])[] {
  let path: readonly number[] = []
  return lines.map(({ repeated, members }) => (path = [...path.slice(0, repeated), ...members]))
}
