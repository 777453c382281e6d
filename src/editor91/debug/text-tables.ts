/** For developers: a table over two pages, in which everything can be tried. */

import { editContainers } from './container-page'
import { SampleTables } from './sample-tables'

editContainers(viewPort => new SampleTables(viewPort))
