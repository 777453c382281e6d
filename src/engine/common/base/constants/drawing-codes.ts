/**
 * Numeric codes of the drawing format. The names are those in standard XML and JSON files. The numbers are used in this
 * editor's own binary formats and by the user interface. If the names belong to a standard simple type, they are
 * numbered in alphabetical order.
 */

/** Returns the code of a name in a file, or undefined if the enumeration doesn't have the name. */
export function codeOfName<Code extends number>(codes: Readonly<Record<string, Code>>, name: string): Code | undefined {
  return Object.hasOwn(codes, name) ? codes[name] : undefined
}

/** Returns the name of a code in files, or undefined if the enumeration doesn't have the code. */
export function nameOfCode(codes: Readonly<Record<string, number>>, code: number): string | undefined {
  return Object.keys(codes).find(name => codes[name] === code)
}

// Colours

/** How a colour is defined. Also the type of its record in files. */
export const DrawingColorKind = { rgb: 1, preset: 2, scheme: 3, system: 4, style: 5 } as const
export type DrawingColorKind = (typeof DrawingColorKind)[keyof typeof DrawingColorKind]

/** The colours of a theme's colour scheme and of a colour mapping. `phClr` is the colour of the style reference. */
export const ThemeColorSlot = {
  accent1: 0,
  accent2: 1,
  accent3: 2,
  accent4: 3,
  accent5: 4,
  accent6: 5,
  bg1: 6,
  bg2: 7,
  dk1: 8,
  dk2: 9,
  folHlink: 10,
  hlink: 11,
  lt1: 12,
  lt2: 13,
  phClr: 14,
  tx1: 15,
  tx2: 16,
} as const
export type ThemeColorSlot = (typeof ThemeColorSlot)[keyof typeof ThemeColorSlot]

// Fills

/**
 * Types of fill. FILL_TYPE_NONE means that no fill is specified, and FILL_TYPE_NOFILL that the shape explicitly has
 * none.
 */
export const c_oZylFill = {
  FILL_TYPE_NONE: 0,
  FILL_TYPE_PICTURE: 1,
  FILL_TYPE_NOFILL: 2,
  FILL_TYPE_SOLID: 3,
  FILL_TYPE_GRADIENT: 4,
  FILL_TYPE_PATTERN: 5,
  FILL_TYPE_GROUP: 6,
} as const
export type c_oZylFill = (typeof c_oZylFill)[keyof typeof c_oZylFill]

/** Shape of the lines of equal colour in a gradient that runs outwards from its centre. */
export const PathShade = { circle: 0, rect: 1, shape: 2 } as const
export type PathShade = (typeof PathShade)[keyof typeof PathShade]

export const TileFlip = { none: 0, x: 1, xy: 2, y: 3 } as const
export type TileFlip = (typeof TileFlip)[keyof typeof TileFlip]

/** A side, a corner or the centre of a rectangle. */
export const RectAlignment = { b: 0, bl: 1, br: 2, ctr: 3, l: 4, r: 5, t: 6, tl: 7, tr: 8 } as const
export type RectAlignment = (typeof RectAlignment)[keyof typeof RectAlignment]

/** Hatches of pattern fills. */
export const PresetPattern = {
  cross: 0,
  dashDnDiag: 1,
  dashHorz: 2,
  dashUpDiag: 3,
  dashVert: 4,
  diagBrick: 5,
  diagCross: 6,
  divot: 7,
  dkDnDiag: 8,
  dkHorz: 9,
  dkUpDiag: 10,
  dkVert: 11,
  dnDiag: 12,
  dotDmnd: 13,
  dotGrid: 14,
  horz: 15,
  horzBrick: 16,
  lgCheck: 17,
  lgConfetti: 18,
  lgGrid: 19,
  ltDnDiag: 20,
  ltHorz: 21,
  ltUpDiag: 22,
  ltVert: 23,
  narHorz: 24,
  narVert: 25,
  openDmnd: 26,
  pct10: 27,
  pct20: 28,
  pct25: 29,
  pct30: 30,
  pct40: 31,
  pct5: 32,
  pct50: 33,
  pct60: 34,
  pct70: 35,
  pct75: 36,
  pct80: 37,
  pct90: 38,
  plaid: 39,
  shingle: 40,
  smCheck: 41,
  smConfetti: 42,
  smGrid: 43,
  solidDmnd: 44,
  sphere: 45,
  trellis: 46,
  upDiag: 47,
  vert: 48,
  wave: 49,
  wdDnDiag: 50,
  wdUpDiag: 51,
  weave: 52,
  zigZag: 53,
} as const
export type PresetPattern = (typeof PresetPattern)[keyof typeof PresetPattern]

// Lines

export const c_oZylStrokeType = { STROKE_NONE: 0, STROKE_COLOR: 1 } as const
export type c_oZylStrokeType = (typeof c_oZylStrokeType)[keyof typeof c_oZylStrokeType]

export const c_oDashType = {
  dash: 0,
  dashDot: 1,
  dot: 2,
  lgDash: 3,
  lgDashDot: 4,
  lgDashDotDot: 5,
  solid: 6,
  sysDash: 7,
  sysDashDot: 8,
  sysDashDotDot: 9,
  sysDot: 10,
} as const
export type c_oDashType = (typeof c_oDashType)[keyof typeof c_oDashType]

export const c_oZylLineJoinType = { none: 0, round: 1, bevel: 2, miter: 3 } as const
export type c_oZylLineJoinType = (typeof c_oZylLineJoinType)[keyof typeof c_oZylLineJoinType]

/** Position of a line relative to its path: centred on it or inside it. */
export const PenAlignment = { ctr: 0, in: 1 } as const
export type PenAlignment = (typeof PenAlignment)[keyof typeof PenAlignment]

export const LineCap = { flat: 0, rnd: 1, sq: 2 } as const
export type LineCap = (typeof LineCap)[keyof typeof LineCap]

export const CompoundLine = { dbl: 0, sng: 1, thickThin: 2, thinThick: 3, tri: 4 } as const
export type CompoundLine = (typeof CompoundLine)[keyof typeof CompoundLine]

/** Types of line ending. Those from `square` on exist only in annotations of PDF files. */
export const LineEndType = {
  none: 0,
  arrow: 1,
  diamond: 2,
  oval: 3,
  stealth: 4,
  triangle: 5,
  square: 6,
  butt: 7,
  reverseArrow: 8,
  reverseTriangle: 9,
  slash: 10,
} as const
export type LineEndType = (typeof LineEndType)[keyof typeof LineEndType]

/** Sizes of line endings. Those from `size1` on depend only on the width of the line. */
export const LineEndSize = {
  lg: 0,
  med: 1,
  sm: 2,
  size1: 3,
  size2: 4,
  size3: 5,
  size4: 6,
  size5: 7,
  size6: 8,
  size7: 9,
} as const
export type LineEndSize = (typeof LineEndSize)[keyof typeof LineEndSize]

// Effects

/**
 * Kinds of effect, named like the XML elements. `cont` contains further effects, and `effect` refers to an effect by
 * name.
 */
export const EffectKind = {
  alphaBiLevel: 1,
  alphaCeiling: 2,
  alphaFloor: 3,
  alphaInv: 4,
  alphaMod: 5,
  alphaModFix: 6,
  alphaOutset: 7,
  alphaRepl: 8,
  biLevel: 9,
  blend: 10,
  blur: 11,
  clrChange: 12,
  clrRepl: 13,
  duotone: 14,
  fill: 15,
  fillOverlay: 16,
  glow: 17,
  grayscl: 18,
  hsl: 19,
  innerShdw: 20,
  lum: 21,
  outerShdw: 22,
  prstShdw: 23,
  reflection: 24,
  relOff: 25,
  softEdge: 26,
  tint: 27,
  xfrm: 28,
  cont: 29,
  effect: 30,
} as const
export type EffectKind = (typeof EffectKind)[keyof typeof EffectKind]

export const BlendMode = { darken: 0, lighten: 1, mult: 2, over: 3, screen: 4 } as const
export type BlendMode = (typeof BlendMode)[keyof typeof BlendMode]

/** How the effects in a container are combined: independently, or each applied to the result of the previous one. */
export const EffectContainerType = { sib: 0, tree: 1 } as const
export type EffectContainerType = (typeof EffectContainerType)[keyof typeof EffectContainerType]

export const PresetShadow = {
  shdw1: 0,
  shdw10: 1,
  shdw11: 2,
  shdw12: 3,
  shdw13: 4,
  shdw14: 5,
  shdw15: 6,
  shdw16: 7,
  shdw17: 8,
  shdw18: 9,
  shdw19: 10,
  shdw2: 11,
  shdw20: 12,
  shdw3: 13,
  shdw4: 14,
  shdw5: 15,
  shdw6: 16,
  shdw7: 17,
  shdw8: 18,
  shdw9: 19,
} as const
export type PresetShadow = (typeof PresetShadow)[keyof typeof PresetShadow]

// Themes and text

/** Which of the theme's fonts a style uses. */
export const FontCollection = { major: 0, minor: 1, none: 2 } as const
export type FontCollection = (typeof FontCollection)[keyof typeof FontCollection]

export const TextAnchor = { b: 0, ctr: 1, dist: 2, just: 3, t: 4 } as const
export type TextAnchor = (typeof TextAnchor)[keyof typeof TextAnchor]

export const VerticalText = {
  eaVert: 0,
  horz: 1,
  mongolianVert: 2,
  vert: 3,
  vert270: 4,
  wordArtVert: 5,
  wordArtVertRtl: 6,
} as const
export type VerticalText = (typeof VerticalText)[keyof typeof VerticalText]

export const VerticalOverflow = { clip: 0, ellipsis: 1, overflow: 2 } as const
export type VerticalOverflow = (typeof VerticalOverflow)[keyof typeof VerticalOverflow]

export const HorizontalOverflow = { clip: 0, overflow: 1 } as const
export type HorizontalOverflow = (typeof HorizontalOverflow)[keyof typeof HorizontalOverflow]

export const TextWrap = { none: 0, square: 1 } as const
export type TextWrap = (typeof TextWrap)[keyof typeof TextWrap]

/** What happens to text that is too long: it overflows, shrinks, or makes its shape grow. */
export const TextAutofit = { noAutofit: 0, normAutofit: 1, spAutoFit: 2 } as const
export type TextAutofit = (typeof TextAutofit)[keyof typeof TextAutofit]

// Bullets

export const BulletType = { none: 0, character: 1, number: 2, picture: 3 } as const
export type BulletType = (typeof BulletType)[keyof typeof BulletType]

/** Source of a bullet's colour. `text` means the colour of the text after the bullet. */
export const BulletColorType = { none: 0, text: 1, explicit: 2 } as const
export type BulletColorType = (typeof BulletColorType)[keyof typeof BulletColorType]

export const BulletFontType = { none: 0, text: 1, explicit: 2 } as const
export type BulletFontType = (typeof BulletFontType)[keyof typeof BulletFontType]

export const BulletSizeType = { none: 0, text: 1, percent: 2, points: 3 } as const
export type BulletSizeType = (typeof BulletSizeType)[keyof typeof BulletSizeType]

/** Formats of automatic numbers. */
export const AutoNumberScheme = {
  alphaLcParenBoth: 0,
  alphaLcParenR: 1,
  alphaLcPeriod: 2,
  alphaUcParenBoth: 3,
  alphaUcParenR: 4,
  alphaUcPeriod: 5,
  arabic1Minus: 6,
  arabic2Minus: 7,
  arabicDbPeriod: 8,
  arabicDbPlain: 9,
  arabicParenBoth: 10,
  arabicParenR: 11,
  arabicPeriod: 12,
  arabicPlain: 13,
  circleNumDbPlain: 14,
  circleNumWdBlackPlain: 15,
  circleNumWdWhitePlain: 16,
  ea1ChsPeriod: 17,
  ea1ChsPlain: 18,
  ea1ChtPeriod: 19,
  ea1ChtPlain: 20,
  ea1JpnChsDbPeriod: 21,
  ea1JpnKorPeriod: 22,
  ea1JpnKorPlain: 23,
  hebrew2Minus: 24,
  hindiAlpha1Period: 25,
  hindiAlphaPeriod: 26,
  hindiNumParenR: 27,
  hindiNumPeriod: 28,
  romanLcParenBoth: 29,
  romanLcParenR: 30,
  romanLcPeriod: 31,
  romanUcParenBoth: 32,
  romanUcParenR: 33,
  romanUcPeriod: 34,
  thaiAlphaParenBoth: 35,
  thaiAlphaParenR: 36,
  thaiAlphaPeriod: 37,
  thaiNumParenBoth: 38,
  thaiNumParenR: 39,
  thaiNumPeriod: 40,
} as const
export type AutoNumberScheme = (typeof AutoNumberScheme)[keyof typeof AutoNumberScheme]

// Drawings and documents

export const BlackWhiteMode = {
  auto: 0,
  black: 1,
  blackGray: 2,
  blackWhite: 3,
  clr: 4,
  gray: 5,
  grayWhite: 6,
  hidden: 7,
  invGray: 8,
  ltGray: 9,
  white: 10,
} as const
export type BlackWhiteMode = (typeof BlackWhiteMode)[keyof typeof BlackWhiteMode]

export const PlaceholderType = {
  body: 0,
  chart: 1,
  clipArt: 2,
  ctrTitle: 3,
  dgm: 4,
  dt: 5,
  ftr: 6,
  hdr: 7,
  media: 8,
  obj: 9,
  pic: 10,
  sldImg: 11,
  sldNum: 12,
  subTitle: 13,
  tbl: 14,
  title: 15,
} as const
export type PlaceholderType = (typeof PlaceholderType)[keyof typeof PlaceholderType]

export const PlaceholderOrientation = { horz: 0, vert: 1 } as const
export type PlaceholderOrientation = (typeof PlaceholderOrientation)[keyof typeof PlaceholderOrientation]

export const PlaceholderSize = { full: 0, half: 1, quarter: 2 } as const
export type PlaceholderSize = (typeof PlaceholderSize)[keyof typeof PlaceholderSize]

/** Locks of a drawing. Each bit tells whether the lock is specified, and the next higher bit contains its value. */
export const DrawingLock = {
  noGrp: 1 << 0,
  noUngrp: 1 << 2,
  noSelect: 1 << 4,
  noRot: 1 << 6,
  noChangeAspect: 1 << 8,
  noMove: 1 << 10,
  noResize: 1 << 12,
  noEditPoints: 1 << 14,
  noAdjustHandles: 1 << 16,
  noChangeArrowheads: 1 << 18,
  noChangeShapeType: 1 << 20,
  noDrilldown: 1 << 22,
  noTextEdit: 1 << 24,
  noCrop: 1 << 26,
  txBox: 1 << 28,
} as const

/** Type of the value of a custom document property. */
export const VariantType = {
  vector: 0,
  array: 1,
  blob: 2,
  oblob: 3,
  empty: 4,
  null: 5,
  i1: 6,
  i2: 7,
  i4: 8,
  i8: 9,
  int: 10,
  ui1: 11,
  ui2: 12,
  ui4: 13,
  ui8: 14,
  uint: 15,
  r4: 16,
  r8: 17,
  decimal: 18,
  lpstr: 19,
  lpwstr: 20,
  bstr: 21,
  date: 22,
  filetime: 23,
  bool: 24,
  cy: 25,
  error: 26,
  stream: 27,
  ostream: 28,
  storage: 29,
  ostorage: 30,
  vstream: 31,
  clsid: 32,
  cf: 33,
} as const
export type VariantType = (typeof VariantType)[keyof typeof VariantType]
