import { addRoundedRect } from '../../base/rounded-rect'
import type { ScrollBarSettings } from './scroll-bar-settings'

/** Grey levels, from 0 to 255, of the parts of a thumb that fade. */
interface ThumbLevels {
  thumb: number
  grip: number
  stroke: number
}

/** State in which a scroll bar is drawn. Lengths are in device pixels. */
interface ScrollBarLook {
  readonly isVertical: boolean
  readonly length: number
  readonly thickness: number
  readonly arrowLength: number
  /** Undefined if all of the content is visible. */
  readonly thumb?: { readonly start: number; readonly length: number }
  readonly levels: Readonly<ThumbLevels>
  readonly isPressed: boolean
  /** 0 is the first arrow (top or left), 1 the last one. */
  readonly arrowUnderPointer?: 0 | 1
  readonly pixelRatio: number
}

/** Number of steps in which a colour fades to another. */
const FADE_STEPS = 17

// The lengths below are in layout pixels.
const GRIP_LENGTH = 13
const GRIP_THICKNESS = 5
const SLIM_GRIP_THICKNESS = 3
const MAX_GRIP_LINES = 7
const CORNER = 2

export const normalLevels = (settings: ScrollBarSettings): ThumbLevels => ({
  thumb: greyLevel(settings.thumbColor),
  grip: greyLevel(settings.gripColor),
  stroke: greyLevel(settings.strokeColor),
})

export const hoverLevels = (settings: ScrollBarSettings): ThumbLevels => ({
  thumb: greyLevel(settings.thumbHoverColor),
  grip: greyLevel(settings.gripHoverColor),
  stroke: greyLevel(settings.strokeHoverColor),
})

/** Moves `levels` one step towards `to`. Returns false if they were there already. */
export function fadeLevels(levels: ThumbLevels, from: ThumbLevels, to: ThumbLevels): boolean {
  let isChanged = false
  for (const part of ['thumb', 'grip', 'stroke'] as const) {
    if (levels[part] === to[part]) continue
    const step = Math.abs(to[part] - from[part]) / FADE_STEPS
    const rest = to[part] - levels[part]
    levels[part] = Math.abs(rest) <= step ? to[part] : levels[part] + Math.sign(rest) * step
    isChanged = true
  }
  return isChanged
}

export function drawScrollBar(
  context: CanvasRenderingContext2D,
  settings: ScrollBarSettings,
  look: ScrollBarLook,
): void {
  const { isVertical, length, thickness, thumb, levels, pixelRatio } = look
  context.save()
  // All coordinates below are those of a vertical bar.
  if (!isVertical) context.setTransform(0, 1, 1, 0, 0, 0)
  context.fillStyle = settings.trackColor
  context.fillRect(0, 0, thickness, length)
  if (look.arrowLength > 0) {
    drawArrow(context, settings, look, 0)
    drawArrow(context, settings, look, 1)
  }
  if (thumb) {
    const line = Math.max(1, Math.floor(pixelRatio))
    context.beginPath()
    const [width, height] = [thickness - line, thumb.length - line]
    const radius = Math.max(0, Math.min(CORNER * pixelRatio, width / 2, height / 2))
    addRoundedRect(context, line / 2, thumb.start + line / 2, width, height, radius)
    context.fillStyle = look.isPressed ? settings.thumbPressedColor : grey(levels.thumb)
    context.fill()
    context.lineWidth = line
    context.strokeStyle = grey(levels.stroke)
    context.stroke()
    drawGrip(context, settings, look, thumb.start + thumb.length / 2)
  }
  context.restore()
}

/** Draws the short lines in the middle of the thumb. */
function drawGrip(
  context: CanvasRenderingContext2D,
  settings: ScrollBarSettings,
  look: ScrollBarLook,
  middle: number,
): void {
  const { thickness, levels, pixelRatio } = look
  const line = Math.max(1, Math.floor(pixelRatio))
  const step = line + Math.max(1, Math.round(pixelRatio))
  const length = Math.round(GRIP_LENGTH * pixelRatio)
  const width = Math.round((settings.isSlim ? SLIM_GRIP_THICKNESS : GRIP_THICKNESS) * pixelRatio)
  const top = Math.round(middle - length / 2)
  context.fillStyle = grey(levels.grip)
  for (let i = 0; i < MAX_GRIP_LINES && i * step + line <= length; i++) {
    context.fillRect(Math.round((thickness - width) / 2), top + i * step, width, line)
  }
}

function drawArrow(
  context: CanvasRenderingContext2D,
  settings: ScrollBarSettings,
  look: ScrollBarLook,
  which: 0 | 1,
): void {
  const { thickness, arrowLength, length } = look
  const isHovered = look.arrowUnderPointer === which
  const start = which === 0 ? 0 : length - arrowLength
  if (isHovered) {
    context.fillStyle = settings.thumbHoverColor
    context.fillRect(0, start, thickness, arrowLength)
  }
  const [middle, half] = [start + arrowLength / 2, arrowLength / 4]
  const tip = which === 0 ? -half / 2 : half / 2
  context.beginPath()
  context.moveTo(thickness / 2, middle + tip)
  context.lineTo(thickness / 2 - half, middle - tip)
  context.lineTo(thickness / 2 + half, middle - tip)
  context.closePath()
  context.fillStyle = isHovered ? settings.arrowHoverColor : settings.arrowColor
  context.fill()
}

const greyLevel = (color: string) => Number.parseInt(color.slice(1, 3), 16) || 0

const grey = (level: number) => `rgb(${level}, ${level}, ${level})`
