/*
 * Raises a line's stored heights to the largest text and object heights passed in, then applies
 * the paragraph's line spacing to the result. Text heights are stored first because the full
 * ascent and descent may not fall below them, which keeps the later subtractions from going
 * negative. Auto spacing puts its extra into `lineGap`, while exact and at-least spacing change
 * the ascent and descent themselves.
 */
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { LineRule } from '../props/indent-spacing'
import type { CParagraphProps } from '../props/paragraph-props'
import { positionTolerance } from '../props/text-constants'
import type { CParagraphLineMetrics } from './layout-records'
import { finite, type TextHeights } from './text-measuring'

/**
 * Sets the heights of a line by the tallest things in it and the paragraph's line spacing. Done once a line: at-least
 * spacing would count several times.
 */
export function updateLineMetrics(
  metrics: CParagraphLineMetrics,
  { textAscent, secondTextAscent, textDescent }: TextHeights,
  { ascent, descent }: { readonly ascent: number; readonly descent: number },
  { Spacing: spacing }: Readonly<CParagraphProps>,
): void {
  metrics.textAscent = Math.max(metrics.textAscent, textAscent)
  metrics.secondTextAscent = Math.max(metrics.secondTextAscent, secondTextAscent)
  metrics.textDescent = Math.max(metrics.textDescent, textDescent)
  metrics.ascent = Math.max(metrics.ascent, ascent, metrics.textAscent)
  metrics.descent = Math.max(metrics.descent, descent, metrics.textDescent)

  const { LineRule: rule = LineRule.Auto, Line: line = 1 } = spacing
  if (rule === LineRule.Exact) setExactHeight(metrics, finite(line))
  else if (rule === LineRule.AtLeast) setLeastHeight(metrics, finite(line))
  else {
    // A factor of 1.5 on a text height of 4 gives a gap of 2; a factor below 1 gives a negative
    // gap.
    const factor = Number.isFinite(line) ? line : 1
    const textHeight = metrics.textAscent + metrics.textDescent
    metrics.lineGap = textHeight * (factor - 1)
  }
}

/**
 * Room is cut below the text first, then above it, and the text's own heights shrink last, in
 * proportion. With ascent 5, descent 2, text 3 + 1 and a height of 3, the excess of 4 drops to 3,
 * then 1, and the factor 3/4 leaves 2.25 + 0.75.
 */
function setExactHeight(metrics: CParagraphLineMetrics, given: number): void {
  const { textAscent, textDescent } = metrics
  const height = Math.max(millimetresPerPoint, given)
  let excess = metrics.ascent + metrics.descent - height
  metrics.lineGap = 0
  if (excess <= 0) {
    metrics.ascent -= excess
    return
  }
  const fromDescent = Math.min(excess, metrics.descent - textDescent)
  metrics.descent -= fromDescent
  excess -= fromDescent
  const fromAscent = Math.min(excess, metrics.ascent - textAscent)
  metrics.ascent -= fromAscent
  excess -= fromAscent
  const textHeight = textAscent + textDescent
  if (excess <= 0 || textHeight <= 0) return
  const rest = (textHeight - excess) / textHeight
  metrics.ascent = textAscent * rest
  metrics.descent = textDescent * rest
}

function setLeastHeight(metrics: CParagraphLineMetrics, given: number): void {
  const textHeight = metrics.textAscent + metrics.textDescent
  const height = metrics.ascent + metrics.descent
  const gap = Math.abs(textHeight) < positionTolerance || height >= given ? 0 : given - height
  metrics.lineGap = gap
  if (height + gap > textHeight) {
    metrics.ascent += gap
    metrics.lineGap = 0
  }
}
