/** Developer page with texts in separate boxes. */

import { editContainers } from './container-page'
import { SampleContainers } from './sample-containers'

editContainers(viewPort => new SampleContainers(viewPort))
