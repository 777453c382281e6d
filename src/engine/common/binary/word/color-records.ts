import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { c_oZylFill, DrawingColorKind } from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { propertyList } from '../../base/records/forms'
import { bool, byte, converted, enumeration, Kind, nested, record } from '../../base/records/records'
import { PropValueType } from '../../base/records/type-length-records'
import { CFillSpec } from '../../drawing/format/fills'
import { CStyleRef } from '../../drawing/format/shape-styles'
import type { Document } from '../../../word/document/document'
import { CDocColor } from '../../../word/text/props/doc-color'
import { CShading, ShadingKind } from '../../../word/text/props/shading-border-measure'
import { themeColorFill, WordThemeColor } from '../../../word/text/props/theme-color-fill'
import { storedFill as storedDrawingFill } from '../drawing/fill-records'
import { storedStyleRef } from '../drawing/style-references'
import { ColorBlock, ShadingProperty } from './record-numbers'

/** A colour in four bytes: red, green, blue, and whether it is automatic. */
class StoredColor extends Kind<CDocColor> {
  override readonly valueType = PropValueType.Long

  write(stream: MemoryStream, { r = 0, g = 0, b = 0, Auto = false }: CDocColor): void {
    for (const part of [r, g, b]) stream.writeByte(part)
    stream.writeBool(Auto)
  }

  read(stream: BinaryStreamReader): CDocColor {
    const color = new CDocColor({ r: stream.readByte(), g: stream.readByte(), b: stream.readByte() })
    if (stream.readBool()) color.Auto = true
    return color
  }
}

export const storedColor: Kind<CDocColor> = new StoredColor()

/**
 * A theme colour as text documents have it, perhaps lighter or darker. Fills that can't be described this way are
 * stored whole, in `fill`. If `auto` is set, the colour stored beside this block is automatic.
 */
export class CThemeColorBlock extends record({
  auto: bool,
  kind: enumeration(WordThemeColor),
  tint: byte,
  shade: byte,
  fill: nested(CFillSpec),
}) {}

export const themeColorBlock = propertyList(CThemeColorBlock, {
  ...ColorBlock,
  fill: [ColorBlock.fill, storedDrawingFill],
})

export function blockOfFill(fill: Readonly<CFillSpec>): CThemeColorBlock {
  const color = fill.fill?.type === c_oZylFill.FILL_TYPE_SOLID ? fill.fill.color : undefined
  const kind = color?.color?.type === DrawingColorKind.scheme ? color.color.id : undefined
  const tint = color?.getMod('wordTint')?.val
  const shade = color?.getMod('wordShade')?.val
  const isPlain = isByte(tint) && isByte(shade) && themeColorFill(kind, tint, shade)?.isEqual(fill)
  return new CThemeColorBlock(isPlain ? { kind, tint, shade } : { fill })
}

export function fillOfBlock({ kind, tint, shade, fill }: Readonly<CThemeColorBlock>): Readonly<CFillSpec> | undefined {
  return fill ?? themeColorFill(kind, tint, shade)
}

function isByte(value: number | undefined): boolean {
  return value === undefined || (Number.isInteger(value) && value >= 0 && value <= 0xff)
}

/**
 * Returns the colour for programs that don't read the theme colour block: `color` itself, or the visible colour of
 * `fill`. Undefined if the colour is automatic, or if both are missing.
 */
export function visibleColor(
  { theme, colorMap: mapping }: Pick<Document, 'theme' | 'colorMap'>,
  color: Readonly<CDocColor> | undefined,
  fill: Readonly<CFillSpec> | undefined,
): Readonly<CDocColor> | undefined {
  if (color) return color.Auto ? undefined : color
  if (!fill) return undefined
  const { R: r, G: g, B: b } = fill.calculate({ theme, mapping }).getRGBAColor()
  return new CDocColor({ r, g, b })
}

/** Returns the theme colour block that is stored beside a colour, or undefined if none is needed. */
export function themeColorOf(
  color: Readonly<CDocColor> | undefined,
  fill: Readonly<CFillSpec> | undefined,
): CThemeColorBlock | undefined {
  if (fill) return blockOfFill(fill)
  return color?.Auto ? new CThemeColorBlock({ auto: true }) : undefined
}

/** File format of a fill as a theme colour block. */
export const storedFill: Kind<CFillSpec> = converted<CFillSpec, CThemeColorBlock>(
  themeColorBlock,
  blockOfFill,
  fillOfBlock,
)

const block = nested(CThemeColorBlock)

class CStoredShading extends record({
  Value: enumeration(ShadingKind),
  Color: nested(CDocColor),
  Fill: nested(CDocColor),
  Unifill: block,
  ThemeFill: block,
  ThemeColor: nested(CFillSpec),
  FillRef: nested(CStyleRef),
}) {}

const automaticWhite = new CDocColor({ r: 255, g: 255, b: 255, Auto: true }).share()

/** Returns a shading for a file, without the values that reading adds by itself. */
function toStoredShading(shading: CShading): CStoredShading {
  const { Value, Color, Fill, Unifill, ThemeFill, ThemeColor, FillRef } = shading
  const hasColor = [Color, Fill, Unifill, ThemeFill].some(Boolean)
  const kind = Value ?? (hasColor ? ShadingKind.clear : ShadingKind.nil)
  const isFilledAnyway = kind === ShadingKind.clear && !Fill && Unifill && ThemeFill?.isEqual(Unifill)
  return new CStoredShading({
    Value: kind,
    Color: Color?.isEqual(automaticWhite) ? undefined : Color,
    Fill,
    Unifill: Unifill && blockOfFill(Unifill),
    ThemeFill: ThemeFill && !isFilledAnyway ? blockOfFill(ThemeFill) : undefined,
    ThemeColor,
    FillRef,
  })
}

/** Returns the shading of a file. If its kind is missing, it is `clear` with any colour and `nil` without. */
function normalizedShading(stored: CStoredShading): CShading {
  const { Value, Color, Fill, Unifill: color, ThemeFill: fill, ThemeColor, FillRef } = stored
  const hasColor = [Color, Fill, color, fill].some(Boolean)
  const shading = new CShading({
    Value: Value ?? (hasColor ? ShadingKind.clear : ShadingKind.nil),
    Color: !Color || color?.auto ? automaticWhite : Color,
    Fill: fill?.auto ? automaticWhite : Fill,
    Unifill: color && fillOfBlock(color),
    ThemeFill: fill && fillOfBlock(fill),
    ThemeColor,
    FillRef,
  })
  const isUnfilled = !shading.ThemeFill && !shading.Fill && shading.Value === ShadingKind.clear
  if (isUnfilled) shading.ThemeFill = shading.Unifill
  return shading
}

export const storedShading: Kind<CShading> = converted(
  propertyList(CStoredShading, {
    ...ShadingProperty,
    Color: [ShadingProperty.Color, storedColor],
    Fill: [ShadingProperty.Fill, storedColor],
    Unifill: [ShadingProperty.Unifill, themeColorBlock],
    ThemeFill: [ShadingProperty.ThemeFill, themeColorBlock],
    ThemeColor: [ShadingProperty.ThemeColor, storedFill],
    FillRef: [ShadingProperty.FillRef, storedStyleRef],
  }),
  toStoredShading,
  normalizedShading,
)
