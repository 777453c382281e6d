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

/** A slide, layout or master; it may map the theme's colours in its own way. */
interface ColorMappingOwner {
  readonly clrMap?: Readonly<CColorMapping> | undefined
}

/** What a colour means depends on where it stands. A caller that resolves many colours keeps one context for them. */
export interface ColorContext {
  readonly theme?: ThemeColors | undefined
  /** Goes before those of slide, layout and master, which are asked in this order. */
  readonly mapping?: Readonly<CColorMapping> | undefined
  readonly slide?: ColorMappingOwner | undefined
  readonly layout?: ColorMappingOwner | undefined
  readonly master?: ColorMappingOwner | undefined
  /** The colour of the style reference under which the colour is used; black when there is none. */
  readonly placeholder?: Readonly<RGBA> | undefined
}

/** Each has a `resolve` that answers false, and leaves `out` as it was, when the context does not tell the colour. */
export type ColorKind = CDrawingRgbColor | CPresetColor | CSchemeColorRef | CSystemColor | CStyleColor

/** Files have no `A`: an "alpha" modifier is what they keep. */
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
   * Brings `current`, the value last taken from the theme, up to date. True when it changed, so that callers can leave
   * alone what a new theme does not touch.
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

/** A colour of the user's system by name, with the value that it had when the document was saved. */
export class CSystemColor extends variant(DrawingColorKind.system, { id: string, R: byte, G: byte, B: byte }) {
  resolve(_context: ColorContext, out: RGBA): boolean {
    const { id = '', R } = this
    if (R !== undefined) out.set(R, this.G, this.B)
    else if (id === 'grayText') out.setNumber(0x6d6d6d)
    else out.setNumber(id.endsWith('Text') ? 0x000000 : 0xffffff)
    return true
  }
}

/** A colour of a chart's colour style: its index there, or the one that the place in the chart gives. */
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
  /** No part of the document. */
  override toPlain(): undefined {}
  override isSame(a: Readonly<RGBA>, b: Readonly<RGBA>): boolean {
    return a.isEqual(b)
  }
  override share(value: Readonly<RGBA>): Readonly<RGBA> {
    return Object.freeze(value)
  }
}

const computedColor = new ComputedColorKind()

/** A colour of the drawing format: where it comes from, and how it is changed before it is painted. */
export class CDrawingColor extends record({
  color: colorKind,
  mods: nested(CColorModifierList),
  /** What it was painted as, where a fill or line has been calculated. Nothing but drawing reads it. */
  RGBA: computedColor.aside,
}) {
  /** Puts what is painted into `out`. A colour that the context does not tell leaves there what it was before. */
  calculate(context: ColorContext, out: RGBA): void {
    if (this.color?.resolve(context, out)) this.mods?.applyTo(out)
  }

  /** A copy that holds what is painted. */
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

  /** This colour, or where it is the placeholder `color` with the modifiers of both. */
  withPlaceholder(color: Readonly<CDrawingColor>): Readonly<CDrawingColor> {
    if (this.color?.type !== DrawingColorKind.scheme || this.color.id !== ThemeColorSlot.phClr) return this
    const result = color.copy()
    if (this.mods !== undefined) result.mods = (color.mods ?? new CColorModifierList()).with(...(this.mods.mods ?? []))
    return result
  }

  /** A colour is replaced whole. */
  override merge(other: this): this {
    if (other.isEmpty()) return this
    this.clear()
    return super.merge(other)
  }

  /** Different colours have nothing in common, not even their modifiers. */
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

/** The field of a record that holds a colour: it is always there, perhaps without a kind. */
export const drawingColor = part(CDrawingColor)

export function areDrawingColorsEqual(a: CDrawingColor | undefined, b: CDrawingColor | undefined): boolean {
  return a === b || (a !== undefined && b !== undefined && a.isEqual(b))
}

export function rgbColor(red: number, green: number, blue: number): CDrawingColor {
  return new CDrawingColor({ color: new CDrawingRgbColor({ R: red, G: green, B: blue }) })
}

/** `value`: 0xRRGGBB. */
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

/** Links, the placeholder and unknown names give the second text colour. */
export function createSchemeColorByName(name: string): CDrawingColor {
  const slot = codeOfName(ThemeColorSlot, name)
  return schemeColor(slot === undefined || slotsWithoutName.includes(slot) ? ThemeColorSlot.tx2 : slot)
}
