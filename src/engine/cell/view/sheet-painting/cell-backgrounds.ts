/** Draws the fills of cells, and grid lines between cells without a fill. */
import { getViewSetting } from '../../model/sheet-settings'
import { viewSettings } from '../sheet/view-settings'
import { CellMark, type GridArea } from './grid-area'
import type { GradientFill, ShownFill } from './shown-format'

/**
 * Paints the sheet's background over the whole area first, then the fills of single cells, then
 * those of merged areas. Whatever must show above the fills, such as grid lines, has to be drawn
 * afterwards.
 */
export function drawBackgrounds(area: GridArea): void {
  const { columns, rows, xs, ys, cells, marks, merges, context } = area
  context.setFillColor(viewSettings().cellBackground)
  // `xs` and `ys` have one entry more than there are columns and rows, so they have a first and
  // last entry even in an empty area.
  area.fillRect(xs[0]!, ys[0]!, xs.at(-1)!, ys.at(-1)!)
  for (let row = 0, index = 0; row < rows.length; row++) {
    for (let column = 0; column < columns.length;) {
      const { fill } = cells[index]!
      let end = column + 1
      // Covered cells are left to the loop over the merges, which fills the merged area in one go.
      if (fill && !(marks[index]! & CellMark.Covered)) {
        // Adjacent cells of the same colour are drawn as one rectangle.
        while (
          end < columns.length &&
          !(marks[index + end - column]! & CellMark.Covered) &&
          isSameSolid(fill, cells[index + end - column]!.fill)
        ) {
          // `index` stays at the first cell of the run meanwhile, so `index + end - column` is the
          // cell at `end`: from column 2 with index 12, an `end` of 3 means cell 13.
          end++
        }
        fillBox(area, fill, xs[column]!, ys[row]!, xs[end]!, ys[row + 1]!)
      }
      // The index has to advance by as many cells as the column does, or later cells would get the
      // fills of others.
      index += end - column
      column = end
    }
  }
  // The box comes from the whole merged range, so a gradient keeps its course when part of the
  // range is outside the area.
  for (const { cell, range } of merges) {
    if (cell.fill) fillBox(area, cell.fill, ...boxOf(area, range))
  }
}

/** Returns the edges of a whole range, even if it extends beyond the area. */
export function boxOf(
  { view, offsetX, offsetY }: GridArea,
  range: { readonly c1: number; readonly r1: number; readonly c2: number; readonly r2: number },
): [left: number, top: number, right: number, bottom: number] {
  return [
    view.columnLeft(range.c1) - offsetX,
    view.rowTop(range.r1) - offsetY,
    view.columnLeft(range.c2 + 1) - offsetX,
    view.rowTop(range.r2 + 1) - offsetY,
  ]
}

/**
 * Whether a run may go on into the next cell. A gradient may not, even if both cells share the
 * object, since it starts anew in each cell. A hatch goes on only if the object is the same.
 */
function isSameSolid(one: ShownFill, other: ShownFill | undefined): boolean {
  return one === other
    ? one.kind !== 'gradient'
    : one.kind === 'solid' && other?.kind === 'solid' && one.color === other.color
}

function fillBox(area: GridArea, fill: ShownFill, left: number, top: number, right: number, bottom: number): void {
  const { context } = area
  if (fill.kind === 'solid') {
    context.setFillColor(fill.color)
    area.fillRect(left, top, right, bottom)
  } else if (fill.kind === 'hatch') {
    context.fillHatch(fill.pattern, fill, area.canvasX(left, right), top, right - left, bottom - top)
  } else {
    fillGradient(area, fill, left, top, right, bottom)
  }
}

// Gradients, drawn in steps that are too small to be seen

const gradientSteps = 48

function fillGradient(
  area: GridArea,
  fill: GradientFill,
  left: number,
  top: number,
  right: number,
  bottom: number,
): void {
  const { context } = area
  const x = area.canvasX(left, right)
  const width = right - left
  const height = bottom - top
  // Stripes at an angle reach far beyond the box; the clip cuts them off and must be lifted again
  // by `restore`.
  context.clip(x, top, width, height)
  if (fill.degree === undefined) fillInwards(area, fill, x, top, width, height)
  else fillAcross(area, fill, fill.degree, x, top, width, height)
  context.restore()
}

/** Draws nested rectangles from the outside to the inner one. */
function fillInwards(
  { context }: GridArea,
  fill: GradientFill,
  x: number,
  y: number,
  width: number,
  height: number,
): void {
  // The edges are shares of the box, each measured from its own side.
  const { left, top, right, bottom } = fill.inner
  for (let step = 0; step <= gradientSteps; step++) {
    const share = step / gradientSteps
    context.setFillColor(colorAt(fill, share))
    // The limit of 1 keeps the width from going below zero. With `left` and `right` at 0.25, a box
    // 100 wide is down to 75 halfway, beginning at 12.5, and to 50 at the end, beginning at 25.
    const innerWidth = width * (1 - share * Math.min(1, left + right))
    const innerHeight = height * (1 - share * Math.min(1, top + bottom))
    context.fillRect(x + width * left * share, y + height * top * share, innerWidth, innerHeight)
  }
}

/** Draws stripes at right angles to the gradient's direction. */
function fillAcross(
  { context }: GridArea,
  fill: GradientFill,
  degree: number,
  x: number,
  y: number,
  width: number,
  height: number,
): void {
  const radians = (degree * Math.PI) / 180
  const [cos, sin] = [Math.cos(radians), Math.sin(radians)]
  // The extent of the box along the gradient: a box of 100 by 20 gives 100 at 0 degrees and 20 at
  // 90.
  const length = Math.abs(width * cos) + Math.abs(height * sin)
  // More than the box's diagonal, so the stripes cover it at whatever angle.
  const across = width + height
  const center = { x: x + width / 2, y: y + height / 2 }
  // Turns a distance along the gradient and one to its side, both from the centre of the box, into
  // a point on the canvas.
  const at = (along: number, side: number) => ({
    x: center.x + along * cos - side * sin,
    y: center.y + along * sin + side * cos,
  })
  for (let step = 0; step < gradientSteps; step++) {
    // Each stripe has the colour of its middle, hence the half step.
    context.setFillColor(colorAt(fill, (step + 0.5) / gradientSteps))
    // Each stripe extends to the end of the gradient, so that there is no gap between two stripes.
    const from = (step / gradientSteps - 0.5) * length - (step === 0 ? 1 : 0)
    const to = length / 2 + 1
    context.fillPolygon([at(from, -across), at(to, -across), at(to, across), at(from, across)])
  }
}

/**
 * Needs at least one stop, in ascending order of position. Before the first stop and after the
 * last, `before` and `after` are the same stop, so its colour is returned unchanged.
 */
function colorAt({ stops }: GradientFill, position: number): number {
  const next = stops.findIndex(stop => stop.position >= position)
  const after = stops[next] ?? stops.at(-1)!
  const before = stops[next - 1] ?? after
  const distance = after.position - before.position
  const share = distance > 0 ? (position - before.position) / distance : 0
  // Mixes one byte of the colour and puts it back in its place. Halfway from 0xff0000 to 0x0000ff,
  // the high and low bytes both round to 128, which gives 0x800080.
  const mix = (shift: number): number => {
    const from = (before.color >> shift) & 0xff
    return Math.round(from + (((after.color >> shift) & 0xff) - from) * share) << shift
  }
  return mix(16) | mix(8) | mix(0)
}

// Grid lines

/**
 * Draws a line at the end and at the bottom of each cell. It is one device pixel thick on a screen, and half a pixel on
 * paper. There are no lines under borders, around fills or across texts.
 */
export function drawGridLines(area: GridArea, isShown = getViewSetting(area.view.model, 'showGridLines')): void {
  if (!isShown) return
  const { columns, rows, xs, ys, cells, marks, context } = area
  const width = columns.length
  const thickness = context.hasWholePixels ? 1 : 0.5
  context.setFillColor(viewSettings().gridLine)
  for (let row = 0; row < rows.length; row++) {
    const bottom = ys[row + 1]!
    // The column where the current run of lines began, or -1 if none is open.
    let start = -1
    // One step beyond the last column has no line and so closes a run that reaches the edge.
    for (let column = 0; column <= width; column++) {
      // The line is left out for a fill or a border on either side of it, so the cell below, at
      // `index + width`, counts too.
      const index = row * width + column
      const hasLine =
        column < width &&
        !(marks[index]! & (CellMark.Filled | CellMark.OpenBottom)) &&
        !(cells[index]!.bottom ?? cells[index + width]?.top) &&
        !(row + 1 < rows.length && marks[index + width]! & CellMark.Filled)
      if (hasLine && start < 0) start = column
      if (!hasLine && start >= 0) {
        // Columns 0 to 2 with lines and 3 without give one rectangle from `xs[0]` to `xs[3]`, on
        // the last pixels inside the row.
        area.fillRect(xs[start]!, bottom - thickness, xs[column]!, bottom)
        start = -1
      }
    }
  }
  for (let column = 0; column < width; column++) {
    const end = xs[column + 1]!
    let start = -1
    for (let row = 0; row <= rows.length; row++) {
      // The next cell may be read only if there is another column: behind the last one, `index +
      // 1` is the first cell of the next row.
      const index = row * width + column
      const hasLine =
        row < rows.length &&
        !(marks[index]! & (CellMark.Filled | CellMark.OpenEnd)) &&
        !(cells[index]!.end ?? (column + 1 < width ? cells[index + 1]!.start : undefined)) &&
        !(column + 1 < width && marks[index + 1]! & CellMark.Filled)
      if (hasLine && start < 0) start = row
      if (!hasLine && start >= 0) {
        area.fillRect(end - thickness, ys[start]!, end, ys[row]!)
        start = -1
      }
    }
  }
}
