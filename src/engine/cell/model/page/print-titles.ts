import { c_oZylSelectionType } from '../../../common/base/constants/selection-type'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { AbsoluteEdge, CellRectangle } from '../cell-rectangle'
import type { Worksheet } from '../worksheet'

/** Rows and columns that are repeated on every printed page, as references such as "$1:$2" and "$A:$B". */
export interface PrintTitles {
  readonly rows: string | undefined
  readonly columns: string | undefined
}

/**
 * Returns the print titles of a sheet, which are stored in its defined name "Print_Titles". If it contains several
 * ranges of rows or of columns, the last one is used.
 */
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
