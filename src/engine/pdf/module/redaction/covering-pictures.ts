import { type Box, commonPart } from './mark-boxes'
import { matrixSize, type ModulePage } from './module-page'
import { Label, labelValues } from './paint-labels'
import { readMediaBox, readShownBox } from '../shown-box'

/** Resolution of the pictures that replace objects, in pixels per point. */
export const dotsPerPoint = 300 / 72
/** Largest width and height of a picture, in pixels. */
export const largestPicture = 4096

/**
 * Replaces the objects under `boxes` for which `matches` returns true with pictures that are empty inside the boxes.
 * `index` is the page index.
 */
export function replaceWithPictures(
  page: ModulePage,
  index: number,
  matches: (object: number) => boolean,
  boxes: readonly Box[],
): void {
  const { module } = page
  const { objects } = page
  const coveredObjects = [...objects.entries()].filter(([, object]) => page.isUnder(boxes, object) && matches(object))
  if (coveredObjects.length === 0) return
  const pictures: (readonly [index: number, object: number, picture: number])[] = []
  page.whileInactive(objects, () => {
    for (const [objectIndex, object] of coveredObjects) {
      module.FPDFPageObj_SetIsActive(object, true)
      pictures.push([objectIndex, object, drawObject(page, index, object, boxes)])
      module.FPDFPageObj_SetIsActive(object, false)
    }
  })
  for (const [objectIndex, object, picture] of pictures.toReversed()) {
    if (picture !== 0) module.FPDFPage_InsertObjectAtIndex(page.page, picture, objectIndex)
    module.FPDFPage_RemoveObject(page.page, object)
    module.FPDFPageObj_Destroy(object)
  }
}

/** Draws the only active object into a new picture object. Returns 0 if no part of the object is on the page. */
function drawObject(page: ModulePage, index: number, object: number, boxes: readonly Box[]): number {
  const { module, heap, file } = page
  const [bounds, paper] = [page.boundsOf(object), readMediaBox(page, page.file, index)]
  if (!bounds || !paper) return 0
  const { left, top, right, bottom } = commonPart(bounds, paper)
  const [across, down] = [right - left, top - bottom]
  if (across < 0 || down < 0) return 0
  const dots = Math.min(dotsPerPoint, largestPicture / Math.max(across, down, 1))
  const [width, height] = [Math.max(1, Math.ceil(across * dots)), Math.max(1, Math.ceil(down * dots))]
  const bitmap = module.FPDFBitmap_Create(width, height, 1)
  if (bitmap === 0) throw new Error('There is no memory left to redact')
  try {
    module.FPDFBitmap_FillRect(bitmap, 0, 0, width, height, 0)
    const shown = readShownBox(page, file, index)
    heap.using(matrixSize + 16, at => {
      const corner = [(shown.left - left) * dots, (top - shown.top) * dots] as const
      heap.floats(at, 10).set([dots, 0, 0, dots, ...corner, 0, 0, width, height])
      module.FPDF_RenderPageBitmapWithMatrix(bitmap, page.page, at, at + matrixSize, 0)
    })
    for (const box of boxes) {
      const x = Math.max(0, Math.floor((box.left - left) * dots))
      const y = Math.max(0, Math.floor((top - box.top) * dots))
      const wide = Math.min(Math.ceil((box.right - left) * dots), width) - x
      const high = Math.min(Math.ceil((top - box.bottom) * dots), height) - y
      if (wide > 0 && high > 0) module.FPDFBitmap_FillRect(bitmap, x, y, wide, high, 0)
    }
    const picture = module.FPDFPageObj_NewImageObj(file)
    if (picture === 0) throw new Error('There is no memory left to redact')
    module.FPDFImageObj_SetBitmap(0, 0, picture, bitmap)
    heap.using(matrixSize, at => {
      heap.floats(at, 6).set([across, 0, 0, down, left, bottom])
      module.FPDFPageObj_SetMatrix(picture, at)
    })
    const blend = page.labelsOf(object).get(Label.Blend)
    if (blend !== undefined) {
      const mode = page.readText((...to) => module.FPDFPageObjMark_GetParamStringValue(blend, labelValues.mode, ...to))
      module.FPDFPageObj_SetBlendMode(picture, mode)
    }
    return picture
  } finally {
    module.FPDFBitmap_Destroy(bitmap)
  }
}
