/** Developer page with editable equations. */

import { editContainers } from './container-page'
import { SampleEquations } from './sample-equations'

editContainers(viewPort => new SampleEquations(viewPort))
