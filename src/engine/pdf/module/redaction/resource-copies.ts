/**
 * Creates changed copies of resources for a page that will be redacted. The originals stay unchanged for other pages.
 */
import { type PDFContext, PDFDict, PDFName, PDFNumber, type PDFObject, PDFStream } from '@cantoo/pdf-lib'
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import { asNumber, asNumbers, isDictionary } from '../annotation-values'
import { contentOfStream } from './content-tokens'

const key = (name: string): PDFName => PDFName.of(name)

/** Returns the matrix of a form or pattern, or the identity if it has none. */
export const matrixOf = (dictionary: PDFDict): Matrix2D =>
  new Matrix2D(...(asNumbers(dictionary.lookup(key('Matrix'))) ?? []))

export const numbersIn = ({ a, b, c, d, e, f }: Readonly<Matrix2D>): number[] => [a, b, c, d, e, f]

/** Returns a copy of a picture that can be redacted. Other versions and descriptions of the picture are left out. */
export function copyPicture(context: PDFContext, picture: PDFStream): PDFStream {
  const copy = picture.clone(context) as PDFStream
  for (const name of ['Alternates', 'OPI', 'PieceInfo', 'Metadata', 'AF']) copy.dict.delete(key(name))
  for (const name of ['SMask', 'Mask']) {
    const mask = copy.dict.lookup(key(name))
    if (mask instanceof PDFStream) copy.dict.set(key(name), context.register(mask.clone(context)))
  }
  return copy
}

export const hasMask = ({ dict }: PDFStream): boolean =>
  ['SMask', 'Mask', 'ImageMask'].some(name => dict.lookup(key(name)) !== undefined)

/** Returns how many pixels the mask of a picture has for each pixel of the picture, across or down. At least 1. */
export function maskScaleOf({ dict }: PDFStream): number {
  const masks = ['SMask', 'Mask'].map(name => dict.lookup(key(name))).filter(mask => mask instanceof PDFStream)
  const scales = masks.flatMap(mask =>
    ['Width', 'Height'].map(
      name => (asNumber(mask.dict.lookup(key(name))) ?? 1) / (asNumber(dict.lookup(key(name))) || 1),
    ),
  )
  return Math.ceil(Math.max(1, ...scales))
}

/**
 * Returns a copy of a pattern for content that is drawn in another place. `transform` converts the initial coordinates
 * of that content to those of the page.
 */
export function movePattern(
  context: PDFContext,
  pattern: PDFDict | PDFStream,
  transform: Readonly<Matrix2D>,
): PDFObject {
  const copy = pattern.clone(context) as PDFDict | PDFStream
  const dictionary = copy instanceof PDFStream ? copy.dict : copy
  dictionary.set(key('Matrix'), context.obj(numbersIn(matrixOf(dictionary).multiply(transform))))
  return copy
}

/** Returns a copy of an uncoloured tiling pattern in the given colour. `base` is the colour space. */
export function colorPattern(
  context: PDFContext,
  pattern: PDFStream,
  base: PDFObject,
  color: readonly string[],
): PDFStream {
  const parts = color.join(' ')
  const colored = context.flateStream(`/Base cs ${parts} scn /Base CS ${parts} SCN\n${contentOfStream(pattern)}`)
  for (const [name, value] of pattern.dict.entries()) {
    if (!['Length', 'Filter', 'DecodeParms'].includes(name.decodeText())) colored.dict.set(name, value)
  }
  const listed = pattern.dict.lookup(key('Resources'))
  const resources: PDFDict = isDictionary(listed) ? listed.clone(context) : context.obj({})
  resources.set(key('ColorSpace'), context.obj({ Base: base }))
  colored.dict.set(key('Resources'), resources)
  colored.dict.set(key('PaintType'), PDFNumber.of(1))
  return colored
}

/**
 * Returns a copy of a graphics state with its soft mask moved by `transform`, because the WebAssembly module draws all
 * masks in the coordinates of the page.
 */
export function moveMask(context: PDFContext, state: PDFDict, transform: Readonly<Matrix2D>): PDFDict {
  const copy = state.clone(context)
  const mask = copy.lookup(key('SMask'), PDFDict).clone(context)
  const group = mask.lookup(key('G'))
  if (group instanceof PDFStream) {
    const moved = group.clone(context) as PDFStream
    moved.dict.set(key('Matrix'), context.obj(numbersIn(matrixOf(moved.dict).multiply(transform))))
    mask.set(key('G'), context.register(moved))
  }
  copy.set(key('SMask'), mask)
  return copy
}
