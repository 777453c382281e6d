import { CommentIconFlag, commentIconSize } from '../../graphics/editor-icons'
import type { Matrix2D } from '../../graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../graphics/renderer-base'
import type { TrackDrawer } from '../../graphics/track-drawer'
import { solidFillFromRgb, type CFillSpec } from '../format/fills'
import { hitDistances } from '../geometry/hit-distances'
import type { DrawingTrack, TrackBounds } from './tracks/track'

/** A comment that stands on a slide, in mm. */
interface PlacedComment {
  readonly x: number
  readonly y: number
  readonly replies: readonly unknown[]
  setPosition(x: number, y: number): void
}

/** Moves the icon of a comment. */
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

/** The comments of a presentation, as its pages show them. */
export interface CommentLayer {
  readonly isShown: boolean
  /** Pages show what is commented, and take presses on it. */
  readonly hasMarks: boolean
  readonly currentId: string | undefined
  has(commentId: string): boolean
  /** The text there belongs to the comment; `toText` leads from the page to it. */
  addArea(area: FillBox, commentId: string, toText: Readonly<Matrix2D> | undefined): void
}

const currentFill = solidFillFromRgb(250, 200, 80).share()
const otherFill = solidFillFromRgb(254, 234, 178).share()

/** Letters that are drawn as outlines, in the coordinates of their text. */
interface CommentedPiece extends FillBox {
  readonly commentId: string | undefined
}

/**
 * What a piece of text is filled with that has a comment; undefined when that does not show. Presses on it will find the
 * comment.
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
