import { renderDrawingToPicture } from '../../graphics/drawing-picture'
import type { GraphicObjectBase } from './graphic-object-base'

/** A drawing as a picture, for programs that can't draw it. */
export interface PreviewImage {
  /** A data address, or that of the drawing's own picture. */
  readonly url: string
  readonly pixelWidth: number
  readonly pixelHeight: number
}

const unknownSide = 50

/**
 * The address of a picture of the drawing, which is kept until the drawing changes; `force` makes it again. Some kinds have a
 * picture of their own, unless `skipOwn`. Empty on notes pages, and for drawings without a size.
 */
export function getBase64Img(
  drawing: GraphicObjectBase,
  { skipOwn = false, force = false }: { readonly skipOwn?: boolean; readonly force?: boolean } = {},
): string {
  const { previewImage, parent, x, y, extX, extY } = drawing
  if (previewImage && !force) return previewImage.url
  if (parent?.drawingParentKind === 'notes' || parent?.drawingParentKind === 'notesMaster') return ''
  if (![x, y, extX, extY].every(Number.isFinite) || (extX < 1e-6 && extY < 1e-6)) return ''
  const canvas = renderDrawingToPicture(renderer => drawing.draw(renderer))?.canvas
  const own = skipOwn ? undefined : drawing.getOwnPictureUrl?.()
  const url = own ?? canvas?.toDataURL('image/png') ?? ''
  if (url === '') return ''
  const { width: pixelWidth = unknownSide, height: pixelHeight = unknownSide } = canvas ?? {}
  drawing.previewImage = { url, pixelWidth, pixelHeight }
  return url
}
