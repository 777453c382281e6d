/** Developer page with editable equations. */

import { editContainers } from './support/container-page'
import { SampleEquations } from './sample-files/equations'

editContainers(viewPort => new SampleEquations(viewPort))
