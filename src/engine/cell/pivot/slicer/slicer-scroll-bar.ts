import type { Point } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { iconColors } from './slicer-header'
import type { ScrollBar } from './slicer-layout'
import { componentsOf } from './slicer-style'

const thumbColors = { normal: 0xc8c8c8, hovered: 0xb0b0b0, pressed: 0x909090 } as const
const outlineColor = 0xcecece

/** Part of a scroll bar that can be pressed. */
export type BarPart = 'up' | 'down' | 'thumb'

/** Returns the part of the scroll bar at a point, or undefined on the track beside the thumb. */
export function barPartAt({ up, down, thumb }: ScrollBar, { y }: Point): BarPart | undefined {
  if (y <= up.y + up.height) return 'up'
  if (y >= down.y) return 'down'
  return y >= thumb.y && y <= thumb.y + thumb.height ? 'thumb' : undefined
}

interface BarState {
  /** Part under the pointer. */
  readonly hovered: BarPart | undefined
  readonly pressed: BarPart | undefined
}

export function drawScrollBar(renderer: RendererBase, bar: ScrollBar, { hovered, pressed }: BarState): void {
  const stateOf = (part: BarPart) => (pressed === part ? 'pressed' : hovered === part ? 'hovered' : 'normal')
  drawArrow(renderer, bar.up, 1 / 4, iconColors[stateOf('up')])
  drawArrow(renderer, bar.down, 3 / 4, iconColors[stateOf('down')])
  const { x, y, width, height } = bar.thumb
  renderer.setIntegerGrid(true)
  renderer.setBrushColor(...componentsOf(thumbColors[stateOf('thumb')]), 255)
  renderer.fillRect(x, y, width, height)
  renderer.setPenColor(...componentsOf(outlineColor), 255)
  renderer.setPenWidth(0)
  renderer.setDashPattern([])
  renderer.rect(x, y, width, height)
  renderer.stroke()
  renderer.endPath()
}

/** Draws an arrow. `tip` is the vertical position of its tip, as a fraction of the box height. */
function drawArrow(renderer: RendererBase, { x, y, width, height }: FillBox, tip: number, color: number): void {
  renderer.setIntegerGrid(false)
  renderer.setBrushColor(...componentsOf(color), 255)
  renderer.beginPath()
  renderer.moveTo(x + width / 4, y + height / 2)
  renderer.lineTo(x + width / 2, y + height * tip)
  renderer.lineTo(x + (3 * width) / 4, y + height / 2)
  renderer.closePath()
  renderer.fill()
  renderer.endPath()
}
