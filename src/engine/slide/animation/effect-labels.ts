/** What stands over a slide while its effects are edited: the clicks that start them, and the paths along which drawings go. */
import { objectRegistry } from '../../common/base/object-registry'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CPresentation } from '../model/presentation'
import { CMotionAnimation } from '../model/timing/behaviours'
import { numberOf } from '../model/timing/effect-edits'
import type { TimeNode } from '../model/timing/time-node-props'
import { PathEditMode } from '../model/timing/timing-codes'
import { registerTimingOverlay, type CSlideTiming } from '../model/timing/timing-tree'
import { childrenOf, drawingOfEffect, targetOf } from '../model/timing/tree-walks'
import { parsePath } from './motion-path'
import { effectLabels } from './pane/effect-row'

const labelFont = { fontName: 'Arial', fontSize: 8 }
const pathColor = 64

/** Only while somebody edits effects. */
export function showEffectMarks(presentation: CPresentation, isShown: boolean): void {
  registerTimingOverlay(isShown ? (timing, renderer) => drawMarks(presentation, timing, renderer) : undefined)
  const { currentSlide, view } = presentation
  if (currentSlide) view?.pagesChanged(new Map([[currentSlide, 'all']]))
}

function drawMarks(presentation: CPresentation, timing: CSlideTiming, renderer: RendererBase): void {
  renderer.transform(1, 0, 0, 1, 0, 0)
  const labels = effectLabels(timing)
  const texts = new Map<GraphicObjectBase, string>()
  for (const effect of timing.effects) {
    drawPaths(presentation, effect, renderer)
    const drawing = objectRegistry.get(drawingOfEffect(effect)?.spid ?? '')
    if (!(drawing instanceof GraphicObjectBase)) continue
    const label = labels.get(numberOf(effect)) ?? ''
    texts.set(drawing, [texts.get(drawing) ?? [], label].flat().join(', '))
  }
  for (const [drawing, text] of texts) {
    const { left: x, top: y } = drawing.bounds
    renderer.drawLabelBox({ ...labelFont, text, x, y, below: false, fromRight: false })
  }
}

function drawPaths(presentation: CPresentation, node: TimeNode, renderer: RendererBase): void {
  for (const child of childrenOf(node)) drawPaths(presentation, child, renderer)
  const drawing = objectRegistry.get(targetOf(node)?.spid ?? '')
  if (!(node instanceof CMotionAnimation) || !(drawing instanceof GraphicObjectBase)) return
  const { width, height } = presentation.size
  const { left, top, right, bottom } = drawing.bounds
  const isRelative = node.pathEditMode === PathEditMode.relative
  const [startX, startY] = isRelative ? [(left + right) / 2, (top + bottom) / 2] : [0, 0]
  renderer.setPenColor(pathColor, pathColor, pathColor, 255)
  renderer.setPenWidth(0)
  renderer.beginPath()
  for (const { letter, numbers } of parsePath(node.path ?? '')) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] = numbers.map((share, index) =>
      index % 2 === 0 ? startX + share * width : startY + share * height,
    )
    if (letter === 'M') renderer.moveTo(x1, y1)
    else if (letter === 'L') renderer.lineTo(x1, y1)
    else if (letter === 'C') renderer.curveTo(x1, y1, x2, y2, x3, y3)
    else renderer.closePath()
  }
  renderer.stroke()
  renderer.endPath()
}
