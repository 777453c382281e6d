/*
 * Converts fills to JSON and back: solid, picture, gradient, pattern, group and an explicit "no
 * fill". An outer object carries the transparency and wraps an inner one, whose member "type"
 * selects the format of the specific fill. Picture fills contain effects and effects contain
 * fills, so the two sets of formats are tied together by deferred lookups. Pairs of write and read
 * operations are exported for the fill formats and for the alignment of rectangles.
 */
import { c_oZylFill, RectAlignment } from '../base/constants/drawing-codes'
import { hasScheme } from '../base/links'
import { enumeration, list, type Kind } from '../base/records/records'
import { ReadPictureNames } from '../binary/drawing/image-references'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CGroupFillSpec,
  CLinearShade,
  CNoFillSpec,
  CPathShade,
  CPatternFillSpec,
  CPictureFillSpec,
  CRelativeRect,
  CSolidFillSpec,
  CStretch,
  CTile,
  type FillKind,
} from '../drawing/format/fills'
import { imageLoader } from '../images/image-loader'
import { dataAddressOf } from '../images/user-pictures'
import { color } from './colors'
import { createEffectForms } from './effects'
import { deferred, isObject, jsonObject, jsonValue, oneOf, asText } from './json-forms'
import { operations } from './operations'

/**
 * The fill format is declared further down, after formats that need the effects, so it is handed
 * over as a function that runs only once a value is converted.
 */
export const { effect, forms: effectForms } = createEffectForms(deferred(() => fill))

const rectangle = jsonObject(CRelativeRect, {})

/**
 * Id of a picture. As in opened files, only picture data and pictures of the document or the host are accepted. Nothing
 * else is loaded.
 */
const pictureId: Kind<string> = jsonValue<string>(id => id, readPictureId)

/**
 * Text that holds picture data is returned unchanged, and anything but a string gives undefined.
 * Other names are resolved to an id first, because the check applies to the result: an id with a
 * scheme is dropped unless the image loader finds it.
 */
function readPictureId(plain: unknown): string | undefined {
  const name = asText(plain)
  if (name === undefined || dataAddressOf(name) !== undefined) return name
  const id = new ReadPictureNames().idOf(name)
  return hasScheme(id) && !imageLoader.find(id) ? undefined : id
}

const picture = jsonObject(CPictureFillSpec, {
  srcRect: rectangle,
  stretch: jsonObject(CStretch, { fillRect: rectangle }),
  tile: false,
  effects: ['blip', list(effect)],
  rotWithShape: 'rotWithShape',
  rasterImageId: pictureId,
})
const tile = jsonObject(CTile, {})

/** JSON format of a picture fill. The values of a tile are written next to those of the picture. */
export const blipFill: Kind<CPictureFillSpec> = jsonValue<CPictureFillSpec>(
  value => ({
    ...picture.toPlain(value),
    ...(value.tile && { tile: true, ...tile.toPlain(value.tile) }),
    type: 'blipFill',
  }),
  plain => {
    const fill = picture.fromPlain(plain)
    // The values of the tile sit in the same object, so it is read a second time. Without the test
    // of the flag each picture would get a tile, since the tile format returns a record for any
    // object.
    if (fill && isObject(plain) && plain.tile) fill.tile = tile.fromPlain(plain)
    return fill
  },
)

export const gradFill = jsonObject(
  CGradientFillSpec,
  {
    gsLst: list(jsonObject(CGradientStop, { color })),
    lin: jsonObject(CLinearShade, { angle: 'ang', scale: 'scaled' }),
    path: jsonObject(CPathShade, { rect: ['fillToRect', rectangle] }),
  },
  'gradFill',
)

const innerFill: Kind<FillKind> = oneOf<FillKind>({
  solid: [c_oZylFill.FILL_TYPE_SOLID, jsonObject(CSolidFillSpec, { color })],
  blipFill: [c_oZylFill.FILL_TYPE_PICTURE, blipFill],
  noFill: [c_oZylFill.FILL_TYPE_NOFILL, jsonObject(CNoFillSpec, {})],
  gradFill: [c_oZylFill.FILL_TYPE_GRADIENT, gradFill],
  pattFill: [c_oZylFill.FILL_TYPE_PATTERN, jsonObject(CPatternFillSpec, { ftype: 'prst', fgClr: color, bgClr: color })],
  grp: [c_oZylFill.FILL_TYPE_GROUP, jsonObject(CGroupFillSpec, {})],
})

/**
 * These names can differ from those of the inner fill: a gradient has the type "gradFill" inside
 * and the fillType "grad" outside.
 */
const kindNames: ReadonlyMap<number, string> = new Map([
  [c_oZylFill.FILL_TYPE_NONE, 'none'],
  [c_oZylFill.FILL_TYPE_PICTURE, 'blip'],
  [c_oZylFill.FILL_TYPE_NOFILL, 'noFill'],
  [c_oZylFill.FILL_TYPE_SOLID, 'solid'],
  [c_oZylFill.FILL_TYPE_GRADIENT, 'grad'],
  [c_oZylFill.FILL_TYPE_PATTERN, 'patt'],
  [c_oZylFill.FILL_TYPE_GROUP, 'grp'],
])

/** JSON format of a fill. Its kind is written twice, but only that of the inner fill is read. */
export const fill: Kind<CFillSpec> = jsonValue<CFillSpec>(
  value => ({
    fill: value.fill ? innerFill.toPlain(value.fill) : null,
    transparent: value.transparent,
    type: 'fill',
    fillType: kindNames.get(value.type),
  }),
  plain => {
    if (!isObject(plain)) return undefined
    // Without an outer type the inner fill is ignored, and an unknown inner type gives undefined
    // too. Either way the result is a fill with just its transparency, not undefined.
    const wrappedFill = plain.type ? innerFill.fromPlain(plain.fill) : undefined
    return new CFillSpec({ fill: wrappedFill, transparent: CFillSpec.rows.transparent.fromPlain(plain.transparent) })
  },
)

export const [writeFill, readFill] = operations(fill)
export const [writeGradFill, readGradFill] = operations(gradFill)
export const [writeBlipFill, readBlipFill] = operations(blipFill)
export const [writeRectAlign, readRectAlign] = operations(enumeration(RectAlignment))
