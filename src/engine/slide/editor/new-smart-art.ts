/*
 * Creates a diagram by its id and puts it on a slide as one action. The final frame is worked out
 * before the diagram exists, because `createSmartArt` needs it together with the colours of the
 * page.
 */
import '../../common/binary/smart-art/frame-content'
import { createSmartArt } from '../../common/SmartArts/gallery/create-smart-art'
import { writeFrame } from '../../common/drawing/control/commands/written-frame'
import { runAction } from '../model/actions'
import {
  findFreePlaceholder,
  moveBesideEarlier,
  placeObject,
  selectPlaced,
  vacatePlaceholder,
} from '../model/commands/place-objects'
import { fitInto } from '../model/place-in-box'
import type { CPresentation } from '../model/presentation'
import { SlideAction } from '../model/slide-dfh'
import { drawingsOn } from '../model/slide-drawings'

/**
 * Inserts a diagram into an empty placeholder, or else in the middle of the slide, over two thirds of its width and beside
 * earlier diagrams there.
 */
export function insertSmartArt(presentation: CPresentation, id: number): boolean {
  const { editedPage, currentPage } = presentation
  // While notes are edited, the diagram goes onto their slide.
  const page = editedPage?.drawingParentKind === 'notes' ? currentPage : editedPage
  if (!page) return false
  return runAction(presentation, SlideAction.Drawings, () => {
    presentation.focus = 'slide'
    const placeholder = findFreePlaceholder(page, 'diagram')
    const place = placeholder ? vacatePlaceholder(page, placeholder) : { box: { x: 0, y: 0, ...page.size } }
    const width = (page.size.width * 2) / 3
    // On a page 270 wide, a free diagram is 180 wide and 120 high before it is fitted in. In a
    // placeholder, it takes the whole box instead.
    const frame = placeholder ? place.box : fitInto(place.box, { width, height: (width * 2) / 3 }, false)
    const diagram = createSmartArt(id, frame, page.colorContext)
    if (!diagram) return
    placeObject(page, diagram, place)
    const { x, y, width: extX, height: extY } = frame
    writeFrame(diagram, { x, y, extX, extY, rot: 0, flipH: false, flipV: false })
    // Moving applies to free diagrams only, as one in a placeholder keeps its box.
    if (!placeholder) moveBesideEarlier(page, [diagram])
    selectPlaced(drawingsOn(page), [diagram])
  })
}
