import type { TrackDrawer } from '../../../graphics/track-drawer'
import type { DrawingTrack, TrackBounds } from './track'

/** Guide line across a slide that drawings snap to. Positions are in mm from the upper or left edge. */
interface DrawingGuide {
  readonly isHorizontal: boolean
  readonly position: number
  /** Moves the guide in an undo step of its own. */
  setPosition(position: number): void
}

export class CGuideTrack implements DrawingTrack {
  readonly drawing = undefined
  readonly page = 0
  readonly isHorizontal: boolean
  position: number
  private readonly guide: DrawingGuide
  private readonly size: { readonly width: number; readonly height: number }

  constructor(guide: DrawingGuide, size: { readonly width: number; readonly height: number }) {
    this.guide = guide
    this.size = size
    this.isHorizontal = guide.isHorizontal
    this.position = guide.position
  }

  track(x: number, y: number): void {
    this.position = this.isHorizontal ? y : x
  }

  end(): void {
    if (this.position !== this.guide.position) this.guide.setPosition(this.position)
  }

  draw(drawer: TrackDrawer): void {
    const { minX: x, minY: y, maxX, maxY } = this.getBounds()
    drawer.drawPolylineTrack([
      { x, y },
      { x: maxX, y: maxY },
    ])
  }

  getBounds(): TrackBounds {
    const { isHorizontal, position, size } = this
    const [x, y] = isHorizontal ? [0, position] : [position, 0]
    const [extX, extY] = isHorizontal ? [size.width, 0] : [0, size.height]
    return { minX: x, maxX: x + extX, minY: y, maxY: y + extY, posX: x, posY: y, extX, extY }
  }
}
