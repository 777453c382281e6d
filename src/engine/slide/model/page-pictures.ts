import { CPictureFillSpec } from '../../common/drawing/format/fills'
import { getPictureFill } from '../../common/drawing/objects/picture/image-ids'
import { leavesOf } from '../../common/drawing/objects/shape/shape-group'
import { imageLoader } from '../../common/images/image-loader'
import { dataAddressOf } from '../../common/images/user-pictures'
import type { SlidePage } from './slide-page'

/** Loads the pictures on pages that may never have been shown. Only loaded pictures can be made smaller for a copy. */
export function loadPicturesOn(pages: readonly SlidePage[]): void {
  const fills = pages.flatMap(({ backgroundFill: { fill }, drawings }) => [
    fill instanceof CPictureFillSpec ? fill : undefined,
    ...drawings.flatMap(leavesOf).map(getPictureFill),
  ])
  const ids = fills.flatMap(fill => fill?.rasterImageId ?? [])
  imageLoader.load(ids.filter(id => dataAddressOf(id) !== undefined))
}
