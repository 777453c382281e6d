import type { Matrix2D, Point } from '../matrix-2d'
import type { OverlayCanvas } from '../overlay-canvas'
import { PlaceholderButtonGroup, type ButtonHost, type Placeholder, type SeenPage } from './button-group'

/** Largest difference in mm at which a frame still counts as unmoved. */
const tolerance = 0.001

/** Buttons in all empty frames of a document. */
export class PlaceholderButtons {
  private readonly host: ButtonHost
  private groups: readonly PlaceholderButtonGroup[] = []

  constructor(host: ButtonHost) {
    this.host = host
  }

  /**
   * Sets the frames that have buttons. Buttons keep their state as long as nothing has moved. In read-only mode the
   * list is empty.
   */
  update(placeholders: readonly Placeholder[]): void {
    const { groups, host } = this
    const isSame =
      placeholders.length === groups.length &&
      placeholders.every((placeholder, index) => isUnmoved(placeholder, groups[index]!.placeholder))
    if (isSame) return
    this.groups = placeholders.map(placeholder => new PlaceholderButtonGroup(placeholder, host))
    host.redraw()
  }

  draw(overlay: OverlayCanvas, index: number, page: SeenPage): void {
    for (const group of this.onPage(index)) group.draw(overlay, page)
  }

  /** Presses the button at a point in device pixels. Returns false if there is none. */
  press(point: Point, index: number, page: SeenPage): boolean {
    return this.onPage(index).some(group => group.press(point, page))
  }

  /** Whether there is a button at a point in device pixels. */
  isAt(point: Point, index: number, page: SeenPage): boolean {
    return this.onPage(index).some(group => group.buttonAt(point, page) >= 0)
  }

  private onPage(index: number): readonly PlaceholderButtonGroup[] {
    return this.groups.filter(({ placeholder }) => placeholder.anchor.page === index)
  }
}

function isUnmoved({ id, anchor }: Placeholder, before: Placeholder): boolean {
  if (id !== before.id || anchor.page !== before.anchor.page) return false
  const sides = ['x', 'y', 'width', 'height'] as const
  return (
    sides.every(side => isNear(anchor.rect[side], before.anchor.rect[side])) &&
    isSameTransform(anchor.transform, before.anchor.transform)
  )
}

function isSameTransform(a: Readonly<Matrix2D> | undefined, b: Readonly<Matrix2D> | undefined): boolean {
  if (!a || !b) return a === b
  return (['a', 'b', 'c', 'd', 'e', 'f'] as const).every(part => isNear(a[part], b[part]))
}

function isNear(a: number, b: number): boolean {
  return Math.abs(a - b) <= tolerance
}
