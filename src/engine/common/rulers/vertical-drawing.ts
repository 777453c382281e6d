/*
 * Paints the vertical ruler from a state that it only reads: first the paper and the scale, then,
 * for a table, a handle on each row border, which has to come last to lie on top.
 */
import { editorSkin } from '../graphics/editor-skin'
import { rowBorder } from '../page/table-border-drag'
import { RULER_OBJECT_TYPE_FOOTER, RULER_OBJECT_TYPE_HEADER, RULER_OBJECT_TYPE_TABLE } from './ruler-kinds'
import type { RulerUnit } from './ruler-marks'
import { drawMarks, drawPaper, fillAlong, outlineAlong, type RulerPaper } from './ruler-scale'
import type { RulerState } from './ruler-target'

/** The borders of tables, in mm of the page. */
const borderWidth = 1.6

export function drawVerticalRuler(paper: RulerPaper, state: RulerState, unit: RulerUnit): void {
  const { context: shown, height, edges } = state
  const isHeader = shown.kind === RULER_OBJECT_TYPE_HEADER || shown.kind === RULER_OBJECT_TYPE_FOOTER
  // A header or footer brings its own edges, which replace the page margins here.
  const { top, bottom } = isHeader ? shown.edges : edges
  drawPaper(paper, height, [top, bottom])
  drawMarks(paper, height, top, unit)
  if (shown.kind !== RULER_OBJECT_TYPE_TABLE) return
  // Rows have one border more than their number: 3 rows give the indexes 0 to 3.
  for (let i = 0; i <= shown.table.rows.length; i++) {
    const border = rowBorder(shown.table, i)
    const { colors } = editorSkin
    // Centred on the border: one at 50 mm is filled from 49.2 to 50.8.
    fillAlong(paper, border - borderWidth / 2, border + borderWidth / 2, colors['canvas-ruler-background'])
    outlineAlong(paper, border - borderWidth / 2, border + borderWidth / 2, colors['canvas-ruler-handle-border'])
  }
}
