/** New drawings come into the middle of what is seen, and stand upright there on turned pages. */
import { millimetresPerPoint } from '../../common/base/constants/units'
import { history } from '../../common/base/history/history'
import { startFreeLine } from '../../common/drawing/control/drawing-tools'
import { createPicture } from '../../common/drawing/control/drawing-builders'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection'
import { getPasteOffset } from '../../common/drawing/control/pasted-copies'
import { copyFrame } from '../../common/drawing/control/tracks/box-track'
import { fitShape, typeText } from '../../common/drawing/control/text-commands'
import { ensureTextTarget } from '../../common/drawing/control/text-editing'
import { writeFrame } from '../../common/drawing/control/written-frame'
import { copyDrawings } from '../../common/drawing/objects/connector-ties'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape'
import { createShape, getDefaultShapeSize } from '../../common/drawing/objects/shape-factory'
import { imageLoader } from '../../common/images/image-loader'
import { setMouseDownObject } from '../document/active-object'
import { doAction } from '../document/history-actions'
import { PdfAction } from '../document/pdf-dfh'
import type { CPdfDocument } from '../document/pdf-document'
import type { CPdfPage } from '../document/pdf-page'

interface Size {
  readonly width: number
  readonly height: number
}

/** The page that is seen most. */
export function currentPageOf({ editor, pages }: CPdfDocument): CPdfPage | undefined {
  return pages[editor?.viewer.currentPage ?? 0]
}

const sizeOf = ({ width, height }: CPdfPage): Size => ({
  width: width * millimetresPerPoint,
  height: height * millimetresPerPoint,
})

/** The corner of something of that size in the middle of what is seen of the page. In mm. */
function centerOn(document: CPdfDocument, page: CPdfPage, { width, height }: Size) {
  const size = sizeOf(page)
  const middle = { x: (size.width - width) / 2, y: (size.height - height) / 2 }
  return document.editor?.viewer.getCenterPosition(page.index, width, height) ?? middle
}

/** Puts new drawings onto the page and selects them. Part of a step. */
export function placeDrawings(document: CPdfDocument, page: CPdfPage, drawings: readonly GraphicObjectBase[]): void {
  const { controller } = document.pageDrawings
  clearSelection(controller)
  const rot = (-page.rotation * Math.PI) / 180
  for (const drawing of drawings) {
    document.pageDrawings.insertDrawing(drawing, page.index)
    drawing.recalculate()
    const { extX, extY, flipH, flipV } = drawing
    const place = centerOn(document, page, { width: extX, height: extY })
    writeFrame(drawing, { ...place, extX, extY, flipH, flipV, rot })
    selectDrawing(controller, drawing, page.index)
  }
}

/** What was active gives way to new drawings. */
export function insert(
  document: CPdfDocument,
  create: (page: CPdfPage) => readonly GraphicObjectBase[],
  then?: (drawings: readonly GraphicObjectBase[]) => void,
): boolean {
  const page = currentPageOf(document)
  if (!page) return false
  setMouseDownObject(document, undefined)
  const isDone = doAction(document, PdfAction.Drawings, () => {
    const drawings = create(page)
    placeDrawings(document, page, drawings)
    then?.(drawings)
    return true
  })
  document.pageDrawings.selectionChanged()
  return isDone
}

/** Copied drawings stand where they did, or a little aside of what they were copied from, and within the page. */
export function pasteDrawings(document: CPdfDocument, drawings: readonly GraphicObjectBase[]): boolean {
  const page = currentPageOf(document)
  if (!page || drawings.length === 0) return false
  const { pageDrawings } = document
  const { controller } = pageDrawings
  setMouseDownObject(document, undefined)
  const isDone = doAction(document, PdfAction.Drawings, () => {
    const others = pageDrawings.getDrawings(page.index)
    const copies = copyDrawings(drawings)
    clearSelection(controller)
    for (const copy of copies) {
      pageDrawings.insertDrawing(copy, page.index)
      copy.recalculate()
    }
    const aside = getPasteOffset(others, copies)
    const { width, height } = sizeOf(page)
    for (const copy of copies) {
      const x = Math.max(0, Math.min(copy.x + aside, width - copy.extX))
      const y = Math.max(0, Math.min(copy.y + aside, height - copy.extY))
      if (x !== copy.x || y !== copy.y) writeFrame(copy, { ...copyFrame(copy), x, y })
      selectDrawing(controller, copy, page.index)
    }
    return true
  })
  pageDrawings.selectionChanged()
  return isDone
}

const textBox = 'textRect'

/** By its name in the gallery. Text boxes wait for their text, free lines for the finger. */
export function addShape(document: CPdfDocument, preset: string): boolean {
  const { controller } = document.pageDrawings
  if (startFreeLine(controller, preset)) return true
  const create = (page: CPdfPage): readonly Shape[] => {
    const { width: pageWidth, height: pageHeight } = sizeOf(page)
    const size = getDefaultShapeSize(preset)
    const factor = Math.min(pageWidth, pageHeight) / 3 / Math.max(size.width, size.height)
    const box = { x: 0, y: 0, width: size.width * factor, height: size.height * factor }
    return [createShape(preset, box, { theme: document.colorContext.theme })]
  }
  const beginText = ([shape]: readonly GraphicObjectBase[]): void => {
    ensureTextTarget(controller)
    if (shape instanceof Shape) fitShape(controller, shape)
  }
  return insert(document, create, preset === textBox ? beginText : undefined)
}

/** What is typed while nothing takes it begins a new text box. One undo step; false when it was refused. */
export function typeIntoNewBox(document: CPdfDocument, text: string, description: number): boolean {
  if (text.trim() === '') return false
  const { heldStep } = history
  history.heldStep ??= {}
  try {
    return addShape(document, textBox) && typeText(document.pageDrawings.controller, text, description)
  } finally {
    history.heldStep = heldStep
  }
}

/** In mm: no side of a picture is shorter. */
const leastSide = 5

/** The pictures are loaded. None is larger than the page; all come to the same place. */
export function addImages(document: CPdfDocument, ids: readonly string[]): boolean {
  return insert(document, page => {
    const size = sizeOf(page)
    const isTurned = page.rotation % 180 !== 0
    const [pageWidth, pageHeight] = isTurned ? [size.height, size.width] : [size.width, size.height]
    return ids.map(id => {
      const natural = imageLoader.getNaturalSize(id) ?? { width: 1, height: 1 }
      const [width, height] = [Math.max(1, natural.width), Math.max(1, natural.height)]
      const factor = Math.min(1, 1 / Math.max(width / pageWidth, height / pageHeight))
      return createPicture(id, Math.max(leastSide, width * factor), Math.max(leastSide, height * factor))
    })
  })
}
