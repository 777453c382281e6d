/**
 * Everything that registers itself with the model, a line each: kinds of changes, function libraries, what follows moved
 * cells. Only who creates documents imports this: command object, file formats, tests.
 */
import './cells/cell-formula'
import './history/kinds/cell-kinds'
import './history/kinds/element-kinds'
import './history/kinds/formula-kinds'
import './history/kinds/range-kinds'
import './history/kinds/sheet-kinds'
import './history/kinds/workbook-kinds'
import './cell-watches'
import './frozen-cell'
import './page-breaks'
// Puts tables right before their headers are written.
import './tables/table-registry'
import './sheet-loading'
import './range/range-hyperlinks'
import './comments/comment-followers'
import './external/external-reference'
import './structure/area-followers'
import './tables/table-followers'
import './tables/table-headers'
import './tables/table-look'
import '../formula/functions/information'
import '../formula/functions/logical'
