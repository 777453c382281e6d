import { solidFill, type CFillSpec } from '../../drawing/format/fills'
import type { ChartPlot } from '../model/parts/plots'
import { colorAt } from './colour-list'
import { colorsOf } from './point-format'

/** Returns the fill of one band of heights in a surface chart. `count` is the number of bands. */
export function bandFillOf(
  { drawing, props }: ChartPlot,
  index: number,
  count: number,
): Readonly<CFillSpec> | undefined {
  if (!drawing) return undefined
  const ownFill = props.bandFmts?.find(({ idx }) => idx === index)?.spPr?.fill
  const fill = ownFill?.fill ? ownFill : solidFill(colorAt(colorsOf(drawing), index, count))
  return fill.calculate(drawing.colorContext).share()
}
