import { CCommentMoveTrack } from '../../common/drawing/control/gestures/comment-move-track'
import type { Point } from '../../common/graphics/matrix-2d'
import { findCommentAt, moveComment, placeOnPage, selectComment } from '../model/comments/comment-commands'
import type { CSlideComment } from '../model/comments/slide-comment'
import type { SlideView } from './slide-view'
import type { StageDrag, StagePress } from './stage-press'

/** Distances from a finger at which comment icons are searched, in layout pixels. No icon is narrower than one step. */
const fingerDistances = [0, -4, 4, -8, 8]
/** Largest movement of a pointer that isn't a drag yet, in layout pixels. */
const clickReach = 3

export function commentAt(
  view: SlideView,
  point: Point,
  { isFinger }: Pick<StagePress, 'isFinger'>,
): CSlideComment | undefined {
  const { page } = view
  if (!page) return undefined
  const { x, y } = view.toPage(point)
  // On a small slide, icons are smaller than a finger.
  const distances = isFinger ? fingerDistances.map(distance => distance * view.pixelSize) : [0]
  const around = distances.flatMap(aside => distances.map(down => [x + aside, y + down] as const))
  return around.map(([atX, atY]) => findCommentAt(page, atX, atY)).find(found => found !== undefined)
}

/** Selects the comment whose icon is at `point` and returns it. If there is none, no comment stays selected. */
export function pressComment(
  view: SlideView,
  point: Point,
  press: Pick<StagePress, 'isFinger'>,
): CSlideComment | undefined {
  const { page, host } = view
  const comment = commentAt(view, point, press)
  if (page) selectComment(host.editor.presentation, page, comment)
  return comment
}

/** Whether a finger that moves from `point` drags the icon of the selected comment. */
export function isOnCurrentComment(view: SlideView, point: Point): boolean {
  const { currentComment } = view.page ?? {}
  if (!currentComment || !view.host.editor.permits('comment')) return false
  return commentAt(view, point, { isFinger: true }) === currentComment
}

const stillDrag: StageDrag = { move() {}, end() {}, cancel() {} }

/** Drags the icon of a comment. The icon stays on the slide, because nobody would find it outside. */
export function dragComment(view: SlideView, comment: CSlideComment, from: Point): StageDrag {
  const { page, host } = view
  if (!page || !host.editor.permits('comment')) return stillDrag
  const start = view.toPage(from)
  const track = new CCommentMoveTrack(comment)
  const show = (shown: CCommentMoveTrack | undefined): void => {
    view.commentTrack = shown
    view.mark('overlay')
  }
  const move = (to: Point): void => {
    if (!view.commentTrack && Math.hypot(to.x - from.x, to.y - from.y) <= clickReach) return
    const at = view.toPage(to)
    const { x, y } = placeOnPage(page, comment, { x: comment.x + at.x - start.x, y: comment.y + at.y - start.y })
    track.track(x - comment.x, y - comment.y)
    show(track)
  }
  return {
    move,
    end(to) {
      move(to)
      const isDragged = view.commentTrack === track
      show(undefined)
      if (isDragged) moveComment(host.editor.presentation, comment, track)
    },
    cancel: () => show(undefined),
  }
}
