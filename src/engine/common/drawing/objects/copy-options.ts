import type { CopyOptions } from '../../../word/text/run/run-copy'
import type { GraphicObjectBase } from './graphic-object-base'

export interface DrawingCopyOptions {
  /**
   * Receives the copies by the ids of the originals, including all members of groups. Callers that provide a map copy
   * several drawings and then call `tieCopies` to tie the connectors among them.
   */
  readonly idMap?: Map<string, GraphicObjectBase>
  /** Whether inherited fill, line and text formatting becomes the copy's own. */
  readonly bakeFormatting?: boolean
  /**
   * Whether baked formatting still refers to the theme, so that the copy has the colours and fonts of the theme where
   * it is placed. By default, they become explicit.
   */
  readonly followsTheme?: boolean
  /** Whether the cached picture of the drawing is copied too. The default is true. */
  readonly withPreviewImage?: boolean
  /** Options for copying the text of shapes in text documents. */
  readonly text?: CopyOptions
}

/** Copies everything except the position in the document, that is the parent and the group, to a new drawing. */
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
