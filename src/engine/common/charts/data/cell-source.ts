/** Charts of workbooks and their cells. Importing this is what makes charts follow them. */
import { registerChartDataSource } from '../model/data-source'
import { findChartRange } from './chart-range'
import { buildTemporaryWorkbook } from './data-workbook'
import { followCells } from './followed-cells'
import { settlePastedChart } from './pasted-data'

registerChartDataSource({
  referencesChanged: followCells,
  pasted: settlePastedChart,
  findRange: findChartRange,
  /** In a file, the cells are those of the document. A copy may come to a text or to a slide. */
  createWorkbook: (chart, purpose) => (purpose === 'file' ? undefined : buildTemporaryWorkbook(chart)),
})
