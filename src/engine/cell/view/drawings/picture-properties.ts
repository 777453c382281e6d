/** Changes properties of the selected drawings, including their pictures. */
import { applyDrawingProps } from '../../../common/drawing/control/commands/apply-properties'
import {
  zyl_CFillBlip,
  zyl_CImgProperty,
  type zyl_CShapeProperty,
} from '../../../common/drawing/control/commands/interface-records'
import { imageLoader } from '../../../common/images/image-loader'
import { whenLoaded } from '../../../common/page/picture-upload'
import type { SheetDrawingObjects } from './sheet-drawing-objects'

/** Last request for a new picture. Pictures of earlier requests are ignored if they are loaded later. */
const wantedPictures = new WeakMap<SheetDrawingObjects, object>()

/**
 * Changes the selected drawings. Undefined properties are left unchanged. If `props` contain a new picture that isn't
 * loaded yet, nothing changes until it is.
 */
export function applyPictureProps(objects: SheetDrawingObjects, props: zyl_CImgProperty | zyl_CShapeProperty): void {
  const picture = pictureIn(props)
  if (picture === undefined) return applyDrawingProps(objects.controller, props)
  if (imageLoader.findImage(picture)) {
    wantedPictures.delete(objects)
    return applyDrawingProps(objects.controller, props)
  }
  wantedPictures.set(objects, props)
  void whenLoaded(objects.book.editor, [picture], () => {
    if (wantedPictures.get(objects) !== props) return
    wantedPictures.delete(objects)
    applyDrawingProps(objects.controller, props)
  })
}

/** Fills the selected drawings with a picture. */
export function fillWithPicture(objects: SheetDrawingObjects, ImageUrl: string | undefined): void {
  applyPictureProps(objects, Object.assign(new zyl_CImgProperty(), { ImageUrl }))
}

function pictureIn(props: zyl_CImgProperty | zyl_CShapeProperty): string | undefined {
  const isPicture = props instanceof zyl_CImgProperty
  const shape = isPicture ? props.ShapeProperties : props
  const fills = [shape?.fill, shape?.TextArt?.fill].map(fill => fill?.fill)
  const [first] = fills.flatMap(fill => (fill instanceof zyl_CFillBlip && fill.url ? fill.url : []))
  return (isPicture && props.ImageUrl) || first
}
