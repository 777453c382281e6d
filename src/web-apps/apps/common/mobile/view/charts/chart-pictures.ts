/** Small pictures of chart types, 48 units wide and 36 units high. */
import { ChartType } from '../../../../../../engine/common/charts/model/types/chart-type'

/** Path in the colour of one of three series. */
export interface PicturePart {
  readonly series: 0 | 1 | 2
  readonly path: string
  /** Whether the path is a line, and not filled. */
  readonly isLine?: boolean
  /** Whether the path is a side that faces away from the light. */
  readonly isSide?: boolean
}

// Size of a picture, in layout pixels
const width = 48
const height = 36
/** Values of two series in each of three categories, in percent of the height. */
const values = [
  [45, 30],
  [30, 45],
  [60, 35],
] as const
const series = [0, 1] as const

type Grouping = 'beside' | 'stacked' | 'percent'

/** Returns the start and the end of a series in a category, from 0 to 1. */
function spanOf(category: number, index: 0 | 1, grouping: Grouping): readonly [number, number] {
  const [first, second] = values[category]!
  const total = grouping === 'percent' ? first + second : 100
  if (grouping === 'beside') return [0, ((index === 0 ? first : second) * 1.5) / 100]
  return index === 0 ? [0, first / total] : [first / total, (first + second) / total]
}

/** Distance by which 3-D charts extend to the right and upwards, in units of the picture. */
const depth = 5

/** Returns the path of the top and the right side of a 3-D box. */
const sidesOf = (x: number, y: number, w: number, h: number): string =>
  `M${round(x)} ${round(y)}l${depth} ${-depth}h${round(w)}v${round(h)}l${-depth} ${depth}v${round(-h)}z`

function bars(grouping: Grouping, isHorizontal: boolean, isThreeD = false): readonly PicturePart[] {
  const free = isThreeD ? depth : 0
  const [length, across] = isHorizontal ? [width - free, height - free] : [height - free, width - free]
  const room = across / values.length
  const size = grouping === 'beside' ? room * 0.36 : room * 0.6
  return series.flatMap((index): readonly PicturePart[] => {
    const boxes = values.map((_, category) => {
      const [from, to] = spanOf(category, index, grouping)
      const start = category * room + room * 0.14 + (grouping === 'beside' ? index * size : room * 0.06)
      return isHorizontal
        ? ([from * length, start + free, (to - from) * length, size] as const)
        : ([start, height - to * length, size, (to - from) * length] as const)
    })
    const front = { series: index, path: boxes.map(sizes => box(...sizes)).join('') }
    if (!isThreeD) return [front]
    return [{ series: index, path: boxes.map(sizes => sidesOf(...sizes)).join(''), isSide: true }, front]
  })
}

/** Returns a 3-D column chart with one series behind the other. */
function rows(): readonly PicturePart[] {
  return series.toReversed().flatMap((index): readonly PicturePart[] => {
    const boxes = values.map(
      (_, category) =>
        [
          category * 13 + index * 7,
          height - index * 7 - spanOf(category, index, 'beside')[1] * 24,
          7,
          spanOf(category, index, 'beside')[1] * 24,
        ] as const,
    )
    return [
      { series: index, path: boxes.map(sizes => sidesOf(...sizes)).join(''), isSide: true },
      { series: index, path: boxes.map(sizes => box(...sizes)).join('') },
    ]
  })
}

/** Returns a 3-D line chart, in which lines are bands that extend into the depth. */
function bands(): readonly PicturePart[] {
  return series.toReversed().map(index => {
    const at = (category: number): readonly [number, number] => [
      category * 17 + index * 4,
      height - 3 - index * 10 - spanOf(category, index, 'beside')[1] * 18,
    ]
    const pieces = [0, 1].map(category => {
      const [[x, y], [nextX, nextY]] = [at(category), at(category + 1)]
      return `M${round(x)} ${round(y)}L${round(nextX)} ${round(nextY)}l${depth} -4L${round(x + depth)} ${round(y - 4)}z`
    })
    return { series: index, path: pieces.join('') }
  })
}

/** Returns a stock chart, which shows the lowest, highest, first and last price of each day. */
const prices = (): readonly PicturePart[] => [
  { series: 0, path: 'M9 8V32M24 3V24M39 10V30', isLine: true },
  { series: 0, path: `${box(5, 14, 8, 13)}${box(20, 7, 8, 11)}${box(35, 15, 8, 9)}` },
]

const box = (x: number, y: number, w: number, h: number): string =>
  `M${round(x)} ${round(y)}h${round(w)}v${round(h)}h${round(-w)}z`
const round = (value: number): number => Math.round(value * 10) / 10

/**
 * Returns the points on the upper edge of a series, from left to right. With `end` = 0, returns those on the lower
 * edge.
 */
const edge = (index: 0 | 1, grouping: Grouping, end: 0 | 1 = 1): readonly string[] =>
  values.map((_, category) => {
    const y = height - spanOf(category, index, grouping)[end] * (height - 2) - 1
    return `${round((category * (width - 4)) / 2 + 2)} ${round(y)}`
  })

const lines = (grouping: Grouping): readonly PicturePart[] =>
  series.map(index => ({ series: index, path: `M${edge(index, grouping).join('L')}`, isLine: true }))

const areas = (grouping: Grouping): readonly PicturePart[] =>
  series.map(index => ({
    series: index,
    path: `M${[...edge(index, grouping), ...edge(index, grouping, 0).toReversed()].join('L')}z`,
  }))

/**
 * Returns the slices of a pie, clockwise from the top. `hole` is the radius of the hole, as a share of the pie's
 * radius.
 */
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

/** Returns a 3-D pie chart: a flat disc with its rim. */
function disc(): readonly PicturePart[] {
  const [x, y, across, up, rim] = [width / 2, 15, 23, 13, 6]
  const at = (share: number): string =>
    `${round(x + across * Math.sin(share * 2 * Math.PI))} ${round(y - up * Math.cos(share * 2 * Math.PI))}`
  const slice = (index: 0 | 1 | 2, from: number, to: number): PicturePart => ({
    series: index,
    path: `M${x} ${y}L${at(from)}A${across} ${up} 0 0 1 ${at(to)}z`,
  })
  const side = `M${x - across} ${y}A${across} ${up} 0 0 0 ${x + across} ${y}v${rim}A${across} ${up} 0 0 1 ${x - across} ${y + rim}z`
  return [{ series: 0, path: side, isSide: true }, slice(0, 0, 0.45), slice(1, 0.45, 0.75), slice(2, 0.75, 1)]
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
    [ChartType.columnClustered3D, () => bars('beside', false, true)],
    [ChartType.columnStacked3D, () => bars('stacked', false, true)],
    [ChartType.columnPercent3D, () => bars('percent', false, true)],
    [ChartType.columnStandard3D, rows],
    [ChartType.barClustered3D, () => bars('beside', true, true)],
    [ChartType.barStacked3D, () => bars('stacked', true, true)],
    [ChartType.barPercent3D, () => bars('percent', true, true)],
    [ChartType.line3D, bands],
    [ChartType.pie3D, disc],
    [ChartType.stock, prices],
  ],
)

export function chartPicture(type: ChartType): readonly PicturePart[] {
  return pictures.get(type)?.() ?? []
}
