import { ThemeColorSlot } from '../../../common/base/constants/drawing-codes'
import { userColorFromText } from '../../../common/base/user-color'
import type { ColorContext, CDrawingColor } from '../../../common/drawing/format/colors'
import type { CFillSpec } from '../../../common/drawing/format/fills'
import { RGBA } from '../../../common/drawing/format/rgba'
import type { CDocColor } from '../props/doc-color'
import type { CReviewInfo } from '../props/review-info'
import { HighlightNone, type CRunProps } from '../props/run-props'
import { ShadingKind, ShdNil, type CBorder, type CShading } from '../props/shading-border-measure'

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

/** Returns a colour as it is painted. */
export function drawingColorOf(color: Readonly<CDrawingColor>, context: ColorContext): RGBA {
  const result = new RGBA()
  color.calculate(context, result)
  return result
}

/** Returns the brightness of a colour, from 0 to 255. */
const brightnessOf = ({ R, G, B }: Readonly<RGBA>): number => 0.299 * R + 0.587 * G + 0.114 * B

/** Whether the colour is light enough for black text on it. */
export const isLight = (color: Readonly<RGBA>): boolean => brightnessOf(color) >= 128

/** Smallest difference between the colours of a text that can be read and its background, from 0 to 255. */
const leastDifference = 40

/** Whether text can be read on a background. Yellow counts as legible on white, but dark blue not on black. */
export function isLegible(text: Readonly<RGBA>, background: Readonly<RGBA>): boolean {
  const difference = isLight(background)
    ? Math.max(...(['R', 'G', 'B'] as const).map(part => Math.abs(text[part] - background[part])))
    : Math.abs(brightnessOf(text) - brightnessOf(background))
  return difference >= leastDifference
}

/**
 * Returns the colour of a shading, or undefined if there is none or it is automatic. Dots with a percentage are mixed
 * with the background colour. Other patterns are drawn as the background colour alone.
 */
export function shadingColor(shading: Readonly<CShading> | undefined, context: ColorContext): RGBA | undefined {
  if (!shading || (shading.Value ?? ShdNil) === ShdNil) return undefined
  const share = dotShares.get(shading.Value)
  if (share !== undefined) return dottedColor(shading, share, context)
  const fill = shading.ThemeFill ?? (shading.Fill ? undefined : shading.Unifill)
  if (fill) return fillColor(fill, context)
  const color = shading.Fill ?? shading.Color
  return color && !color.Auto ? docColor(color) : undefined
}

/** Returns the colour behind letters: that of their highlight, or else of their shading. Undefined if there is none. */
export function letterBackground(
  { Highlight: highlight = HighlightNone, HighlightColor: ofDrawing, Shd }: Readonly<CRunProps>,
  context: ColorContext,
): RGBA | undefined {
  if (highlight !== HighlightNone) return docColor(highlight)
  return ofDrawing ? drawingColorOf(ofDrawing, context) : shadingColor(Shd, context)
}

/** Share of the background that is covered by the dots of a pattern. */
const dotShares: ReadonlyMap<ShadingKind | undefined, number> = new Map([
  ...Object.entries(ShadingKind).flatMap(([name, kind]): readonly (readonly [ShadingKind, number])[] => {
    const percent = Number(/^pct(\d+)$/.exec(name)?.[1])
    if (!percent) return []
    // The names with 12, 37, 62 and 87 mean eighths, such as 12.5 %.
    return [[kind, (percent % 5 === 2 ? percent + 0.5 : percent) / 100]]
  }),
  [ShadingKind.solid, 1],
])

function dottedColor(
  { Color, ThemeColor, Unifill, Fill, ThemeFill }: Readonly<CShading>,
  share: number,
  context: ColorContext,
): RGBA {
  const colorOf = (
    theme: Readonly<CFillSpec> | undefined,
    color: Readonly<CDocColor> | undefined,
  ): RGBA | undefined => {
    if (theme) return fillColor(theme, context)
    return color && !color.Auto ? docColor(color) : undefined
  }
  const dots = colorOf(ThemeColor ?? Unifill, Color) ?? black
  const ground = colorOf(ThemeFill, Fill) ?? white
  const mix = (a: number, b: number): number => Math.round(a * share + b * (1 - share))
  return new RGBA(mix(dots.R, ground.R), mix(dots.G, ground.G), mix(dots.B, ground.B))
}

/** Returns the colour of letters, or undefined if it is automatic. */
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

/** Returns the colour for the author of a tracked change. */
export function getReviewColour({
  UserId: id = '',
  UserName: name = '',
}: Readonly<Partial<Pick<CReviewInfo, 'UserId' | 'UserName'>>>): RGBA {
  const color = new RGBA()
  color.setNumber(userColorFromText(id || name, true))
  return color
}

/** Returns the colour of a link that has already been opened. */
export function visitedLinkColor({ theme }: ColorContext): RGBA {
  return theme?.getSlotColor(ThemeColorSlot.folHlink)?.copy() ?? new RGBA(128, 0, 128)
}
