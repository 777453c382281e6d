import { objectRegistry } from '../../common/base/object-registry'
import { isHidden } from '../../common/drawing/objects/drawing-hit-tests'
import { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CMediaPlayback } from '../../common/drawing/objects/media-playback'
import type { Slide } from '../model/slide'
import type { PlayMedia } from '../show/slide-playback'
import { CCommandNode } from '../model/timing/behaviours'
import { CAudioNode, CVideoNode } from '../model/timing/time-nodes'
import type { TimeNode } from '../model/timing/time-node-props'
import { CSlideTiming } from '../model/timing/timing-tree'
import { childrenOf, targetOf } from '../model/timing/tree-walks'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Raised when a sound or film of the slide show must stop, or must pause if `isPause` is true. */
    zyl_onMediaStop: [drawingId: string, isPause: boolean]
  }
}

const wholeInFiles = 1000
const playFrom = /^playFrom\(([\d.]*)\)$/

/** Returns how a slide plays the sound or film of a drawing, or undefined if the drawing has none. */
export function getMediaData(slide: Slide, drawing: GraphicObjectBase): CMediaPlayback | undefined {
  if (!drawing.props.nonVisual.nvPr.media) return undefined
  const media = new CMediaPlayback(drawing)
  const { timing } = slide.props
  const root = timing instanceof CSlideTiming ? timing.root : undefined
  const node = root && findMedia(root, drawing.id)
  if (node instanceof CAudioNode || node instanceof CVideoNode) {
    media.fullScreen = node.fullScrn === true
    media.mute = node.mute === true
    if (node.vol !== undefined) media.volume = node.vol / wholeInFiles
  }
  return media
}

function findMedia(node: TimeNode, drawing: string): TimeNode | undefined {
  const isMedia = node instanceof CAudioNode || node instanceof CVideoNode
  if (isMedia && targetOf(node)?.spid === drawing) return node
  for (const child of childrenOf(node)) {
    const found = findMedia(child, drawing)
    if (found) return found
  }
  return undefined
}

/** Runs a media command of the animations. Nothing waits for the end of a film, and hidden films aren't played. */
export function runMediaCommand(slide: Slide, node: TimeNode, play?: PlayMedia): void {
  if (!(node instanceof CCommandNode)) return
  const drawing = objectRegistry.get(targetOf(node)?.spid ?? '')
  const editor = slide.presentation?.editor
  if (!(drawing instanceof GraphicObjectBase) || !editor) return
  const { cmd = '' } = node
  if (cmd === 'stop' || cmd === 'pause') return editor.raise('zyl_onMediaStop', drawing.id, cmd === 'pause')
  const from = playFrom.exec(cmd)
  const isToggle = cmd === 'togglePause'
  const media = isToggle || from ? getMediaData(slide, drawing) : undefined
  if (!media || (media.isVideo && isHidden(drawing))) return
  media.startTime = (Number(from?.[1]) || 0) * wholeInFiles
  play?.(media, isToggle)
}
