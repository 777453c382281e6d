import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { isSameLength } from '../commands/written-frame'
import { BoxTrack } from './box-track'
import type { MoveTrack } from './track'

export class CMoveTrack extends BoxTrack implements MoveTrack {
  private readonly inward

  constructor(drawing: GraphicObjectBase) {
    super(drawing)
    this.inward = this.outer.inverse()
  }

  get hasMoved(): boolean {
    const { frame, before } = this
    return !isSameLength(frame.x, before.x) || !isSameLength(frame.y, before.y)
  }

  track(dx: number, dy: number, page: number): void {
    const { frame, before, inward } = this
    if (!inward) return
    // Members move in the coordinates of their group, which can be rotated.
    frame.x = before.x + inward.a * dx + inward.c * dy
    frame.y = before.y + inward.b * dx + inward.d * dy
    this.page = page
    this.place()
  }

  override end(): void {
    super.end()
    // In documents with several pages, this tells to which page the drawing was moved.
    if (this.isMoved) this.drawing.selectionPage = this.page
  }
}
