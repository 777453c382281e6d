/** Developer page with a table on two pages, for trying all commands for tables. */

import { editContainers } from './container-page'
import { SampleTables } from './sample-tables'

editContainers(viewPort => new SampleTables(viewPort))
