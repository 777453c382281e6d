/**
 * Connects charts with their cells, in a sheet or in the chart's own workbook. Charts only follow their cells if this
 * module is imported.
 */
import { readArrayConstant } from '../../../cell/formula/formula-services'
import { currentDataWorkbook } from '../../../cell/model/external/current-data-workbook'
import { c_oZylError } from '../../base/constants/error-ids'
import { outermostOf } from '../../drawing/control/commands/command-protocol'
import { registerChartDataSource } from '../model/data/data-source'
import { findChartRange } from './chart-range'
import { buildTemporaryWorkbook, readOwnWorkbook } from './data-workbook'
import { followCells } from './followed-cells'
import { settlePastedChart } from './pasted-data'
import { parseCategoryReference, parseNameReference, parseValuesReference } from './series-references'
import './whole-tables'

registerChartDataSource({
  referencesChanged: followCells,
  pasted: settlePastedChart,
  findRange: findChartRange,
  parse(text, role) {
    const sheet = currentDataWorkbook()?.activeSheet
    if (!sheet) return { error: c_oZylError.ID.ChartReferenceError }
    if (role === 'values' || role === 'sizes') return parseValuesReference(text, sheet)
    return role === 'categories' ? parseCategoryReference(text, sheet) : parseNameReference(text, sheet)
  },
  readStringConstant(formula) {
    const [only, second] = readArrayConstant(formula.replace(/^=/, '')) ?? []
    return typeof only?.value === 'string' && !second ? only.value : undefined
  },
  readWorkbook: readOwnWorkbook,
  /**
   * A chart in the file of a workbook doesn't need its own workbook, because its cells are in the document. A copied
   * chart does, because it can be pasted into a text or onto a slide.
   */
  createWorkbook(chart, purpose) {
    const isOnSheet = outermostOf(chart).parent?.drawingParentKind === 'sheet'
    return isOnSheet && purpose === 'file' ? undefined : buildTemporaryWorkbook(chart)
  },
})
