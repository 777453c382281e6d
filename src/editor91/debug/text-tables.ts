/** Developer page with a table on two pages, for trying all commands for tables. */

import { editContainers } from './support/container-page'
import { SampleTables } from './sample-files/tables'

editContainers(viewPort => new SampleTables(viewPort))
