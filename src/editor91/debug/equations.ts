/** For developers: equations that can be edited. */

import { editContainers } from './container-page'
import { SampleEquations } from './sample-equations'

editContainers(viewPort => new SampleEquations(viewPort))
