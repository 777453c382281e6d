/** Draws the frames of all transitions except the morph. */
import type { Point } from '../../../common/graphics/matrix-2d'
import type { PixelRect } from '../../../common/page/page-pictures'
import { c_oZylSlideTransitionTypes as types, transitionOptions as options } from '../../model/slide-transition'

/** Canvas and slides for a frame of a transition. A missing slide is black. */
export interface TransitionFrame {
  /**
   * Effects may leave a changed alpha, clip or transform behind, because drawFlatEffect() restores
   * the state after them.
   */
  readonly context: CanvasRenderingContext2D
  /** Area of the slides on the canvas, in device pixels. */
  readonly rect: PixelRect
  readonly before: HTMLCanvasElement | undefined
  readonly after: HTMLCanvasElement | undefined
}

/**
 * Draws a frame between the two ends. `part` is the eased progress, and `option` is one that the
 * table at the end lists for the effect.
 */
type Effect = (frame: TransitionFrame, part: number, option: number) => void

/** Draws the frame at `time`, from 0 to 1. An option that the type doesn't have counts as the type's first one. */
export function drawFlatEffect(frame: TransitionFrame, type: number, option: number | undefined, time: number): void {
  const { context, rect, before, after } = frame
  // A type without an entry, such as a morph that couldn't be made, fades smoothly.
  const [effect, known] = effects.get(type) ?? [fade, [options.smoothly]]
  context.save()
  context.globalAlpha = 1
  context.beginPath()
  context.rect(rect.x, rect.y, rect.width, rect.height)
  // Effects draw slides partly or wholly beside the area, and outlines that reach beyond it. The
  // clip cuts off both.
  context.clip()
  // The ends bypass the effects, so a time outside the range shows a whole slide and no rounding
  // can leave a strip of the other one.
  if (time <= 0) drawSlide(frame, before)
  else if (time >= 1) drawSlide(frame, after)
  else {
    const chosen = known.find(each => each === option) ?? known[0]
    effect(frame, ease(time), chosen)
  }
  context.restore()
}

/** Returns the progress of a movement at `time`, both from 0 to 1. The movement begins and ends slowly. */
export function ease(time: number): number {
  // The slope is 0 at both ends: 0.25 becomes 0.156 and 0.75 becomes 0.844. These add up to 1, so
  // a transition played backwards has the same rhythm.
  return 3 * time ** 2 - 2 * time ** 3
}

const noPoint: Point = { x: 0, y: 0 }

/**
 * Stretches the slide to the area, whatever size its picture has. The current alpha and transform
 * also apply to the black replacement.
 */
function drawSlide({ context, rect }: TransitionFrame, slide: HTMLCanvasElement | undefined, moved = noPoint): void {
  const { width, height } = rect
  const [x, y] = [rect.x + moved.x, rect.y + moved.y]
  if (slide) {
    context.drawImage(slide, x, y, width, height)
  } else {
    context.fillStyle = '#000'
    context.fillRect(x, y, width, height)
  }
}

const fade: Effect = (frame, part, option) => {
  const { context } = frame
  if (option === options.smoothly) {
    drawSlide(frame, frame.before)
    // The old slide stays opaque below. If it faded too, the canvas behind would shine through.
    context.globalAlpha = part
    drawSlide(frame, frame.after)
    return
  }
  drawSlide(frame, undefined)
  // Falls from 1 to 0 and rises again. At 0.25 the old slide is half visible over black, at 0.5
  // all is black, and at 0.75 the new slide is half visible.
  context.globalAlpha = Math.abs(2 * part - 1)
  drawSlide(frame, part < 0.5 ? frame.before : frame.after)
}

/** Directions from the middle of the slide to the side or corner where the new slide is seen first. */
const directions: ReadonlyMap<number, Point> = new Map([
  [options.left, { x: -1, y: 0 }],
  [options.top, { x: 0, y: -1 }],
  [options.right, { x: 1, y: 0 }],
  [options.bottom, { x: 0, y: 1 }],
  [options.topLeft, { x: -1, y: -1 }],
  [options.topRight, { x: 1, y: -1 }],
  [options.bottomLeft, { x: -1, y: 1 }],
  [options.bottomRight, { x: 1, y: 1 }],
])
const directionOf = (option: number): Point => directions.get(option) ?? noPoint

/** Returns a shift by the fraction `part` of the slide size, in whole pixels. */
const moveBy = ({ width, height }: PixelRect, { x, y }: Point, part: number): Point => ({
  x: x * Math.round(width * part),
  y: y * Math.round(height * part),
})

const push: Effect = (frame, part, option) => {
  const { width, height } = frame.rect
  const side = directionOf(option)
  const coming = moveBy(frame.rect, side, 1 - part)
  drawSlide(frame, frame.after, coming)
  // The old place is derived from the rounded new one, so the slides touch without a gap. With
  // width 240, side left and part 0.25, the new slide is shifted by -180 and the old one by 60.
  drawSlide(frame, frame.before, { x: coming.x - side.x * width, y: coming.y - side.y * height })
}

const cover: Effect = (frame, part, option) => {
  drawSlide(frame, frame.before)
  drawSlide(frame, frame.after, moveBy(frame.rect, directionOf(option), 1 - part))
}

const uncover: Effect = (frame, part, option) => {
  drawSlide(frame, frame.after)
  // The negative part moves the old slide away from the side where the new one appears: for left,
  // it goes to the right.
  drawSlide(frame, frame.before, moveBy(frame.rect, directionOf(option), -part))
}

/** Draws the old slide, and over it the part of the new one that is inside an outline. */
function reveal(
  frame: TransitionFrame,
  addOutline: (context: CanvasRenderingContext2D, rect: PixelRect) => void,
): void {
  // `addOutline` only adds to the path. The clip narrows the one for the whole area and closes
  // open outlines itself.
  const { context, rect } = frame
  drawSlide(frame, frame.before)
  context.beginPath()
  addOutline(context, rect)
  context.clip()
  drawSlide(frame, frame.after)
}

const wipe: Effect = (frame, part, option) => {
  const side = directionOf(option)
  reveal(frame, (context, { x, y, width, height }) => {
    const corner = { x: side.x > 0 ? x + width : x, y: side.y > 0 ? y + height : y }
    // The outline is a triangle in the corner with legs of twice the part. At 0.5 they are as long
    // as the sides and half of the slide is new; at 1 the long edge reaches the opposite corner.
    if (side.x !== 0 && side.y !== 0) {
      context.moveTo(corner.x, corner.y)
      context.lineTo(corner.x - side.x * 2 * part * width, corner.y)
      context.lineTo(corner.x, corner.y - side.y * 2 * part * height)
      return
    }
    // Whole pixels keep the edge sharp, since a clip through a pixel would mix both slides there.
    const [across, down] = [Math.round(width * part), Math.round(height * part)]
    if (side.x !== 0) context.rect(side.x > 0 ? corner.x - across : x, y, across, height)
    else context.rect(x, side.y > 0 ? corner.y - down : y, width, down)
  })
}

const split: Effect = (frame, part, option) => {
  const isUpright = option === options.verticalIn || option === options.verticalOut
  const isInward = option === options.verticalIn || option === options.horizontalIn
  reveal(frame, (context, { x, y, width, height }) => {
    // Inward, two strips grow from the edges; outward, one grows from the middle. With height 181
    // and part 0.5, half is 45, so the outward strip starts at 90 - 45 = 45 and is 90 high.
    const length = isUpright ? width : height
    const half = Math.round((length * part) / 2)
    const strips = isInward
      ? [
          [0, half],
          [length - half, half],
        ]
      : [[Math.floor(length / 2) - half, 2 * half]]
    for (const [start = 0, size = 0] of strips) {
      if (isUpright) context.rect(x + start, y, size, height)
      else context.rect(x, y + start, width, size)
    }
  })
}

const clock: Effect = (frame, part, option) => {
  reveal(frame, (context, { x, y, width, height }) => {
    const top = -Math.PI / 2
    const angle = 2 * Math.PI * part
    // Angles grow clockwise on a canvas, and the arc is always drawn that way. Counterclockwise
    // therefore moves the start back and ends at the top, while a wedge has the top in its middle.
    const from = option === options.clockwise ? top : option === options.wedge ? top - angle / 2 : top - angle
    const [middleX, middleY] = [x + width / 2, y + height / 2]
    context.moveTo(middleX, middleY)
    // The radius is the whole diagonal, so the sector reaches the corners at every angle. The arc
    // is joined to the middle by a line.
    context.arc(middleX, middleY, Math.hypot(width, height), from, from + angle)
  })
}

const zoom: Effect = (frame, part, option) => {
  const { context, rect, before, after } = frame
  const isOut = option === options.zoomOut
  // The shrinking slide is the old one and the growing slide is the new one. Whichever changes its
  // size is drawn last, over the other at full size.
  const size = isOut ? 1 - part : part
  drawSlide(frame, isOut ? after : before)
  const [middleX, middleY] = [rect.x + rect.width / 2, rect.y + rect.height / 2]
  // Moving the origin to the middle and back makes the slide turn and grow around its middle. The
  // calls must keep this order, as the last one applies to the points first.
  context.translate(middleX, middleY)
  if (option === options.zoomAndTurn) context.rotate(2 * Math.PI * part)
  context.scale(size, size)
  context.translate(-middleX, -middleY)
  drawSlide(frame, isOut ? before : after)
}

/**
 * The first option of a list is the fallback in drawFlatEffect(), so the order matters: a push
 * with a foreign option comes from the left.
 */
const sides = [options.left, options.top, options.right, options.bottom] as const
const sidesAndCorners = [...sides, options.topLeft, options.topRight, options.bottomLeft, options.bottomRight] as const

const effects: ReadonlyMap<number, readonly [effect: Effect, options: readonly [number, ...number[]]]> = new Map([
  [types.Fade, [fade, [options.smoothly, options.throughBlack]]],
  [types.Push, [push, sides]],
  [types.Wipe, [wipe, sidesAndCorners]],
  [types.Split, [split, [options.verticalIn, options.verticalOut, options.horizontalIn, options.horizontalOut]]],
  [types.UnCover, [uncover, sidesAndCorners]],
  [types.Cover, [cover, sidesAndCorners]],
  [types.Clock, [clock, [options.clockwise, options.counterclockwise, options.wedge]]],
  [types.Zoom, [zoom, [options.zoomIn, options.zoomOut, options.zoomAndTurn]]],
])
