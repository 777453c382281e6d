import { renderDrawingToPicture } from '../../../graphics/drawing-picture'
import type { GraphicObjectBase } from '../graphic-object-base'

/** Rendered picture of a drawing. */
export interface PreviewImage {
  /** Data URL of the rendered drawing, or address of the drawing's own picture. */
  readonly url: string
  readonly pixelWidth: number
  readonly pixelHeight: number
}

const unknownSide = 50

/**
 * Returns the address of a picture of the drawing. It is cached until the drawing changes, or rendered again if `force`
 * is true. A drawing can provide its own picture with `getOwnPictureUrl`, which `skipOwn` ignores. Returns "" on notes
 * pages and for drawings without a size.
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
  const ownUrl = skipOwn ? undefined : drawing.getOwnPictureUrl?.()
  const url = ownUrl ?? canvas?.toDataURL('image/png') ?? ''
  if (url === '') return ''
  const { width: pixelWidth = unknownSide, height: pixelHeight = unknownSide } = canvas ?? {}
  drawing.previewImage = { url, pixelWidth, pixelHeight }
  return url
}
