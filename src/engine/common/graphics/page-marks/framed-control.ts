import type { Matrix2D } from '../matrix-2d'

export type FramedControlKind = 'plain' | 'list' | 'date' | 'picture'

/** In mm on a page. */
export interface ControlBox {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Something in the text that gets a frame, a label and buttons while it is edited, such as a content control. */
export interface FramedControl {
  readonly id: string
  /** Empty when it has none. */
  readonly label: string
  readonly color: { readonly r: number; readonly g: number; readonly b: number }
  readonly kind: FramedControlKind
  /** That of its text, which leads to the page. */
  readonly transform: Readonly<Matrix2D> | undefined
  /** The first and the last page with a part of it, where that is known without asking for the boxes of each page. */
  readonly pageRange?: readonly [first: number, last: number]
  /** A control can reach over several lines and pages. */
  getBoxes(page: number): readonly ControlBox[]
}
