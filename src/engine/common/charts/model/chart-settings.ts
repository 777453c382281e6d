import type { AxisSettings } from './axis-settings'
import { LegendChoice, TitleChoice, type LabelPosition } from './chart-codes'
import type { CChartDrawing } from './chart-drawing'
import { ChartType } from './types/chart-type'
import type { CView3D } from './parts/records'

/** Settings of a chart for screens: a summary of an existing chart or the choices for a new one. */
export class CChartSettings {
  /** Chart that these settings describe. Undefined for a new chart. */
  drawing: CChartDrawing | undefined = undefined
  type: ChartType = ChartType.unknown
  /** Number of the chart style. */
  style = 2
  /** Range with the data, including the name of the sheet. Empty if it is unknown. */
  range = ''
  /** Whether each series is a column of the range. */
  inColumns = true
  title: TitleChoice = TitleChoice.none
  legendPos: LegendChoice = LegendChoice.none
  horAxes: readonly AxisSettings[] = []
  vertAxes: readonly AxisSettings[] = []
  /** Axes along the depth of a 3-D chart. */
  depthAxes: readonly AxisSettings[] = []

  // Data labels

  /** Whether any points have labels, whatever these show. */
  hasLabels = false
  showCatName = false
  showSerName = false
  showVal = false
  separator = ''
  /** Position of the data labels. Undefined if there are none or they have no particular position. */
  dataLabelsPos: LabelPosition | undefined = undefined

  // Lines

  showLine = true
  smooth = false
  showMarker = false

  /** View of a 3-D chart. Undefined for flat charts. */
  view3D: Readonly<CView3D> | undefined = undefined

  constructor(settings: Partial<CChartSettings> = {}) {
    Object.assign(this, settings)
  }
}
