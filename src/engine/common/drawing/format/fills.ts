/**
 * Fills and effects. They are in one file because they can contain each other, so that every kind is always available.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import {
  BlendMode,
  c_oZylFill,
  EffectContainerType,
  EffectKind,
  PathShade,
  PresetPattern,
  PresetShadow,
  RectAlignment,
  TileFlip,
} from '../../base/constants/drawing-codes'
import type { MemoryStream } from '../../base/memory-stream'
import { bool, double, enumeration, int32, nested, record, string } from '../../base/records/records'
import { imageIdOf } from '../../images/image-addresses'
import { drawingColor, rgbColor, type CDrawingColor, type ColorContext } from './colors'
import {
  equalFields,
  filledList,
  OneOf,
  readOptional,
  readWithLists,
  variant,
  writeOptional,
  writeWithLists,
  type Variant,
} from './field-kinds'
import { calculateColors, changeColors } from './record-colors'
import { opaqueBlack, RGBA } from './rgba'

export type FillKind =
  | CSolidFillSpec
  | CGradientFillSpec
  | CPictureFillSpec
  | CPatternFillSpec
  | CNoFillSpec
  | CGroupFillSpec

const fillKind: OneOf<FillKind> = new OneOf<FillKind>((a, b) => {
  if (a.type === c_oZylFill.FILL_TYPE_GRADIENT && b.type === a.type) return a.compare(b)
  if (a.type === c_oZylFill.FILL_TYPE_PICTURE && b.type === a.type) return a.compare(b)
  return equalFields(a, b)
})

/** Fill of a shape, a line, text, a table cell, a theme style or a part of a chart. */
export class CFillSpec extends record(
  {
    /** Opacity from 0 to 255, which can be a fraction. Undefined means 255, which is opaque. */
    transparent: double,
    fill: fillKind,
  },
  'flags',
) {
  get type(): c_oZylFill {
    return this.fill?.type ?? c_oZylFill.FILL_TYPE_NONE
  }

  /**
   * Adds a modifier to all colours of the fill. Does nothing for pictures, because the colours of their effects don't
   * belong to the fill.
   */
  addColorMod(name: string, value: number): void {
    if (this.type === c_oZylFill.FILL_TYPE_PICTURE) return
    changeColors(this, color => {
      const changed = color.copy()
      changed.addMod(name, value)
      return changed
    })
  }

  /** Returns a copy whose colours contain their painted values. */
  calculate(context: ColorContext): this {
    return calculateColors(this, context)
  }

  /** Returns the single colour that the user interface shows for the fill, as it was last calculated. */
  getRGBAColor(): Readonly<RGBA> {
    const { fill } = this
    switch (fill?.type) {
      case c_oZylFill.FILL_TYPE_SOLID:
        return fill.color.RGBA ?? opaqueBlack
      case c_oZylFill.FILL_TYPE_GRADIENT:
        return fill.getMeanColor()
      case c_oZylFill.FILL_TYPE_PATTERN:
        return fill.fgClr.RGBA ?? opaqueBlack
      case c_oZylFill.FILL_TYPE_NOFILL:
        return transparentBlack
      default:
        return opaqueBlack
    }
  }

  /**
   * Sets `transparent` from the alpha of a solid colour, a pattern or picture effects. Only a solid colour loses its
   * own alpha.
   */
  moveAlphaToTransparency(): void {
    const { fill } = this
    const alpha = alphaOf(fill)
    if (alpha === undefined) return
    this.transparent = (255 * alpha) / 100_000
    if (fill?.type !== c_oZylFill.FILL_TYPE_SOLID) return
    changeColors(this, color => {
      const changed = color.copy()
      changed.mods = color.mods?.without('alpha')
      return changed
    })
  }
}

const transparentBlack: Readonly<RGBA> = Object.freeze(new RGBA(0, 0, 0, 0))

/**
 * Returns the alpha of a solid, pattern or picture fill in 1/100,000. Returns undefined for gradients, and for fills
 * with no alpha or two different ones.
 */
function alphaOf(fill: Readonly<FillKind> | undefined): number | undefined {
  switch (fill?.type) {
    case c_oZylFill.FILL_TYPE_SOLID:
      return fill.color.getMod('alpha')?.val
    case c_oZylFill.FILL_TYPE_PATTERN: {
      const alpha = fill.fgClr.getMod('alpha')?.val
      return alpha === fill.bgClr.getMod('alpha')?.val ? alpha : undefined
    }
    case c_oZylFill.FILL_TYPE_PICTURE:
      return fill.getAlpha()
    default:
      return undefined
  }
}

// Kinds of fills

/**
 * A part of a picture or shape, in percent. All sides are measured from the left and top edges, so 0, 0, 100, 100 is
 * the whole area.
 */
export class CRelativeRect extends record({ l: double, t: double, r: double, b: double }, 'flags') {}

const rect = nested(CRelativeRect)

export class CSolidFillSpec extends variant(c_oZylFill.FILL_TYPE_SOLID, { color: drawingColor }) {}

export class CGradientStop extends record({ color: drawingColor, pos: int32 }, 'flags') {
  /** Returns what two stops have in common, or undefined if their positions differ. */
  compare(other: this): this | undefined {
    return this.pos === other.pos ? this.copy().intersect(other) : undefined
  }
}

/** Direction of a linear gradient. */
export class CLinearShade extends record(
  {
    /** Angle in 1/60,000 degree. */
    angle: int32,
    /** Whether the angle is adapted to the proportions of the shape. */
    scale: bool,
  },
  'flags',
) {}

/** Shape of a gradient that runs outwards from a centre. */
export class CPathShade extends record({ path: enumeration(PathShade), rect: nested(CRelativeRect) }, 'flags') {}

const quarterTurn = 5_400_000

export class CGradientFillSpec extends variant(c_oZylFill.FILL_TYPE_GRADIENT, {
  gsLst: filledList(nested(CGradientStop)),
  lin: nested(CLinearShade),
  path: nested(CPathShade),
  rotWithShape: bool,
}) {
  /**
   * Returns the common properties of two gradients, for several selected drawings. Returns undefined if the gradients
   * have equally many stops, but at different positions.
   */
  compare(other: Readonly<CGradientFillSpec>): CGradientFillSpec | undefined {
    const common = new CGradientFillSpec()
    if (this.lin && other.lin) {
      const { angle = quarterTurn, scale = true } = this.lin.copy().intersect(other.lin)
      common.lin = new CLinearShade({ angle, scale })
    }
    if (this.path && other.path) common.path = new CPathShade()
    const stops = this.gsLst ?? []
    const otherStops = other.gsLst ?? []
    if (stops.length === otherStops.length) {
      const commonStops = stops
        .map((stop, i) => otherStops[i] && stop.compare(otherStops[i]))
        .filter(stop => stop !== undefined)
      if (commonStops.length < stops.length) return undefined
      common.gsLst = commonStops
    }
    if (this.rotWithShape === other.rotWithShape) common.rotWithShape = this.rotWithShape
    return common
  }

  getMeanColor(): Readonly<RGBA> {
    const colors = (this.gsLst ?? []).map(stop => stop.color.RGBA ?? opaqueBlack)
    if (colors.length === 0) return opaqueBlack
    const mean = (channel: 'R' | 'G' | 'B'): number =>
      Math.trunc(colors.reduce((sum, color) => sum + color[channel], 0) / colors.length)
    return new RGBA(mean('R'), mean('G'), mean('B'))
  }
}

export class CPatternFillSpec extends variant(c_oZylFill.FILL_TYPE_PATTERN, {
  ftype: enumeration(PresetPattern),
  fgClr: drawingColor,
  bgClr: drawingColor,
}) {}

/** An explicit "no fill". */
export class CNoFillSpec extends variant(c_oZylFill.FILL_TYPE_NOFILL, {}) {}

/** The fill of the group to which the drawing belongs. */
export class CGroupFillSpec extends variant(c_oZylFill.FILL_TYPE_GROUP, {}) {}

export function solidFill(color: Readonly<CDrawingColor>): CFillSpec {
  return new CFillSpec({ fill: new CSolidFillSpec({ color }) })
}

export function solidFillFromRgb(red: number, green: number, blue: number): CFillSpec {
  return solidFill(rgbColor(red, green, blue))
}

export function noFill(): CFillSpec {
  return new CFillSpec({ fill: new CNoFillSpec() })
}

/**
 * One of the kinds of effects. Their fields correspond to the attributes and children of the standard XML elements.
 * Lengths are in EMU, angles in 1/60,000 degree, and scales and other fractions in 1/100,000.
 */
export interface Effect extends Variant {
  readonly type: EffectKind
}

/** A field that can contain any kind of effect. */
export const effect: OneOf<Effect> = new OneOf<Effect>()

const algn = enumeration(RectAlignment)
const blend = enumeration(BlendMode)
const skewAndScale = { kx: int32, ky: int32, sx: int32, sy: int32 }

export class CEffectContainer extends variant(EffectKind.cont, {
  name: string,
  contType: enumeration(EffectContainerType),
  effects: filledList(effect),
}) {}
export class CEffectAlphaBiLevel extends variant(EffectKind.alphaBiLevel, { thresh: int32 }) {}
export class CEffectAlphaCeiling extends variant(EffectKind.alphaCeiling, {}) {}
export class CEffectAlphaFloor extends variant(EffectKind.alphaFloor, {}) {}
export class CEffectAlphaInverse extends variant(EffectKind.alphaInv, { color: drawingColor }) {}
export class CEffectAlphaMod extends variant(EffectKind.alphaMod, { cont: nested(CEffectContainer) }) {}
export class CEffectAlphaModFix extends variant(EffectKind.alphaModFix, { amt: int32 }) {}
export class CEffectAlphaOutset extends variant(EffectKind.alphaOutset, { rad: int32 }) {}
export class CEffectAlphaReplace extends variant(EffectKind.alphaRepl, { a: int32 }) {}
export class CEffectBiLevel extends variant(EffectKind.biLevel, { thresh: int32 }) {}
export class CEffectBlend extends variant(EffectKind.blend, { blend, cont: nested(CEffectContainer) }) {}
export class CEffectBlur extends variant(EffectKind.blur, { rad: int32, grow: bool }) {}
export class CEffectColorChange extends variant(EffectKind.clrChange, {
  useA: bool,
  clrFrom: drawingColor,
  clrTo: drawingColor,
}) {}
export class CEffectColorReplace extends variant(EffectKind.clrRepl, { color: drawingColor }) {}
export class CEffectDuotone extends variant(EffectKind.duotone, { colors: filledList(drawingColor) }) {}
export class CEffectFill extends variant(EffectKind.fill, { fill: nested(CFillSpec) }) {}
export class CEffectFillOverlay extends variant(EffectKind.fillOverlay, { blend, fill: nested(CFillSpec) }) {}
export class CEffectGlow extends variant(EffectKind.glow, { rad: int32, color: drawingColor }) {}
export class CEffectGrayscale extends variant(EffectKind.grayscl, {}) {}
export class CEffectHsl extends variant(EffectKind.hsl, { hue: int32, sat: int32, lum: int32 }) {}
export class CEffectInnerShadow extends variant(EffectKind.innerShdw, {
  blurRad: int32,
  dir: int32,
  dist: int32,
  color: drawingColor,
}) {}
export class CEffectLuminance extends variant(EffectKind.lum, { bright: int32, contrast: int32 }) {}

export class CEffectOuterShadow extends variant(EffectKind.outerShdw, {
  algn,
  blurRad: int32,
  dir: int32,
  dist: int32,
  ...skewAndScale,
  rotWithShape: bool,
  color: drawingColor,
}) {
  /**
   * Resets the shadow and sets its position. `keyword` is a side or corner ("l", "t", "r", "b", "tl", "tr", "bl",
   * "br"), or "ctr" for a shadow on all sides. Any other keyword only resets the shadow.
   */
  setOuterShadowPosition(keyword: string): void {
    Object.assign(this.clear(), defaultShadow, shadowPositions.get(keyword))
  }
}

export class CEffectPresetShadow extends variant(EffectKind.prstShdw, {
  prst: enumeration(PresetShadow),
  dir: int32,
  dist: int32,
  color: drawingColor,
}) {}
export class CEffectReflection extends variant(EffectKind.reflection, {
  algn,
  blurRad: int32,
  stA: int32,
  endA: int32,
  stPos: int32,
  endPos: int32,
  dir: int32,
  fadeDir: int32,
  dist: int32,
  ...skewAndScale,
  rotWithShape: bool,
}) {}
export class CEffectRelativeOffset extends variant(EffectKind.relOff, { tx: int32, ty: int32 }) {}
export class CEffectSoftEdge extends variant(EffectKind.softEdge, { rad: int32 }) {}
export class CEffectTint extends variant(EffectKind.tint, { hue: int32, amt: int32 }) {}
export class CEffectTransform extends variant(EffectKind.xfrm, {
  ...skewAndScale,
  tx: int32,
  ty: int32,
}) {}
export class CEffectReference extends variant(EffectKind.effect, { ref: string }) {}

// Picture fills and their effects

/** Source rectangle of a picture. The history form has a second flag in front of it, which always equals the first. */
const sourceRect = Object.assign(nested(CRelativeRect), {
  write(stream: MemoryStream, value: CRelativeRect): void {
    writeOptional(stream, rect, value)
  },
  read: (stream: BinaryStreamReader): CRelativeRect | undefined => readOptional(stream, rect),
})

export class CStretch extends record({ fillRect: rect }, 'flags') {}

export class CTile extends record(
  {
    tx: double,
    ty: double,
    sx: double,
    sy: double,
    flip: enumeration(TileFlip),
    algn: enumeration(RectAlignment),
  },
  'flags',
) {}

export class CPictureFillSpec extends variant(c_oZylFill.FILL_TYPE_PICTURE, {
  rotWithShape: bool.aside,
  /** The displayed part of the picture. */
  srcRect: sourceRect,
  tile: nested(CTile),
  stretch: nested(CStretch),
  /** Name of the picture in the document's media, or its address. */
  rasterImageId: string,
  effects: filledList(effect),
}) {
  /**
   * Returns the fill that several selected drawings have in common. This is the whole fill of the first drawing if the
   * picture is the same, and undefined otherwise.
   */
  compare(other: this): this | undefined {
    return this.rasterImageId === other.rasterImageId ? this.copy() : undefined
  }

  /** Returns the alpha that the effects apply to the whole picture, in 1/100,000, or undefined if there is none. */
  getAlpha(): number | undefined {
    return this.effects
      ?.filter(effect => effect instanceof CEffectAlphaModFix)
      .findLast(effect => effect.amt !== undefined)?.amt
  }

  /**
   * Returns the colours for black and for white if the picture is shown in two colours. Undefined if it isn't, or if
   * the colours of the fill haven't been calculated.
   */
  getTwoColors(): readonly [dark: Readonly<RGBA>, light: Readonly<RGBA>] | undefined {
    const { colors = [] } = this.effects?.find(effect => effect instanceof CEffectDuotone) ?? {}
    const [dark, light] = colors.map(color => color.RGBA)
    return dark && light && [dark, light]
  }

  override write(stream: MemoryStream): void {
    writeWithLists(stream, this, CPictureFillSpec.fields)
  }

  override read(stream: BinaryStreamReader): this {
    readWithLists(stream, this, CPictureFillSpec.fields)
    // Another user's change can contain the address of the picture instead of its name.
    const id = imageIdOf(this.rasterImageId ?? '')
    if (id !== undefined) this.rasterImageId = id
    return this
  }
}

fillKind.register(CSolidFillSpec, CGradientFillSpec, CPictureFillSpec, CPatternFillSpec, CNoFillSpec, CGroupFillSpec)
effect.register(
  CEffectContainer,
  CEffectAlphaBiLevel,
  CEffectAlphaCeiling,
  CEffectAlphaFloor,
  CEffectAlphaInverse,
  CEffectAlphaMod,
  CEffectAlphaModFix,
  CEffectAlphaOutset,
  CEffectAlphaReplace,
  CEffectBiLevel,
  CEffectBlend,
  CEffectBlur,
  CEffectColorChange,
  CEffectColorReplace,
  CEffectDuotone,
  CEffectFill,
  CEffectFillOverlay,
  CEffectGlow,
  CEffectGrayscale,
  CEffectHsl,
  CEffectInnerShadow,
  CEffectLuminance,
  CEffectOuterShadow,
  CEffectPresetShadow,
  CEffectReflection,
  CEffectRelativeOffset,
  CEffectSoftEdge,
  CEffectTint,
  CEffectTransform,
  CEffectReference,
)

const black = rgbColor(0, 0, 0)
black.addMod('alpha', 40_000)
const defaultShadow: Partial<CEffectOuterShadow> = {
  blurRad: 50_800,
  dist: 38_100,
  rotWithShape: false,
  color: black,
}

const { l, t, r, tl, tr, bl, br, ctr } = RectAlignment
const shadowPositions: ReadonlyMap<string, Partial<CEffectOuterShadow>> = new Map([
  ['l', { algn: l }],
  ['t', { algn: t, dir: 5_400_000 }],
  ['r', { algn: r, dir: 10_800_000 }],
  ['b', { dir: 16_200_000 }],
  ['tl', { algn: tl, dir: 2_700_000 }],
  ['tr', { algn: tr, dir: 8_100_000 }],
  ['bl', { algn: bl, dir: 18_900_000 }],
  ['br', { algn: br, dir: 13_500_000 }],
  ['ctr', { algn: ctr, sx: 102_000, sy: 102_000, dist: undefined }],
])
