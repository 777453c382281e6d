/**
 * Stores extended charts, such as histograms. Most of their values are stored directly, without a record of their own.
 */
import { childRecords, repeated } from '../../base/records/forms'
import {
  byte,
  converted,
  double,
  enumeration,
  int32,
  record,
  string,
  type FieldRecord,
  type Kind,
  type RecordType,
  type Rows,
} from '../../base/records/records'
import {
  BuiltInUnit,
  ChartExLayout,
  LabelPosition,
  ParentLabelLayout,
  QuartileMethod,
  RegionLabelLayout,
  TickMark,
} from '../../charts/model/chart-codes'
import { CDisplayUnits } from '../../charts/model/parts/axes'
import { CChartModel, CChartModelProps } from '../../charts/model/parts/chart-model'
import * as parts from '../../charts/model/parts/extended-parts'
import { CChartPlotArea, CChartPlotAreaProps } from '../../charts/model/parts/plot-area'
import { CDataPoint } from '../../charts/model/parts/records'
import { numbered, copyFields } from '../stored-fields'
import { codeElement, intElement, partOf, shapeProps, storedLines, textProps } from './chart-kinds'
import { extendedName } from './data-sources'
import { dataLabel } from './label-records'
import { plainNumberFormat } from './layout-records'
import * as numbers from './record-numbers'
import { extendedLegend, storedTitle } from './title-and-legend'

/**
 * Stores fields that are either a number or "auto". Each has one record for the number, and another one that marks it
 * as automatic.
 */
function withAutomatic<Props extends FieldRecord, R extends Rows>(
  type: RecordType<Props, R>,
  names: readonly (keyof R & string)[],
  fileNumbers: Readonly<Record<string, number>>,
): Kind<Props> {
  // The flag of `max` is called `maxAuto`, for example. The numbers passed to this function have
  // to contain both names.
  const flagOf = (name: string): string => `${name}Auto`
  const parted = names.flatMap(name => [[name, double] as const, [flagOf(name), byte] as const])
  // The order matters: the parted rows come last and replace those of the same name, so that a
  // field that can be "auto" in the model is a plain double in the stored record.
  const rows: Rows = { ...type.rows, ...Object.fromEntries(parted) }
  const Stored: RecordType<FieldRecord, Rows> = record(rows)
  return converted<Props, FieldRecord>(
    childRecords(Stored, fileNumbers),
    props => {
      const stored = copyFields(Stored, props)
      for (const name of names) {
        // `copyFields` has also copied the text "auto", which can't be written as a double, so it
        // is removed. Only the presence of the flag counts, not its value: a `gapWidth` of "auto"
        // is stored as `gapWidthAuto` 0 without a `gapWidth`.
        if (Reflect.get(props, name) === 'auto') Object.assign(stored, { [name]: undefined, [flagOf(name)]: 0 })
      }
      return stored
    },
    stored => {
      const props = copyFields(type, stored)
      for (const name of names) {
        // Compared with undefined, because the flag is written as 0. If a file contains both the
        // number and the flag, the flag wins, as it is applied after the number was copied.
        if (Reflect.get(stored, flagOf(name)) !== undefined) Object.assign(props, { [name]: 'auto' })
      }
      return props
    },
  )
}

// Axes

const units = childRecords(
  CDisplayUnits,
  numbered(numbers.extendedUnitNumbers, { builtInUnit: enumeration(BuiltInUnit), dispUnitsLbl: dataLabel }),
)

/**
 * The names in the two lists are the settings that can be "auto". A setting that gains this value
 * has to be added there, or the text would reach a row that stores a number.
 */
const axis = partOf(
  props => new parts.CExtendedAxis(props),
  childRecords(
    parts.CExtendedAxisProps,
    numbered(numbers.extendedAxisNumbers, {
      catScaling: withAutomatic(parts.CCategoryScaling, ['gapWidth'], numbers.categoryScalingNumbers),
      valScaling: withAutomatic(
        parts.CValueScaling,
        ['max', 'min', 'majorUnit', 'minorUnit'],
        numbers.valueScalingNumbers,
      ),
      title: storedTitle,
      units,
      numFmt: plainNumberFormat,
      majorTickMarks: codeElement(TickMark),
      minorTickMarks: codeElement(TickMark),
      majorGridlines: storedLines,
      minorGridlines: storedLines,
      txPr: textProps,
      spPr: shapeProps,
    }),
  ),
)

// Series

const labelParts = {
  pos: enumeration(LabelPosition),
  numFmt: plainNumberFormat,
  txPr: textProps,
  spPr: shapeProps,
  visibility: childRecords(parts.CLabelVisibility, numbers.labelVisibilityNumbers),
  separator: string,
}

/**
 * The labels of a series and those of single points share the forms in `labelParts`, but each has
 * its own table of record numbers. A form added to `labelParts` therefore affects both and needs a
 * number in both tables.
 */
const labels = partOf(
  props => new parts.CExtendedDataLabels(props),
  childRecords(
    parts.CExtendedDataLabelsProps,
    numbered(numbers.extendedLabelsNumbers, {
      ...labelParts,
      dataLabel: repeated(childRecords(parts.CExtendedDataLabel, numbered(numbers.extendedLabelNumbers, labelParts))),
      dataLabelHidden: repeated(intElement),
    }),
  ),
)

/**
 * Of the settings for bins, only `underflow` and `overflow` can be "auto". Visibility gets its
 * table of numbers directly, without `numbered`, because none of its fields needs a special form.
 */
const seriesLayout = childRecords(
  parts.CSeriesLayoutProps,
  numbered(numbers.seriesLayoutNumbers, {
    parentLabelLayout: enumeration(ParentLabelLayout),
    regionLabelLayout: enumeration(RegionLabelLayout),
    visibility: childRecords(parts.CElementVisibility, numbers.elementVisibilityNumbers),
    binning: withAutomatic(parts.CBinning, ['underflow', 'overflow'], numbers.binningNumbers),
    statistics: childRecords(
      parts.CStatistics,
      numbered(numbers.statisticsNumbers, { quartileMethod: enumeration(QuartileMethod) }),
    ),
  }),
)

/**
 * The ids in `axisId` are still those of the file here. They can only be replaced when the axes
 * are known too, which `numberAxes` does for the whole plot area.
 */
const series = partOf(
  props => new parts.CExtendedSeries(props),
  childRecords(
    parts.CExtendedSeriesProps,
    numbered(numbers.extendedSeriesNumbers, {
      dataPt: repeated(childRecords(CDataPoint, numbered(numbers.extendedPointNumbers, { spPr: shapeProps }))),
      dataLabels: labels,
      layoutPr: seriesLayout,
      tx: extendedName,
      axisId: repeated(int32),
      spPr: shapeProps,
      layoutId: enumeration(ChartExLayout),
    }),
  ),
)

// The chart

const region = partOf(
  props => new parts.CExtendedPlotArea(props),
  childRecords(
    parts.CExtendedPlotAreaProps,
    numbered(numbers.regionNumbers, { spPr: shapeProps, series: repeated(series) }),
  ),
)

/**
 * Replaces the ids of axes by their indexes, or by 1 if there is only one axis. The first axis then crosses the axis
 * with id 1, and all others cross the axis with id 0. Files can contain any ids.
 */
function numberAxes(plotArea: CChartPlotArea): CChartPlotArea {
  const { extendedAxes: axes } = plotArea
  const isAlone = axes.length === 1
  // Built before the loop below, which overwrites the ids that serve as keys. Axes with ids 5 and
  // 9 give 5 → 0 and 9 → 1, and a single axis with id 5 gives 5 → 1. If two axes have the same id,
  // the later one counts for the series.
  const newIds = new Map(axes.map(({ props }, index) => [props.axId, isAlone ? 1 : index]))
  axes.forEach((item, index) => {
    // The change is made to a copy, which then replaces the props as a whole, so the props that
    // were read are not modified.
    const props = item.props.copy()
    props.axId = isAlone ? 1 : index
    // With three axes, the ids 0, 1 and 2 get the crossing axes 1, 0 and 0. A single axis has id 1
    // and names itself as the one it crosses.
    props.crossAx = isAlone || index === 0 ? 1 : 0
    item.putProps(props.share())
  })
  // Without a region or series there is nothing to adapt, but the axes have been numbered anyway.
  for (const item of plotArea.props.plotAreaRegion?.series ?? []) {
    const { axisId } = item.props
    if (!axisId) continue
    const props = item.props.copy()
    // Ids are looked up in the map of old ids, so series follow their axes: with the axes 5 and 9,
    // [9] becomes [1]. An id that belongs to no axis stays as it is.
    props.axisId = axisId.map(id => newIds.get(id) ?? id)
    item.putProps(props.share())
  }
  return plotArea
}

/**
 * The axes are numbered when the plot area is created, since its axes and series have both been
 * read by then. Doing this in `axis` or `series` would be too early, as neither knows the other.
 */
const plotArea = partOf(
  props => numberAxes(new CChartPlotArea(props)),
  childRecords(
    CChartPlotAreaProps,
    numbered(numbers.extendedPlotAreaNumbers, { plotAreaRegion: region, axId: repeated(axis), spPr: shapeProps }),
  ),
)

/**
 * The plot area arrives with its axes already renumbered, so the ids of the file don't get into
 * the chart model.
 */
export const extendedChart: Kind<CChartModel> = partOf(
  props => new CChartModel(props),
  childRecords(
    CChartModelProps,
    numbered(numbers.extendedChartNumbers, { plotArea, title: storedTitle, legend: extendedLegend }),
  ),
)
