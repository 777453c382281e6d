import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import { iconColors } from './slicer-header'
import type { ScrollBar } from './slicer-layout'
import { componentsOf } from './slicer-style'

const thumbColors = { normal: 0xc8c8c8, pressed: 0x909090 } as const
const outlineColor = 0xcecece

/** What the pointer holds. */
export type BarPart = 'up' | 'down' | 'thumb'

export function drawScrollBar(renderer: RendererBase, bar: ScrollBar, pressed: BarPart | undefined): void {
  drawArrow(renderer, bar.up, 1 / 4, pressed === 'up')
  drawArrow(renderer, bar.down, 3 / 4, pressed === 'down')
  const { x, y, width, height } = bar.thumb
  renderer.setIntegerGrid(true)
  renderer.setBrushColor(...componentsOf(thumbColors[pressed === 'thumb' ? 'pressed' : 'normal']), 255)
  renderer.fillRect(x, y, width, height)
  renderer.setPenColor(...componentsOf(outlineColor), 255)
  renderer.setPenWidth(0)
  renderer.setDashPattern([])
  renderer.rect(x, y, width, height)
  renderer.stroke()
  renderer.endPath()
}

/** `tip`: where the arrow points to, as a part of the height. */
function drawArrow(renderer: RendererBase, { x, y, width, height }: FillBox, tip: number, isPressed: boolean): void {
  renderer.setIntegerGrid(false)
  renderer.setBrushColor(...componentsOf(iconColors[isPressed ? 'pressed' : 'normal']), 255)
  renderer.beginPath()
  renderer.moveTo(x + width / 4, y + height / 2)
  renderer.lineTo(x + width / 2, y + height * tip)
  renderer.lineTo(x + (3 * width) / 4, y + height / 2)
  renderer.closePath()
  renderer.fill()
  renderer.endPath()
}
