import { repairGrid, repairVMerge } from '../../../word/tables/table-repair'
import { addDefaultStyles } from '../../../word/text/styles/default-styles'
import type { DocyReadState } from './read-state'

/** Brings into order what files get wrong, when everything is read. */
export function finishLoading({ document, tables, isPaste }: DocyReadState): void {
  if (!isPaste) addDefaultStyles(document.styles)
  for (const table of tables) {
    repairVMerge(table)
    repairGrid(table)
  }
}
