import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { commentDisplay } from '../../../common/base/comment-display'
import { millimetresPerPixel } from '../../../common/base/constants/units'
import { UserInfoParser } from '../../../common/base/user-info-parser'
import { clearSelection, getSelectedDrawings } from '../../../common/drawing/control/selection/selection'
import { CommentIconFlag, commentIconSize } from '../../../common/graphics/editor-icons'
import type { Point } from '../../../common/graphics/matrix-2d'
import { runStep } from '../actions'
import { showSlide } from '../current-page'
import { updateInterface } from '../interface-state'
import type { CPresentation } from '../presentation'
import { Slide } from '../slide'
import { SlideAction } from '../slide-dfh'
import { drawingsOn } from '../slide-drawings'
import type { SlidePage } from '../slide-page'
import { commentFields, commentList, CSlideComment, type CSlideCommentData } from './slide-comment'

// These commands need only the right to comment. Their callers check it, except for `removeCurrentComment`, which
// checks it itself.

/** Largest distance, in mm, at which two icons are considered to cover each other. */
const samePlace = 0.1

/** Returns the size of a comment's icon, in mm. */
export function iconSize({ replies }: CSlideComment): { readonly width: number; readonly height: number } {
  const { width, height } = commentIconSize(replies.length > 0 ? CommentIconFlag.Answered : 0)
  return { width: width * millimetresPerPixel, height: height * millimetresPerPixel }
}

/** Returns the position nearest to the given one that keeps the whole icon of a comment on the page. In mm. */
export function placeOnPage({ size }: SlidePage, comment: CSlideComment, { x, y }: Point): Point {
  const { width, height } = iconSize(comment)
  const within = (position: number, length: number): number => Math.max(0, Math.min(position, length))
  return { x: within(x, size.width - width), y: within(y, size.height - height) }
}

/** Returns all comments. Those on the presentation as a whole come first. */
export function getAllComments({ slideComments, slides }: CPresentation): readonly CSlideComment[] {
  return [...slideComments, ...slides.flatMap(slide => slide.slideComments)]
}

export function findComment(presentation: CPresentation, id: string): CSlideComment | undefined {
  return getAllComments(presentation).find(comment => comment.id === id)
}

const isFree = (comment: CSlideComment): boolean => !coEditing.isLocked(check => check.add(comment.lock, comment.id))

/**
 * Places a new comment next to the last selected drawing, or else below and to the right of the last new comment. If
 * another comment is already there, the new one is moved down and to the right until it finds a free place or reaches
 * the lower right corner of the slide.
 */
function placeFor(slide: SlidePage, comment: CSlideComment): void {
  const { width, height } = iconSize(comment)
  const last = getSelectedDrawings(drawingsOn(slide).controller).at(-1)
  const start = last ? { x: last.bounds.right, y: last.bounds.top } : slide.nextComment
  const corner = placeOnPage(slide, comment, { x: Infinity, y: Infinity })
  let position = placeOnPage(slide, comment, start)
  const isSame = (a: Point, b: Point): boolean => Math.abs(a.x - b.x) < samePlace && Math.abs(a.y - b.y) < samePlace
  while (!isSame(position, corner) && slide.slideComments.some(other => isSame(other, position)))
    position = placeOnPage(slide, comment, { x: position.x + width / 2, y: position.y + width / 2 })
  comment.setPosition(position.x, position.y)
  slide.nextComment = { x: start.x + width, y: start.y + height }
}

/**
 * Adds a comment to the current slide and makes it the current one there. With `isOnDocument`, it is added to the
 * presentation as a whole.
 */
export function insertComment(
  presentation: CPresentation,
  source: Readonly<CSlideCommentData>,
  isOnDocument = false,
): CSlideComment | undefined {
  const holder = isOnDocument ? presentation : presentation.currentSlide
  if (!holder) return undefined
  const data = source.copy()
  data.document = isOnDocument || undefined
  const comment = new CSlideComment(data.share())
  if (!isFree(comment)) return undefined
  runStep(presentation, SlideAction.Comments, () => {
    if (holder instanceof Slide) {
      placeFor(holder, comment)
      holder.currentComment = comment
    }
    commentList.insert(holder, holder.slideComments.length, [comment])
  })
  return comment
}

/** Changes a comment and shows its slide. Returns false if the comment is missing or another user holds it. */
export function changeComment(presentation: CPresentation, id: string, data: Readonly<CSlideCommentData>): boolean {
  const comment = findComment(presentation, id)
  if (!comment || !isFree(comment)) return false
  runStep(presentation, SlideAction.Comments, () => {
    if (comment.holder instanceof Slide) showSlide(presentation, comment.holder)
    commentFields.data.set(comment, data)
  })
  return true
}

export function removeComment(presentation: CPresentation, id: string): boolean {
  const comment = findComment(presentation, id)
  const { holder } = comment ?? {}
  if (!comment || !holder || !isFree(comment)) return false
  runStep(presentation, SlideAction.Comments, () => {
    commentList.remove(holder, holder.slideComments.indexOf(comment))
    if (holder instanceof Slide && holder.currentComment === comment) holder.currentComment = undefined
  })
  return true
}

/**
 * Removes the current comment, unless it is hidden. With `isOnlyOwn`, only texts of the user are removed. A comment
 * that contains texts of others then only loses the user's replies.
 */
export function removeCurrentComment(presentation: CPresentation, isOnlyOwn = false): boolean {
  const { currentSlide, focus, editor } = presentation
  const comment = focus === 'notes' ? undefined : currentSlide?.currentComment
  // The key that removes things also works for users who can edit but not comment.
  if (!comment || !commentDisplay.admits(comment.data) || editor?.permits('comment') === false) return false
  const { data, replies } = comment
  if (!isOnlyOwn) return UserInfoParser.canDeleteComment(data.userName ?? '') && removeComment(presentation, comment.id)
  const isOwn = ({ userId, userName = '' }: Readonly<CSlideCommentData>): boolean =>
    userId === editor?.user.id && UserInfoParser.canDeleteComment(userName)
  if (isOwn(data) && replies.every(isOwn)) return removeComment(presentation, comment.id)
  const others = replies.filter(reply => !isOwn(reply))
  if (others.length === replies.length) return false
  return changeComment(presentation, comment.id, Object.assign(data.copy(), { replies: others }).share())
}

/** Ends the drag of a comment's icon. Returns false if the comment is gone or another user holds it. */
export function moveComment(
  presentation: CPresentation,
  comment: CSlideComment,
  track: { readonly end: () => void },
): boolean {
  if (!comment.holder?.slideComments.includes(comment) || !isFree(comment)) return false
  runStep(presentation, SlideAction.Comments, () => track.end())
  return true
}

/** Returns the comment with the topmost icon at a point of the page, in mm, or undefined if there is none. */
export function findCommentAt({ slideComments }: SlidePage, x: number, y: number): CSlideComment | undefined {
  return slideComments.findLast(comment => {
    const { width, height } = iconSize(comment)
    const isInside = x >= comment.x && x <= comment.x + width && y >= comment.y && y <= comment.y + height
    return isInside && commentDisplay.admits(comment.data)
  })
}

/** Makes a comment the current one and deselects all drawings. Undefined deselects the current comment. */
export function selectComment(presentation: CPresentation, page: SlidePage, comment: CSlideComment | undefined): void {
  if (page.currentComment === comment) return
  if (comment) clearSelection(drawingsOn(page).controller)
  page.currentComment = comment
  page.onCommentsChanged()
  updateInterface(presentation)
}
