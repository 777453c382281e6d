/** Actions of links, sounds, videos and animation triggers that are pressed in a show. */
import { openLink, slideJump } from '../../common/base/links'
import { hitInBounds } from '../../common/drawing/objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { CMediaPlayback, PlayRequest } from '../../common/drawing/objects/media-playback'
import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import type { Point } from '../../common/graphics/matrix-2d'
import { getMediaData } from '../animation/media-commands'
import { isFilledAt, linkOf, partsAt } from '../model/commands/slide-pointer'
import { paintedDrawings, shownOfSource, shownSources } from '../model/slide-painting'
import { slideOfLink } from '../model/slide-links'
import type { ShowCanvas } from './show-canvas'
import type { SlideShowPlayer } from './slide-show-player'

/**
 * Returns the action to run when a press ends at a point, in mm on the slide. Undefined if nothing there has an action.
 * `isFromElsewhere` is set for a press in the other window, which opens linked web pages itself.
 */
export function targetAt(
  player: SlideShowPlayer,
  point: Point,
  { isFromElsewhere = false } = {},
): (() => void) | undefined {
  const { current } = player
  if (!current) return undefined
  const { slide, playback, isAnimated } = current
  const triggers = isAnimated ? playback?.triggers : undefined
  // Buttons on a master work on all its slides.
  const behind = shownSources(slide).flatMap(shownOfSource)
  for (const outermost of [...behind, ...paintedDrawings(slide)].toReversed()) {
    if (playback?.stateOf(outermost)?.isVisible === false || !hitInBounds(outermost, point.x, point.y)) continue
    const parts = partsAt(outermost, point)
    const trigger = [outermost, ...parts].find(drawing => triggers?.has(drawing))
    for (const drawing of parts) {
      const media = getMediaData(slide, drawing)
      if (media) return () => playMedia(player, media, true)
      const address = linkOf(drawing, point, paragraph => playback?.showsParagraph(drawing, paragraph) !== false)
      if (address) return () => follow(player, address, !isFromElsewhere)
    }
    if (trigger) return () => void playback?.press(trigger)
    if (isFilledAt(parts, point)) return undefined
  }
  return undefined
}

/** Repeats a press from the other window of the show. Linked web pages open only in that window. */
export function pressFromElsewhere(player: SlideShowPlayer, slide: number | undefined, point?: Point): void {
  if (point && slide === player.shownIndex) targetAt(player, point, { isFromElsewhere: true })?.()
}

function follow(player: SlideShowPlayer, address: string, opensOthers: boolean): void {
  const { presentation, current, slides } = player
  if (address === `${slideJump}endshow`) return player.endShow()
  if (!current) return
  const isJump = address.startsWith(slideJump)
  // Jumps skip hidden slides, but a link can lead to one.
  const among = isJump ? slides : presentation.slides
  const target = slideOfLink(
    { slides: among, currentIndex: among.indexOf(current.slide), isMasterView: false },
    address,
  )
  if (target) player.showRequested(target)
  else if (opensOthers) openLink(address)
}

/** Asks the host app to play a sound or video at the position of its drawing on the screen. See `PlayMedia`. */
export function playMedia({ page, canvas }: SlideShowPlayer, media: CMediaPlayback, isToggle: boolean): void {
  const frame = { toExport: () => placeOnScreen(canvas, media.drawing) }
  const request = media.getPlayRequest(frame, frame, 'dark')
  if (request) page.editor.raise('zyl_onMediaPlay', request, isToggle)
}

/** Reports the new screen positions of sounds and videos after the slide has been moved or resized. */
export function moveMedia({ page, canvas, current }: SlideShowPlayer): void {
  for (const outermost of current?.slide.drawings ?? []) {
    for (const drawing of leavesOf(outermost)) {
      if (!drawing.props.nonVisual.nvPr.media) continue
      page.editor.raise('zyl_onMediaMove', drawing.id, placeOnScreen(canvas, drawing))
    }
  }
}

function placeOnScreen(canvas: ShowCanvas, { bounds }: GraphicObjectBase): PlayRequest['FrameRect'] {
  const { left, top, right, bottom } = bounds
  const [from, to] = [canvas.toScreen({ x: left, y: top }), canvas.toScreen({ x: right, y: bottom })]
  return { x: from.x, y: from.y, w: to.x - from.x, h: to.y - from.y }
}
