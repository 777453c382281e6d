import type { AxisSettings } from './axis-settings'
import { LegendChoice, TitleChoice, type LabelPosition } from './chart-codes'
import type { CChartDrawing } from './chart-drawing'
import { ChartType } from './chart-type'
import type { CView3D } from './parts/records'

/** What screens know of a chart: a summary of one that is there, or what a new one shall be like. */
export class CChartSettings {
  /** The chart that is described. */
  drawing: CChartDrawing | undefined = undefined
  type: ChartType = ChartType.unknown
  /** The style number. */
  style = 2
  /** The cells with the data, as text with the name of their sheet; empty when they are not known. */
  range = ''
  /** The series run down the columns. */
  inColumns = true
  title: TitleChoice = TitleChoice.none
  legendPos: LegendChoice = LegendChoice.none
  horAxes: readonly AxisSettings[] = []
  vertAxes: readonly AxisSettings[] = []
  /** Those that run into the depth of a chart in space. */
  depthAxes: readonly AxisSettings[] = []

  // Data labels

  showCatName = false
  showSerName = false
  showVal = false
  separator = ''
  /** Undefined: there are none, or they stand nowhere in particular. */
  dataLabelsPos: LabelPosition | undefined = undefined

  // Lines

  showLine = true
  smooth = false
  showMarker = false

  /** Undefined for flat charts. */
  view3D: Readonly<CView3D> | undefined = undefined

  constructor(given: Partial<CChartSettings> = {}) {
    Object.assign(this, given)
  }
}
