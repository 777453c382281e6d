/** For developers: shapes with text in them. A tap sets the caret, and a text box grows with what is typed. */

import { editContainers } from './container-page'
import { SampleShapes } from './sample-shapes'
import { element } from './text-page'

const page = editContainers(viewPort => new SampleShapes(viewPort))
const view = element('view')
element('zoom').addEventListener('click', () => {
  view.classList.toggle('zoomed')
  page.show()
})
