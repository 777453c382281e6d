/** Developer page with texts in separate boxes. */

import { editContainers } from './support/container-page'
import { SampleContainers } from './sample-files/containers'

editContainers(viewPort => new SampleContainers(viewPort))
