/*
 * Describes the JSON of a drawing's position, fill, outline, effects and style references by
 * combining forms from other modules. Paths with a dot lead into nested objects, so `offX` is
 * found as `x` inside of `off`.
 */
import { BlackWhiteMode } from '../base/constants/drawing-codes'
import { enumeration } from '../base/records/records'
import { CShapeProps } from '../drawing/format/shape-properties'
import { CShapeStyleRefs } from '../drawing/format/shape-styles'
import { CTransform2D } from '../drawing/format/transform'
import { fill } from './fills'
import { custGeom } from './geometry'
import { emu, jsonObject } from './json-forms'
import { operations } from './operations'
import { effectList, line } from './lines-and-effects'
import { fontRef, styleRef } from './style-references'

/** JSON format for the position, size, rotation and flips of a drawing. */
export const xfrm = jsonObject(CTransform2D, {
  offX: ['off.x', emu],
  offY: ['off.y', emu],
  extX: ['ext.cx', emu],
  extY: ['ext.cy', emu],
  rot: 'rot',
  flipH: 'flipH',
  flipV: 'flipV',
  chOffX: emu,
  chOffY: emu,
  chExtX: emu,
  chExtY: emu,
})

/**
 * The geometry is the only member with another name in JSON, `custGeom`.
 */
export const spPr = jsonObject(CShapeProps, {
  bwMode: enumeration(BlackWhiteMode),
  xfrm,
  geometry: ['custGeom', custGeom],
  fill,
  ln: line,
  effectLst: effectList,
})

/**
 * Three of the references have the same form, but that of the font has its own.
 */
export const shapeStyle = jsonObject(CShapeStyleRefs, {
  lnRef: styleRef,
  fillRef: styleRef,
  effectRef: styleRef,
  fontRef,
})

export const [writeXfrm, readXfrm] = operations(xfrm)
