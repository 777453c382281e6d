import { runsOf } from '../../../../word/text/paragraph/paragraph-content'
import { CPictureFillSpec, type CFillSpec } from '../../format/fills'
import { shapeFields } from '../drawing-props'
import type { GraphicObjectBase } from '../graphic-object-base'
import { setBlipFill } from './picture-fill-changes'
import type { Shape } from '../shape/shape'
import { themeOf } from '../shape/shape-appearance'
import { CShapeGroup } from '../shape/shape-group'

/**
 * Returns the picture of a picture drawing, or the one that fills another drawing, even if that is inherited from its
 * layout, group or theme.
 */
export function getPictureFill({ props, brush }: GraphicObjectBase): Readonly<CPictureFillSpec> | undefined {
  const fills = [props.spPr.fill?.fill, brush?.fill]
  return props.blipFill ?? fills.find(fill => fill instanceof CPictureFillSpec)
}

/** Replaces the picture that `getPictureFill` returns. */
export function setPictureFill(drawing: GraphicObjectBase, picture: Readonly<CPictureFillSpec>): void {
  if (drawing.props.blipFill) setBlipFill(drawing, picture)
  else setShapeFill(drawing, picture)
}

function setShapeFill(drawing: GraphicObjectBase, picture: Readonly<CPictureFillSpec>): void {
  const fill = (drawing.props.spPr.fill ?? drawing.brush)?.copy()
  if (!fill) return
  fill.fill = picture
  shapeFields.fill.set(drawing, fill)
}

/** Adds the ids of all pictures in a shape to `ids`: those in its fill, in the fill of its style and in its text. */
export function collectImageIds(shape: Shape, ids: string[]): void {
  const add = (fill: Readonly<CFillSpec> | undefined): void => {
    if (fill?.fill instanceof CPictureFillSpec && fill.fill.rasterImageId) ids.push(fill.fill.rasterImageId)
  }
  const { spPr, style } = shape.props
  add(spPr.fill)
  const { idx = 0, color } = style?.fillRef ?? {}
  if (color) add(themeOf(shape)?.props.fmtScheme.fillStyle(idx, color))
  for (const paragraph of shape.getParagraphs()) {
    const { pictureId } = paragraph.pr.Bullet ?? {}
    if (pictureId) ids.push(pictureId)
    for (const run of runsOf(paragraph)) for (const fill of [run.pr.Unifill, run.pr.TextFill]) add(fill)
  }
}

/** Replaces the ids of pictures in a drawing and its members, after an upload or a paste has changed them. */
export function replaceImageIds(drawing: GraphicObjectBase, newIds: ReadonlyMap<string, string>): void {
  const renamed = (picture: Readonly<CPictureFillSpec> | undefined): CPictureFillSpec | undefined => {
    const id = newIds.get(picture?.rasterImageId ?? '')
    if (id === undefined || id === picture?.rasterImageId) return undefined
    return Object.assign(picture?.copy() ?? new CPictureFillSpec(), { rasterImageId: id })
  }
  const { blipFill, spPr } = drawing.props
  const ownPicture = renamed(blipFill)
  if (ownPicture) setBlipFill(drawing, ownPicture)
  const filled = spPr.fill?.fill instanceof CPictureFillSpec ? renamed(spPr.fill.fill) : undefined
  if (filled) setShapeFill(drawing, filled)
  if (drawing instanceof CShapeGroup) for (const member of drawing.spTree) replaceImageIds(member, newIds)
}
