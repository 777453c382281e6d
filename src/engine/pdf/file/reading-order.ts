import type { TextLine } from './page-text-reader'

/** Area of text in points, seen in reading direction. `top` is less than `bottom`, even in turned text. */
interface Area {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

function areaOf({ metrics: line }: TextLine, { cosine, sine }: TextLine['metrics']): Area {
  const corners = [0, line.width].flatMap(along =>
    [-line.ascent, line.descent].map(depth => {
      const x = line.x + along * line.cosine - depth * line.sine
      const y = line.y + along * line.sine + depth * line.cosine
      return { x: x * cosine + y * sine, y: y * cosine - x * sine }
    }),
  )
  const [across, down] = [corners.map(({ x }) => x), corners.map(({ y }) => y)]
  return { left: Math.min(...across), top: Math.min(...down), right: Math.max(...across), bottom: Math.max(...down) }
}

const around = (one: Area, other: Area): Area => ({
  left: Math.min(one.left, other.left),
  top: Math.min(one.top, other.top),
  right: Math.max(one.right, other.right),
  bottom: Math.max(one.bottom, other.bottom),
})

/** Whether no part of one area is above or below the other. */
const isBeside = (one: Area, other: Area): boolean => one.right <= other.left || one.left >= other.right

/**
 * Returns the lines of a page with its footer at the end. Many programs write the header and the footer first, and then
 * everything between them. Some begin with the lowest line. All other lines keep the order of the file, which is right
 * for columns and tables.
 */
export function withFooterLast(lines: readonly TextLine[]): readonly TextLine[] {
  if (lines.length < 2) return lines
  const { metrics } = lines.reduce((longest, line) => (line.count > longest.count ? line : longest))
  const areas = lines.map(line => areaOf(line, metrics))
  /** Areas of each line with all that follow it. */
  const rests = [...areas]
  for (let i = areas.length - 2; i >= 0; i--) rests[i] = around(areas[i]!, rests[i + 1]!)
  const first = areas.findIndex((_area, i) => i > 0 && areas[i - 1]!.top >= rests[i]!.bottom)
  if (first < 0) return lines
  // From `first` to `end`, each line is above the one before and below all others.
  let end = first
  for (; end + 1 < areas.length; end++) {
    const [line, others] = [areas[end]!, rests[end + 1]!]
    if (line.top < others.bottom || isBeside(line, others)) break
  }
  const body = rests[end]!
  const [header, footer]: [number[], number[]] = [[], []]
  for (let i = 0; i < first; i++) {
    if (areas[i]!.top >= body.bottom) footer.push(i)
    else if (areas[i]!.bottom <= body.top) header.push(i)
    else return lines
  }
  // Lower text can also be in a column or a cell beside the last lines.
  if (isBeside(footer.map(i => areas[i]!).reduce(around), rests[first]!)) return lines
  const upwards = lines.slice(first, end).toReversed()
  return [...header.map(i => lines[i]!), ...lines.slice(end), ...upwards, ...footer.map(i => lines[i]!)]
}
