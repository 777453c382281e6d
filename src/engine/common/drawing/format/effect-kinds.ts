/*
 * Defines a record class for each kind of effect and registers them with `effect`, which creates,
 * reads and writes them by type code. Containers hold their children through the same `effect`, so
 * effects can be nested to any depth. The classes come first and are registered afterwards, as
 * `effect` only looks them up when it is used. The outer shadow can also be reset to a preset,
 * which is combined from the tables at the end.
 */
import {
  BlendMode,
  EffectContainerType,
  EffectKind,
  PresetShadow,
  RectAlignment,
} from '../../base/constants/drawing-codes'
import { bool, enumeration, int32, nested, string } from '../../base/records/records'
import { drawingColor, rgbColor } from './colors'
import { filledList, OneOf, variant, type Variant } from './field-kinds'
import { CFillSpec } from './fill-spec'

/**
 * The kinds of effects. Their fields are the attributes and children of the published elements: lengths in EMU, angles in
 * 1/60,000 degree, scales and other parts of a whole in 1/100,000.
 */
export interface Effect extends Variant {
  /**
   * Written in front of the record by `effect` and used to find the class when reading, so it must
   * be unique among the registered classes.
   */
  readonly type: EffectKind
}

/** A field that holds an effect of any kind. */
export const effect: OneOf<Effect> = new OneOf<Effect>()

const algn = enumeration(RectAlignment)
const blend = enumeration(BlendMode)
/**
 * Spread into the outer shadow, the reflection and the transform. A skew of 60,000 is one degree,
 * and a scale of 100,000 keeps the size.
 */
const skewAndScale = { kx: int32, ky: int32, sx: int32, sy: int32 }

/**
 * Must be defined before the alpha modulation and the blend, which pass this class to `nested`
 * while the module loads. An empty list of effects leaves `effects` unset.
 */
export class CEffectContainer extends variant(EffectKind.cont, {
  name: string,
  contType: enumeration(EffectContainerType),
  effects: filledList(effect),
}) {}
export class CEffectAlphaBiLevel extends variant(EffectKind.alphaBiLevel, { thresh: int32 }) {}
/**
 * Kinds without fields carry all their information in the type code. As a plain object, this one
 * is just `{ type }`.
 */
export class CEffectAlphaCeiling extends variant(EffectKind.alphaCeiling, {}) {}
export class CEffectAlphaFloor extends variant(EffectKind.alphaFloor, {}) {}
export class CEffectAlphaInverse extends variant(EffectKind.alphaInv, { color: drawingColor }) {}
/**
 * The content is nested directly instead of through `effect`, because it can only be a container
 * and needs no choice by type.
 */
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
   * Resets the shadow and lets it fall as the keyword says: a side or corner ("l", "t", "r", "b", "tl", "tr", "bl", "br"),
   * or "ctr" for one that shows on all sides. Any other keyword only resets it.
   */
  setOuterShadowPosition(keyword: string): void {
    // Later sources win: clearing drops old fields such as a skew, then the defaults are set, then
    // the position overrides them. For an unknown keyword the map returns undefined, which
    // `Object.assign` ignores.
    Object.assign(this.clear(), defaultShadow, shadowPositions.get(keyword))
  }
}

export class CEffectPresetShadow extends variant(EffectKind.prstShdw, {
  prst: enumeration(PresetShadow),
  dir: int32,
  dist: int32,
  color: drawingColor,
}) {}
/**
 * `blurRad` and `dist` are lengths, `dir` and `fadeDir` are angles. `stA`, `endA`, `stPos` and
 * `endPos` are parts of a whole, so 50,000 means one half.
 */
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

// A class that is missing here can't be created, and reading its code would skip the rest of the
// surrounding record.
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
// 40,000 of 100,000 makes the shadow 40% opaque.
black.addMod('alpha', 40_000)
/**
 * At 12,700 EMU per point, the blur is 4 points and the distance 3 points.
 */
const defaultShadow: Partial<CEffectOuterShadow> = {
  blurRad: 50_800,
  dist: 38_100,
  rotWithShape: false,
  color: black,
}

const { l, t, r, tl, tr, bl, br, ctr } = RectAlignment
/**
 * Directions are multiples of 45 degrees: 2,700,000 / 60,000 = 45 for "tl". "l" has no `dir` and
 * "b" no `algn`, because these are the defaults of the file format. "ctr" enlarges the shadow to
 * 102% so that it shows on all sides, and its explicit `dist: undefined` is needed to remove the
 * default distance.
 */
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
