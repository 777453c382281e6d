import type { PlayRequest } from '../../../../engine/common/drawing/objects/media-playback'
import { imageAddress } from '../../../../engine/common/images/image-addresses'
import type { PresentationEditor } from '../../../../engine/slide/editor/presentation-editor'

const loudest = 100
const second = 1000
/** Width and height of a video that fills the screen. */
const everything = '100%'

/**
 * Plays the videos and sounds of slide shows. Each one is removed when it ends or is stopped, when another slide is
 * shown, or when the show ends.
 */
export function playShowMedia(editor: PresentationEditor): void {
  const players = new Map<string, HTMLMediaElement>()
  const remove = (id: string): void => {
    const player = players.get(id)
    players.delete(id)
    player?.pause()
    player?.remove()
  }
  const removeAll = (): void => {
    for (const id of players.keys()) remove(id)
  }

  editor.zyl_registerCallback('zyl_onMediaPlay', (request, isToggle) => {
    const { DrawingId: id } = request
    const known = players.get(id)
    if (known && isToggle && !known.paused) return known.pause()
    if (known && !isToggle) known.currentTime = request.StartTime / second
    if (known) return start(known)
    // Media files are stored in the same place as the images of the document.
    const address = imageAddress(request.MediaFile)
    const container = document.getElementById('slide_show')
    if (address === undefined || !container) return
    const player = createPlayer(request, address)
    // A player that fails would only cover the slide.
    for (const end of ['ended', 'error']) player.addEventListener(end, () => remove(id))
    players.set(id, player)
    container.append(player)
    start(player)
  })
  editor.zyl_registerCallback('zyl_onMediaStop', (id, isPause) => (isPause ? players.get(id)?.pause() : remove(id)))
  editor.zyl_registerCallback('zyl_onDemonstrationSlideChanged', removeAll)
  editor.zyl_registerCallback('zyl_onShowChanged', removeAll)
  editor.zyl_registerCallback('zyl_onMediaMove', (id, frame) => {
    const player = players.get(id)
    if (player && player.style.width !== everything) putAt(player, frame)
  })
}

function createPlayer(
  { IsVideo, FullScreen, FrameRect, Volume, Mute, StartTime }: PlayRequest,
  address: string,
): HTMLMediaElement {
  const player = document.createElement(IsVideo ? 'video' : 'audio')
  player.src = address
  player.volume = Math.min(Math.max(Volume / loudest, 0), 1)
  player.muted = Mute
  player.currentTime = StartTime / second
  if (player instanceof HTMLVideoElement) {
    player.controls = player.playsInline = true
    player.style.cssText =
      // The browser must not react to touches, because swipes lead to other slides.
      `position:absolute;background:#000;left:0;top:0;width:${everything};height:${everything};touch-action:none`
    if (!FullScreen) putAt(player, FrameRect)
  }
  return player
}

function putAt({ style }: HTMLMediaElement, { x, y, w, h }: PlayRequest['FrameRect']): void {
  Object.assign(style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` })
}

/** Starts playing. A web view can refuse this without a tap; then the user starts the video with its own button. */
function start(player: HTMLMediaElement): void {
  player.play().catch(() => undefined)
}
