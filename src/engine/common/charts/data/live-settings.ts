import type { ErrorId } from '../../base/constants/error-ids'
import type { AxisSettings } from '../model/axis-settings'
import type { AxisTitleChoice, GridlinesChoice, LabelPosition, LegendChoice, TitleChoice } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { CChartSettings } from '../model/chart-settings'
import type { ChartType } from '../model/types/chart-type'
import { changeChartType } from '../model/types/change-type'
import { getAllowedLabelPositions } from '../model/labels/label-positions'
import { resolveMainAxes } from '../model/main-axes'
import type { ChartAxis } from '../model/parts/axes'
import { applyDesign } from '../styles/style-presets'
import { type AxisChanges, changeAxis, titleChoiceOf } from './axis-changes'
import { changeChartRange } from './change-range'
import { applyLegend, applyTitle, showDataLabels, withNeededLegend } from './chart-operations'
import {
  addSeries,
  type OwnData,
  putCategory,
  putNumber,
  putSeriesName,
  readOwnData,
  removeOwnSeries,
  setCategoryCount,
} from './own-data'
import { putSeriesReference } from './typed-data'
import { getChartSettings } from './read-settings'

/** Runs a change of the chart as an undo step and reports an error to the user. */
type RunChange = (change: () => ErrorId | void) => void

type AxisDirection = 'horizontal' | 'vertical'

/**
 * Settings of a chart for screens and scripts. Changes apply at once to a selected chart. For a new chart they are only
 * stored.
 */
export class LiveChartSettings extends CChartSettings {
  private readonly run: RunChange | undefined

  constructor(settings: Partial<CChartSettings>, run?: RunChange) {
    super(settings)
    this.run = run
  }

  private change(fields: Partial<CChartSettings>, change: (chart: CChartDrawing) => ErrorId | void): void {
    const { drawing, run } = this
    if (!drawing || !run) return void Object.assign(this, fields)
    run(() => change(drawing))
    Object.assign(this, getChartSettings(drawing))
  }

  getType(): ChartType {
    return this.type
  }

  /** Returns the range with the chart's data, or undefined if there is none or it is unknown. */
  getRange(): string | undefined {
    return this.range || undefined
  }

  getInColumns(): boolean {
    return this.inColumns
  }

  /** Changes the range with the chart's data. `range` includes the name of the sheet. */
  putRange(range: string): void {
    this.change({ range }, chart => changeChartRange(chart, range))
  }

  /** Makes the series run along the columns, or along the rows if `inColumns` is false. */
  putInColumns(inColumns: boolean): void {
    const { range } = this
    this.change({ inColumns }, chart => changeChartRange(chart, range, inColumns))
  }

  putType(type: ChartType): void {
    this.changeType(type)
  }

  changeType(type: ChartType): void {
    this.change({ type }, chart => {
      const { plotArea } = chart
      return plotArea && withNeededLegend(chart, () => changeChartType(plotArea, type))
    })
  }

  /** Applies one of the designs of the chart's type, given by its id. */
  putStyle(design: number): void {
    this.change({}, chart => applyDesign(chart, this.type, design))
  }

  putTitle(title: TitleChoice): void {
    this.change({ title }, ({ chart }) => chart && applyTitle(chart, title))
  }

  putLegendPos(legendPos: LegendChoice): void {
    this.change({ legendPos }, ({ chart }) => chart && applyLegend(chart, legendPos))
  }

  /** Shows values at the points, or hides all labels if `position` is undefined. */
  putDataLabelsPos(position: LabelPosition | undefined): void {
    const isShown = position !== undefined
    const fields = { hasLabels: isShown, showVal: isShown, dataLabelsPos: position }
    this.change(fields, chart => showDataLabels(chart, isShown, position))
  }

  putHorAxisLabel(title: AxisTitleChoice): void {
    this.changeAxis('horizontal', { title })
  }

  putVertAxisLabel(title: AxisTitleChoice): void {
    this.changeAxis('vertical', { title })
  }

  /** Shows or hides the horizontal gridlines, which belong to the vertical axis. */
  putHorGridLines(gridlines: GridlinesChoice): void {
    this.changeAxis('vertical', { gridlines })
  }

  /** Shows or hides the vertical gridlines, which belong to the horizontal axis. */
  putVertGridLines(gridlines: GridlinesChoice): void {
    this.changeAxis('horizontal', { gridlines })
  }

  changeAxis(direction: AxisDirection, changes: AxisChanges): void {
    this.change({}, chart => {
      const axis = findAxis(chart, direction)
      if (axis) changeAxis(axis, changes)
    })
  }

  /**
   * Changes a reference of a series to what the user has typed. `series` counts from 0. An empty text for categories
   * changes nothing.
   */
  putSeriesReference(series: number, role: 'name' | 'categories' | 'values', text: string): void {
    this.change({}, chart => putSeriesReference(chart, series, role, text))
  }

  // Data of a chart whose cells are not on a sheet. Series and points count from 0.

  /**
   * Returns the chart's own data. Undefined for new charts, charts that show cells of a sheet, and newer chart types.
   */
  getOwnData(): OwnData | undefined {
    return this.drawing && readOwnData(this.drawing)
  }

  /** Changes a number to what the user has typed. Unless the text is complete, it isn't reported if it is no number. */
  putNumber(series: number, point: number, text: string, isComplete = true): void {
    this.change({}, chart => {
      const error = putNumber(chart, series, point, text)
      return isComplete ? error : undefined
    })
  }

  putSeriesName(series: number, name: string): void {
    this.change({}, chart => putSeriesName(chart, series, name))
  }

  /** Changes a category to what the user has typed. `isComplete` is used as for `putNumber`. */
  putCategory(point: number, name: string, isComplete = true): void {
    this.change({}, chart => {
      const error = putCategory(chart, point, name)
      return isComplete ? error : undefined
    })
  }

  addSeries(): void {
    this.change({}, addSeries)
  }

  removeSeries(series: number): void {
    this.change({}, chart => removeOwnSeries(chart, series))
  }

  putCategoryCount(count: number): void {
    this.change({}, chart => setCategoryCount(chart, count))
  }

  // Options for screens

  /**
   * Whether the chart has plots. Treemaps, histograms and similar charts have none, and they have different kinds of
   * labels.
   */
  get hasPlots(): boolean {
    return (this.drawing?.plotArea?.plots.length ?? 0) > 0
  }

  /** Returns the settings of an axis. Undefined for charts without such an axis, for example pie charts. */
  getAxis(direction: AxisDirection): (AxisSettings & { readonly title: AxisTitleChoice }) | undefined {
    const axis = this.drawing && findAxis(this.drawing, direction)
    const settings = (direction === 'horizontal' ? this.horAxes : this.vertAxes)[0]
    return axis && settings && { ...settings, title: titleChoiceOf(axis) }
  }

  /** Returns the positions that labels can have. Empty if values can only be shown or hidden. */
  getLabelPositions(): readonly LabelPosition[] {
    const { plot } = (this.drawing?.plotArea && resolveMainAxes(this.drawing.plotArea)) ?? {}
    return plot ? getAllowedLabelPositions(plot) : []
  }
}

function findAxis({ plotArea }: CChartDrawing, direction: AxisDirection): ChartAxis | undefined {
  return plotArea?.axes.find(axis => axis.axisKind !== 'series' && axis.isHorizontal === (direction === 'horizontal'))
}
