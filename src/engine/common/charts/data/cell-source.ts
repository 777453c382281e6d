/** Charts and their cells, those of a sheet or of a workbook inside. Importing this is what makes charts follow them. */
import { outermostOf } from '../../drawing/control/command-protocol'
import { registerChartDataSource } from '../model/data-source'
import { findChartRange } from './chart-range'
import { buildTemporaryWorkbook } from './data-workbook'
import { followCells } from './followed-cells'
import { settlePastedChart } from './pasted-data'

registerChartDataSource({
  referencesChanged: followCells,
  pasted: settlePastedChart,
  findRange: findChartRange,
  /** In the file of a workbook, the cells are those of the document. A copy may come to a text or to a slide. */
  createWorkbook(chart, purpose) {
    const isOnSheet = outermostOf(chart).parent?.drawingParentKind === 'sheet'
    return isOnSheet && purpose === 'file' ? undefined : buildTemporaryWorkbook(chart)
  },
})
