import { translate } from '../../../common/base/translate'
import { startFreeLine } from '../../../common/drawing/control/drawing-tools'
import { writeFrame } from '../../../common/drawing/control/written-frame'
import type { Shape } from '../../../common/drawing/objects/shape'
import { fitShape } from '../../../common/drawing/control/text-commands'
import { ensureTextTarget } from '../../../common/drawing/control/text-editing'
import { addTextContent, createShape, getDefaultShapeSize } from '../../../common/drawing/objects/shape-factory'
import { applyingToAll } from '../../../word/blocks/container-selection'
import { addToParagraph, enterText } from '../../../word/blocks/container-typing'
import type { CRunProps } from '../../../word/text/props/run-props'
import { CTextPrItem } from '../../../word/text/run/text-pr-item'
import { runAction } from '../actions'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import { addDrawing, type SlidePage } from '../slide-page'
import { selectPlaced } from './place-objects'

/** What galleries call a text box. */
const textBox = 'textRect'

/** Puts a new shape into the middle of the page, half as large as that, and selects it. Text boxes wait for their text, free lines for the finger. */
export function addShape(presentation: CPresentation, preset: string): boolean {
  const { currentPage: page } = presentation
  if (!page) return false
  if (startFreeLine(drawingsOn(page).controller, preset)) {
    presentation.focus = 'slide'
    return true
  }
  return runAction(presentation, SlideAction.Drawings, () => {
    presentation.focus = 'slide'
    const { width: pageWidth, height: pageHeight } = page.size
    const size = getDefaultShapeSize(preset)
    const factor = Math.min(pageWidth, pageHeight) / 2 / Math.max(size.width, size.height)
    const [width, height] = [size.width * factor, size.height * factor]
    const box = { x: (pageWidth - width) / 2, y: (pageHeight - height) / 2, width, height }
    const shape = createShape(preset, box, { theme: page.theme })
    addDrawing(page, shape)
    const drawings = drawingsOn(page)
    selectPlaced(drawings, [shape])
    if (preset !== textBox) return
    ensureTextTarget(drawings.controller)
    fitShape(drawings.controller, shape)
  })
}

/** An empty box of half the slide's width in its middle, with the cursor, for text that comes at once. Part of a step. */
export function addTextBox(presentation: CPresentation): Shape | undefined {
  const { currentPage: page } = presentation
  if (!page) return undefined
  presentation.focus = 'slide'
  const { width, height } = page.size
  const box = { x: width / 4, y: height / 3, width: width / 2, height: getDefaultShapeSize(textBox).height }
  const shape = createShape(textBox, box, { theme: page.theme })
  addDrawing(page, shape)
  const drawings = drawingsOn(page)
  selectPlaced(drawings, [shape])
  ensureTextTarget(drawings.controller)
  return shape
}

/** A text box becomes as high as its text, and stands in the middle of its page. Part of a step. */
export function moveToMiddle(page: SlidePage, box: Shape): void {
  fitShape(drawingsOn(page).controller, box)
  box.recalculate()
  const { extX, extY } = box
  const { width, height } = page.size
  const place = { x: (width - extX) / 2, y: (height - extY) / 2 }
  writeFrame(box, { ...place, extX, extY, rot: 0, flipH: false, flipV: false })
}

/** In points. */
const textArtSize = 54

/** A text in one of the looks of `textArtStyles`, in the middle of the slide and as large as itself. */
export function createTextArt(presentation: CPresentation, look: Readonly<CRunProps>): Shape | undefined {
  const { currentSlide: slide } = presentation
  if (!slide) return undefined
  const shape = createShape(textBox, { x: 0, y: 0, width: slide.size.width / 2, height: 1 }, { theme: slide.theme })
  const insert = (): void => {
    addDrawing(slide, shape)
    const text = addTextContent(shape)
    enterText(text, translate('Your text here'))
    const { Unifill, TextOutline } = look
    const request = { Unifill, TextOutline, FontSize: textArtSize }
    applyingToAll(text, () => addToParagraph(text, new CTextPrItem(request)))
    moveToMiddle(slide, shape)
    selectPlaced(drawingsOn(slide), [shape])
  }
  return runAction(presentation, SlideAction.Drawings, insert) ? shape : undefined
}
