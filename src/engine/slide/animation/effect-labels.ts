/**
 * Shows marks on a slide while its effects are edited. These are the numbers of the clicks that start effects, and the
 * paths along which drawings move.
 */
import { objectRegistry } from '../../common/base/object-registry'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CPresentation } from '../model/presentation'
import { CMotionAnimation } from '../model/timing/behaviours'
import { numberOf } from '../model/timing/effect-edits'
import type { TimeNode } from '../model/timing/time-node-props'
import { registerTimingOverlay, type CSlideTiming } from '../model/timing/timing-tree'
import { childrenOf, drawingOfEffect, targetOf } from '../model/timing/tree-walks'
import { drawPathFrame, pressMotionPath } from './motion-path-drags'
import { MotionPathTrack } from './motion-path-track'
import { effectLabels } from './pane/effect-row'

/**
 * Passes the timing overlay an object whose callbacks draw the marks, frame the selected paths and
 * take presses on them, or undefined when the marks are hidden. The callbacks build new motion
 * path tracks from the timing they receive, so no track is kept here between calls. Labels and
 * tracks both look up their drawing in the object registry by the `spid` of a target, and leave
 * out targets that are not graphic objects.
 */
const labelFont = { fontName: 'Arial', fontSize: 8 }

/** Shows or hides the marks. They should only be shown while effects are edited. */
export function showEffectMarks(presentation: CPresentation, isShown: boolean): void {
  const { editor } = presentation
  // Read again at each call, so that frames and presses follow the present selection and not the
  // one at registration. Without current drawings the set is empty and no path gets a frame.
  const selected = (): ReadonlySet<number> => presentation.currentDrawings?.selectedEffects ?? new Set()
  registerTimingOverlay(
    isShown
      ? {
          draw: (timing, renderer) => drawMarks(presentation, timing, renderer),
          drawFrames(timing, drawer) {
            for (const path of pathsOf(presentation, timing))
              if (selected().has(path.effect)) drawPathFrame(path, drawer)
          },
          press: (timing, controller, place) =>
            editor ? pressMotionPath(editor, controller, pathsOf(presentation, timing), selected(), place) : false,
        }
      : undefined,
  )
  const { currentSlide, view } = presentation
  // The slide itself has not been edited, so the view has to be told that all of it changed. This
  // comes after the registration, so that a redraw started here already finds the new overlay.
  if (currentSlide) view?.pagesChanged(new Map([[currentSlide, 'all']]))
}

function drawMarks(presentation: CPresentation, timing: CSlideTiming, renderer: RendererBase): void {
  renderer.transform(1, 0, 0, 1, 0, 0)
  const labels = effectLabels(timing)
  for (const path of pathsOf(presentation, timing)) path.paint(renderer)
  // Collects the labels by drawing first, so that a drawing with several effects gets one box
  // instead of boxes on top of each other.
  const texts = new Map<GraphicObjectBase, string>()
  for (const effect of timing.effects) {
    const drawing = objectRegistry.get(drawingOfEffect(effect)?.spid ?? '')
    if (!(drawing instanceof GraphicObjectBase)) continue
    const label = labels.get(numberOf(effect)) ?? ''
    // `flat` drops the empty list of a drawing's first effect, so no comma comes before the first
    // label. Labels "1" and then "3" give "1, 3".
    texts.set(drawing, [texts.get(drawing) ?? [], label].flat().join(', '))
  }
  for (const [drawing, text] of texts) {
    const { left: x, top: y } = drawing.bounds
    renderer.drawLabelBox({ ...labelFont, text, x, y, below: false, fromRight: false })
  }
}

/** Returns the motion paths of a slide in the order of the effects. */
function pathsOf(presentation: CPresentation, timing: CSlideTiming): MotionPathTrack[] {
  // Walks the whole tree below an effect, a node before its children. Each track gets the number
  // of the outer effect, not of the nested node, because that is the number the selection is
  // compared with.
  const pathsIn = (node: TimeNode, effect: number): MotionPathTrack[] => {
    const drawing = objectRegistry.get(targetOf(node)?.spid ?? '')
    const isPath = node instanceof CMotionAnimation && drawing instanceof GraphicObjectBase
    const tracks = isPath ? [new MotionPathTrack(presentation, effect, node, drawing)] : []
    return [...tracks, ...childrenOf(node).flatMap(child => pathsIn(child, effect))]
  }
  return timing.effects.flatMap(effect => pathsIn(effect, numberOf(effect)))
}
