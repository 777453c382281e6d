import { CacheSource, WorksheetSource } from '../cache/pivot-cache'
import { ElementForm, keptChild, one } from './element-form'

/** XML form of cache sources. Sources outside of worksheets are preserved but never read. */
export const cacheSource = new ElementForm(CacheSource, {
  children: [one('worksheetSource', new ElementForm(WorksheetSource)), keptChild('consolidation'), keptChild('extLst')],
})
