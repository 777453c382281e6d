import { zyl_CFillBlip, zyl_CImgProperty, type zyl_CShapeProperty } from '../drawing/control/commands/interface-records'
import type { EventRegistry } from '../editor/event-registry'
import { bringPicturesFrom } from './picture-upload'

/**
 * Applies properties that the interface sets. If drawings are filled with a picture from the web, it is loaded first,
 * and `apply` gets its id in the document.
 */
export function withFillPicture(
  events: Pick<EventRegistry, 'raise'>,
  props: zyl_CImgProperty | zyl_CShapeProperty,
  apply: (pictureId?: string) => void,
): void {
  const shape = props instanceof zyl_CImgProperty ? props.ShapeProperties : props
  const { url = '' } = shape?.fill?.fill instanceof zyl_CFillBlip ? shape.fill.fill : {}
  if (!/^https?:/i.test(url)) return apply()
  void bringPicturesFrom(events, [url], ([id]) => apply(id))
}
