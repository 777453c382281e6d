/*
 * Builds the file formats of drawing effects out of one small form per effect class. A table pairs
 * the kinds of effects with these forms, and a `KindRecord` made from it handles an effect whose
 * kind is not known beforehand. Eight of the forms are created once and used twice, in that table
 * and in the effect list, so a change to one of them alters both places. Effects can nest through
 * containers and through fills, which is why the general form is referred to before it exists.
 */
import { EffectKind } from '../../base/constants/drawing-codes'
import { attributeBlock, countedRecords, childRecords, type Form } from '../../base/records/forms'
import type { Kind } from '../../base/records/records'
import { CEffectList } from '../../drawing/format/effects'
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
  CEffectReflection,
  CEffectReference,
  CEffectRelativeOffset,
  CEffectSoftEdge,
  CEffectTint,
  CEffectTransform,
  type CFillSpec,
  type Effect,
} from '../../drawing/format/fills'
import { deferred } from '../stored-fields'
import { storedDrawingColor as color } from './color-records'
import { inRecord, KindRecord } from './kind-records'

interface EffectForms {
  /** File format of a single effect. */
  readonly effect: Kind<Effect>
  /** File format of all effects of a drawing, each in its own type of record. */
  readonly effectList: Form<CEffectList>
}

/**
 * Creates the forms of effects. Effects and fills can contain each other, so `fill` is only used once both forms exist.
 */
export function createEffectForms(fill: Kind<CFillSpec>): EffectForms {
  // `anyEffect` is a constant declared further down, so the function given to `deferred` must not
  // run before that line has been reached. Using `anyEffect` directly here would throw a
  // ReferenceError.
  const effect: Kind<Effect> = deferred(() => anyEffect)
  // Holds a list of effects that may be containers again. The same form serves as the `cont` child
  // of `alphaMod` and `blend` and as a kind of its own in the table.
  const container: Form<CEffectContainer> = attributeBlock(
    CEffectContainer,
    { name: 0, contType: 1 },
    { effects: [0, countedRecords(effect)] },
  )
  // The numbers are the types under which files store the values, so they must not be renumbered.
  // The forms from here to `softEdge` have names because the effect list below needs them as well
  // as the table.
  const blur = attributeBlock(CEffectBlur, { rad: 0, grow: 1 })
  // `fill` is only passed on here. It must not read or write anything yet, because the fill form
  // of the caller is still being built.
  const fillOverlay = attributeBlock(CEffectFillOverlay, { blend: 0 }, { fill: [0, fill] })
  // Attributes and child records are numbered separately: `rad` is attribute 0 and `color` is
  // child record 0.
  const glow = attributeBlock(CEffectGlow, { rad: 0 }, { color: [0, color] })
  const innerShdw = attributeBlock(CEffectInnerShadow, { blurRad: 0, dir: 1, dist: 2 }, { color: [0, color] })
  const outerShdw = attributeBlock(
    CEffectOuterShadow,
    { algn: 0, blurRad: 1, dir: 2, dist: 3, kx: 4, ky: 5, sx: 6, sy: 7, rotWithShape: 8 },
    { color: [0, color] },
  )
  const prstShdw = attributeBlock(CEffectPresetShadow, { prst: 0, dir: 1, dist: 2 }, { color: [0, color] })
  // Numbers belong to one form and can't be carried over to another: `dir` is 6 here, but 2 in the
  // outer shadow and 1 in the inner one.
  const reflection = attributeBlock(CEffectReflection, {
    algn: 0,
    blurRad: 1,
    stA: 2,
    endA: 3,
    stPos: 4,
    endPos: 5,
    dir: 6,
    fadeDir: 7,
    dist: 8,
    kx: 9,
    ky: 10,
    sx: 11,
    sy: 12,
    rotWithShape: 13,
  })
  const softEdge = attributeBlock(CEffectSoftEdge, { rad: 0 })

  // Effects without attributes use `childRecords`. Those with an empty field list, such as
  // `grayscl`, store nothing but their kind, yet need their entry to be recognised.
  const forms: readonly (readonly [EffectKind, Form<Effect>])[] = [
    [EffectKind.alphaBiLevel, attributeBlock(CEffectAlphaBiLevel, { thresh: 0 })],
    [EffectKind.alphaCeiling, childRecords(CEffectAlphaCeiling, {})],
    [EffectKind.alphaFloor, childRecords(CEffectAlphaFloor, {})],
    [EffectKind.alphaInv, childRecords(CEffectAlphaInverse, { color: [0, color] })],
    [EffectKind.alphaMod, childRecords(CEffectAlphaMod, { cont: [0, container] })],
    [EffectKind.alphaModFix, attributeBlock(CEffectAlphaModFix, { amt: 0 })],
    [EffectKind.alphaOutset, attributeBlock(CEffectAlphaOutset, { rad: 0 })],
    [EffectKind.alphaRepl, attributeBlock(CEffectAlphaReplace, { a: 0 })],
    [EffectKind.biLevel, attributeBlock(CEffectBiLevel, { thresh: 0 })],
    [EffectKind.blend, attributeBlock(CEffectBlend, { blend: 0 }, { cont: [0, container] })],
    [EffectKind.blur, blur],
    [EffectKind.clrChange, attributeBlock(CEffectColorChange, { useA: 0 }, { clrFrom: [0, color], clrTo: [1, color] })],
    [EffectKind.clrRepl, childRecords(CEffectColorReplace, { color: [0, color] })],
    [EffectKind.duotone, childRecords(CEffectDuotone, { colors: [0, countedRecords(color)] })],
    [EffectKind.fill, childRecords(CEffectFill, { fill: [0, fill] })],
    [EffectKind.fillOverlay, fillOverlay],
    [EffectKind.glow, glow],
    [EffectKind.grayscl, childRecords(CEffectGrayscale, {})],
    [EffectKind.hsl, attributeBlock(CEffectHsl, { hue: 0, sat: 1, lum: 2 })],
    [EffectKind.innerShdw, innerShdw],
    [EffectKind.lum, attributeBlock(CEffectLuminance, { bright: 0, contrast: 1 })],
    [EffectKind.outerShdw, outerShdw],
    [EffectKind.prstShdw, prstShdw],
    [EffectKind.reflection, reflection],
    [EffectKind.relOff, attributeBlock(CEffectRelativeOffset, { tx: 0, ty: 1 })],
    [EffectKind.softEdge, softEdge],
    [EffectKind.tint, attributeBlock(CEffectTint, { hue: 0, amt: 1 })],
    [EffectKind.xfrm, attributeBlock(CEffectTransform, { kx: 0, ky: 1, sx: 2, sy: 3, tx: 4, ty: 5 })],
    [EffectKind.cont, container],
    [EffectKind.effect, attributeBlock(CEffectReference, { ref: 0 })],
  ]
  // From here on the deferred `effect` above can be resolved.
  const anyEffect = new KindRecord(forms)
  // A list has one field for an effect, so it can't hold two glows, unlike a container. The child
  // number is the place in the list and differs from the kind: `glow` is child 2 and is wrapped
  // with `EffectKind.glow`. Field, kind and form on a line must belong to the same effect.
  const effectList = childRecords(CEffectList, {
    blur: [0, inRecord(EffectKind.blur, blur)],
    fillOverlay: [1, inRecord(EffectKind.fillOverlay, fillOverlay)],
    glow: [2, inRecord(EffectKind.glow, glow)],
    innerShdw: [3, inRecord(EffectKind.innerShdw, innerShdw)],
    outerShdw: [4, inRecord(EffectKind.outerShdw, outerShdw)],
    prstShdw: [5, inRecord(EffectKind.prstShdw, prstShdw)],
    reflection: [6, inRecord(EffectKind.reflection, reflection)],
    softEdge: [7, inRecord(EffectKind.softEdge, softEdge)],
  })
  return { effect: anyEffect, effectList }
}
