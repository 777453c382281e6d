/** Developer page with shapes that contain text. A tap sets the caret, and a text box grows with its text. */

import { editContainers } from './support/container-page'
import { SampleShapes } from './sample-files/shapes'
import { element } from './support/text-page'

const page = editContainers(viewPort => new SampleShapes(viewPort))
const view = element('view')
element('zoom').addEventListener('click', () => {
  view.classList.toggle('zoomed')
  page.show()
})
