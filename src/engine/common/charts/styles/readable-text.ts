import { CParagraphProps } from '../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../word/text/props/run-props'
import { solidFillFromRgb, type CFillSpec } from '../../drawing/format/fills'
import type { RGBA } from '../../drawing/format/rgba'
import type { CChartDrawing } from '../model/chart-drawing'
import { CChartTextProps } from '../model/parts/records'

type TextProps = Readonly<CChartTextProps> | undefined

/** Smallest contrast at which small text is readable on its background. */
const leastContrast = 3

/** Returns the perceived brightness of a colour, from 0 to 1. */
function luminanceOf({ R, G, B }: Readonly<Pick<RGBA, 'R' | 'G' | 'B'>>): number {
  const linear = (channel: number): number => (channel / 255) ** 2.2
  return 0.2126 * linear(R) + 0.7152 * linear(G) + 0.0722 * linear(B)
}

const contrast = (a: number, b: number): number => (Math.max(a, b) + 0.05) / (Math.min(a, b) + 0.05)

const inWhite = new WeakMap<Readonly<CChartTextProps>, Readonly<CChartTextProps>>()
const inBlack: typeof inWhite = new WeakMap()

/**
 * Returns text properties that are readable on the given fill. The text becomes white or black if there is too little
 * contrast.
 */
export function readableOn(
  { colorContext }: CChartDrawing,
  txPr: TextProps,
  fill: Readonly<CFillSpec> | undefined,
): TextProps {
  const color = txPr?.ParaPr?.DefaultRunPr?.Unifill?.calculate(colorContext).getRGBAColor()
  if (!txPr || !color || !fill) return txPr
  const below = luminanceOf(fill.getRGBAColor())
  if (contrast(luminanceOf(color), below) >= leastContrast) return txPr
  const isWhite = contrast(1, below) > contrast(0, below)
  const known = isWhite ? inWhite : inBlack
  let readable = known.get(txPr)
  if (!readable) {
    const next = txPr.copy()
    const paragraph = next.ParaPr?.copy() ?? new CParagraphProps()
    const text = paragraph.DefaultRunPr?.copy() ?? new CRunProps()
    const channel = isWhite ? 255 : 0
    text.Unifill = solidFillFromRgb(channel, channel, channel)
    paragraph.DefaultRunPr = text
    next.ParaPr = paragraph
    known.set(txPr, (readable = next.share()))
  }
  return readable
}
