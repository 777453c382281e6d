/*
 * Builds the formats that turn effect records into JSON and back, around a fill format that the
 * caller passes in. A table holds one object format per element name, and a combined format made
 * from it picks the entry: by the record's type code when writing, by the name in the member
 * "type" when reading. Containers hold lists of the combined format, which makes the whole
 * recursive. Callers get both the combined format and the table.
 */
import { codeOfName, EffectKind } from '../base/constants/drawing-codes'
import { list, type Kind } from '../base/records/records'
import {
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
  CEffectContainer,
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
  CEffectReference,
  CEffectReflection,
  CEffectRelativeOffset,
  CEffectSoftEdge,
  CEffectTint,
  CEffectTransform,
  type CFillSpec,
  type Effect,
} from '../drawing/format/fills'
import { color } from './colors'
import { deferred, jsonObject, oneOf } from './json-forms'

/**
 * Creates the JSON formats of all effects, by element name. Some effects contain fills, which can contain effects
 * again.
 */
export function createEffectForms(fill: Kind<CFillSpec>) {
  // The combined format is only assigned further down, so it is looked up when a value is
  // converted; using it directly here would fail with a reference error. The wrapper also counts
  // the nesting while reading, and from the 21st level on an effect reads as undefined.
  const effect: Kind<Effect> = deferred(() => anyEffect)
  const container = jsonObject(CEffectContainer, { effects: list(effect) })
  const forms = {
    alphaBiLevel: jsonObject(CEffectAlphaBiLevel, {}),
    alphaCeiling: jsonObject(CEffectAlphaCeiling, {}),
    alphaFloor: jsonObject(CEffectAlphaFloor, {}),
    alphaInv: jsonObject(CEffectAlphaInverse, { color }),
    alphaMod: jsonObject(CEffectAlphaMod, { cont: container }),
    alphaModFix: jsonObject(CEffectAlphaModFix, {}),
    alphaOutset: jsonObject(CEffectAlphaOutset, {}),
    alphaRepl: jsonObject(CEffectAlphaReplace, {}),
    biLevel: jsonObject(CEffectBiLevel, {}),
    blend: jsonObject(CEffectBlend, { cont: container }),
    blur: jsonObject(CEffectBlur, {}),
    clrChange: jsonObject(CEffectColorChange, { clrFrom: color, clrTo: color }),
    clrRepl: jsonObject(CEffectColorReplace, { color }),
    duotone: jsonObject(CEffectDuotone, { colors: list(color) }),
    fill: jsonObject(CEffectFill, { fill }),
    fillOverlay: jsonObject(CEffectFillOverlay, { fill }),
    glow: jsonObject(CEffectGlow, { color }),
    grayscl: jsonObject(CEffectGrayscale, {}),
    hsl: jsonObject(CEffectHsl, {}),
    innerShdw: jsonObject(CEffectInnerShadow, { color }),
    lum: jsonObject(CEffectLuminance, {}),
    outerShdw: jsonObject(CEffectOuterShadow, { color }),
    prstShdw: jsonObject(CEffectPresetShadow, { color }),
    reflection: jsonObject(CEffectReflection, {}),
    relOff: jsonObject(CEffectRelativeOffset, {}),
    softEdge: jsonObject(CEffectSoftEdge, {}),
    tint: jsonObject(CEffectTint, {}),
    xfrm: jsonObject(CEffectTransform, {}),
    cont: container,
    effect: jsonObject(CEffectReference, {}),
  } as const
  const anyEffect: Kind<Effect> = oneOf<Effect>(
    Object.fromEntries(
      Object.entries<Kind<Effect>>(forms).flatMap(([name, form]) => {
        // The table is keyed by name, while records carry a numeric type, so each name is
        // translated to its code. A name without a code gets no entry here and can only be reached
        // through the returned table.
        const kind = codeOfName(EffectKind, name)
        return kind === undefined ? [] : [[name, [kind, form]]]
      }),
    ),
  )
  return { effect, forms }
}
