/** For developers: texts in boxes of their own. */

import { editContainers } from './container-page'
import { SampleContainers } from './sample-containers'

editContainers(viewPort => new SampleContainers(viewPort))
