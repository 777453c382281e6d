import { CPictureFillSpec } from '../format/fills'
import { shapeFields } from './drawing-props'
import type { GraphicObjectBase } from './graphic-object-base'
import { setBlipFill } from './picture-fill-changes'
import { CShapeGroup } from './shape-group'

/** The picture of a picture, or the one that another drawing is filled with. */
export function getPictureFill({ props }: GraphicObjectBase): Readonly<CPictureFillSpec> | undefined {
  const { fill } = props.spPr.fill ?? {}
  return props.blipFill ?? (fill instanceof CPictureFillSpec ? fill : undefined)
}

/** Puts it where `getPictureFill` has found the old one. */
export function setPictureFill(drawing: GraphicObjectBase, picture: Readonly<CPictureFillSpec>): void {
  if (drawing.props.blipFill) setBlipFill(drawing, picture)
  else setShapeFill(drawing, picture)
}

function setShapeFill(drawing: GraphicObjectBase, picture: Readonly<CPictureFillSpec>): void {
  const fill = drawing.props.spPr.fill?.copy()
  if (!fill) return
  fill.fill = picture
  shapeFields.fill.set(drawing, fill)
}

/** After an upload or a paste: pictures are known under other ids now. */
export function replaceImageIds(drawing: GraphicObjectBase, newIds: ReadonlyMap<string, string>): void {
  const renamed = (picture: Readonly<CPictureFillSpec> | undefined): CPictureFillSpec | undefined => {
    const id = newIds.get(picture?.rasterImageId ?? '')
    if (id === undefined || id === picture?.rasterImageId) return undefined
    return Object.assign(picture?.copy() ?? new CPictureFillSpec(), { rasterImageId: id })
  }
  const { blipFill, spPr } = drawing.props
  const own = renamed(blipFill)
  if (own) setBlipFill(drawing, own)
  const filled = spPr.fill?.fill instanceof CPictureFillSpec ? renamed(spPr.fill.fill) : undefined
  if (filled) setShapeFill(drawing, filled)
  if (drawing instanceof CShapeGroup) for (const member of drawing.spTree) replaceImageIds(member, newIds)
}
