import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** The rows and columns that every printed page repeats, as references: "$1:$2" and "$A:$B". */
export interface PrintTitles {
  readonly rows: string | undefined
  readonly columns: string | undefined
}

/** They are what the sheet's own name "Print_Titles" says. Of several of a kind the last counts. */
export function getPrintTitles(sheet: Worksheet): PrintTitles {
  const name = sheet.workbook.dependencyGraph.names.findIn('Print_Titles', sheet.id)
  const ranges = name ? getRangesOfReference(name.reference, sheet).filter(range => range.sheet === sheet) : []
  const lastOf = (kind: number): string | undefined => {
    const found = ranges.findLast(range => range.kind === kind)?.rectangle
    return found && absoluteText(found)
  }
  return { rows: lastOf(c_oZylSelectionType.RangeRow), columns: lastOf(c_oZylSelectionType.RangeCol) }
}

function absoluteText({ c1, r1, c2, r2 }: CellRectangle): string {
  const { C1, R1, C2, R2 } = AbsoluteEdge
  return new CellRectangle(c1, r1, c2, r2, C1 + R1 + C2 + R2).toA1()
}
