/*
 * Builds the plot area and the data of a new extended chart from the categories and values of
 * existing series. The layout found for the type decides the axes, which are created first because
 * the series refer to them by id. Series and data blocks are linked by number too: the series with
 * `dataId` 2 shows the block with `id` 2, so both lists must follow the order of `data`. The
 * settings held at module level go into one new chart after another, so change a copy of them and
 * not the object itself.
 */
import { CShapeProps } from '../../../drawing/format/shape-properties'
import {
  ChartExLayout,
  DataDimension,
  IntervalClosedSide,
  ParentLabelLayout,
  QuartileMethod,
  TickMark,
} from '../chart-codes'
import { ChartType } from './chart-type'
import * as parts from '../parts/extended-parts'
import { CChartPlotArea, CChartPlotAreaProps } from '../parts/plot-area'
import type { CChartSeriesData } from '../data/series-data'
import { layoutOf } from './type-table'
import { TextCache } from '../data/value-cache'

/** Settings for the series of a new chart, by layout. */
const layoutProps: { readonly [Layout in ChartExLayout]?: Readonly<parts.CSeriesLayoutProps> } = {
  [ChartExLayout.clusteredColumn]: new parts.CSeriesLayoutProps({
    binning: new parts.CBinning({ intervalClosed: IntervalClosedSide.r }),
  }).share(),
  [ChartExLayout.boxWhisker]: new parts.CSeriesLayoutProps({
    visibility: new parts.CElementVisibility({ meanLine: false, meanMarker: true, outliers: true, nonoutliers: false }),
    statistics: new parts.CStatistics({ quartileMethod: QuartileMethod.exclusive }),
  }).share(),
  [ChartExLayout.waterfall]: new parts.CSeriesLayoutProps({
    visibility: new parts.CElementVisibility({ connectorLines: true }),
  }).share(),
  [ChartExLayout.treemap]: new parts.CSeriesLayoutProps({ parentLabelLayout: ParentLabelLayout.overlapping }).share(),
}

/** Layouts that show a tree. The size of a leaf is its value, and its label is the category name. */
const trees: ReadonlySet<ChartExLayout> = new Set([ChartExLayout.treemap, ChartExLayout.sunburst])
/**
 * Layouts whose labels show the value even if `showsValues` is false.
 */
const withValues: ReadonlySet<ChartExLayout> = new Set([ChartExLayout.waterfall, ChartExLayout.funnel])

/**
 * Returns the data labels of a new series, or undefined if it has none. With `showsValues`, values that are usually
 * read from the axis have labels too.
 */
export function createLabels(layout: ChartExLayout, showsValues = false): parts.CExtendedDataLabels | undefined {
  const isTree = trees.has(layout)
  // The line of a pareto chart stays without labels even with `showsValues`, though its columns
  // get them then.
  const value = withValues.has(layout) || (showsValues && layout !== ChartExLayout.paretoLine)
  if (!isTree && !value) return undefined
  // A tree shows the category name alone by default, and the value next to it with `showsValues`.
  const visibility = new parts.CLabelVisibility({ seriesName: false, categoryName: isTree, value })
  return new parts.CExtendedDataLabels(new parts.CExtendedDataLabelsProps({ visibility }))
}

/**
 * Sets no fill and no line, which is not the same as a hidden line. As `majorGridlines` it gives
 * the value axis gridlines without formatting of their own.
 */
const noLine = new CShapeProps().share()

/**
 * Returns the axes in a fixed order: categories, values, shares. The caller picks the ids for the
 * columns and for the pareto line by position, so the order must stay.
 */
function createAxes(layout: ChartExLayout): readonly parts.CExtendedAxis[] {
  if (trees.has(layout)) return []
  // Axes are numbered as in files.
  const [catId, valId, shareId] = layout === ChartExLayout.funnel ? [1] : [0, 1, 2]
  const common = { hidden: false, tickLabels: true, majorTickMarks: TickMark.none, minorTickMarks: TickMark.none }
  const categories = new parts.CExtendedAxis(
    new parts.CExtendedAxisProps({
      ...common,
      axId: catId,
      crossAx: valId ?? catId,
      catScaling: new parts.CCategoryScaling({ gapWidth: 'auto' }),
    }),
  )
  // A funnel has this axis alone. Its `valId` is undefined, so `crossAx` falls back to the axis's
  // own id, 1.
  if (layout === ChartExLayout.funnel) return [categories]
  const valScaling = new parts.CValueScaling({ max: 'auto', min: 'auto' })
  const values = new parts.CExtendedAxis(
    new parts.CExtendedAxisProps({ ...common, axId: valId, crossAx: catId, valScaling, majorGridlines: noLine }),
  )
  if (layout !== ChartExLayout.paretoLine) return [categories, values]
  // Only a pareto chart has this third axis. It crosses the same category axis as the values but
  // has no gridlines, so one set is drawn.
  const shares = new parts.CExtendedAxis(
    new parts.CExtendedAxisProps({ ...common, axId: shareId, crossAx: catId, valScaling }),
  )
  return [categories, values, shares]
}

interface ExtendedChart {
  readonly plotArea: CChartPlotArea
  readonly chartData: parts.CExtendedData
}

/** Creates the content of an extended chart. Undefined for all other chart types and for region maps. */
export function buildExtendedChart(
  type: ChartType,
  data: readonly Readonly<CChartSeriesData>[],
): ExtendedChart | undefined {
  const layout = layoutOf(type)
  if (layout === undefined || type === ChartType.regionMap) return undefined
  const isPareto = layout === ChartExLayout.paretoLine
  // The columns of a pareto chart are ordinary clustered columns; the layout `paretoLine` is left
  // for the extra series added below.
  const layoutId = isPareto ? ChartExLayout.clusteredColumn : layout
  const axes = createAxes(layout)
  const ids = axes.map(({ props }) => props.axId ?? 0)
  // The columns of a pareto chart are categories if the data has category names, and otherwise bins.
  const hasNames = isPareto && data[0]?.categories?.cache instanceof TextCache
  // Without layout settings there is no binning, so named categories stay separate columns. Only
  // the first series is checked for names.
  const layoutPr = hasNames ? undefined : layoutProps[layoutId]
  // The columns take the first two axis ids, [0, 1], a funnel takes [1], and trees, which have no
  // axes, get no `axisId` at all.
  const series = data.map(
    ({ name: tx }, dataId) =>
      new parts.CExtendedSeries(
        new parts.CExtendedSeriesProps({
          tx,
          dataId,
          layoutId,
          layoutPr,
          dataLabels: createLabels(layoutId),
          ...(ids.length > 0 && { axisId: ids.slice(0, 2) }),
        }),
      ),
  )
  // The line has no `dataId`, as it belongs to the series at index 0 through `ownerIdx`. It is
  // added last, so the indexes of the other series still match their blocks, and it uses the share
  // axis, id 2.
  if (isPareto) {
    const [axisId] = ids.slice(2)
    const line = { layoutId: layout, ownerIdx: 0, ...(axisId !== undefined && { axisId: [axisId] }) }
    series.push(new parts.CExtendedSeries(new parts.CExtendedSeriesProps(line)))
  }
  const plotAreaRegion = new parts.CExtendedPlotArea(new parts.CExtendedPlotAreaProps({ series }))
  return {
    plotArea: new CChartPlotArea(new CChartPlotAreaProps({ plotAreaRegion, axId: axes })),
    chartData: new parts.CExtendedData({ data: data.map((item, id) => createBlock(item, id, trees.has(layout))) }),
  }
}

function createBlock(
  { categories, values }: Readonly<CChartSeriesData>,
  id: number,
  isTree: boolean,
): parts.CExtendedDataBlock {
  const type = isTree ? DataDimension.size : DataDimension.val
  // A dimension is left out entirely if the series lacks those categories or values.
  return new parts.CExtendedDataBlock({
    id,
    ...(values && { numDim: new parts.CDataDimension({ type, source: values }) }),
    ...(categories && { strDim: new parts.CDataDimension({ type: DataDimension.cat, source: categories }) }),
  })
}
