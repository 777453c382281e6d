import { dotsPerPoint, replaceWithPictures, largestPicture } from './covering-pictures'
import { removeHiddenParts } from './hidden-parts'
import { boxesOf, straight } from './mark-boxes'
import { matrixSize, type ModulePage, PageObject } from './module-page'
import { isPhoto, type PictureSize, restorePhoto, sizeOf } from './photos'
import { Label, labelValues } from './paint-labels'
import { redactLetters } from './redact-letters'
import { forgetReplacements, restoreReplacements } from './replacement-texts'
import { textsBelowPictures } from './texts-below-pictures'
import type { Redaction } from '../rendering-module'

/** Numbers that the WebAssembly module uses for the types of path segments. */
const Segment = { Line: 0, Bezier: 1 } as const
const fillWinding = 2
/** A path counts as plain if it has at most this many boxes, with at most this many lines each. */
const mostOfBox = 4
/** Largest slant of a picture, in points, at which it can be redacted directly and loses hardly more than necessary. */
const slanted = 1
/** Bitmap format with transparency. */
const withAlpha = 4

/**
 * Removes everything under the marks from a page. `preparePage` must have rewritten its content before. Returns the sizes
 * of the transparent photos that `compressPhotos` must convert back.
 */
export function redactPage(page: ModulePage, { page: index, quads, color }: Redaction): readonly PictureSize[] {
  const { module } = page
  const boxes = quads.flatMap(boxesOf)
  const belowPictures = textsBelowPictures(page, boxes)
  const parts = forgetReplacements(page, quads, boxes, belowPictures)
  const become = (matches: (object: number) => boolean): void => replaceWithPictures(page, index, matches, boxes)
  const objectsOf = (type: number): readonly number[] => page.objects.filter(object => page.isOf(type, object))
  become(object => page.labelsOf(object).has(Label.Fixed))
  for (const object of page.objects) restoreLook(page, object)
  become(object => page.isOf(PageObject.Image, object) && (isSlanted(page, object) || !isReadable(page, object)))
  const images = objectsOf(PageObject.Image).filter(image => page.isUnder(boxes, image))
  const photos = images.filter(image => isPhoto(page, image))
  const transparent = images.filter(image => {
    const label = page.labelsOf(image).get(Label.Masked)
    return label !== undefined && joinMask(page, image, label)
  })
  for (const image of images) removeHiddenParts(page, image)
  // `preparePage` has already moved the content of forms under a mark to the page itself.
  page.whileInactive(objectsOf(PageObject.Form), () => {
    redactLetters(page, quads, parts, belowPictures)
    page.whileInactive(objectsOf(PageObject.Text), () => {
      page.redact(boxes)
      become(object => page.isOf(PageObject.Path, object) && !isPlain(page, object))
    })
  })
  // Pictures that were completely covered no longer exist.
  const remainingPhotos = objectsOf(PageObject.Image).filter(image => photos.includes(image))
  for (const image of remainingPhotos) if (!transparent.includes(image)) restorePhoto(page, image)
  for (const object of page.objects) {
    for (const mark of page.labelsOf(object).values()) module.FPDFPageObj_RemoveMark(object, mark)
  }
  restoreReplacements(page)
  for (const quad of quads) cover(page, quad, color)
  return remainingPhotos.filter(image => transparent.includes(image)).map(image => sizeOf(page, image))
}

/** Sets the colours and line widths that the WebAssembly module would otherwise lose. */
function restoreLook(page: ModulePage, object: number): void {
  const { module, heap } = page
  const labels = page.labelsOf(object)
  if (labels.size === 0) return
  heap.using(16, at => {
    const addresses = [at, at + 4, at + 8, at + 12] as const
    const color = (): [number, number, number, number] => {
      const [red = 0, green = 0, blue = 0, alpha = 0] = heap.ints(at, 4)
      return [red, green, blue, alpha]
    }
    if (labels.has(Label.Fill) && module.FPDFPageObj_GetFillColor(object, ...addresses)) {
      module.FPDFPageObj_SetFillColor(object, ...color())
    }
    if (labels.has(Label.Stroke) && module.FPDFPageObj_GetStrokeColor(object, ...addresses)) {
      module.FPDFPageObj_SetStrokeColor(object, ...color())
    }
    const outline = labels.get(Label.Outline)
    if (outline !== undefined && module.FPDFPageObj_GetStrokeWidth(object, at)) {
      module.FPDFPageObjMark_GetParamFloatValue(outline, labelValues.scale, at + 4)
      const [width = 1, scale = 1] = heap.floats(at, 2)
      module.FPDFPageObj_SetStrokeWidth(object, width * scale)
    }
  })
}

/**
 * Whether a picture is slanted. Redaction would then remove too much, because it uses the bounding box of a mark in the
 * coordinates of the picture.
 */
function isSlanted({ module, heap }: ModulePage, image: number): boolean {
  return heap.using(matrixSize, at => {
    if (!module.FPDFPageObj_GetMatrix(image, at)) return false
    const [a = 0, b = 0, c = 0, d = 0] = heap.floats(at, 6)
    return Math.min(Math.abs(a) + Math.abs(d), Math.abs(b) + Math.abs(c)) > slanted
  })
}

/**
 * Whether the WebAssembly module can read the pixels of a picture. It can't remove any from the others, which programs
 * with more picture formats could still show.
 */
function isReadable({ module }: ModulePage, image: number): boolean {
  const bitmap = module.FPDFImageObj_GetBitmap(image)
  if (bitmap !== 0) module.FPDFBitmap_Destroy(bitmap)
  return bitmap !== 0
}

/**
 * Makes the masked parts of a picture transparent in the picture itself, because masks of another size or kind would be
 * lost. `label` is the number of its label `Masked`. Returns whether the picture has transparent parts.
 */
function joinMask({ module, heap, file, page }: ModulePage, image: number, label: number): boolean {
  return heap.using(matrixSize + 8, at => {
    const sizeAt = at + matrixSize
    if (!module.FPDFPageObj_GetMatrix(image, at)) return false
    if (!module.FPDFImageObj_GetImagePixelSize(image, sizeAt, sizeAt + 4)) return false
    const matrix = heap.floats(at, 6).slice()
    const [a = 0, b = 0, c = 0, d = 0] = matrix
    const [across = 0, down = 0] = heap.ints(sizeAt, 2)
    const isScaleKnown = module.FPDFPageObjMark_GetParamFloatValue(label, labelValues.scale, sizeAt)
    const maskScale = isScaleKnown ? heap.floats(sizeAt, 1)[0]! : Infinity
    // The mask of scanned text has a higher resolution than its colours.
    const wantedPixels = Math.min(Math.max(Math.hypot(a, b), Math.hypot(c, d)) * dotsPerPoint, largestPicture)
    const finer = Math.max(Math.min(Math.ceil(wantedPixels / Math.max(across, down, 1)), maskScale), 1)
    heap.floats(at, 6).set([across * finer, 0, 0, down * finer, 0, 0])
    module.FPDFPageObj_SetMatrix(image, at)
    const bitmap = module.FPDFImageObj_GetRenderedBitmap(file, page, image)
    heap.floats(at, 6).set(matrix)
    module.FPDFPageObj_SetMatrix(image, at)
    if (bitmap === 0) return false
    const isTransparent = hasClearPixels(bitmap)
    if (isTransparent) module.FPDFImageObj_SetBitmap(0, 0, image, bitmap)
    module.FPDFBitmap_Destroy(bitmap)
    return isTransparent
  })

  function hasClearPixels(bitmap: number): boolean {
    if (module.FPDFBitmap_GetFormat(bitmap) !== withAlpha) return false
    const length = module.FPDFBitmap_GetStride(bitmap) * module.FPDFBitmap_GetHeight(bitmap)
    return heap.ints(module.FPDFBitmap_GetBuffer(bitmap), length / 4).some(pixel => pixel >>> 24 !== 255)
  }
}

/**
 * Whether a path is harmless, even if it is only partly under a mark and therefore still complete. Horizontal and
 * vertical lines reveal nothing, and neither do a few boxes. Many boxes can be a machine-readable code.
 */
function isPlain({ module, heap }: ModulePage, path: number): boolean {
  return heap.using(8, at => {
    let [x, y, lines, boxes] = [0, 0, 0, 0]
    for (let index = 0; index < module.FPDFPath_CountSegments(path); index++) {
      const segment = module.FPDFPath_GetPathSegment(path, index)
      const type = module.FPDFPathSegment_GetType(segment)
      if (type === Segment.Bezier || !module.FPDFPathSegment_GetPoint(segment, at, at + 4)) return false
      const [nextX = 0, nextY = 0] = heap.floats(at, 2)
      const isLevel = Math.abs(nextX - x) < straight || Math.abs(nextY - y) < straight
      lines = type === Segment.Line ? lines + 1 : 0
      if (lines === 2) boxes++
      if (lines > mostOfBox || boxes > mostOfBox || (lines > 0 && !isLevel)) return false
      ;[x, y] = [nextX, nextY]
    }
    return true
  })
}

/** Covers the redacted area with the colour of the mark. */
function cover({ module, page }: ModulePage, quad: readonly number[], color: Redaction['color']): void {
  const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0, x4 = 0, y4 = 0] = quad
  const path = module.FPDFPageObj_CreateNewPath(x1, y1)
  module.FPDFPath_LineTo(path, x2, y2)
  module.FPDFPath_LineTo(path, x4, y4)
  module.FPDFPath_LineTo(path, x3, y3)
  module.FPDFPath_Close(path)
  module.FPDFPageObj_SetFillColor(path, ...color, 255)
  module.FPDFPath_SetDrawMode(path, fillWinding, false)
  module.FPDFPage_InsertObject(page, path)
}
