import type { Matrix2D } from '../matrix-2d'

export type FramedControlKind = 'plain' | 'list' | 'date' | 'picture'

/** Box on a page, in mm. */
export interface ControlBox {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** Object in the text that has a frame, a label and buttons while it is edited, such as a content control. */
export interface FramedControl {
  readonly id: string
  /** Label on the frame, or "" if there is none. */
  readonly label: string
  readonly color: { readonly r: number; readonly g: number; readonly b: number }
  readonly kind: FramedControlKind
  /** Maps the coordinates of the text to the page. Undefined if they are the same. */
  readonly transform: Readonly<Matrix2D> | undefined
  /** First and last page with a part of the control. Missing if this is only known from the boxes of each page. */
  readonly pageRange?: readonly [first: number, last: number]
  /** Returns the boxes of the control on a page. A control can extend over several lines and pages. */
  getBoxes(page: number): readonly ControlBox[]
}
