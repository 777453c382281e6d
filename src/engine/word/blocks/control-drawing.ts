import type { ColorContext } from '../../common/drawing/format/colors'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CBlockContentControl } from '../controls/block-control'
import type { BlockElement } from '../text/block-element'
import { formColor } from '../text/drawing/line-decorations'
import { shadingColor } from '../text/drawing/text-colors'
import { shownTextMarks } from '../text/drawing/text-marks'
import type { Bounds } from '../text/layout/layout-records'
import type { CBlockContainer } from './block-container'
import { elementPartFor } from './container-hit-tests'

/** Width of the border around a control, in micrometres. */
const lineWidth = 250

/**
 * Returns the controls around whole elements in a column of a text, with the area of each one there. Outer controls
 * come first.
 */
export function controlsInColumn(
  container: CBlockContainer,
  columnIndex: number,
): ReadonlyMap<CBlockContentControl, Bounds> {
  const found = new Map<CBlockContentControl, Bounds>()
  const { content, columns } = container
  const { first = 0, last = -1 } = columns[columnIndex] ?? {}
  for (let index = first; index <= last; index++) {
    const { controls = [] } = content[index] ?? {}
    if (controls.length === 0) continue
    const bounds = content[index]!.getPartBounds(elementPartFor(container, index, columnIndex))
    if (bounds.bottom <= bounds.top) continue
    for (const control of controls) found.set(control, around(found.get(control), bounds))
  }
  return found
}

function around(box: Bounds | undefined, { left, top, right, bottom }: Bounds): Bounds {
  if (!box) return { left, top, right, bottom }
  return {
    left: Math.min(box.left, left),
    top: Math.min(box.top, top),
    right: Math.max(box.right, right),
    bottom: Math.max(box.bottom, bottom),
  }
}

/** Fills the controls with their own colours, or with the colour of forms, which is never printed. */
export function shadeControls(
  controls: ReturnType<typeof controlsInColumn>,
  renderer: RendererBase,
  context: ColorContext,
): void {
  for (const [{ settings, ownBackground }, { left, top, right, bottom }] of controls) {
    const onScreen = settings.form && !renderer.purpose.isThumbnail ? formColor(shownTextMarks()) : undefined
    const color = shadingColor(ownBackground, context) ?? onScreen
    if (!color) continue
    renderer.setBrushColor(color.R, color.G, color.B, color.A)
    renderer.fillRect(left, top, right - left, bottom - top)
  }
}

export function drawControlBorders(controls: ReturnType<typeof controlsInColumn>, renderer: RendererBase): void {
  for (const [{ settings }, { left, top, right, bottom }] of controls) {
    const { borderColor: color } = settings
    if (!color) continue
    renderer.setPenColor(color.r ?? 0, color.g ?? 0, color.b ?? 0, 255)
    renderer.setPenWidth(lineWidth)
    renderer.rect(left, top, right - left, bottom - top)
    renderer.stroke()
  }
}

/** Whether the element is drawn pale, because it belongs to a form that only shows its placeholder. */
export function isPale({ controls }: BlockElement): boolean {
  return controls.some(({ settings }) => settings.form && settings.isPlaceholderShown)
}
