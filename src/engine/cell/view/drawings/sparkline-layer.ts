/** Draws sparklines in their cells, below the drawings. */
import type { Sparkline, SparklineGroup } from '../../model/sparklines/sparkline-group'
import type { Workbook } from '../../model/workbook'
import type { Worksheet } from '../../model/worksheet'
import { registerSheetLayer, SheetLayerLevel } from '../sheet-painting/sheet-layer'
import { rangeArea } from '../sheet/cell-geometry'
import { axisOfGroup } from './sparkline-axis'
import { datesOf, stateOfValues, valuesOf } from './sparkline-values'
import { SparklineView } from './sparkline-view'

/**
 * The group travels with the sparkline because a view needs both: the sparkline has the place and
 * the data reference, while the group has the type, the colours and the axis settings.
 */
interface PlacedSparkline {
  readonly group: Readonly<SparklineGroup>
  readonly sparkline: Readonly<Sparkline>
}

type ByRow = ReadonlyMap<number, readonly PlacedSparkline[]>

/** Sparklines by row, for each list of groups. A sheet has a new list after every change. */
const sparklineRows = new WeakMap<Worksheet['sparklineGroups'], ByRow>()

/**
 * Builds the index once for each list of groups and finds it again by the identity of that list.
 * This relies on edits replacing the list: a list changed in place would keep its old index.
 */
function sparklinesByRow({ sparklineGroups }: Worksheet): ByRow {
  const known = sparklineRows.get(sparklineGroups)
  if (known) return known
  const byRow = new Map<number, PlacedSparkline[]>()
  for (const group of sparklineGroups) {
    for (const sparkline of group.sparklines ?? []) {
      const row = sparkline.location?.r1
      // A sparkline without a location has no cell to be drawn in, so it is not indexed.
      if (row === undefined) continue
      const others = byRow.get(row)
      if (others) others.push({ group, sparkline })
      else byRow.set(row, [{ group, sparkline }])
    }
  }
  sparklineRows.set(sparklineGroups, byRow)
  return byRow
}

/** Views of sparklines, which are kept until the workbook is edited or recalculated. */
const views = new WeakMap<Readonly<Sparkline>, { readonly state: unknown; readonly shown: SparklineView }>()

function viewOf(workbook: Workbook, group: Readonly<SparklineGroup>, sparkline: Readonly<Sparkline>): SparklineView {
  const state = stateOfValues(workbook)
  const known = views.get(sparkline)
  // States are compared by identity, as stateOfValues returns a new object after an edit or a
  // recalculation. An unchanged state means that the values, dates and limits in the view are
  // still valid.
  if (known && known.state === state) return known.shown
  const shown = new SparklineView(group, valuesOf(workbook, group, sparkline), workbook.theme, datesOf(workbook, group))
  // The constructor has already set limits from the sparkline's own values, so the limits from the
  // group must be set after it.
  shown.setAxisLimits(axisOfGroup(workbook, group))
  views.set(sparkline, { state, shown })
  return shown
}

registerSheetLayer({
  level: SheetLayerLevel.Cells,

  // Indexes start at 0, so a sheet without sparklines gives row 0 and column 0, as does a
  // sparkline without a location.
  lastCell({ model: { sparklineGroups } }) {
    const end = { row: 0, column: 0 }
    for (const { location } of sparklineGroups.flatMap(group => group.sparklines ?? [])) {
      end.row = Math.max(end.row, location?.r1 ?? 0)
      end.column = Math.max(end.column, location?.c1 ?? 0)
    }
    return end
  },

  draw(view, pane, context) {
    const { model } = view
    if (model.sparklineGroups.length === 0) return
    const { workbook } = model
    const byRow = sparklinesByRow(model)
    const { r1, r2, c1, c2 } = pane.range
    for (let row = r1; row <= r2; row++) {
      for (const { group, sparkline } of byRow.get(row) ?? []) {
        const cell = sparkline.location
        if (!cell || cell.c1 < c1 || cell.c1 > c2) continue
        // In a merged cell, the chart fills the whole merged area.
        const { left, top, right, bottom } = rangeArea(view, model.getMergedArea(cell.r1, cell.c1) ?? cell, pane)
        const shown = viewOf(workbook, group, sparkline)
        const [width, height] = [right - left, bottom - top]
        // Panes share the cached view, so it needs a new layout before each drawing. With margins
        // of about 0.53 mm on each side, a cell up to about 1.07 mm wide or high gets no chart.
        if (!shown.layout(view.toCanvasX(left, width), top, width, height, 1 / context.millimetresPerPixelX)) continue
        shown.draw(context)
      }
    }
  },
})
