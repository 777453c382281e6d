import type { RegisteredObject } from '../../../common/base/object-registry'
import type { DrawingParent } from '../../../common/drawing/objects/drawing-parent'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { Bounds } from '../layout/layout-records'
import type { CParagraph } from '../paragraph/paragraph'

/** What a drawing in text asks of the picture, shape, chart or group that it carries. All lengths are in mm. */
export interface AnchoredGraphic extends RegisteredObject {
  readonly extX: number
  readonly extY: number
  /** Clockwise, in radians. */
  readonly rot: number
  /** With its rotation, on the page. */
  readonly bounds: Bounds
  /** Its size follows that of what it stands in, so that it has to be computed before it is measured. */
  readonly hasRelativeSize?: boolean
  /** Watermarks are shapes or pictures. */
  readonly canBeWatermark?: boolean

  /** Its rotation as it is stored, which may still have to be computed. */
  getFrame?(): { readonly rot?: number | undefined }
  /** The paragraphs of the text inside, if there is any. */
  getParagraphs?(): readonly CParagraph[]

  /** The drawing in text that carries it from now on. */
  setHolder?(holder: DrawingParent | undefined): void
  /** Puts the upper left corner of its unrotated box there. Pages are counted from the document's start. */
  moveTo(x: number, y: number, page: number): void
  /** `options` are those of copied drawings. */
  copy(options?: object): AnchoredGraphic
  /** Brings size and shape up to date. */
  recalculate(): void
  draw(renderer: RendererBase): void
}

export function isAnchoredGraphic(object: object): object is AnchoredGraphic {
  return 'extX' in object && 'moveTo' in object
}
