/*
 * Determines whether a line or scatter plot shows markers, lines and smooth curves, and applies a
 * new choice to line plots. The current state is derived from settings of the plot and of its
 * series together. A change replaces the settings of the series, so that they agree with the plot,
 * and applies the chart style last.
 */
import { noFill } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { applyStyle } from '../styles/apply-style'
import { MarkerSymbol, ScatterStyle } from './chart-codes'
import { plotFields, type ChartPlot } from './parts/plots'
import { hidesLine, seriesFields, type ChartSeries } from './parts/series'

/** Elements that the series of a line or scatter plot show. */
interface LineStyle {
  readonly showMarkers: boolean
  readonly showLines: boolean
  readonly smooth: boolean
}

const noLine = new CLineSpec({ fill: noFill() }).share()

const hidesMarkers = ({ props }: ChartSeries): boolean => props.marker?.symbol === MarkerSymbol.none

export function getLineStyle(plot: ChartPlot): LineStyle {
  const { series, props } = plot
  // `every` is true for an empty list, so a plot without series needs its own check to count as
  // showing lines.
  const isLineShown = series.length === 0 || !series.every(hidesLine)
  const areMarkersShown = !series.every(hidesMarkers)
  // Only an explicit false counts against smoothing; an unset value doesn't.
  const isSmooth = series.every(({ props: { smooth } }) => smooth !== false)
  if (plot.plotKind !== 'scatter') {
    return { showMarkers: areMarkersShown && props.marker !== false, showLines: isLineShown, smooth: isSmooth }
  }
  const { lineMarker, marker, none, smooth, smoothMarker } = ScatterStyle
  const { scatterStyle = lineMarker } = props
  return {
    showMarkers:
      scatterStyle === marker ? areMarkersShown : scatterStyle === lineMarker || scatterStyle === smoothMarker,
    showLines: scatterStyle !== marker && scatterStyle !== none && isLineShown,
    smooth: (scatterStyle === smooth || scatterStyle === smoothMarker) && isSmooth,
  }
}

/** Changes which elements the series of a line plot show. */
export function setLineStyle(plot: ChartPlot, style: LineStyle): void {
  const { showMarkers, showLines, smooth } = getLineStyle(plot)
  // Leaves the markers and lines of individual series alone if nothing would change.
  if (style.showMarkers === showMarkers && style.showLines === showLines && style.smooth === smooth) return
  plotFields.marker.set(plot, style.showMarkers)
  for (const series of plot.series) {
    seriesFields.marker.set(series, undefined)
    const spPr = series.props.spPr?.copy() ?? new CShapeProps()
    spPr.ln = style.showLines ? undefined : noLine
    // A series without shape properties already shows its line, so it gets no empty record.
    if (!style.showLines || series.props.spPr) seriesFields.spPr.set(series, spPr)
    seriesFields.smooth.set(series, style.smooth)
  }
  plotFields.smooth.set(plot, style.smooth)
  applyStyle(plot, { reset: false })
}
