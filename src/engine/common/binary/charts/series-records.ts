/** The binary form of chart series. */
import { childRecords, repeated } from '../../base/records/forms'
import { converted, nested, record, type Kind } from '../../base/records/records'
import { BarShape, MarkerSymbol, PictureFormat } from '../../charts/model/chart-codes'
import { CChartMarker, CDataPoint, CDataSource, CPictureOptions } from '../../charts/model/parts/records'
import { createSeries, CSeriesProps, type ChartSeries, type SeriesKind } from '../../charts/model/parts/series'
import { numbered, copyFields } from '../stored-fields'
import { boolElement, codeElement, doubleElement, intElement, partOf, shapeProps } from './chart-kinds'
import { categorySource, nameSource, textReference, valueSource } from './data-sources'
import { dataLabels } from './label-records'
import {
  dataPointNumbers,
  markerNumbers,
  pictureOptionNumbers,
  seriesExtensionNumbers,
  seriesNumbers,
} from './record-numbers'
import { errorBars, trendline } from './trendline-records'

/**
 * This one form serves both the marker of a whole series, through `kinds`, and the marker of a
 * single data point, through `dataPoint`, so a change here affects both.
 */
export const storedMarker = childRecords(
  CChartMarker,
  numbered(markerNumbers, { symbol: codeElement(MarkerSymbol), size: intElement, spPr: shapeProps }),
)

/**
 * Shared in the same way as `storedMarker`: a series and each of its data points can carry their
 * own picture options.
 */
export const storedPictureOptions = childRecords(
  CPictureOptions,
  numbered(pictureOptionNumbers, {
    applyToFront: boolElement,
    applyToSides: boolElement,
    applyToEnd: boolElement,
    pictureFormat: codeElement(PictureFormat),
    pictureStackUnit: doubleElement,
  }),
)

const dataPoint = childRecords(
  CDataPoint,
  numbered(dataPointNumbers, {
    idx: intElement,
    invertIfNegative: boolElement,
    marker: storedMarker,
    bubble3D: boolElement,
    explosion: intElement,
    spPr: shapeProps,
    pictureOptions: storedPictureOptions,
  }),
)

/** Series settings that newer programs have added to the file format. */
class CSeriesExtension extends record({ datalabelsRange: nested(CDataSource) }) {}

/**
 * It has the fields of `CSeriesProps` under the same names, which lets `copyFields` work in both
 * directions. Only `extension` is extra, and `toStored` and `fromStored` convert it by hand.
 */
class CStoredSeries extends record({ ...CSeriesProps.rows, extension: nested(CSeriesExtension) }) {}

/**
 * One table serves every kind of series. `storedSeries` combines it with the numbers in
 * `seriesNumbers[kind]`, so the same property can have a different number in each kind, while its
 * value is always stored the same way.
 */
const kinds = {
  idx: intElement,
  order: intElement,
  tx: nameSource,
  spPr: shapeProps,
  invertIfNegative: boolElement,
  pictureOptions: storedPictureOptions,
  marker: storedMarker,
  explosion: intElement,
  dPt: repeated(dataPoint),
  dLbls: dataLabels,
  trendlines: repeated(trendline),
  errBars: repeated(errorBars),
  cat: categorySource,
  val: valueSource,
  xVal: categorySource,
  yVal: valueSource,
  bubbleSize: valueSource,
  smooth: boolElement,
  shape: codeElement(BarShape),
  bubble3D: boolElement,
  extension: childRecords(CSeriesExtension, numbered(seriesExtensionNumbers, { datalabelsRange: textReference })),
}

/**
 * Used for writing. The data label range and the kept unread records, which the model holds as two
 * separate properties, are gathered into one extension record.
 */
function toStored(props: CSeriesProps): CStoredSeries {
  const stored = copyFields(CStoredSeries, props)
  const extension = new CSeriesExtension({ datalabelsRange: props.datalabelsRange })
  // Puts back the records that `fromStored` kept, so extension settings that this code doesn't
  // know are still there after reading and saving.
  if (props.keptExtension) extension.unread = props.keptExtension
  // A series with nothing to put in the extension gets no extension record, rather than an empty
  // one.
  if (extension.hasAny()) stored.extension = extension
  return stored
}

/**
 * Used for reading, as the reverse of `toStored`. Without an extension record, both properties
 * become undefined.
 */
function fromStored(stored: CStoredSeries): CSeriesProps {
  const props = copyFields(CSeriesProps, stored)
  props.datalabelsRange = stored.extension?.datalabelsRange
  props.keptExtension = stored.extension?.unread
  return props
}

/** Returns the form of a plot's list of series, which all have the given kind. Each series has its own record. */
export function storedSeries(kind: SeriesKind): Kind<readonly ChartSeries[]> {
  // The kind comes from the caller and not from the records. It selects the numbers and also the
  // series that `createSeries` makes, so both have to use the same value.
  const form = childRecords(CStoredSeries, numbered(seriesNumbers[kind], kinds))
  return repeated(
    partOf(props => createSeries(kind, props), converted<CSeriesProps, CStoredSeries>(form, toStored, fromStored)),
  )
}
