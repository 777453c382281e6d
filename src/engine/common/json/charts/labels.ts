/*
 * Describes the JSON of what is attached to a series: labels, markers, trendlines and error bars.
 * Most formats join a table of properties with a constructor, so reading gives model parts and not
 * just plain records. The format of a single label is the building block that label sets and
 * trendlines contain. Label sets have an extra layer around their format, which treats an empty
 * list of single labels specially.
 */
import { enumeration, list, type Kind } from '../../base/records/records'
import {
  ErrorBarDirection,
  ErrorBarType,
  ErrorValueType,
  LabelPosition,
  MarkerSymbol,
  TrendlineType,
} from '../../charts/model/chart-codes'
import { CDataLabel, CDataLabelProps, CDataLabels, CDataLabelsProps } from '../../charts/model/parts/data-labels'
import { CErrorBars, CErrorBarsProps } from '../../charts/model/parts/error-bars'
import { CChartMarker } from '../../charts/model/parts/records'
import { CChartTrendline, CChartTrendlineProps } from '../../charts/model/parts/trendline'
import { isObject, jsonObject, jsonValue, asList, namedOr } from '../json-forms'
import { operations } from '../operations'
import { spPr } from '../shape-properties'
import { labelText, manualLayout, numFmt, partOf, txPr } from './chart-forms'
import { data } from './data-sources'

const dLblPos = enumeration(LabelPosition)

/** The label of a point, of a trendline or of the units of an axis. */
export const dLbl: Kind<CDataLabel> = partOf(
  props => new CDataLabel(props),
  jsonObject(CDataLabelProps, {
    delete: 'delete',
    dLblPos,
    idx: 'idx',
    layout: manualLayout,
    numFmt,
    spPr,
    txPr,
    tx: labelText,
  }),
)

/**
 * Format without the special case for an empty list. Use `dLbls` for a series, which wraps it.
 */
const labels: Kind<CDataLabels> = partOf(
  props => new CDataLabels(props),
  jsonObject(CDataLabelsProps, {
    delete: 'delete',
    dLbl: list(dLbl),
    dLblPos,
    leaderLines: spPr,
    numFmt,
    spPr,
    txPr,
  }),
)

/** The labels of a series. The list of labels for single points is written even if it is empty. */
export const dLbls: Kind<CDataLabels> = jsonValue<CDataLabels>(
  value => {
    const plain = labels.toPlain(value)
    // A set without single labels is written with `dLbl: []`, not without the property.
    return isObject(plain) ? { ...plain, dLbl: plain.dLbl ?? [] } : undefined
  },
  plain => {
    const hasSingle = isObject(plain) && asList(plain.dLbl).length > 0
    // Undoes what writing added: `dLbl: []` is read as a missing list, so a set without single
    // labels is the same after a round trip. The plain object is copied, not changed. Anything
    // that isn't an object is passed on as it is.
    return labels.fromPlain(isObject(plain) && !hasSingle ? { ...plain, dLbl: undefined } : plain)
  },
)

export const marker = jsonObject(CChartMarker, { size: 'size', spPr, symbol: enumeration(MarkerSymbol) })

export const trendline: Kind<CChartTrendline> = partOf(
  props => new CChartTrendline(props),
  jsonObject(CChartTrendlineProps, { spPr, trendlineLbl: dLbl, trendlineType: enumeration(TrendlineType) }),
)

/**
 * The format is for the whole list, since a series can have error bars in both directions. `minus`
 * and `plus` are data sources, so the lengths can come from cells or be given as values.
 */
export const errBars: Kind<readonly CErrorBars[]> = list(
  partOf<CErrorBarsProps, CErrorBars>(
    props => new CErrorBars(props),
    jsonObject(CErrorBarsProps, {
      errBarType: enumeration(ErrorBarType),
      errDir: namedOr(ErrorBarDirection, ErrorBarDirection.y),
      errValType: enumeration(ErrorValueType),
      minus: data,
      plus: data,
      spPr,
    }),
  ),
)

export const [writeDLbl, readDLbl] = operations(dLbl)
export const [writeDLbls, readDLbls] = operations(dLbls)
export const [writeMarker, readMarker] = operations(marker)
export const [writeTrendline, readTrendline] = operations(trendline)
export const [writeErrBars, readErrBars] = operations(errBars)
