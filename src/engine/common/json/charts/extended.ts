/**
 * JSON format of statistical and hierarchical charts. They have their own kind of plot area, with its own axes and
 * data.
 */
import { enumeration, list, type Kind } from '../../base/records/records'
import {
  ChartExLayout,
  DataDimension,
  FormulaDirection,
  IntervalClosedSide,
  LabelPosition,
  ParentLabelLayout,
  QuartileMethod,
  RegionLabelLayout,
  TickMark,
} from '../../charts/model/chart-codes'
import {
  CBinning,
  CCategoryScaling,
  CDataDimension,
  CElementVisibility,
  CExtendedAxis,
  CExtendedAxisProps,
  CExtendedData,
  CExtendedDataBlock,
  CExtendedDataLabel,
  CExtendedDataLabels,
  CExtendedDataLabelsProps,
  CExtendedPlotArea,
  CExtendedPlotAreaProps,
  CExtendedSeries,
  CExtendedSeriesProps,
  CLabelVisibility,
  CSeriesLayoutProps,
  CStatistics,
  CValueScaling,
} from '../../charts/model/parts/extended-parts'
import { jsonObject } from '../json-forms'
import { spPr } from '../shape-properties'
import { dispUnits } from './axes'
import { numFmt, partOf, txPr } from './chart-forms'
import { data, name } from './data-sources'
import { dataPoint } from './series'
import { title } from './titles'

/**
 * Serves both numbers and names, since `data` itself picks the element names by the kind of cache.
 * Numbers with a formula give a `numRef` that holds `f` and `numCache`, while numbers without one
 * give a `numLit`.
 */
const dimension = jsonObject(CDataDimension, {
  type: enumeration(DataDimension),
  source: data,
  dir: enumeration(FormulaDirection),
})

/** Numbers and names that the series refer to. */
export const chartData = jsonObject(CExtendedData, {
  data: list(jsonObject(CExtendedDataBlock, { numDim: dimension, strDim: dimension })),
})

/**
 * Shared by the labels of a whole series and by the label of a single point. A property added here
 * is written and read for both.
 */
const looks = {
  pos: enumeration(LabelPosition),
  numFmt,
  spPr,
  txPr,
  visibility: jsonObject(CLabelVisibility, {}),
} as const

/**
 * The shared properties stand beside `dataLabel`, the list of labels for single points, which have
 * the same properties themselves.
 */
const dataLabels: Kind<CExtendedDataLabels> = partOf(
  props => new CExtendedDataLabels(props),
  jsonObject(CExtendedDataLabelsProps, { ...looks, dataLabel: list(jsonObject(CExtendedDataLabel, looks)) }),
)

/**
 * The nested objects are listed because they hold enumerations or have a class of their own that
 * must be created on reading.
 */
const layoutPr = jsonObject(CSeriesLayoutProps, {
  parentLabelLayout: enumeration(ParentLabelLayout),
  regionLabelLayout: enumeration(RegionLabelLayout),
  visibility: jsonObject(CElementVisibility, {}),
  binning: jsonObject(CBinning, { intervalClosed: enumeration(IntervalClosedSide) }),
  statistics: jsonObject(CStatistics, { quartileMethod: enumeration(QuartileMethod) }),
})

/**
 * `tx` is either a plain text, written as `v`, or a reference to a cell, written as `strRef`.
 * Single points use the same format as those of ordinary series.
 */
const series: Kind<CExtendedSeries> = partOf(
  props => new CExtendedSeries(props),
  jsonObject(CExtendedSeriesProps, {
    tx: name,
    spPr,
    layoutId: enumeration(ChartExLayout),
    dataLabels,
    dataPt: list(dataPoint),
    layoutPr,
  }),
)

/**
 * Holds the look and the series but not their numbers, which `chartData` writes separately. Both
 * are needed to restore a chart.
 */
export const plotAreaRegion: Kind<CExtendedPlotArea> = partOf(
  props => new CExtendedPlotArea(props),
  jsonObject(CExtendedPlotAreaProps, { spPr, series: list(series) }),
)

const tickMark = enumeration(TickMark)

/**
 * Gridlines are written as nothing more than their shape formatting, and the display units have
 * the same format as on ordinary axes.
 */
export const extendedAxis: Kind<CExtendedAxis> = partOf(
  props => new CExtendedAxis(props),
  jsonObject(
    CExtendedAxisProps,
    {
      catScaling: jsonObject(CCategoryScaling, {}),
      valScaling: jsonObject(CValueScaling, {}),
      title,
      units: dispUnits,
      numFmt,
      majorTickMarks: tickMark,
      minorTickMarks: tickMark,
      majorGridlines: spPr,
      minorGridlines: spPr,
      txPr,
      spPr,
    },
    'axis',
  ),
)
