import { bool, double, enumeration, list, nested, record, string } from '../../../common/base/records/records'
import { cellColor, RgbColor } from '../../format/cell-colors'
import { rectangle } from '../rectangle-kinds'

/** Chart type of sparklines. `stacked` is a win/loss chart. */
export const SparklineType = { column: 0, line: 1, stacked: 2 } as const
export type SparklineType = (typeof SparklineType)[keyof typeof SparklineType]

export const EmptyCellsAs = { gap: 0, span: 1, zero: 2 } as const
export type EmptyCellsAs = (typeof EmptyCellsAs)[keyof typeof EmptyCellsAs]

/**
 * How the minimum or maximum of the vertical axis is set: as a given number, or calculated for the whole group or for
 * each sparkline.
 */
export const SparklineAxis = { custom: 0, group: 1, individual: 2 } as const
export type SparklineAxis = (typeof SparklineAxis)[keyof typeof SparklineAxis]

/** A small chart in a cell. */
export class Sparkline extends record({
  /** Cells with the numbers, such as "Sheet1!A1:A5". */
  formula: string,
  /** The cell that shows the sparkline, with absolute edges. */
  location: rectangle,
}) {}

const axisEnd = enumeration(SparklineAxis).default(SparklineAxis.individual)
const blue = new RgbColor({ rgb: 0x376092 }).share()
const red = new RgbColor({ rgb: 0xd00000 }).share()

/** Sparklines that share their type, colours and axes. */
export class SparklineGroup extends record({
  /** Id that stays the same as long as the group is on its sheet. */
  id: string,
  type: enumeration(SparklineType).default(SparklineType.line),
  /** Line width in points. */
  lineWeight: double.default(0.75),
  displayEmptyCellsAs: enumeration(EmptyCellsAs).default(EmptyCellsAs.gap),
  markers: bool.default(false),
  high: bool.default(false),
  low: bool.default(false),
  first: bool.default(false),
  last: bool.default(false),
  negative: bool.default(false),
  displayXAxis: bool.default(false),
  displayHidden: bool.default(false),
  minAxisType: axisEnd,
  maxAxisType: axisEnd,
  rightToLeft: bool.default(false),
  manualMax: double,
  manualMin: double,
  dateAxis: bool.default(false),
  colorSeries: cellColor.default(blue),
  colorNegative: cellColor.default(red),
  colorAxis: cellColor.default(red),
  colorMarkers: cellColor.default(red),
  colorFirst: cellColor.default(red),
  colorLast: cellColor.default(red),
  colorHigh: cellColor.default(red),
  colorLow: cellColor.default(red),
  /** Cells with the dates of the numbers, such as "Sheet1!A1:A5". */
  dateRange: string,
  sparklines: list(nested(Sparkline)),
}) {}
