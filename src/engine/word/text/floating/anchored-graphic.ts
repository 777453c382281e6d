import type { RegisteredObject } from '../../../common/base/object-registry'
import type { DrawingParent } from '../../../common/drawing/objects/drawing-parent'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { Bounds } from '../layout/layout-records'
import type { CParagraph } from '../paragraph/paragraph'

/** Interface of a picture, shape, chart or group that is shown by a drawing in a text. All lengths are in mm. */
export interface AnchoredGraphic extends RegisteredObject {
  readonly extX: number
  readonly extY: number
  /** Rotation in radians, clockwise. */
  readonly rot: number
  /** Bounding box on the page, including the rotation. */
  readonly bounds: Bounds
  /** Whether the size depends on the surroundings, so that it is only known after `recalculate`. */
  readonly hasRelativeSize?: boolean
  /** Whether the graphic can be larger than its stored size, because it shows all of its text. */
  readonly growsWithText?: boolean
  /** Whether the graphic can be a watermark. Only shapes and pictures can. */
  readonly canBeWatermark?: boolean

  /** Returns the stored rotation. `rot` has the same value only after `recalculate`. */
  getFrame?(): { readonly rot?: number | undefined }
  /** Returns the paragraphs of the text inside, if there is any. */
  getParagraphs?(): readonly CParagraph[]

  /** Sets the holder, which is the drawing that contains the graphic in a text. */
  setHolder?(holder: DrawingParent | undefined): void
  /** Moves the upper left corner of the unrotated box to a point. Pages are counted from the document's start. */
  moveTo(x: number, y: number, page: number): void
  /** Returns a copy. `options` are the options for copying drawings. */
  copy(options?: object): AnchoredGraphic
  /** Updates the size and the outline. */
  recalculate(): void
  draw(renderer: RendererBase): void
}

export function isAnchoredGraphic(object: object): object is AnchoredGraphic {
  return 'extX' in object && 'moveTo' in object
}
