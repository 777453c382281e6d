import { CacheSource, WorksheetSource } from '../cache/pivot-cache'
import { ElementForm, keptChild, one } from './element-form'

/** Sources of other kinds are data: nobody follows where they lead. */
export const cacheSource = new ElementForm(CacheSource, {
  children: [one('worksheetSource', new ElementForm(WorksheetSource)), keptChild('consolidation'), keptChild('extLst')],
})
