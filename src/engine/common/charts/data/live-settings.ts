import { c_oZylError, type ErrorId } from '../../base/constants/error-ids'
import type { AxisSettings } from '../model/axis-settings'
import type { AxisTitleChoice, GridlinesChoice, LabelPosition, LegendChoice, TitleChoice } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { CChartSettings } from '../model/chart-settings'
import type { ChartType } from '../model/chart-type'
import { changeChartType } from '../model/change-type'
import { getAllowedLabelPositions } from '../model/label-positions'
import { resolveMainAxes } from '../model/main-axes'
import type { ChartAxis } from '../model/parts/axes'
import { applyDesign } from '../styles/style-presets'
import { type AxisChanges, changeAxis, titleChoiceOf } from './axis-changes'
import { changeChartRange } from './change-range'
import { applyLegend, applyTitle, showDataLabels } from './chart-operations'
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

/** Runs a change of the chart as a step of its own, and tells the user of an error. */
type RunChange = (change: () => ErrorId | void) => void

type AxisDirection = 'horizontal' | 'vertical'

/**
 * The settings of a chart for screens and scripts. Those of a selected chart change it at once; those for a new one only keep what
 * they are given.
 */
export class LiveChartSettings extends CChartSettings {
  private readonly run: RunChange | undefined

  constructor(given: Partial<CChartSettings>, run?: RunChange) {
    super(given)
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

  /** The cells with the data; undefined when they are not known, or when there are none. */
  getRange(): string | undefined {
    return this.range || undefined
  }

  getInColumns(): boolean {
    return this.inColumns
  }

  /** With the name of the sheet. */
  putRange(range: string): void {
    this.change({ range }, chart => changeChartRange(chart, range))
  }

  /** Otherwise the series run along the rows. */
  putInColumns(inColumns: boolean): void {
    const { range } = this
    this.change({ inColumns }, chart => changeChartRange(chart, range, inColumns))
  }

  putType(type: ChartType): void {
    this.changeType(type)
  }

  changeType(type: ChartType): void {
    this.change({ type }, ({ plotArea }) => (plotArea ? changeChartType(plotArea, type) : c_oZylError.ID.No))
  }

  /** One of the designs of the chart's type, by its id. */
  putStyle(design: number): void {
    this.change({}, chart => applyDesign(chart, this.type, design))
  }

  putTitle(title: TitleChoice): void {
    this.change({ title }, ({ chart }) => chart && applyTitle(chart, title))
  }

  putLegendPos(legendPos: LegendChoice): void {
    this.change({ legendPos }, ({ chart }) => chart && applyLegend(chart, legendPos))
  }

  /** Undefined hides them. */
  putDataLabelsPos(position: LabelPosition | undefined): void {
    const isShown = position !== undefined
    this.change({ showVal: isShown, dataLabelsPos: position }, chart => showDataLabels(chart, isShown, position))
  }

  putHorAxisLabel(title: AxisTitleChoice): void {
    this.changeAxis('horizontal', { title })
  }

  putVertAxisLabel(title: AxisTitleChoice): void {
    this.changeAxis('vertical', { title })
  }

  /** The horizontal lines belong to the vertical axis. */
  putHorGridLines(gridlines: GridlinesChoice): void {
    this.changeAxis('vertical', { gridlines })
  }

  putVertGridLines(gridlines: GridlinesChoice): void {
    this.changeAxis('horizontal', { gridlines })
  }

  changeAxis(direction: AxisDirection, changes: AxisChanges): void {
    this.change({}, chart => {
      const axis = findAxis(chart, direction)
      if (axis) changeAxis(axis, changes)
    })
  }

  /** What somebody has typed for a series, counted from 0. An empty text for categories changes nothing. */
  putSeriesReference(series: number, role: 'name' | 'categories' | 'values', text: string): void {
    this.change({}, chart => putSeriesReference(chart, series, role, text))
  }

  // Numbers and names of a chart that shows no cells of a sheet. Series and points are counted from 0.

  /** Undefined for other charts. */
  getOwnData(): OwnData | undefined {
    return this.drawing && readOwnData(this.drawing)
  }

  putNumber(series: number, point: number, text: string): void {
    this.change({}, chart => putNumber(chart, series, point, text))
  }

  putSeriesName(series: number, name: string): void {
    this.change({}, chart => putSeriesName(chart, series, name))
  }

  putCategory(point: number, name: string): void {
    this.change({}, chart => putCategory(chart, point, name))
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

  // What screens offer

  /** Otherwise the chart is a treemap, a histogram or the like, whose labels are others. */
  get hasPlots(): boolean {
    return (this.drawing?.plotArea?.plots.length ?? 0) > 0
  }

  /** Undefined for charts without such an axis, such as pies. */
  getAxis(direction: AxisDirection): (AxisSettings & { readonly title: AxisTitleChoice }) | undefined {
    const axis = this.drawing && findAxis(this.drawing, direction)
    const settings = (direction === 'horizontal' ? this.horAxes : this.vertAxes)[0]
    return axis && settings && { ...settings, title: titleChoiceOf(axis) }
  }

  /** Empty where values can only be shown, and stand nowhere in particular. */
  getLabelPositions(): readonly LabelPosition[] {
    const { plot } = (this.drawing?.plotArea && resolveMainAxes(this.drawing.plotArea)) ?? {}
    return plot ? getAllowedLabelPositions(plot) : []
  }
}

function findAxis({ plotArea }: CChartDrawing, direction: AxisDirection): ChartAxis | undefined {
  return plotArea?.axes.find(axis => axis.axisKind !== 'series' && axis.isHorizontal === (direction === 'horizontal'))
}
