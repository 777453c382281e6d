import type { CopyOptions } from '../../../word/text/run/run-copy'
import type { GraphicObjectBase } from './graphic-object-base'

/** How a drawing is copied. */
export interface DrawingCopyOptions {
  /**
   * Takes the copy, and those of all members of a group, under the ids of what they were copied from. Whoever gives one copies
   * several drawings, and ties the connectors among them afterwards: see `tieCopies`.
   */
  readonly idMap?: Map<string, GraphicObjectBase>
  /** The fill, line and text formatting that shapes take from elsewhere become their own. */
  readonly bakeFormatting?: boolean
  /** False leaves out the picture that is kept of the drawing. */
  readonly withPreviewImage?: boolean
  /** How the text of documents is copied that stands in shapes. */
  readonly text?: CopyOptions
}

/** Gives a new drawing everything that the source holds but its place in the document. */
export function copyDrawingProps(
  source: GraphicObjectBase,
  target: GraphicObjectBase,
  { withPreviewImage = true, idMap }: DrawingCopyOptions = {},
): void {
  const props = source.props.copy()
  props.parent = undefined
  props.group = undefined
  target.props = props.share()
  if (withPreviewImage) target.previewImage = source.previewImage
  idMap?.set(source.id, target)
}
