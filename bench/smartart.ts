/** Measures the layout of a diagram with 50 boxes, and typing a letter into it. */
import { installTestFonts } from '../test/fonts'
import { startTextEditOfSelection } from '../src/engine/common/drawing/control/text/text-editing'
import { typeText } from '../src/engine/common/drawing/control/text/text-commands'
import { PlainPage } from '../src/engine/common/drawing/control/plain-page.test-model'
import { selectMember } from '../src/engine/common/drawing/control/selection/selection'
import { layOutDiagram } from '../src/engine/common/SmartArts/layout/run'
import { createSmartArt } from '../src/engine/common/SmartArts/gallery/create-smart-art'
import { textOfPoint } from '../src/engine/common/SmartArts/text-of-points'
import { measure } from './support/measure'

// The fonts have to be there before the first diagram is created, because its layout depends on
// the size of the texts.
installTestFonts('gg')
const page = new PlainPage()
const size = { width: 240, height: 160 }

const create = () =>
  createSmartArt(
    0,
    size,
    page.colorContext,
    Array.from({ length: 50 }, (_, index) => ({ text: textOfPoint(`Person number ${index}`) })),
  )
measure('a diagram with 50 boxes created', create, 15)
const diagram = create()
// The creation may give no diagram. Stopping here keeps the steps below from working on nothing.
if (!diagram) throw new Error('There is no such layout')
// The same diagram is laid out again in each pass, so the difference from the time above is the
// cost of creating it.
measure('only its layout', () => void layOutDiagram(diagram.art, size), 15)
page.fill([diagram])
// The order matters: the diagram must be on the page before a box can be selected, and editing
// starts in the selected box.
selectMember(page.controller, diagram, diagram.allDrawings[7]!, 0)
startTextEditOfSelection(page.controller)
// The letters stay, so the text of this box grows from pass to pass.
measure('a letter typed into one of 50 boxes', () => void typeText(page.controller, 'a', 1), 15)
