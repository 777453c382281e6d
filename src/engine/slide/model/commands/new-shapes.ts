import { fitShape } from '../../../common/drawing/control/text-commands'
import { ensureTextTarget } from '../../../common/drawing/control/text-editing'
import { createShape, getDefaultShapeSize } from '../../../common/drawing/objects/shape-factory'
import { runAction } from '../actions'
import type { CPresentation } from '../presentation'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import { addDrawing } from '../slide-page'
import { selectPlaced } from './place-objects'

/** What galleries call a text box. */
const textBox = 'textRect'

/** Puts a new shape into the middle of the page, half as large as that, and selects it. Text boxes wait for their text. */
export function addShape(presentation: CPresentation, preset: string): boolean {
  const { currentPage: page } = presentation
  if (!page) return false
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
export function addTextBox(presentation: CPresentation): void {
  const { currentPage: page } = presentation
  if (!page) return
  presentation.focus = 'slide'
  const { width, height } = page.size
  const box = { x: width / 4, y: height / 3, width: width / 2, height: getDefaultShapeSize(textBox).height }
  const shape = createShape(textBox, box, { theme: page.theme })
  addDrawing(page, shape)
  const drawings = drawingsOn(page)
  selectPlaced(drawings, [shape])
  ensureTextTarget(drawings.controller)
}
