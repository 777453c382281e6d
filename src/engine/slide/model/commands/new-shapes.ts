import { translate } from '../../../common/base/translate'
import { moveAside } from '../../../common/drawing/control/commands/pasted-copies'
import { startFreeLine } from '../../../common/drawing/control/commands/drawing-tools'
import { writeFrame } from '../../../common/drawing/control/commands/written-frame'
import type { Shape } from '../../../common/drawing/objects/shape/shape'
import { fitShape } from '../../../common/drawing/control/text/text-commands'
import { ensureTextTarget } from '../../../common/drawing/control/text/text-editing'
import { addTextContent, createShape, getDefaultShapeSize } from '../../../common/drawing/objects/shape/shape-factory'
import { applyingToAll } from '../../../word/blocks/container-selection'
import { addToParagraph, typeTextIn } from '../../../word/blocks/container-typing'
import type { CRunProps } from '../../../word/text/props/run-props'
import { CTextPrItem } from '../../../word/text/run/text-pr-item'
import { runAction } from '../actions'
import { areOverlapping, boxOf } from '../drawing-boxes'
import { placeholderOf } from '../placeholders'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import { addDrawing, type SlidePage } from '../slide-page'
import { selectPlaced } from './place-objects'

/** Name of text boxes in galleries. */
const textBox = 'textRect'

/**
 * Adds a shape in the middle of the page and selects it. Its longer side is half as long as the shorter side of the
 * page. It begins where no earlier one does. A text box gets the cursor, and is below earlier drawings if there is room.
 * Free lines are not added yet, but drawn by the user.
 */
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
    moveAside(box, page.drawings, page.size)
    const shape = createShape(preset, box, { theme: page.theme })
    addDrawing(page, shape)
    const drawings = drawingsOn(page)
    selectPlaced(drawings, [shape])
    if (preset !== textBox) return
    ensureTextTarget(drawings.controller)
    placeTextBox(page, shape)
  })
}

/**
 * Adds an empty text box with the cursor. It is half as wide as the slide, centred, and begins at a third of the
 * slide's height. Must be called within an undo step.
 */
export function addTextBox(presentation: CPresentation): Shape | undefined {
  const { currentPage: page } = presentation
  if (!page) return undefined
  presentation.focus = 'slide'
  const { width, height } = page.size
  const box = { x: width / 4, y: height / 3, width: width / 2, height: getDefaultShapeSize(textBox).height }
  moveAside(box, page.drawings, page.size)
  const shape = createShape(textBox, box, { theme: page.theme })
  addDrawing(page, shape)
  const drawings = drawingsOn(page)
  selectPlaced(drawings, [shape])
  ensureTextTarget(drawings.controller)
  return shape
}

/**
 * Makes a text box as high as its text and moves it to the middle of the page, or below the drawings there if there is
 * room. It can cover placeholders. Must be called within an undo step.
 */
export function placeTextBox(page: SlidePage, box: Shape): void {
  fitShape(drawingsOn(page).controller, box)
  const { width, height } = boxOf(box)
  const [x, middle] = [(page.size.width - width) / 2, Math.max(0, (page.size.height - height) / 2)]
  const others = page.drawings.filter(other => other !== box && !placeholderOf(other)).map(boxOf)
  const findCovered = (y: number) => others.find(other => areOverlapping({ x, y, width, height }, other))
  let free = middle
  for (let covered = findCovered(free); covered; covered = findCovered(free)) free = covered.y + covered.height
  const place = { x, y: free + height > page.size.height ? middle : free, width, height }
  moveAside(place, others, page.size)
  writeFrame(box, { x: place.x, y: place.y, extX: width, extY: height, rot: 0, flipH: false, flipV: false })
}

/** Font size of text art, in points. */
const textArtSize = 54

/** Adds text art in the middle of the slide, as large as its text. `look` is one of the `textArtStyles`. */
export function createTextArt(presentation: CPresentation, look: Readonly<CRunProps>): Shape | undefined {
  const { currentSlide: slide } = presentation
  if (!slide) return undefined
  const shape = createShape(textBox, { x: 0, y: 0, width: slide.size.width / 2, height: 1 }, { theme: slide.theme })
  const insert = (): void => {
    addDrawing(slide, shape)
    const text = addTextContent(shape)
    typeTextIn(text, translate('Your text here'))
    const { Unifill, TextOutline } = look
    const request = { Unifill, TextOutline, FontSize: textArtSize }
    applyingToAll(text, () => addToParagraph(text, new CTextPrItem(request)))
    placeTextBox(slide, shape)
    selectPlaced(drawingsOn(slide), [shape])
  }
  return runAction(presentation, SlideAction.Drawings, insert) ? shape : undefined
}
