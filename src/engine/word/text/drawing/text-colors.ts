import { ThemeColorSlot } from '../../../common/base/constants/drawing-codes'
import { userColorFromText } from '../../../common/base/user-color'
import type { ColorContext, CDrawingColor } from '../../../common/drawing/format/colors'
import type { CFillSpec } from '../../../common/drawing/format/fills'
import { RGBA } from '../../../common/drawing/format/rgba'
import type { CDocColor } from '../props/doc-color'
import type { CReviewInfo } from '../props/review-info'
import type { CRunProps } from '../props/run-props'
import { ShdNil, type CBorder, type CShading } from '../props/shading-border-measure'

export const black: Readonly<RGBA> = Object.freeze(new RGBA(0, 0, 0))
export const white: Readonly<RGBA> = Object.freeze(new RGBA(255, 255, 255))

export function docColor({ r = 0, g = 0, b = 0 }: Readonly<CDocColor>): RGBA {
  return new RGBA(r, g, b)
}

export function fillColor(fill: Readonly<CFillSpec>, context: ColorContext): RGBA {
  const color = fill.calculate(context).getRGBAColor().copy()
  if (fill.transparent !== undefined) color.A = Math.round(fill.transparent)
  return color
}

export function drawingColorOf(color: Readonly<CDrawingColor>, context: ColorContext): RGBA {
  const result = new RGBA()
  color.calculate(context, result)
  return result
}

/** Black text can be read on it. */
export function isLight({ R, G, B }: Readonly<RGBA>): boolean {
  return 0.299 * R + 0.587 * G + 0.114 * B >= 128
}

/** What is painted; undefined without shading, and where its colour is automatic. Hatches show their ground. */
export function shadingColor(shading: Readonly<CShading> | undefined, context: ColorContext): RGBA | undefined {
  if (!shading || (shading.Value ?? ShdNil) === ShdNil) return undefined
  const fill = shading.ThemeFill ?? (shading.Fill ? undefined : shading.Unifill)
  if (fill) return fillColor(fill, context)
  const color = shading.Fill ?? shading.Color
  return color && !color.Auto ? docColor(color) : undefined
}

/** The colour of letters; undefined where it is automatic. */
export function letterColor(
  { TextFill, Unifill, Color: color }: Readonly<CRunProps>,
  context: ColorContext,
): RGBA | undefined {
  const fill = TextFill ?? Unifill
  if (fill) return fillColor(fill, context)
  return color && !color.Auto ? docColor(color) : undefined
}

export function borderColor({ Unifill: fill, Color: color }: Readonly<CBorder>, context: ColorContext): RGBA {
  if (fill) return fillColor(fill, context)
  return color && !color.Auto ? docColor(color) : black.copy()
}

/** The colour in which the author of a tracked change is shown. */
export function getReviewColour({
  UserId: id = '',
  UserName: name = '',
}: Readonly<Partial<Pick<CReviewInfo, 'UserId' | 'UserName'>>>): RGBA {
  const color = new RGBA()
  color.setNumber(userColorFromText(id || name, true))
  return color
}

/** Of a link that was opened already. */
export function visitedLinkColor({ theme }: ColorContext): RGBA {
  return theme?.getSlotColor(ThemeColorSlot.folHlink)?.copy() ?? new RGBA(128, 0, 128)
}
