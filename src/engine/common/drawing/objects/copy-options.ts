import type { GraphicObjectBase } from './graphic-object-base'

/** How a drawing is copied. */
export interface DrawingCopyOptions {
  /**
   * Takes the copy of each member of a group, under the id of what it was copied from. Whoever gives one copies several
   * drawings, and ties the connectors among them afterwards: see `remapConnections`.
   */
  readonly idMap?: Map<string, GraphicObjectBase>
  /** The fill, line and text formatting that shapes take from elsewhere become their own. */
  readonly bakeFormatting?: boolean
  /** False leaves out the picture that is kept of the drawing. */
  readonly withPreviewImage?: boolean
}

/** Gives a new drawing everything that the source holds but its place in the document. */
export function copyDrawingProps(
  source: GraphicObjectBase,
  target: GraphicObjectBase,
  { withPreviewImage = true }: DrawingCopyOptions = {},
): void {
  const props = source.props.copy()
  props.parent = undefined
  props.group = undefined
  target.props = props.share()
  if (withPreviewImage) target.previewImage = source.previewImage
}
