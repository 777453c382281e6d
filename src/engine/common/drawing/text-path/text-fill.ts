import { CDocColor } from '../../../word/text/props/doc-color'
import type { CRunProps } from '../../../word/text/props/run-props'
import { c_oZylFill } from '../../base/constants/drawing-codes'
import type { FillColor } from '../../graphics/renderer-base'
import type { ColorContext } from '../format/colors'
import { solidFill, solidFillFromRgb, type CFillSpec } from '../format/fills'

/** Returns the fill of text, with calculated colours, or undefined if the properties don't set any. */
export function getTextFill(props: Readonly<CRunProps>, context: ColorContext): Readonly<CFillSpec> | undefined {
  const { TextFill, Unifill, Color: color, FontRef: reference } = props
  const fill = TextFill ?? Unifill
  if (fill) return fill.copy().calculate(context)
  if (!color) return undefined
  if (color.Auto && reference?.color && context.theme) return solidFill(reference.color).calculate(context)
  return solidFillFromRgb(color.r ?? 0, color.g ?? 0, color.b ?? 0).calculate(context)
}

/** Whether text has a gradient, pattern or picture fill, which a plain brush can't show. */
export function hasSpecialFill({ TextFill, Unifill }: Readonly<CRunProps>): boolean {
  const { type } = TextFill ?? Unifill ?? {}
  return type !== undefined && specialFills.has(type)
}

const specialFills: ReadonlySet<c_oZylFill> = new Set([
  c_oZylFill.FILL_TYPE_GRADIENT,
  c_oZylFill.FILL_TYPE_PATTERN,
  c_oZylFill.FILL_TYPE_PICTURE,
])

const opaque = 255

/** Returns a copy of text properties with a single colour as fill. */
export function withColor(props: Readonly<CRunProps>, { red, green, blue, alpha }: FillColor): Readonly<CRunProps> {
  const colored = props.copy()
  colored.Unifill = colored.TextFill = colored.FontRef = undefined
  colored.Color = new CDocColor({ r: red, g: green, b: blue, Auto: false })
  if (alpha < opaque) {
    const fill = solidFillFromRgb(red, green, blue)
    fill.transparent = alpha
    colored.Unifill = fill
  }
  return colored.share()
}
