/**
 * Measures what a finger on a drawing costs: a press among many drawings, and a step of a drag that moves many
 * drawings.
 */
import { createCanvas } from '@napi-rs/canvas'
import { installTestFonts } from '../test/fonts'
import { clearSelection, selectDrawing } from '../src/engine/common/drawing/control/selection/selection'
import { drawOverlay } from '../src/engine/common/drawing/control/overlay'
import { Hand, PlainPage } from '../src/engine/common/drawing/control/plain-page.test-model'
import { shapeWith } from '../src/engine/common/drawing/objects/shape/shapes.test-model'
import { OverlayCanvas } from '../src/engine/common/graphics/overlay-canvas'
import { TrackDrawer } from '../src/engine/common/graphics/track-drawer'
import { measure } from './support/measure'

installTestFonts('gg')

const page = new PlainPage()
/**
 * 50 shapes in a row and 40 rows, with steps of 4 across and 5 down. Shape 51 gets the box [4, 5,
 * 3, 4]. The boxes are one unit smaller than the steps, so they don't overlap.
 */
const shapes = Array.from({ length: 2000 }, (_, i) =>
  shapeWith('', { preset: i % 2 ? 'roundRect' : 'star5', box: [(i % 50) * 4, Math.floor(i / 50) * 5, 3, 4] }, page),
)
page.fill(shapes)

const mouse = new Hand(page)
measure('a tap on a page with 2,000 drawings', round => {
  // Height 102 lies in row 20, whose boxes reach from 100 to 104, and 1.5 is the middle of a box.
  // Round 3 taps at 13.5, inside the box from 12 to 15.
  mouse.press([(round % 50) * 4 + 1.5, 102])
  mouse.release([(round % 50) * 4 + 1.5, 102])
})

// Starts the drag from a known selection, whatever the taps have selected.
clearSelection(page.controller)
// The first 100 shapes fill the two top rows.
for (const shape of shapes.slice(0, 100)) selectDrawing(page.controller, shape, 0)
// Presses in the middle of the first shape, which is selected. No release follows, because the
// moves and the preview below need the drag to go on.
mouse.press([1.5, 2])
measure('a step of a drag with 100 selected shapes', round => mouse.move([1.5 + (round % 90), 40]))

const canvas = createCanvas(800, 800) as unknown as HTMLCanvasElement
/**
 * 800 pixels stand for 200 units of the page, so one unit is 4 pixels.
 */
const drawer = new TrackDrawer(new OverlayCanvas(canvas), () => ({
  left: 0,
  top: 0,
  right: 800,
  bottom: 800,
  width: 200,
  height: 200,
}))
measure('drawing the preview of this drag', () => {
  // The overlay is cleared first, so that the previews of earlier rounds don't pile up.
  drawer.overlay.clearOverlay()
  drawOverlay(page.controller, drawer, 0)
})
