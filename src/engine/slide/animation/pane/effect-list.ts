/*
 * Paints the effects onto a canvas as rows, with names on the left and time bars on the right, and
 * finds the row at a vertical position. Painting and lookup share one fixed row height and the
 * same scroll offset, so they have to change together. Bars are computed in px of the ruler and
 * shifted right by the name column. Marks that span several rows come after the row loop, because
 * a selected row's background would otherwise cover them. All state is passed in, so a repaint
 * needs only the rows, the ruler and a `ListState`.
 */
import { millimetresPerPixel } from '../../../common/base/constants/units'
import { editorSkin } from '../../../common/graphics/editor-skin'
import { edgesOf, endMarkWidth, isEndless, type BarTimes } from './effect-bar'
import type { EffectRow } from './effect-row'
import type { TimeRuler } from './time-ruler'

export const rowHeight = Math.round(7 / millimetresPerPixel)
export const nameWidth = Math.round(45 / millimetresPerPixel)
const labelWidth = 20
const barMargin = 5
const markerSize = 4
const once = 1000

/** What the list shows in addition to its rows. */
export interface ListState {
  /**
   * Holds effect ids, not row indexes.
   */
  readonly selected: ReadonlySet<number>
  /**
   * Distance in px by which the rows are moved up.
   */
  readonly scroll: number
  /** The dragged bar with the times that it would get. */
  readonly dragged: { readonly id: number; readonly times: BarTimes } | undefined
  /** Index of the row before which the dragged effects would be inserted. */
  readonly drop: number | undefined
}

export function rowAt(rows: readonly EffectRow[], y: number, scroll: number): EffectRow | undefined {
  // The index is not checked, so a position above the first row or below the last one gives
  // undefined. With `scroll` equal to one row height, y = 0 gives the row at index 1.
  return rows[Math.floor((y + scroll) / rowHeight)]
}

export function drawEffectList(
  context: CanvasRenderingContext2D,
  rows: readonly EffectRow[],
  ruler: TimeRuler,
  { selected, scroll, dragged, drop }: ListState,
): void {
  const { colors } = editorSkin
  const width = nameWidth + ruler.width
  rows.forEach((row, index) => {
    const top = index * rowHeight - scroll
    // The border takes the first pixel of the row, and the selection below starts one pixel lower
    // so that it does not paint over it.
    if (row.isFirst) drawLine(context, colors['canvas-cell-border'], [0, top], [width, top])
    if (selected.has(row.id)) {
      context.fillStyle = colors['canvas-cell-title-background-selected']
      context.fillRect(0, top + 1, width, rowHeight - 1)
    }
    drawName(context, row, top)
    // During a drag only the painted times change, while the row keeps its own.
    drawBar(context, dragged?.id === row.id ? dragged.times : row.times, ruler, top)
  })
  drawGroupStartLines(context, rows, ruler, { selected, scroll })
  // Zero is a valid index here, as it is a valid play head position below, so both are compared
  // with undefined.
  if (drop !== undefined) drawDropMarker(context, drop * rowHeight - scroll, width)
  if (ruler.playHead !== undefined) {
    const x = nameWidth + ruler.playHead
    drawLine(context, colors.guide, [x, 0], [x, context.canvas.height])
  }
}

function drawLine(
  context: CanvasRenderingContext2D,
  color: string,
  [fromX, fromY]: readonly [number, number],
  [toX, toY]: readonly [number, number],
): void {
  context.strokeStyle = color
  context.beginPath()
  // Half a pixel is added so that a line of width 1 fills one row or column of layout pixels
  // instead of straddling two. For example, 12.3 becomes 12.5 and covers 12 to 13.
  context.moveTo(Math.round(fromX) + 0.5, Math.round(fromY) + 0.5)
  context.lineTo(Math.round(toX) + 0.5, Math.round(toY) + 0.5)
  context.stroke()
}

function drawName(context: CanvasRenderingContext2D, { label, isFirst, name }: EffectRow, top: number): void {
  context.save()
  context.beginPath()
  context.rect(0, top, nameWidth - barMargin, rowHeight)
  // Cuts long names off before the bars begin. The clip lasts until `restore`, so leaving that out
  // would also cut off everything painted later.
  context.clip()
  context.fillStyle = editorSkin.colors['canvas-high-contrast']
  context.textAlign = 'left'
  if (isFirst) context.fillText(label, barMargin, top + rowHeight / 2)
  // This y centres the text only if `textBaseline` is 'middle', which `PanePanel.draw` sets before
  // it calls its painter.
  context.fillText(name, labelWidth, top + rowHeight / 2)
  context.restore()
}

function drawBar(context: CanvasRenderingContext2D, times: BarTimes, ruler: TimeRuler, top: number): void {
  const { colors } = editorSkin
  const { left, right } = edgesOf(times, ruler)
  const [y, height] = [top + barMargin, rowHeight - 2 * barMargin]
  context.save()
  context.beginPath()
  context.rect(nameWidth, top, ruler.width, rowHeight)
  // Keeps a bar that is scrolled partly out of view from covering the names. The clip is set
  // before the translation, so its rectangle still counts from the left edge of the panel.
  context.clip()
  context.translate(nameWidth, 0)
  context.fillStyle = colors['canvas-scroll-thumb-hover']
  context.strokeStyle = colors['canvas-ruler-mark']
  context.fillRect(left, y, right - left, height)
  context.strokeRect(left, y, right - left, height)
  const pass = ruler.toPixels(times.length)
  // A finite bar with `repeat` 3000 has 3 passes and gets borders 1 and 2. An endless bar has as
  // many as fit up to the ruler's edge. For a length of 0 that number is infinite, and only the
  // condition `pass > 1` ends the loop.
  const passes = isEndless(times) ? (right - left) / pass : times.repeat / once
  // Borders less than a pixel apart are not drawn.
  for (let border = 1; pass > 1 && border < passes; border++) {
    drawLine(context, colors['canvas-ruler-mark'], [left + border * pass, y], [left + border * pass, y + height])
  }
  // The arrow is as wide as the zone in which `hitTestEffectBar` reports the right edge, apart
  // from its tolerance.
  if (isEndless(times)) {
    context.fillStyle = colors['canvas-ruler-mark']
    context.beginPath()
    context.moveTo(right - endMarkWidth, y)
    context.lineTo(right, y + height / 2)
    context.lineTo(right - endMarkWidth, y + height)
    context.fill()
  }
  context.restore()
}

/** Draws lines where the groups of a click begin, while one of its effects is selected. */
function drawGroupStartLines(
  context: CanvasRenderingContext2D,
  rows: readonly EffectRow[],
  ruler: TimeRuler,
  { selected, scroll }: Pick<ListState, 'selected' | 'scroll'>,
): void {
  // Each round handles the rows of one click, from `first` up to but not including `end`. If
  // `isFirst` is true, false, false, true, the rounds cover rows 0 to 2 and then row 3. Past the
  // last row the lookup gives undefined, which ends the inner loop.
  for (let first = 0, end = 1; first < rows.length; first = end, end = first + 1) {
    while (rows[end]?.isFirst === false) end++
    if (!rows.slice(first, end).some(({ id }) => selected.has(id))) continue
    for (let index = first; index < end - 1; index++) {
      const x = ruler.placeOf(rows[index]?.times.earliest ?? 0)
      if (x < 0 || x > ruler.width) continue
      // The line covers the row and its neighbours within the click. For rows 0 to 2, index 0
      // gives rows 0 to 1 and index 1 gives rows 0 to 2.
      const [top, bottom] = [Math.max(first, index - 1), Math.min(end, index + 2)]
      const color = editorSkin.colors['canvas-ruler-border']
      drawLine(context, color, [nameWidth + x, top * rowHeight - scroll], [nameWidth + x, bottom * rowHeight - scroll])
    }
  }
}

function drawDropMarker(context: CanvasRenderingContext2D, y: number, width: number): void {
  context.fillStyle = editorSkin.colors['canvas-high-contrast']
  context.beginPath()
  context.moveTo(markerSize, y)
  context.lineTo(0, y - markerSize)
  context.lineTo(0, y + markerSize)
  context.lineTo(markerSize, y)
  context.lineTo(width - markerSize, y)
  context.lineTo(width, y - markerSize)
  context.lineTo(width, y + markerSize)
  context.lineTo(width - markerSize, y)
  context.fill()
  // The path above joins both triangles by a segment without area, which a fill does not show, so
  // the line is stroked separately.
  drawLine(context, editorSkin.colors['canvas-high-contrast'], [markerSize, y], [width - markerSize, y])
}
