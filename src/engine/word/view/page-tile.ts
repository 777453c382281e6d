import { platform } from '../../common/base/platform'
import { editorSkin } from '../../common/graphics/editor-skin'

/** In device pixels of the view. */
export interface PixelRect {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export interface TileOptions {
  /** Missing: white. */
  readonly pageColor?: { readonly r: number; readonly g: number; readonly b: number }
  /** Missing: that of the theme; "" for none. */
  readonly borderColor?: string
}

/** Draws a page without its text: what is seen until its picture is there. */
export function drawBlankPage(
  context: CanvasRenderingContext2D,
  rect: PixelRect,
  { pageColor }: TileOptions = {},
): void {
  context.fillStyle = pageColor ? hexColor(pageColor) : '#FFFFFF'
  context.fillRect(rect.x, rect.y, rect.width, rect.height)
}

/** The border lies around the page and takes nothing of it. */
export function drawPageBorder(
  context: CanvasRenderingContext2D,
  rect: PixelRect,
  { borderColor }: TileOptions = {},
): void {
  const color = borderColor ?? editorSkin.colors['canvas-page-border']
  if (color === '') return
  const width = Math.max(Math.round(platform.screen.pixelRatio), 1)
  context.lineWidth = width
  context.strokeStyle = color
  context.strokeRect(rect.x - width / 2, rect.y - width / 2, rect.width + width, rect.height + width)
}

function hexColor({ r, g, b }: { readonly r: number; readonly g: number; readonly b: number }): string {
  return `#${[r, g, b].map(part => part.toString(16).padStart(2, '0').toUpperCase()).join('')}`
}
