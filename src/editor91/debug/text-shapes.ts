/** Developer page with shapes that contain text. A tap sets the caret, and a text box grows with its text. */

import { editContainers } from './container-page'
import { SampleShapes } from './sample-shapes'
import { element } from './text-page'

const page = editContainers(viewPort => new SampleShapes(viewPort))
const view = element('view')
element('zoom').addEventListener('click', () => {
  view.classList.toggle('zoomed')
  page.show()
})
