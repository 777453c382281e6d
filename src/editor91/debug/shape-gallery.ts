/** Developer page with all preset shapes and text warps, and with their handles. */

import { millimetresPerPixel } from '../../engine/common/base/constants/units'
import { installPlatform, platform, sizeCanvas } from '../../engine/common/base/platform'
import { hitToAdj } from '../../engine/common/drawing/geometry/adjust-handles'
import {
  CalculatedGeometry,
  type CalculatedHandle,
  type CalculatedPath,
} from '../../engine/common/drawing/geometry/calculated-geometry'
import { GeometryBuilder, type Geometry } from '../../engine/common/drawing/geometry/geometry'
import { getHitContext, setHitDistances } from '../../engine/common/drawing/geometry/hit-distances'
import type { PathPen } from '../../engine/common/graphics/path-pen'
import { getPresetNames, presetGeometry, wholeGeometry } from '../../engine/common/drawing/geometry/preset-geometries'
import { pagePlatform } from '../../engine/common/editor/page-platform'

/** Size of a shape, and width of the space around it, in mm. */
const shape = { width: 22, height: 15, margin: 5 }
/**
 * The page starts with the first entry, and the zoom button steps through the list and back to the
 * start.
 */
const zooms = [1, 2.4]
/**
 * Reach around a handle in mm at zoom 1. It is divided by the zoom, so at 2.4 it is about 1.67 mm
 * of the shape but equally large on the screen.
 */
const fingerReach = 4

/**
 * Colours for the fill modes of a path. Any other value gets the plain blue chosen in draw.
 */
const fills: ReadonlyMap<unknown, string> = new Map([
  ['darken', '#2c4a6e'],
  ['darkenLess', '#5d82ad'],
  ['lighten', '#c3d3e6'],
  ['lightenLess', '#a6bdd8'],
])

/**
 * One preset with its caption. Pointer handlers and draw share the calculated geometry, which a
 * drag changes in place, so drawing again is enough to show the result.
 */
class ShapeView {
  readonly figure = document.createElement('figure')
  private readonly canvas = document.createElement('canvas')
  private readonly calculated: CalculatedGeometry
  private hitPath: CalculatedPath | undefined
  /**
   * Names the handle by list and index instead of keeping the object, because each calculation
   * during a drag can bring new handles.
   */
  private dragged: { readonly polar: boolean; readonly index: number } | undefined

  constructor(name: string) {
    this.calculated = new CalculatedGeometry(presetGeometry(name), shape.width, shape.height)
    const caption = document.createElement('figcaption')
    caption.textContent = name
    this.figure.append(this.canvas, caption)
    this.canvas.addEventListener('pointerdown', event => this.press(event))
    this.canvas.addEventListener('pointermove', event => this.drag(event))
    // Without this, moving the mouse after the release would keep changing the shape.
    this.canvas.addEventListener('pointerup', () => (this.dragged = undefined))
    // A touch on a handle must not scroll the page, because scrolling would end the drag.
    this.canvas.addEventListener('touchstart', event => {
      const [touch] = event.touches
      if (touch && this.handleAt(touch)) event.preventDefault()
    })
  }

  /**
   * Paints in millimetres with the origin at the shape's own corner. The margin leaves room for
   * parts and handles outside the box, so the canvas covers 32 by 25 mm.
   */
  draw(): void {
    const { width, height, margin } = shape
    const pixels = zoom / millimetresPerPixel
    sizeCanvas(this.canvas, (width + 2 * margin) * pixels, (height + 2 * margin) * pixels)
    this.figure.style.width = this.canvas.style.width
    const context = this.canvas.getContext('2d')
    if (!context) return
    // The canvas has device pixels while its style size is in CSS pixels, so the pixel ratio
    // enters only here and not in placeOf.
    const scale = pixels * platform.screen.pixelRatio
    // Sets the transform absolutely, so repeated calls don't add up.
    context.setTransform(scale, 0, 0, scale, margin * scale, margin * scale)
    context.lineWidth = 0.3
    // Later paths cover earlier ones, which is why press searches from the end.
    for (const path of this.calculated.paths) {
      context.beginPath()
      path.replay(penOf(context))
      context.fillStyle = fills.get(path.list.fill) ?? '#7fa0c6'
      if (path.list.isFilled) context.fill()
      context.strokeStyle = '#27415f'
      if (path.list.isStroked) context.stroke()
    }
    if (this.hitPath) {
      context.beginPath()
      this.hitPath.replay(penOf(context))
      context.strokeStyle = '#d22'
      context.stroke()
    }
    context.lineWidth = 0.3 / zoom
    context.fillStyle = '#fdf54a'
    context.strokeStyle = '#4d7399'
    // Line width and handle size shrink as the zoom grows, which keeps the diamonds equally large
    // on the screen.
    const size = 1.3 / zoom
    for (const { x, y } of [...this.calculated.xyHandles, ...this.calculated.polarHandles]) {
      context.beginPath()
      context.moveTo(x, y - size)
      context.lineTo(x + size, y)
      context.lineTo(x, y + size)
      context.lineTo(x - size, y)
      context.closePath()
      context.fill()
      context.stroke()
    }
  }

  /**
   * Reverses the transform of draw for a pointer position. A point 16 mm from the canvas's left
   * edge is at 16 - 5 = 11, the middle of a shape 22 mm wide.
   */
  private placeOf({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): readonly [x: number, y: number] {
    const { left, top } = this.canvas.getBoundingClientRect()
    const size = millimetresPerPixel / zoom
    return [(clientX - left) * size - shape.margin, (clientY - top) * size - shape.margin]
  }

  private handleAt(event: Pick<MouseEvent, 'clientX' | 'clientY'>) {
    return hitToAdj(this.calculated, ...this.placeOf(event), fingerReach / zoom)
  }

  /**
   * Handles go before paths, so a handle lying on the shape can be grabbed. Only a press that
   * misses all handles marks a path.
   */
  private press(event: PointerEvent): void {
    this.dragged = this.handleAt(event)
    if (this.dragged) {
      // Moves and the release keep arriving here even when the pointer leaves the small canvas.
      this.canvas.setPointerCapture(event.pointerId)
      return
    }
    const [x, y] = this.placeOf(event)
    const context = getHitContext()
    // Sets how far from an outline still counts as a hit, so it has to precede the search below.
    setHitDistances(millimetresPerPixel / zoom, event.pointerType === 'touch')
    // The path in front is tested first.
    this.hitPath = this.calculated.paths.findLast(
      path => (context && path.hitInFill(context, x, y)) || path.hitInStroke(x, y),
    )
    show(
      `${this.calculated.geometry.preset}: ${this.hitPath ? `path ${this.calculated.paths.indexOf(this.hitPath)}` : 'missed'}`,
    )
    this.draw()
  }

  private drag(event: PointerEvent): void {
    const { calculated, dragged } = this
    if (!dragged) return
    const geometry = dragHandle(calculated, ...this.placeOf(event), () => {
      const handles = dragged.polar ? calculated.polarHandles : calculated.xyHandles
      return handles[dragged.index]
    })
    show((geometry.adjustments ?? []).map(({ name, value }) => `${name} ${value}`).join(', '))
    this.draw()
  }
}

/** Changes the adjustments so that the handle is as near to the point as possible, and returns the new geometry. */
function dragHandle(
  calculated: CalculatedGeometry,
  x: number,
  y: number,
  getHandle: () => CalculatedHandle | undefined,
): Readonly<Geometry> {
  const { width, height } = calculated
  // Writes one adjustment as a whole number, recalculates the geometry and returns the handle at
  // its new place.
  const set = (name: string, value: number): CalculatedHandle | undefined => {
    const geometry = new GeometryBuilder(calculated.geometry).setAdjValue(name, String(Math.round(value))).build()
    calculated.calculate(geometry, width, height)
    return getHandle()
  }
  // The two adjustments of a handle can influence each other, so both are corrected in turn, each
  // time from the latest position.
  for (let round = 0; round < 4; round++) {
    const handle = getHandle()
    const limits = [
      [handle?.first, handle?.firstMin, handle?.firstMax],
      [handle?.second, handle?.secondMin, handle?.secondMax],
    ] as const
    for (const [name, least = 0, most = 0] of limits) {
      // Read again here, because correcting the first adjustment may have moved the handle.
      const from = getHandle()
      if (!name || !from) continue
      const { adjustments } = wholeGeometry(calculated.geometry)
      const value = Number(adjustments?.find(adjustment => adjustment.name === name)?.value)
      // The trial step goes down when going up would pass the maximum: with 49800 and a limit of
      // 50000 it is -500.
      const step = value + 500 > most ? -500 : 500
      const to = set(name, value + step)
      const [dx, dy] = [(to?.x ?? 0) - from.x, (to?.y ?? 0) - from.y]
      const length = dx * dx + dy * dy
      // Takes the share of the pointer's distance that lies along the handle's trial movement and
      // scales the step by it. If 500 moves the handle 0.1 mm to the right and the pointer is 2 mm
      // to the right, the change is 500 * 0.2 / 0.01 = 10000. A handle that didn't move keeps its
      // value, which avoids a division by zero.
      const draggedValue = length > 0 ? value + (step * ((x - from.x) * dx + (y - from.y) * dy)) / length : value
      // Also replaces the trial value, so it is needed even when the result equals the old value.
      set(name, Math.max(least, Math.min(most, draggedValue)))
    }
  }
  return calculated.geometry
}

function penOf(context: CanvasRenderingContext2D): PathPen {
  return {
    moveTo: (x, y) => context.moveTo(x, y),
    lineTo: (x, y) => context.lineTo(x, y),
    quadTo: (x1, y1, x, y) => context.quadraticCurveTo(x1, y1, x, y),
    curveTo: (x1, y1, x2, y2, x, y) => context.bezierCurveTo(x1, y1, x2, y2, x, y),
    closePath: () => context.closePath(),
  }
}

function show(state: string): void {
  const output = document.getElementById('state')
  if (output) output.textContent = state
}

// Comes before any drawing, since draw reads the pixel ratio from the platform.
installPlatform(pagePlatform)
let [zoom = 1] = zooms
const views = getPresetNames().map(name => new ShapeView(name))
document.getElementById('gallery')?.append(...views.map(view => view.figure))
document.getElementById('zoom')?.addEventListener('click', () => {
  // With two entries this alternates between 1 and 2.4. All views read this variable, so all are
  // drawn again.
  zoom = zooms[(zooms.indexOf(zoom) + 1) % zooms.length] ?? 1
  for (const view of views) view.draw()
})
for (const view of views) view.draw()
