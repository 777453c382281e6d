/** Small drawings of what charts look like, for buttons of 48 by 36 pixels. */
import { ChartType } from '../../../../../../engine/common/charts/model/chart-type'

/** A path in the colour of one of three series. */
export interface PicturePart {
  readonly series: 0 | 1 | 2
  readonly path: string
  /** It is a line, and not filled. */
  readonly isLine?: boolean
}

const [width, height] = [48, 36]
/** How much two series have at each of three places, in per cent of the height. */
const values = [
  [45, 30],
  [30, 45],
  [60, 35],
] as const
const series = [0, 1] as const

type Grouping = 'beside' | 'stacked' | 'percent'

/** From where to where the series reaches at the place, from 0 to 1. */
function spanOf(place: number, index: 0 | 1, grouping: Grouping): readonly [number, number] {
  const [first, second] = values[place]!
  const total = grouping === 'percent' ? first + second : 100
  if (grouping === 'beside') return [0, ((index === 0 ? first : second) * 1.5) / 100]
  return index === 0 ? [0, first / total] : [first / total, (first + second) / total]
}

function bars(grouping: Grouping, isHorizontal: boolean): readonly PicturePart[] {
  const [length, across] = isHorizontal ? [width, height] : [height, width]
  const room = across / values.length
  const size = grouping === 'beside' ? room * 0.36 : room * 0.6
  return series.map(index => {
    const boxes = values.map((_, place) => {
      const [from, to] = spanOf(place, index, grouping)
      const start = place * room + room * 0.14 + (grouping === 'beside' ? index * size : room * 0.06)
      return isHorizontal
        ? box(from * length, start, (to - from) * length, size)
        : box(start, height - to * length, size, (to - from) * length)
    })
    return { series: index, path: boxes.join('') }
  })
}

const box = (x: number, y: number, w: number, h: number): string =>
  `M${round(x)} ${round(y)}h${round(w)}v${round(h)}h${round(-w)}z`
const round = (value: number): number => Math.round(value * 10) / 10

/** The upper edge of a series, from left to right. */
const edge = (index: 0 | 1, grouping: Grouping, end: 0 | 1 = 1): readonly string[] =>
  values.map((_, place) => {
    const y = height - spanOf(place, index, grouping)[end] * (height - 2) - 1
    return `${round((place * (width - 4)) / 2 + 2)} ${round(y)}`
  })

const lines = (grouping: Grouping): readonly PicturePart[] =>
  series.map(index => ({ series: index, path: `M${edge(index, grouping).join('L')}`, isLine: true }))

const areas = (grouping: Grouping): readonly PicturePart[] =>
  series.map(index => ({
    series: index,
    path: `M${[...edge(index, grouping), ...edge(index, grouping, 0).toReversed()].join('L')}z`,
  }))

/** Slices from the top on, clockwise. */
function slices(hole: number): readonly PicturePart[] {
  const radius = height / 2
  const at = (share: number, r: number): string => {
    const angle = share * 2 * Math.PI
    return `${round(width / 2 + r * Math.sin(angle))} ${round(radius - r * Math.cos(angle))}`
  }
  const slice = (index: 0 | 1 | 2, from: number, to: number): PicturePart => {
    const inner = hole * radius
    const isLong = to - from > 0.5 ? 1 : 0
    const back = hole > 0 ? `L${at(to, inner)}A${inner} ${inner} 0 ${isLong} 0 ${at(from, inner)}` : `L${at(0, 0)}`
    return { series: index, path: `M${at(from, radius)}A${radius} ${radius} 0 ${isLong} 1 ${at(to, radius)}${back}z` }
  }
  return [slice(0, 0, 0.45), slice(1, 0.45, 0.75), slice(2, 0.75, 1)]
}

const points: readonly PicturePart[] = [
  { series: 0, path: [box(6, 24, 4, 4), box(17, 17, 4, 4), box(29, 13, 4, 4), box(40, 5, 4, 4)].join('') },
  { series: 1, path: [box(11, 10, 4, 4), box(24, 26, 4, 4), box(35, 22, 4, 4)].join('') },
]

const pictures: ReadonlyMap<ChartType, () => readonly PicturePart[]> = new Map<ChartType, () => readonly PicturePart[]>(
  [
    [ChartType.columnClustered, () => bars('beside', false)],
    [ChartType.columnStacked, () => bars('stacked', false)],
    [ChartType.columnPercent, () => bars('percent', false)],
    [ChartType.barClustered, () => bars('beside', true)],
    [ChartType.barStacked, () => bars('stacked', true)],
    [ChartType.barPercent, () => bars('percent', true)],
    [ChartType.line, () => lines('beside')],
    [ChartType.lineStacked, () => lines('stacked')],
    [ChartType.linePercent, () => lines('percent')],
    [ChartType.area, () => areas('beside')],
    [ChartType.areaStacked, () => areas('stacked')],
    [ChartType.areaPercent, () => areas('percent')],
    [ChartType.pie, () => slices(0)],
    [ChartType.doughnut, () => slices(0.5)],
    [ChartType.scatter, () => points],
  ],
)

export function chartPicture(type: ChartType): readonly PicturePart[] {
  return pictures.get(type)?.() ?? []
}
