/*
 * Gives tables and cells on slides their own `SetShading`, which accepts fills as well as colours.
 * The registered function wraps a table or cell in these classes while a slide script runs, and
 * returns undefined otherwise. Both methods turn their arguments into a shading through
 * `shadingOf` and set it within `change`.
 */
import { solidFillFromRgb } from '../../common/drawing/format/fills'
import { ApiObject, colorPartsOf, registerApiClass } from '../../word/api/api-object'
import { ApiFill } from '../../word/api/fill'
import { change, scriptEditing } from '../../word/api/script-change'
import { ApiTable, ApiTableCell } from '../../word/api/table'
import { cellFields } from '../../word/tables/row-cell-changes'
import { Table } from '../../word/tables/table'
import { CDocTableCell } from '../../word/tables/table-cell'
import { tableFields } from '../../word/tables/table-changes'
import { CDocColor } from '../../word/text/props/doc-color'
import { CShading, ShadingKind } from '../../word/text/props/shading-border-measure'

/**
 * Returns the shading for the arguments of `SetShading`: "clear" with a colour, "nil" for no shading, or a fill.
 * Undefined for anything else, which removes the shading.
 */
function shadingOf([kind, ...color]: readonly unknown[]): CShading | undefined {
  if (kind instanceof ApiFill) return new CShading({ Value: ShadingKind.clear, Unifill: kind.element })
  if (kind === 'nil') return new CShading({ Value: ShadingKind.nil })
  const parts = kind === 'clear' ? colorPartsOf(...color) : undefined
  if (!parts) return undefined
  const [r, g, b] = parts
  // The colour is stored twice, as a plain colour and as a fill: "clear", 255, 0, 0 gives red in
  // both `Color` and `Unifill`.
  const Color = new CDocColor({ r, g, b, Auto: false })
  return new CShading({ Value: ShadingKind.clear, Color, Unifill: solidFillFromRgb(r, g, b) })
}

class ApiSlideTable extends ApiTable {
  SetShading(...shading: readonly unknown[]): void {
    const table = this.element
    change([table], undefined, () => tableFields.Shd.set(table, shadingOf(shading)))
  }
}

class ApiSlideTableCell extends ApiTableCell {
  SetShading(...shading: readonly unknown[]): void {
    const cell = this.element
    // The change is announced for the table that holds the cell. A cell without a table has none
    // to announce.
    change(cell.table ? [cell.table] : [], undefined, () => cellFields.Shd.set(cell, shadingOf(shading)))
  }
}

registerApiClass((element): ApiObject | undefined => {
  if (!(element instanceof Table || element instanceof CDocTableCell) || scriptEditing().kind !== 'slide')
    return undefined
  return element instanceof Table ? new ApiSlideTable(element) : new ApiSlideTableCell(element)
})
