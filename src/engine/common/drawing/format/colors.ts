import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { codeOfName, DrawingColorKind, ThemeColorSlot } from '../../base/constants/drawing-codes'
import { bool, byte, enumeration, int32, Kind, nested, part, record, string } from '../../base/records/records'
import { defaultColorMap, type CColorMapping } from './color-mapping'
import { CColorModifier, CColorModifierList } from './color-modifiers'
import { OneOf, readOptional, variant, writeOptional } from './field-kinds'
import { presetColorTable } from './preset-colors'
import { opaqueBlack, RGBA } from './rgba'

/** The colours of a theme, without modifiers. */
export interface ThemeColors {
  getSlotColor(slot: ThemeColorSlot): Readonly<RGBA> | undefined
}

/** A slide, layout or master, which can have its own colour mapping. */
interface ColorMappingOwner {
  readonly clrMap?: Readonly<CColorMapping> | undefined
}

/** The information that is needed to find the actual value of a colour. To resolve many colours, reuse one context. */
export interface ColorContext {
  readonly theme?: ThemeColors | undefined
  /** Mapping that is used before those of the slide, the layout and the master, in this order. */
  readonly mapping?: Readonly<CColorMapping> | undefined
  readonly slide?: ColorMappingOwner | undefined
  readonly layout?: ColorMappingOwner | undefined
  readonly master?: ColorMappingOwner | undefined
  /** Colour of the style reference that uses this colour. Undefined means black. */
  readonly placeholder?: Readonly<RGBA> | undefined
}

/**
 * The types of colour. Each has a method `resolve`, which sets `out`. If the colour can't be determined, `resolve`
 * returns false and leaves `out` unchanged.
 */
export type ColorKind = CDrawingRgbColor | CPresetColor | CSchemeColorRef | CSystemColor | CStyleColor

/** An RGB colour. Files don't contain `A`. They have an "alpha" modifier instead. */
export class CDrawingRgbColor extends variant(DrawingColorKind.rgb, { R: byte, G: byte, B: byte, A: byte }) {
  resolve(_context: ColorContext, out: RGBA): boolean {
    out.set(this.R, this.G, this.B, this.A)
    return true
  }

  override isEqual(other: this): boolean {
    return this.R === other.R && this.G === other.G && this.B === other.B && (this.A ?? 255) === (other.A ?? 255)
  }
}

export class CPresetColor extends variant(DrawingColorKind.preset, { id: string }) {
  resolve(_context: ColorContext, out: RGBA): boolean {
    const value = presetColorTable().get(this.id ?? '')
    if (value === undefined) return false
    out.setNumber(value)
    return true
  }
}

export class CSchemeColorRef extends variant(DrawingColorKind.scheme, { id: enumeration(ThemeColorSlot) }) {
  resolve(context: ColorContext, out: RGBA): boolean {
    const { id: slot } = this
    const { theme } = context
    if (theme === undefined || slot === undefined) return false
    const color =
      slot === ThemeColorSlot.phClr
        ? (context.placeholder ?? opaqueBlack)
        : themeColor(theme, context.mapping ?? mappingOfParents(context), slot)
    if (color === undefined) return false
    out.setFrom(color)
    return true
  }

  /**
   * Updates `current`, the value that was last taken from the theme. Returns whether the value has changed or was out
   * of date, so that callers can skip everything that a new theme doesn't affect.
   */
  check(theme: ThemeColors, mapping: Readonly<CColorMapping>, current: RGBA): boolean {
    const color = (this.id !== undefined && themeColor(theme, mapping, this.id)) || opaqueBlack
    if (!current.isStale && current.isEqual(color)) return false
    current.setFrom(color)
    current.isStale = false
    return true
  }
}

export function mappingOfParents({ slide, layout, master }: ColorContext): Readonly<CColorMapping> {
  return slide?.clrMap ?? layout?.clrMap ?? master?.clrMap ?? defaultColorMap
}

function themeColor(
  theme: ThemeColors,
  mapping: Readonly<CColorMapping>,
  slot: ThemeColorSlot,
): Readonly<RGBA> | undefined {
  const mapped = mapping.getSlot(slot)
  return (mapped !== undefined && theme.getSlotColor(mapped)) || theme.getSlotColor(slot)
}

/** A colour of the user's system by name, with its value at the time when the document was saved. */
export class CSystemColor extends variant(DrawingColorKind.system, { id: string, R: byte, G: byte, B: byte }) {
  resolve(_context: ColorContext, out: RGBA): boolean {
    const { id = '', R } = this
    if (R !== undefined) out.set(R, this.G, this.B)
    else if (id === 'grayText') out.setNumber(0x6d6d6d)
    else out.setNumber(id.endsWith('Text') ? 0x000000 : 0xffffff)
    return true
  }
}

/**
 * A reference to a colour in the colour style of a chart: either the colour with a fixed index (`val`), or the one that
 * belongs to the position in the chart (`auto`).
 */
export class CStyleColor extends variant(DrawingColorKind.style, { val: int32, auto: bool }) {
  resolve({ theme, placeholder = opaqueBlack }: ColorContext, out: RGBA): boolean {
    if (theme === undefined) return false
    out.setFrom(placeholder)
    return true
  }
}

const colorKind = new OneOf<ColorKind>()
colorKind.register(CDrawingRgbColor, CPresetColor, CSchemeColorRef, CSystemColor, CStyleColor)

class ComputedColorKind extends Kind<Readonly<RGBA>> {
  write(stream: MemoryStream, value: Readonly<RGBA>): void {
    stream.writeInt32(value.number)
  }
  read(stream: BinaryStreamReader): Readonly<RGBA> {
    const color = new RGBA()
    color.setNumber(stream.readInt32())
    return color
  }
  /** Omits the colour, because it isn't part of the document. */
  override toPlain(): undefined {}
  override isSame(a: Readonly<RGBA>, b: Readonly<RGBA>): boolean {
    return a.isEqual(b)
  }
  override share(value: Readonly<RGBA>): Readonly<RGBA> {
    return Object.freeze(value)
  }
}

const computedColor = new ComputedColorKind()

/** A colour of the drawing format, with the modifiers that are applied before it is painted. */
export class CDrawingColor extends record({
  color: colorKind,
  mods: nested(CColorModifierList),
  /** Last painted value of the colour, which isn't part of the document. Set when a fill or line is calculated. */
  RGBA: computedColor.aside,
}) {
  /** Sets `out` to the painted colour. Leaves `out` unchanged if the colour can't be determined. */
  calculate(context: ColorContext, out: RGBA): void {
    if (this.color?.resolve(context, out)) this.mods?.applyTo(out)
  }

  /** Returns a copy whose `RGBA` is the painted colour. */
  calculated(context: ColorContext): this {
    const color = this.RGBA?.copy() ?? new RGBA()
    this.calculate(context, color)
    const result = this.copy()
    result.RGBA = color
    return result
  }

  addMod(name: string, value: number): void {
    this.mods = (this.mods ?? new CColorModifierList()).with(new CColorModifier({ name, val: value }))
  }

  getMod(name: string): Readonly<CColorModifier> | undefined {
    return this.mods?.find(name)
  }

  getModValue(name: string): number | null {
    return this.getMod(name)?.val ?? null
  }

  /** Returns this colour or, if it is the placeholder, `color` with the modifiers of both. */
  withPlaceholder(color: Readonly<CDrawingColor>): Readonly<CDrawingColor> {
    if (this.color?.type !== DrawingColorKind.scheme || this.color.id !== ThemeColorSlot.phClr) return this
    const result = color.copy()
    if (this.mods !== undefined) result.mods = (color.mods ?? new CColorModifierList()).with(...(this.mods.mods ?? []))
    return result
  }

  /** Replaces the whole colour with `other`, unless that is empty. */
  override merge(other: this): this {
    if (other.isEmpty()) return this
    this.clear()
    return super.merge(other)
  }

  /** Clears the whole colour if `other` is different, even if both have the same modifiers. */
  override intersect(other: this): this {
    return this.isEqual(other) ? this : this.clear()
  }

  override write(stream: MemoryStream): void {
    writeOptional(stream, colorKind, this.color)
    writeOptional(stream, CDrawingColor.rows.mods, this.mods)
    if (stream.withComputedColors) computedColor.write(stream, this.RGBA ?? opaqueBlack)
  }

  override read(stream: BinaryStreamReader): this {
    this.clear()
    this.color = readOptional(stream, colorKind)
    this.mods = readOptional(stream, CDrawingColor.rows.mods)
    if (stream.withComputedColors) this.RGBA = computedColor.read(stream)
    return this
  }
}

/** Kind of a record field that contains a colour. The colour always exists, but can be without a type. */
export const drawingColor = part(CDrawingColor)

export function areDrawingColorsEqual(a: CDrawingColor | undefined, b: CDrawingColor | undefined): boolean {
  return a === b || (a !== undefined && b !== undefined && a.isEqual(b))
}

export function rgbColor(red: number, green: number, blue: number): CDrawingColor {
  return new CDrawingColor({ color: new CDrawingRgbColor({ R: red, G: green, B: blue }) })
}

/** Creates a colour from a number in the form 0xRRGGBB. */
export function rgbColorOfNumber(value: number): CDrawingColor {
  return rgbColor((value >> 16) & 255, (value >> 8) & 255, value & 255)
}

export function schemeColor(slot: ThemeColorSlot, mods?: CColorModifierList): CDrawingColor {
  return new CDrawingColor({ color: new CSchemeColorRef({ id: slot }), mods })
}

const slotsWithoutName: readonly ThemeColorSlot[] = [
  ThemeColorSlot.hlink,
  ThemeColorSlot.folHlink,
  ThemeColorSlot.phClr,
]

/**
 * Creates a scheme colour by its name in files. Links, the placeholder and unknown names give the second text colour.
 */
export function createSchemeColorByName(name: string): CDrawingColor {
  const slot = codeOfName(ThemeColorSlot, name)
  return schemeColor(slot === undefined || slotsWithoutName.includes(slot) ? ThemeColorSlot.tx2 : slot)
}
