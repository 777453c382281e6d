import { CellRectangle } from '../../model/cell-rectangle'
import { registerSheetLayer, SheetLayerLevel } from '../sheet-painting/sheet-layer'
import { rangeArea } from '../sheet/cell-geometry'
import { findSearchOf } from './book-search'

const tint = { rgb: 0xffc83d, alpha: 90 } as const
/** Colour of the result that was selected last. */
const currentTint = { rgb: 0xff8c1a, alpha: 120 } as const

/** Colours the cells that a search has found, if the user wants that. They are never coloured in print. */
registerSheetLayer({
  level: SheetLayerLevel.Marks,
  drawOverlay(view, pane, overlay) {
    const search = findSearchOf(view.bookView)
    if (!search?.isHighlighted || search.count === 0) return
    const { model } = view
    const { c1, r1, c2, r2 } = pane.range
    const { currentResult } = search
    for (let row = r1; row <= r2; row++) {
      for (let column = c1; column <= c2; column++) {
        if (!search.hasResult(model, row, column)) continue
        const cells = model.getMergedArea(row, column) ?? new CellRectangle(column, row)
        const { left, top, right, bottom } = rangeArea(view, cells, pane)
        const isCurrent = currentResult?.sheet === model && currentResult.row === row && currentResult.column === column
        const { rgb, alpha } = isCurrent ? currentTint : tint
        overlay.setFillColor(rgb, alpha)
        overlay.fillRect(view.toCanvasX(left, right - left), top, right - left, bottom - top)
      }
    }
  },
})
