import { onResetEngine } from '../../base/reset-engine'
import { CShapeProps } from '../../drawing/format/shape-properties'
import {
  AxisCrosses,
  AxisOrientation,
  AxisPosition,
  CrossBetween,
  LabelAlignment,
  TickLabelPosition,
  TickMark,
} from './chart-codes'
import { CAxisProps, CCategoryAxis, CSeriesAxis, CValueAxis, type ChartAxis } from './parts/axes'
import { CAxisScaling, CChartNumberFormat } from './parts/records'

let lastAxisId = 0
onResetEngine(() => {
  lastAxisId = 0
})

/**
 * Returns an id for a new axis. It differs from the ids of other new axes and of `others`, which can come from files.
 */
export function newAxisId(others: readonly ChartAxis[] = []): number {
  const usedIds = new Set(others.map(({ props }) => props.axId))
  do lastAxisId++
  while (usedIds.has(lastAxisId))
  return lastAxisId
}

const common = {
  scaling: new CAxisScaling({ orientation: AxisOrientation.minMax }).share(),
  delete: false,
  majorTickMark: TickMark.out,
  minorTickMark: TickMark.none,
  tickLblPos: TickLabelPosition.nextTo,
  crosses: AxisCrosses.autoZero,
} as const

const ofCategories = { auto: true, lblAlgn: LabelAlignment.ctr, lblOffset: 100, noMultiLvlLbl: false } as const

const noLine = new CShapeProps().share()

const fromCells = (formatCode: string): CChartNumberFormat => new CChartNumberFormat({ formatCode, sourceLinked: true })

interface AxisOptions {
  /** Number format of the value axis, used for cells without a format. */
  readonly formatCode?: string
  /** Axes that the chart already has. */
  readonly others?: readonly ChartAxis[]
  /** Whether the bars are horizontal, so that the categories are on the left. */
  readonly isHorizontal?: boolean
}

/** Two axes that cross each other. */
interface AxisPair {
  readonly catAx: ChartAxis
  readonly valAx: ChartAxis
}

export function buildAxesPair({ formatCode = 'General', others, isHorizontal = false }: AxisOptions = {}): AxisPair {
  const [catId, valId] = [newAxisId(others), newAxisId(others)]
  const [catPos, valPos] = isHorizontal ? [AxisPosition.l, AxisPosition.b] : [AxisPosition.b, AxisPosition.l]
  return {
    catAx: new CCategoryAxis(
      new CAxisProps({ ...common, ...ofCategories, axId: catId, crossAx: valId, axPos: catPos }),
    ),
    valAx: new CValueAxis(
      new CAxisProps({
        ...common,
        axId: valId,
        crossAx: catId,
        axPos: valPos,
        majorGridlines: noLine,
        numFmt: fromCells(formatCode),
        crossBetween: CrossBetween.between,
      }),
    ),
  }
}

/** Returns the axes of a scatter chart. Both are value axes, and `catAx` is the horizontal one. */
export function buildValueAxesPair({ others }: Pick<AxisOptions, 'others'> = {}): AxisPair {
  const { catAx, valAx } = buildAxesPair({ ...(others && { others }) })
  const { axId, crossAx } = catAx.props
  return { catAx: new CValueAxis(new CAxisProps({ ...common, axId, crossAx, axPos: AxisPosition.b })), valAx }
}

/** Returns the axes of a surface chart, with a third axis for its depth. */
export function buildSurfaceAxes(options: AxisOptions = {}): AxisPair & { readonly serAx: ChartAxis } {
  const { catAx, valAx } = buildAxesPair(options)
  const props = valAx.props.copy()
  props.crossBetween = CrossBetween.midCat
  valAx.putProps(props.share())
  const seriesAxisProps = { axId: newAxisId(options.others), crossAx: catAx.props.axId, axPos: AxisPosition.b }
  return { catAx, valAx, serAx: new CSeriesAxis(new CAxisProps({ ...common, ...seriesAxisProps })) }
}

/** Position on the opposite side of the plot, by position. */
const opposite: { readonly [Position in AxisPosition]: AxisPosition } = {
  [AxisPosition.b]: AxisPosition.t,
  [AxisPosition.t]: AxisPosition.b,
  [AxisPosition.l]: AxisPosition.r,
  [AxisPosition.r]: AxisPosition.l,
}

/**
 * Changes a new pair of axes into the secondary axes of a chart. The value axis is placed opposite the first one, and
 * the category axis is hidden.
 */
export function toSecondary(pair: readonly ChartAxis[], first: readonly ChartAxis[]): readonly ChartAxis[] {
  const isScatter = pair.every(({ axisKind }) => axisKind === 'value')
  for (const axis of pair) {
    const props = axis.props.copy()
    const isAcross = axis.isHorizontal
    const beside = first.find(other => other.isHorizontal === isAcross)
    if (axis.axisKind === 'value') {
      props.majorGridlines = props.minorGridlines = undefined
      if (beside?.props.axPos !== undefined) props.axPos = opposite[beside.props.axPos]
    }
    if (!isScatter && axis.axisKind !== 'value') props.delete = true
    const { crosses } = (isScatter ? beside : first.find(({ axisKind }) => axisKind === 'value'))?.props ?? {}
    props.crosses = crosses === AxisCrosses.max ? AxisCrosses.autoZero : AxisCrosses.max
    axis.putProps(props.share())
  }
  return pair
}
