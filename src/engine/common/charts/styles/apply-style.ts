/*
 * Walks down from a chart part to everything in it and gives each part the look of its entry in
 * the chart's style. applyStyle starts a StyleApplication, whose apply method picks a handler by
 * the class of the part; handlers format their own part and call apply for the parts inside. The
 * drawing, the options and a default colour place stay the same during the whole walk. Records
 * that aren't parts, such as gridlines and walls, go through look and are written back by their
 * owner. Without a reset, existing formatting is respected, by withLook for fills and lines and by
 * applyEntry for text.
 */
import { setPr } from '../../../word/text/paragraph/paragraph-setters'
import { setFields } from '../../base/records/recorded-fields'
import { paragraphsOf } from '../../../word/blocks/container-selection'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { ChartExLayout } from '../model/chart-codes'
import type { CChartDrawing } from '../model/chart-drawing'
import { createPointLabel, ownLabelsIn } from '../model/labels/label-operations'
import { partnerOf } from '../model/main-axes'
import { axisFields, ChartAxis } from '../model/parts/axes'
import { CChartModel, chartModelFields } from '../model/parts/chart-model'
import { lookFieldsOf, type ChartPart } from '../model/parts/chart-part'
import { CDataLabel, dataLabelFields, CDataLabels, dataLabelsFields } from '../model/parts/data-labels'
import { CErrorBars } from '../model/parts/error-bars'
import { CExtendedAxis, CExtendedDataLabels, CExtendedSeries, extendedAxisFields } from '../model/parts/extended-parts'
import { CChartLegend } from '../model/parts/legend'
import { CChartPlotArea } from '../model/parts/plot-area'
import { ChartPlot, plotFields } from '../model/parts/plots'
import { ChartSeries, seriesFields } from '../model/parts/series'
import { ChartTextPart } from '../model/parts/text-part'
import { CChartTitle } from '../model/parts/title'
import { CChartTrendline } from '../model/parts/trendline'
import { isThreeD } from '../model/view-3d'
import { colorsFor, defaultColors } from './colour-list'
import { isTree } from './point-format'
import type { CChartStyleEntry, StyleEntryName } from './style-definition'
import { placeOfSeries, placesOfPoints, withStyle } from './series-style'
import { shapePropsFromEntry, textPropsFromEntry, withLook, type ColorPlace, type StyleOptions } from './style-entries'

/** Gives a part the fill, line and text formatting of a style entry. */
export function applyStyleEntry(
  part: ChartPart,
  entry: Readonly<CChartStyleEntry> | undefined,
  { colors, index }: ColorPlace,
  options: StyleOptions,
): void {
  // A part outside a drawing has no theme to take colours from, and without an entry the part
  // stays as it is.
  const { drawing } = part
  if (!drawing || !entry) return
  const { spPr, txPr } = lookFieldsOf(part)
  // withLook decides what remains of the present look: a fill that the user has set survives
  // unless the options ask for a reset.
  spPr?.set(part, withLook(spPr.get(part), shapePropsFromEntry(drawing, entry, colors, index), options))
  // The options have no say here, so text formatting is renewed on every call. Callers that want
  // to keep it must check first, as applyEntry does.
  txPr?.set(part, textPropsFromEntry(drawing, entry, colors, index, txPr.get(part)))
  const text = part instanceof ChartTextPart ? part.richText?.content : undefined
  // Typed text can have default run properties in its paragraphs, which would hide the formatting
  // just given to the part. They are removed from a copy of the paragraph properties, which setPr
  // then puts in place.
  for (const paragraph of text ? paragraphsOf(text) : []) {
    if (!paragraph.pr.DefaultRunPr) continue
    const props = paragraph.pr.copy()
    props.DefaultRunPr = undefined
    setPr(paragraph, props)
  }
}

/** Returns the name of the style entry for a part that contains no other parts. Undefined if there is none. */
function entryOf(part: ChartPart): StyleEntryName | undefined {
  // Titles share one class, so the parent tells the title of the chart from that of an axis.
  // Labels of trendlines are recognised in the same way below.
  if (part instanceof CChartTitle) return part.parent instanceof CChartModel ? 'title' : 'axisTitle'
  if (part instanceof CChartLegend) return 'legend'
  if (part instanceof CDataLabel) return part.parent instanceof CChartTrendline ? 'trendlineLabel' : 'dataLabel'
  if (part instanceof CExtendedDataLabels) return 'dataLabel'
  return part instanceof CErrorBars ? 'errorBar' : undefined
}

/**
 * Chooses the entry by the role of an axis, not just by its kind.
 */
function entryOfAxis(axis: ChartAxis | CExtendedAxis): StyleEntryName {
  if (axis instanceof CExtendedAxis) return axis.props.catScaling ? 'categoryAxis' : 'valueAxis'
  if (axis.axisKind === 'series') return 'seriesAxis'
  // If both axes are value axes, the lower one takes the place of the category axis.
  const isBelow = axis.isHorizontal && partnerOf(axis)?.axisKind === 'value'
  // In a scatter chart both axes are value axes, so the horizontal one counts as category axis and
  // the vertical one as value axis. In a chart with horizontal bars the value axis is horizontal
  // too, but its partner is a category axis, so it stays a value axis.
  return axis.axisKind === 'value' && !isBelow ? 'valueAxis' : 'categoryAxis'
}

/**
 * One run of a style over a part and its contents. It is created anew for each call of applyStyle,
 * so the colours fetched in the constructor match the chart at that time.
 */
class StyleApplication {
  private readonly drawing: CChartDrawing
  private readonly options: StyleOptions
  private readonly common: ColorPlace

  constructor(drawing: CChartDrawing, options: StyleOptions) {
    this.drawing = drawing
    this.options = options
    // The place for parts that belong to no single series: the first colour of a list made for one
    // series.
    this.common = { colors: colorsFor(drawing.chartSpace.chartColors ?? defaultColors(), 1), index: 0 }
  }

  private entry(name: StyleEntryName): Readonly<CChartStyleEntry> | undefined {
    return this.drawing.chartSpace.chartStyle?.[name]
  }

  /** Returns the style of a line or area that is a record in a part, not a part itself. */
  private look(
    name: StyleEntryName,
    ownProps: Readonly<CShapeProps> | undefined,
    { colors, index }: ColorPlace = this.common,
  ): Readonly<CShapeProps> | undefined {
    // If the style lacks this entry, the record is returned unchanged, so callers can write the
    // result back without a check.
    const entry = this.entry(name)
    return entry ? withLook(ownProps, shapePropsFromEntry(this.drawing, entry, colors, index), this.options) : ownProps
  }

  /**
   * Parts that contain other parts need a branch of their own, because the last branch formats
   * only the part itself. A part without an entry name is skipped silently.
   */
  apply(part: ChartPart): void {
    if (part instanceof CChartModel) this.applyToModel(part)
    else if (part instanceof CChartPlotArea) this.applyToPlotArea(part)
    else if (part instanceof ChartPlot) this.applyToPlot(part)
    else if (part instanceof ChartSeries) this.applyToSeries(part)
    else if (part instanceof CExtendedSeries) this.applyToExtendedSeries(part)
    else if (part instanceof ChartAxis || part instanceof CExtendedAxis) this.applyToAxis(part)
    else if (part instanceof CDataLabels) this.applyToLabels(part)
    else if (part instanceof CChartTrendline) this.applyToTrendline(part)
    else {
      const name = entryOf(part)
      if (name) this.applyEntry(part, name)
    }
  }

  /** Applies a style entry, unless the part already has text formatting and is not reset. */
  private applyEntry(part: ChartPart, name: StyleEntryName, colorPlace = this.common): void {
    // Text formatting serves as the sign that a part has been styled before. Parts that can't have
    // any are never known, so they get their entry each time, and withLook protects what is
    // already set.
    const isKnown = lookFieldsOf(part).txPr?.get(part) !== undefined
    if (this.options.reset || !isKnown) applyStyleEntry(part, this.entry(name), colorPlace, this.options)
  }

  /**
   * Only walls, legends and titles that exist are formatted; none are created. Both the back wall
   * and the side wall use the entry for walls.
   */
  private applyToModel(model: CChartModel): void {
    this.applyToWall(model, 'backWall', 'wall')
    this.applyToWall(model, 'floor', 'floor')
    const { legend, plotArea, title } = model.props
    if (legend) this.apply(legend)
    if (plotArea) this.apply(plotArea)
    this.applyToWall(model, 'sideWall', 'wall')
    if (title) this.apply(title)
  }

  private applyToWall(model: CChartModel, field: 'backWall' | 'floor' | 'sideWall', name: StyleEntryName): void {
    const wall = model.props[field]
    if (!wall) return
    // The record is changed as a copy and then set through its field, so the model gets a new
    // value instead of a silent change to the old one.
    const next = wall.copy()
    next.spPr = this.look(name, wall.spPr)
    chartModelFields[field].set(model, next)
  }

  private applyToPlotArea(plotArea: CChartPlotArea): void {
    const name = isThreeD(this.drawing) ? 'plotArea3D' : 'plotArea'
    // Calls applyStyleEntry directly, so the plot area gets its entry even where applyEntry would
    // have skipped it.
    applyStyleEntry(plotArea, this.entry(name), this.common, this.options)
    for (const part of [...plotArea.plots, ...plotArea.axes, ...plotArea.extendedAxes]) this.apply(part)
    // Extended series aren't in any plot but in a region of the plot area, so they need a loop of
    // their own.
    for (const series of plotArea.props.plotAreaRegion?.series ?? []) this.apply(series)
  }

  private applyToPlot(plot: ChartPlot): void {
    const { dLbls, dropLines, hiLowLines, serLines, upDownBars } = plot.props
    // Lines and bars that the plot doesn't show stay undefined, since a style changes looks but
    // not what is visible.
    if (dropLines) plotFields.dropLines.set(plot, this.look('dropLine', dropLines))
    if (hiLowLines) plotFields.hiLowLines.set(plot, this.look('hiLoLine', hiLowLines))
    if (serLines) plotFields.serLines.set(plot, this.look('seriesLine', serLines))
    if (upDownBars) {
      const bars = upDownBars.copy()
      bars.upBars = this.look('upBar', bars.upBars)
      bars.downBars = this.look('downBar', bars.downBars)
      plotFields.upDownBars.set(plot, bars)
    }
    // These labels have the plot as parent and not a series, so they get the common colour place.
    if (dLbls) this.apply(dLbls)
    for (const series of plot.series) this.apply(series)
  }

  private applyToSeries(series: ChartSeries): void {
    setFields(seriesFields, series, withStyle(series, this.options))
    // Read after setFields, so that the parts come from the current properties of the series.
    const { dLbls, errBars = [], trendlines = [] } = series.props
    for (const part of [...errBars, ...trendlines]) this.apply(part)
    if (dLbls) this.apply(dLbls)
  }

  private applyToTrendline(trendline: CChartTrendline): void {
    const { parent } = trendline
    // A trendline takes the colour of its series. With undefined, the default parameter of
    // applyEntry supplies the common place.
    this.applyEntry(trendline, 'trendline', parent instanceof ChartSeries ? placeOfSeries(parent) : undefined)
    const { trendlineLbl } = trendline.props
    if (trendlineLbl) this.apply(trendlineLbl)
  }

  private applyToExtendedSeries(series: CExtendedSeries): void {
    const { dataLabels, layoutId } = series.props
    // A series that isn't found gives -1 and a missing region gives undefined; both end up as 0.
    const index = Math.max(this.drawing.plotArea?.props.plotAreaRegion?.series.indexOf(series) ?? 0, 0)
    // The list is just long enough to contain the index: the third series has index 2 and asks for
    // 3 colours.
    const colors = colorsFor(this.drawing.chartSpace.chartColors ?? defaultColors(), index + 1)
    // The branches of trees have automatic colours.
    if (!isTree(series)) {
      const name = layoutId === ChartExLayout.paretoLine ? 'dataPointLine' : 'dataPoint'
      this.applyEntry(series, name, { colors, index })
    }
    if (dataLabels) this.apply(dataLabels)
  }

  private applyToAxis(axis: ChartAxis | CExtendedAxis): void {
    // Must come before the properties are copied below. A copy made earlier would write the old
    // look back over the new one.
    this.applyEntry(axis, entryOfAxis(axis))
    const { majorGridlines, minorGridlines, title } = axis.props
    // Gridlines that don't exist stay undefined, so the style never switches them on.
    const lines = {
      majorGridlines: majorGridlines && this.look('gridlineMajor', majorGridlines),
      minorGridlines: minorGridlines && this.look('gridlineMinor', minorGridlines),
    }
    if (axis instanceof ChartAxis) setFields(axisFields, axis, Object.assign(axis.props.copy(), lines))
    else setFields(extendedAxisFields, axis, Object.assign(axis.props.copy(), lines))
    if (title) this.apply(title)
  }

  /**
   * Applies the style to data labels. If each point has its own colour, it also gets its own label. Labels that already
   * have a style keep it unless they are reset. Typed texts and the places of moved labels always stay.
   */
  private applyToLabels(labels: CDataLabels): void {
    const { dLbl = [], txPr } = labels.props
    // Without a reset, a text format or a single point label is enough to leave the whole group
    // untouched.
    if (!this.options.reset && (txPr || dLbl.length > 0)) return
    const series = labels.parent instanceof ChartSeries ? labels.parent : undefined
    const ownLabels = ownLabelsIn(labels)
    // Labels that were neither typed nor moved are dropped here. An empty list is stored as
    // undefined.
    dataLabelsFields.dLbl.set(labels, ownLabels.length > 0 ? ownLabels : undefined)
    const colorPlace = series ? placeOfSeries(series) : this.common
    // The group has to be formatted first, because its own labels take over its look in the loop
    // below.
    this.applyEntry(labels, 'dataLabel', colorPlace)
    for (const label of ownLabels) {
      // Replaces the look of the label with that of the group, so a fill set on a typed label
      // disappears while its text stays.
      dataLabelFields.spPr.set(label, labels.props.spPr)
      this.applyEntry(label, 'dataLabel', colorPlace)
    }
    const { leaderLines } = labels.props
    if (leaderLines) dataLabelsFields.leaderLines.set(labels, this.look('leaderLine', leaderLines))
    // Labels of a whole plot have no points to go through, and deleted labels need none.
    if (!series || labels.props.delete) return
    dataLabelsFields.delete.set(labels, undefined)
    const colorPlaces = placesOfPoints(series)
    // No places means that the points share the colour of the series, so the labels of the group
    // are enough.
    if (colorPlaces.length === 0) return
    // Typed and moved labels are found and reused; only the other points get a new one. The list
    // follows the order of the points, so an index fits both the label and its colour place: three
    // pie points give labels 0, 1 and 2.
    const ofPoints = colorPlaces.map((_, index) => labels.findLabel(index) ?? createPointLabel(labels, index))
    dataLabelsFields.dLbl.set(labels, ofPoints)
    ofPoints.forEach((label, index) => this.applyEntry(label, 'dataLabel', colorPlaces[index]))
  }
}

/** Applies the style of its chart to a part and to everything in it. Does nothing if the chart has no style. */
export function applyStyle(part: ChartPart, options: StyleOptions): void {
  const { drawing } = part
  if (drawing?.chartSpace.chartStyle) new StyleApplication(drawing, options).apply(part)
}
