import type { GraphicObjectBase } from './graphic-object-base'

/** How a drawing is copied. */
export interface DrawingCopyOptions {
  /** Takes the copy of each member of a group, under the id of what it was copied from. */
  readonly idMap?: Map<string, GraphicObjectBase>
  /** The fill, line and text formatting that shapes take from elsewhere become their own. */
  readonly bakeFormatting?: boolean
  /** False leaves out the picture that is kept of the drawing. */
  readonly withPreviewImage?: boolean
}
