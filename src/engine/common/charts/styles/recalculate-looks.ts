/*
 * Calculates the brushes and pens of a chart and stores them on its objects. The fills and lines
 * set on each part and the drawing itself go into the functions of `style-numbers`. The chart area
 * comes first, then the walls, plot area, axes, plots, text parts, legend, and the error bars and
 * trendlines of series.
 */
import { CShapeProps } from '../../drawing/format/shape-properties'
import type { CChartDrawing } from '../model/chart-drawing'
import { seriesOf, textPartsOf } from '../model/chart-walks'
import {
  calculateLook,
  computeAxisLine,
  computeChartAreaFill,
  computeChartAreaLine,
  computeHighLowLines,
  computePlotAreaFill,
  computeWallFloorFormatting,
  lineFromStyleFill,
  WallKind,
} from './style-numbers'

const noProps = new CShapeProps().share()

/**
 * Calculates the fills and lines with which the chart and its parts are painted. Points are not included, see
 * `getPointFormat`.
 */
export function recalculateLooks(drawing: CChartDrawing): void {
  drawing.brush = computeChartAreaFill(drawing)
  drawing.pen = computeChartAreaLine(drawing)
  const { chart, plotArea } = drawing
  // Without a chart or plot area only the brush and pen of the chart area are updated.
  if (!chart || !plotArea) return
  const { backWall, floor, legend, sideWall } = chart.props
  chart.walls = {
    backWall: computeWallFloorFormatting(drawing, backWall, WallKind.back),
    floor: computeWallFloorFormatting(drawing, floor, WallKind.floor),
    sideWall: computeWallFloorFormatting(drawing, sideWall, WallKind.side),
  }
  // The brush comes last in `Object.assign`, so it replaces any brush that `calculateLook` returns
  // for the plot area.
  Object.assign(plotArea, calculateLook(drawing, plotArea.props.spPr), { brush: computePlotAreaFill(drawing) })
  for (const axis of [...plotArea.axes, ...plotArea.extendedAxes]) {
    const { spPr, majorGridlines, minorGridlines } = axis.props
    axis.pen = computeAxisLine(drawing, spPr)
    axis.gridPens = {
      major: lineFromStyleFill(drawing, majorGridlines),
      minor: lineFromStyleFill(drawing, minorGridlines),
    }
  }
  for (const plot of plotArea.plots) {
    const { dropLines, hiLowLines, serLines } = plot.props
    plot.linePens = {
      dropLines: lineFromStyleFill(drawing, dropLines),
      hiLowLines: computeHighLowLines(drawing, hiLowLines),
      serLines: lineFromStyleFill(drawing, serLines),
    }
  }
  for (const part of textPartsOf(drawing)) Object.assign(part, calculateLook(drawing, part.props.spPr))
  if (legend) Object.assign(legend, calculateLook(drawing, legend.props.spPr))
  for (const { props } of seriesOf(plotArea)) {
    for (const part of [...(props.errBars ?? []), ...(props.trendlines ?? [])]) {
      // Error bars and trendlines without properties of their own pass the shared empty ones, so
      // `computeHighLowLines` gets an object instead of undefined here.
      Object.assign(part, { pen: computeHighLowLines(drawing, part.props.spPr ?? noProps) })
    }
  }
}
