/*
 * Converts outlines, line ends, dash presets, effect lists and bevels to plain JSON values and
 * back. Small forms are combined into larger ones: the form for sizes serves both dimensions of a
 * line end, and that of line ends serves both ends of a line. The exported forms can be nested in
 * other formats, while the function pairs at the end convert a single value.
 */
import {
  c_oDashType,
  c_oZylLineJoinType,
  CompoundLine,
  LineCap,
  LineEndSize,
  LineEndType,
  PenAlignment,
} from '../base/constants/drawing-codes'
import { double, enumeration, record } from '../base/records/records'
import { CEffectList } from '../drawing/format/effects'
import { CLineEndSpec, CLineJoin, CLineSpec } from '../drawing/format/lines'
import { effectForms, fill } from './fills'
import { jsonObject, namedOr, namedOrNull, namedOrSame } from './json-forms'
import { operations } from './operations'

/**
 * These names become keys of the tables below by shorthand, so renaming a variable here also
 * changes a key there.
 */
const { none, arrow, diamond, oval, stealth, triangle } = LineEndType
const { lg, med, sm } = LineEndSize
const endSize = namedOrNull({ lg, med, sm })

const lineEnd = jsonObject(CLineEndSpec, {
  len: endSize,
  type: namedOrNull({ none, arrow, diamond, oval, stealth, triangle }),
  w: endSize,
})

const dashPreset = namedOrSame(c_oDashType)

export const line = jsonObject(
  CLineSpec,
  {
    fill,
    lineJoin: jsonObject(CLineJoin, { type: enumeration(c_oZylLineJoinType), limit: 'lim' }),
    algn: namedOr(PenAlignment, PenAlignment.in),
    cap: enumeration(LineCap),
    cmpd: enumeration(CompoundLine),
    w: 'w',
    headEnd: lineEnd,
    tailEnd: lineEnd,
    prstDash: dashPreset,
  },
  'stroke',
)

const { blur, fillOverlay, glow, innerShdw, outerShdw, prstShdw, reflection, softEdge } = effectForms

export const effectList = jsonObject(CEffectList, {
  blur,
  fillOverlay,
  glow,
  innerShdw,
  outerShdw,
  prstShdw,
  reflection,
  softEdge,
})

/** Presets for the edges of 3-D shapes. */
export const BevelPreset = {
  angle: 0,
  artDeco: 1,
  circle: 2,
  convex: 3,
  coolSlant: 4,
  cross: 5,
  divot: 6,
  hardEdge: 7,
  relaxedInset: 8,
  riblet: 9,
  slope: 10,
  softRound: 11,
} as const

/**
 * The record declares the kinds of its members itself, and the form below gives an empty table.
 */
export class CBevel extends record({ h: double, w: double, prst: enumeration(BevelPreset) }) {}

/** JSON format of bevels. No shape in the model has one yet, because 3-D properties are only kept for saving. */
const bevel = jsonObject(CBevel, {})

/**
 * Each pair is in the order write, read. Undefined gives undefined in both directions, and null
 * does so when reading.
 */
export const [writeLine, readLine] = operations(line)
export const [writeLineEnd, readLineEnd] = operations(lineEnd)
export const [writeDashPreset, readDashPreset] = operations(dashPreset)
export const [writeEffectList, readEffectList] = operations(effectList)
export const [writeBevel, readBevel] = operations(bevel)
