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

/** An id that no other new axis has, and none of these, which may come from files. */
export function newAxisId(others: readonly ChartAxis[] = []): number {
  const taken = new Set(others.map(({ props }) => props.axId))
  do lastAxisId++
  while (taken.has(lastAxisId))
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
  /** The format of numbers that have none. */
  readonly formatCode?: string
  /** The axes that are there already. */
  readonly others?: readonly ChartAxis[]
  /** Bars lie: the categories stand at the left. */
  readonly isHorizontal?: boolean
}

/** Two axes that cross each other. The category axis comes first, as in files. */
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
        ...{ ...common, axId: valId, crossAx: catId, axPos: valPos },
        majorGridlines: noLine,
        numFmt: fromCells(formatCode),
        crossBetween: CrossBetween.between,
      }),
    ),
  }
}

/** For points with numbers in both directions: the horizontal axis stands in the place of the category axis. */
export function buildValueAxesPair({ others }: Pick<AxisOptions, 'others'> = {}): AxisPair {
  const { catAx, valAx } = buildAxesPair({ ...(others && { others }) })
  const { axId, crossAx } = catAx.props
  return { catAx: new CValueAxis(new CAxisProps({ ...common, axId, crossAx, axPos: AxisPosition.b })), valAx }
}

/** For surfaces: a third axis runs into the depth. */
export function buildSurfaceAxes(options: AxisOptions = {}): AxisPair & { readonly serAx: ChartAxis } {
  const { catAx, valAx } = buildAxesPair(options)
  const props = valAx.props.copy()
  props.crossBetween = CrossBetween.midCat
  valAx.putProps(props.share())
  const place = { axId: newAxisId(options.others), crossAx: catAx.props.axId, axPos: AxisPosition.b }
  return { catAx, valAx, serAx: new CSeriesAxis(new CAxisProps({ ...common, ...place })) }
}

/** Where an axis stands that has the other one opposite. */
const opposite: { readonly [Position in AxisPosition]: AxisPosition } = {
  [AxisPosition.b]: AxisPosition.t,
  [AxisPosition.t]: AxisPosition.b,
  [AxisPosition.l]: AxisPosition.r,
  [AxisPosition.r]: AxisPosition.l,
}

/** Makes a new pair of axes the second one of a chart: its value axis stands opposite the first, and nothing else of it is seen. */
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
