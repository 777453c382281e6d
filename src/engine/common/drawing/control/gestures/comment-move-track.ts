import { CommentIconFlag, commentIconSize } from '../../../graphics/editor-icons'
import type { Matrix2D } from '../../../graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../graphics/renderer-base'
import type { TrackDrawer } from '../../../graphics/track-drawer'
import { solidFillFromRgb, type CFillSpec } from '../../format/fills'
import { hitDistances } from '../../geometry/hit-distances'
import type { DrawingTrack, TrackBounds } from '../tracks/track'

/** A comment with its position on a slide, in mm. */
interface PlacedComment {
  readonly x: number
  readonly y: number
  readonly replies: readonly unknown[]
  setPosition(x: number, y: number): void
}

/** A drag of a comment's icon. */
export class CCommentMoveTrack implements DrawingTrack {
  readonly drawing = undefined
  private readonly comment: PlacedComment
  readonly page: number
  private x: number
  private y: number
  private isMoved = false

  constructor(comment: PlacedComment, page = 0) {
    this.comment = comment
    this.page = page
    this.x = comment.x
    this.y = comment.y
  }

  track(dx: number, dy: number): void {
    this.isMoved = true
    this.x = this.comment.x + dx
    this.y = this.comment.y + dy
  }

  end(): void {
    if (this.isMoved) this.comment.setPosition(this.x, this.y)
  }

  private get flags(): number {
    return CommentIconFlag.Selected + (this.comment.replies.length > 0 ? CommentIconFlag.Answered : 0)
  }

  draw(drawer: TrackDrawer): void {
    drawer.setTrackPage(this.page, { force: false })
    drawer.drawStateIcon(this.flags, this.x, this.y)
  }

  getBounds(): TrackBounds {
    const { x, y, flags } = this
    const { width, height } = commentIconSize(flags)
    const [extX, extY] = [width * hitDistances.pixel, height * hitDistances.pixel]
    return { minX: x, maxX: x + extX, minY: y, maxY: y + extY, posX: x, posY: y, extX, extY }
  }
}

/** Comments of a presentation, as its pages display them. */
export interface CommentLayer {
  readonly isShown: boolean
  /** Whether the areas of commented text are collected, so that presses can find their comments. */
  readonly hasMarks: boolean
  readonly currentId: string | undefined
  has(commentId: string): boolean
  /** Adds an area of text that belongs to a comment. `toText` maps page coordinates to those of the text. */
  addArea(area: FillBox, commentId: string, toText: Readonly<Matrix2D> | undefined): void
}

const currentFill = solidFillFromRgb(250, 200, 80).share()
const otherFill = solidFillFromRgb(254, 234, 178).share()

/** Position of characters that are drawn as outlines, in the coordinates of their text. */
interface CommentedPiece extends FillBox {
  readonly commentId: string | undefined
}

/**
 * Returns the highlight colour for a piece of commented text, or undefined if it isn't highlighted. Also registers the
 * area, so that presses on it find the comment.
 */
export function drawCommentMark(
  layer: CommentLayer | undefined,
  renderer: RendererBase,
  { commentId, x, y, width, height }: CommentedPiece,
  transform: Readonly<Matrix2D>,
): Readonly<CFillSpec> | undefined {
  if (commentId === undefined || !layer?.isShown || !layer.has(commentId) || renderer.kind !== 'canvas')
    return undefined
  if (layer.hasMarks && !renderer.purpose.isThumbnail) {
    layer.addArea({ x, y, width, height }, commentId, transform.inverse())
  }
  return commentId === layer.currentId ? currentFill : otherFill
}
