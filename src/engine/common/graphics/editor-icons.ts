/** Icons that views paint on their canvases. They are shapes, so that they are sharp at every pixel ratio. */

import type { PaintContext } from './paint-context'

/** Size in layout pixels. */
export const AnchorIconSize = { width: 13, height: 15 } as const

/** Flags for the appearance of a comment icon, which can be combined. */
export const CommentIconFlag = { Selected: 1, Answered: 2 } as const

/** Returns the size of a comment icon in layout pixels. */
export function commentIconSize(flags: number): { width: number; height: number } {
  return flags & CommentIconFlag.Answered ? { width: 23, height: 20 } : { width: 18, height: 17 }
}

/** Paints the anchor icon with its top left corner at (x, y). Lengths are in device pixels. */
export function paintAnchorIcon(context: PaintContext, x: number, y: number, width: number, height: number): void {
  context.save()
  context.translate(x, y)
  context.scale(width / AnchorIconSize.width, height / AnchorIconSize.height)
  context.strokeStyle = '#3a6ea5'
  context.lineWidth = 1.4
  context.beginPath()
  context.rect(5.1, 1, 2.8, 3.2)
  context.moveTo(6.5, 4.2)
  context.lineTo(6.5, 14)
  context.moveTo(3.8, 6.4)
  context.lineTo(9.2, 6.4)
  context.moveTo(1, 9.2)
  context.quadraticCurveTo(1.6, 13.6, 6.5, 14)
  context.quadraticCurveTo(11.4, 13.6, 12, 9.2)
  context.stroke()
  context.restore()
}

/**
 * Paints a comment icon with its top left corner at (x, y), in device pixels. `scale` is the number of device pixels
 * per layout pixel.
 */
export function paintCommentIcon(context: PaintContext, flags: number, x: number, y: number, scale: number): void {
  context.save()
  context.translate(x, y)
  context.scale(scale, scale)
  const fill = flags & CommentIconFlag.Selected ? '#ffd24d' : '#fff1c2'
  if (flags & CommentIconFlag.Answered) paintBubble(context, 5, 3, fill)
  paintBubble(context, 0, 0, fill)
  context.fillStyle = '#8a6d1d'
  for (const line of [4, 7]) context.fillRect(4, line, 10, 1)
  context.restore()
}

function paintBubble(context: PaintContext, x: number, y: number, fill: string): void {
  context.beginPath()
  context.moveTo(x + 0.5, y + 0.5)
  context.lineTo(x + 17.5, y + 0.5)
  context.lineTo(x + 17.5, y + 12.5)
  context.lineTo(x + 8.5, y + 12.5)
  context.lineTo(x + 4.5, y + 16.5)
  context.lineTo(x + 4.5, y + 12.5)
  context.lineTo(x + 0.5, y + 12.5)
  context.closePath()
  context.fillStyle = fill
  context.fill()
  context.strokeStyle = '#b08c2e'
  context.lineWidth = 1
  context.stroke()
}
