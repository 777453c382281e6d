/**
 * Converts an outline to a raster. Every edge adds its exact signed area to the pixel cells that it crosses. The
 * running sum of a row is then the covered part of each pixel. Only additions, products and square roots are used, so
 * that the same outline gives the same bytes everywhere.
 */
import { OutlineVerb, type GlyphOutline, type OutlineMatrix } from './glyph-outline'

/** Largest width and height of a raster, in pixels. Larger glyphs are filled as a path. */
export const MaxRasterSide = 500

export interface GlyphRaster {
  readonly width: number
  readonly height: number
  /** Distance from the pen to the left edge, in pixels to the right. */
  readonly left: number
  /** Distance from the pen to the top edge, in pixels upwards. */
  readonly top: number
  /** Covered part of each pixel, from 0 to 255, row by row from the top. */
  readonly coverage: Uint8Array
}

const emptyRaster: GlyphRaster = { width: 0, height: 0, left: 0, top: 0, coverage: new Uint8Array(0) }

/**
 * Rasterises an outline. `matrix` maps font units to pixels. Returns undefined if the raster would be larger than
 * `MaxRasterSide`. The raster of an outline without ink has no size.
 */
export function rasterizeOutline(outline: GlyphOutline, matrix: OutlineMatrix): GlyphRaster | undefined {
  const { points } = outline
  const count = points.length
  if (count === 0) return emptyRaster
  if (placed.length < count) placed = new Float64Array(count * 2)
  let left = Infinity
  let right = -Infinity
  let top = Infinity
  let bottom = -Infinity
  for (let i = 0; i < count; i += 2) {
    const px = points[i]!
    const py = points[i + 1]!
    const x = matrix.xx * px + matrix.xy * py
    const y = -(matrix.yx * px + matrix.yy * py)
    placed[i] = x
    placed[i + 1] = y
    if (x < left) left = x
    if (x > right) right = x
    if (y < top) top = y
    if (y > bottom) bottom = y
  }
  left = Math.floor(left)
  top = Math.floor(top)
  const width = Math.ceil(right) - left
  const height = Math.ceil(bottom) - top
  if (width <= 0 || height <= 0) return emptyRaster
  // This form of the condition also rejects NaN.
  if (!(width <= MaxRasterSide && height <= MaxRasterSide)) return undefined

  // Each row has an additional cell for the area that the last pixel passes on to its right.
  stride = width + 1
  const cellCount = stride * height
  if (cells.length < cellCount) cells = new Float32Array(cellCount * 2)
  else cells.fill(0, 0, cellCount)
  addOutline(outline.verbs, left, top)

  const coverage = new Uint8Array(width * height)
  for (let row = 0, pixel = 0; row < height; row++) {
    let sum = 0
    for (let x = 0, cell = row * stride; x < width; x++, cell++, pixel++) {
      sum += cells[cell]!
      const covered = sum < 0 ? -sum : sum
      coverage[pixel] = covered >= 1 ? 255 : covered * 255 + 0.5
    }
  }
  return { width, height, left, top: -top, coverage }
}

// Buffers that are reused for every glyph, so that a raster only allocates its coverage.
let placed = new Float64Array(1024)
let cells = new Float32Array(4096)
let stride = 0

function addOutline(verbs: Uint8Array, left: number, top: number): void {
  let at = 0
  let x = 0
  let y = 0
  let startX = 0
  let startY = 0
  for (const verb of verbs) {
    if (verb === OutlineVerb.Close) {
      addLine(x, y, startX, startY)
      x = startX
      y = startY
      continue
    }
    const firstX = placed[at]! - left
    const firstY = placed[at + 1]! - top
    if (verb === OutlineVerb.Move) {
      // An open contour is filled as if it were closed.
      addLine(x, y, startX, startY)
      startX = x = firstX
      startY = y = firstY
      at += 2
    } else if (verb === OutlineVerb.Line) {
      addLine(x, y, firstX, firstY)
      x = firstX
      y = firstY
      at += 2
    } else if (verb === OutlineVerb.Quadratic) {
      const endX = placed[at + 2]! - left
      const endY = placed[at + 3]! - top
      addQuadratic(x, y, firstX, firstY, endX, endY)
      x = endX
      y = endY
      at += 4
    } else {
      const endX = placed[at + 4]! - left
      const endY = placed[at + 5]! - top
      addCubic(x, y, firstX, firstY, placed[at + 2]! - left, placed[at + 3]! - top, endX, endY)
      x = endX
      y = endY
      at += 6
    }
  }
  addLine(x, y, startX, startY)
}

/** Largest distance between a curve and the straight lines that replace it, in pixels. */
const Flatness = 0.05

function addQuadratic(x0: number, y0: number, x1: number, y1: number, x2: number, y2: number): void {
  const bendX = x0 - 2 * x1 + x2
  const bendY = y0 - 2 * y1 + y2
  const pieces = Math.ceil(Math.sqrt(Math.sqrt(bendX * bendX + bendY * bendY) / (4 * Flatness)))
  let x = x0
  let y = y0
  for (let i = 1; i < pieces; i++) {
    const t = i / pieces
    const nextX = x0 + 2 * t * (x1 - x0) + t * t * bendX
    const nextY = y0 + 2 * t * (y1 - y0) + t * t * bendY
    addLine(x, y, nextX, nextY)
    x = nextX
    y = nextY
  }
  addLine(x, y, x2, y2)
}

function addCubic(
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  x3: number,
  y3: number,
): void {
  const bendX = Math.max(Math.abs(x0 - 2 * x1 + x2), Math.abs(x1 - 2 * x2 + x3))
  const bendY = Math.max(Math.abs(y0 - 2 * y1 + y2), Math.abs(y1 - 2 * y2 + y3))
  const pieces = Math.ceil(Math.sqrt((0.75 * Math.sqrt(bendX * bendX + bendY * bendY)) / Flatness))
  let x = x0
  let y = y0
  for (let i = 1; i < pieces; i++) {
    const t = i / pieces
    const s = 1 - t
    const nextX = s * s * s * x0 + 3 * s * t * (s * x1 + t * x2) + t * t * t * x3
    const nextY = s * s * s * y0 + 3 * s * t * (s * y1 + t * y2) + t * t * t * y3
    addLine(x, y, nextX, nextY)
    x = nextX
    y = nextY
  }
  addLine(x, y, x3, y3)
}

/**
 * Adds the area between a line and the right edge. It is positive if the line runs down, and negative if it runs up.
 */
function addLine(fromX: number, fromY: number, toX: number, toY: number): void {
  if (fromY === toY) return
  const down = fromY < toY
  const sign = down ? 1 : -1
  const topX = down ? fromX : toX
  const topY = down ? fromY : toY
  const bottomX = down ? toX : fromX
  const bottomY = down ? toY : fromY
  const slope = (bottomX - topX) / (bottomY - topY)
  const lastRow = Math.ceil(bottomY)
  let x = topX
  for (let row = Math.floor(topY); row < lastRow; row++) {
    const stripTop = row > topY ? row : topY
    const stripBottom = row + 1 < bottomY ? row + 1 : bottomY
    const stripHeight = stripBottom - stripTop
    const nextX = stripBottom === bottomY ? bottomX : x + slope * stripHeight
    addStrip(row * stride, sign * stripHeight, x < nextX ? x : nextX, x < nextX ? nextX : x)
    x = nextX
  }
}

/**
 * Adds the part of a line inside one row. `height` is signed. `low` and `high` are the left and right ends of this
 * part.
 */
function addStrip(row: number, height: number, low: number, high: number): void {
  // Rounding can move an end slightly beyond an edge.
  const first = low > 0 ? Math.floor(low) : 0
  const end = Math.ceil(high)
  if (end <= first + 1) {
    const middle = (low + high) / 2 - first
    const firstCoverage = height * (1 - middle)
    cells[row + first] = cells[row + first]! + firstCoverage
    if (first + 1 < stride) cells[row + first + 1] = cells[row + first + 1]! + height - firstCoverage
    return
  }
  // The line crosses several pixels. It covers a triangle of the first one, everything except a triangle of the last
  // one, and an evenly growing part of those in between.
  const perPixel = height / (high - low)
  const entering = 1 - (low - first)
  let previous = 0.5 * perPixel * entering * entering
  cells[row + first] = cells[row + first]! + previous
  let covered = perPixel * entering
  for (let x = first + 1; x < end - 1; x++) {
    const area = covered + 0.5 * perPixel
    cells[row + x] = cells[row + x]! + area - previous
    previous = area
    covered += perPixel
  }
  const leaving = high - (end - 1)
  const last = height - 0.5 * perPixel * leaving * leaving
  cells[row + end - 1] = cells[row + end - 1]! + last - previous
  if (end < stride) cells[row + end] = cells[row + end]! + height - last
}
