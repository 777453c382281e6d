/** Outlines the cells that a selected chart shows. Numbers, names and categories have different colours. */
import { sheetOf } from '../../../common/charts/data/followed-cells'
import type { CChartDrawing } from '../../../common/charts/model/chart-drawing'
import { type ReferenceRole, referencesOf } from '../../../common/charts/model/data/chart-references'
import { findSelectedChart } from '../../../common/editor/chart-commands'
import { getRangesOfReference } from '../../formula/text/reference-text'
import { CellRectangle } from '../../model/cell-rectangle'
import type { Range } from '../../model/range/range'
import type { Worksheet } from '../../model/worksheet'
import { formulaRangeColors } from '../sheet/view-settings'
import { outlineInPane, OutlinePart } from '../sheet-painting/range-outlines'
import { registerSheetLayer, SheetLayerLevel } from '../sheet-painting/sheet-layer'
import { SheetDrawingArea } from './sheet-drawing-area'
import { findDrawingObjects } from './sheet-drawing-objects'

/**
 * Index into `formulaRangeColors` for each role. `values` and `sizes` share index 0, so their
 * cells are collected together and have to form one block together. Roles without an entry are
 * left out by `getChartMarks`.
 */
const colorIndexes: ReadonlyMap<ReferenceRole, number> = new Map([
  ['values', 0],
  ['sizes', 0],
  ['name', 1],
  ['categories', 2],
])

interface ChartMark {
  readonly range: CellRectangle
  readonly colorIndex: number
}

/**
 * Result of the last call for a chart, with the reference texts and the sheet it was computed
 * from. It is reused only while both are unchanged.
 */
interface KnownMarks {
  readonly texts: string
  readonly sheet: Worksheet
  readonly marks: readonly ChartMark[]
}

const known = new WeakMap<CChartDrawing, KnownMarks>()

/**
 * Returns the outlines for a chart. Cells of one kind are only outlined if they form a single block, because many small
 * frames would not be helpful.
 */
export function getChartMarks(chart: CChartDrawing): readonly ChartMark[] {
  const sheet = sheetOf(chart)
  if (!sheet) return []
  const references = referencesOf(chart).filter(({ role }) => colorIndexes.has(role))
  const texts = references.map(({ text }) => text).join()
  const before = known.get(chart)
  if (before?.texts === texts && before.sheet === sheet) return before.marks
  // Ranges are collected by colour rather than by reference, so the values of several series can
  // merge into one outline.
  const cells = new Map<number, Range[]>()
  for (const { role, text } of references) {
    const index = colorIndexes.get(role) ?? 0
    cells.set(index, [...(cells.get(index) ?? []), ...getRangesOfReference(text, sheet)])
  }
  const marks = [...cells].flatMap(([colorIndex, ranges]): readonly ChartMark[] => {
    const range = blockOf(ranges, sheet)
    return range ? [{ range, colorIndex }] : []
  })
  known.set(chart, { texts, sheet, marks })
  return marks
}

/** Returns the block that the ranges form. Undefined if they are on another sheet or don't fill a rectangle. */
function blockOf(ranges: readonly Range[], sheet: Worksheet): CellRectangle | undefined {
  // Without ranges, `Math.min` and `Math.max` below would return infinite corners.
  if (ranges.length === 0 || ranges.some(range => range.sheet !== sheet)) return undefined
  // Equal ranges count once. If three series share the categories A2:A5, their area must be 4
  // cells and not 12, or the comparison below would fail.
  const all = [...new Map(ranges.map(({ rectangle }) => [rectangle.toA1(), rectangle])).values()]
  const block = new CellRectangle(
    Math.min(...all.map(({ c1 }) => c1)),
    Math.min(...all.map(({ r1 }) => r1)),
    Math.max(...all.map(({ c2 }) => c2)),
    Math.max(...all.map(({ r2 }) => r2)),
  )
  // The block is the bounding box, and it counts as filled if the areas add up to its own. B2:B5
  // and C2:C5 give 4 + 4 = 8, which equals 2 × 4, so B2:C5 is outlined. B2:B5 and D2:D5 also give
  // 8, but their box has 3 × 4 = 12 cells, so there is no outline.
  const filled = all.reduce((sum, { width, height }) => sum + width * height, 0)
  return filled === block.width * block.height ? block : undefined
}

registerSheetLayer({
  level: SheetLayerLevel.Cells,
  drawOverlay(view, pane, overlay) {
    const chart = findSelectedChart(findDrawingObjects(view)?.controller)
    // The ranges belong to the sheet with the chart's data, so they are only outlined in a view of
    // that sheet.
    if (!chart || sheetOf(chart) !== view.model) return
    for (const { range, colorIndex } of getChartMarks(chart)) {
      const color = formulaRangeColors[colorIndex] ?? 0
      if (pane.range.intersects(range)) outlineInPane(view, pane, overlay, range, OutlinePart.Selection, color)
    }
    // The outlines are erased where they would cover the chart.
    const { left, top, right, bottom } = chart.bounds
    // The corners are converted for this pane, and the area is cleared after the loop, because
    // outlines drawn later would cover the chart again.
    const area = new SheetDrawingArea(view, pane)
    const [from, to] = [area.toCanvas({ x: left, y: top }), area.toCanvas({ x: right, y: bottom })]
    overlay.clearRect(from.x, from.y, to.x - from.x, to.y - from.y)
  },
})
