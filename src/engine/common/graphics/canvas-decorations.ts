/** Marks that help editing. They have their own colours and leave pen and brush as they were. */
import { platform } from '../base/platform'
import type { CanvasGraphics } from './canvas-graphics'
import { isUpright, pixelAt } from './canvas-paths'
import { areAnchorsShown, isLockShown } from './drawing-marks'
import { AnchorIconSize, paintAnchorIcon } from './editor-icons'
import { editorSkin } from './editor-skin'
import { LabelTextDrawer } from './label-text-drawer'
import type { PaintContext } from './paint-context'
import type { LabelBox, LockMarkKind } from './renderer-base'

type Graphics = CanvasGraphics<PaintContext>

const lockColors = { none: '', own: 'rgb(22,156,0)', other: 'rgb(238,53,37)' } as const

/** The bracket's arms, in millimetres. */
const lockArm = 3

export function drawLockMarker(graphics: Graphics, kind: LockMarkKind, x: number, y1: number, y2: number): void {
  if (!isLockShown(kind)) return
  const top = pointAt(graphics, x, y1)
  const bottom = pointAt(graphics, x, y2)
  const topEnd = pointAt(graphics, x + lockArm, y1)
  const bottomEnd = pointAt(graphics, x + lockArm, y2)
  // The next paragraph may be locked too, and begins where this one ends.
  if (isUpright(graphics.fullTransform)) bottom.y = bottomEnd.y -= 2
  paintMark(graphics, context => {
    context.strokeStyle = lockColors[kind]
    context.setLineDash(lockDash)
    strokeLines(context, [
      [top, bottom],
      [top, topEnd],
      [bottom, bottomEnd],
    ])
  })
}

export function drawLockFrame(
  graphics: Graphics,
  kind: LockMarkKind,
  x: number,
  y: number,
  width: number,
  height: number,
): void {
  if (!isLockShown(kind)) return
  const corners = [
    pointAt(graphics, x, y),
    pointAt(graphics, x + width, y),
    pointAt(graphics, x + width, y + height),
    pointAt(graphics, x, y + height),
  ]
  paintMark(graphics, context => {
    context.strokeStyle = lockColors[kind]
    context.setLineDash(lockDash)
    strokeLines(context, [[...corners, ...corners.slice(0, 1)]])
  })
}

/** Dash and gap in device pixels. */
const lockDash = [2, 1]

export function drawAnchorIcon(graphics: Graphics, x: number, y: number): void {
  if (!areAnchorsShown()) return
  const { pixelRatio } = platform.screen
  const { fullTransform } = graphics
  const left = pixelAt(fullTransform.mapX(x, y))
  const top = pixelAt(fullTransform.mapY(x, y))
  paintMark(graphics, context =>
    paintAnchorIcon(context, left, top, AnchorIconSize.width * pixelRatio, AnchorIconSize.height * pixelRatio),
  )
}

const selectedBracket = 'rgb(164,160,0)'
const plainBracket = 'rgb(127,127,127)'

export function drawBracketMark(
  graphics: Graphics,
  x: number,
  y: number,
  height: number,
  { opensRight, selected }: { opensRight: boolean; selected: boolean },
): void {
  const arm = (isUpright(graphics.fullTransform) ? 4 : 3) * (opensRight ? 1 : -1)
  const armLength = arm / graphics.coordinateTransform.a
  const [top, bottom] = barEnds(graphics, x, y, height)
  const [topEnd, bottomEnd] = barEnds(graphics, x + armLength, y, height)
  paintMark(graphics, context => {
    context.strokeStyle = selected ? selectedBracket : plainBracket
    context.lineWidth = 2
    strokeLines(context, [[topEnd, top, bottom, bottomEnd]])
  })
}

export function drawBarMark(graphics: Graphics, x: number, y: number, height: number): void {
  paintMark(graphics, context => {
    context.strokeStyle = graphics.penColor.style
    context.lineWidth = 2
    strokeLines(context, [barEnds(graphics, x, y, height)])
  })
}

const labelFill = '#e1e1e1'
/** In layout pixels. */
const labelPadding = { x: 10, y: 5 } as const

export function drawLabelBox(graphics: Graphics, label: Readonly<LabelBox>): void {
  const { coordinateTransform, size, brushColor, font, invertsColors } = graphics
  const { pixelRatio } = platform.screen
  const resolution = coordinateTransform.d * 25.4
  const points = Math.max(0.5, Math.round((192 * label.fontSize) / resolution) / 2)
  const text = new LabelTextDrawer(label.text, label.fontName, points)
  const paddingX = Math.trunc(labelPadding.x * pixelRatio)
  const paddingY = Math.trunc(labelPadding.y * pixelRatio)
  const width = Math.ceil(text.width * coordinateTransform.a) + 2 * paddingX
  const height = Math.ceil(text.height * coordinateTransform.d) + 2 * paddingY
  const x = label.x * coordinateTransform.a
  const left = pixelAt(coordinateTransform.e + (label.fromRight ? size.width - x - width : x))
  const y = pixelAt(coordinateTransform.mapY(0, label.y))
  const top = label.below ? y : y - height

  const lineWidth = Math.max(1, Math.round(pixelRatio))
  paintMark(graphics, context => {
    context.beginPath()
    context.rect(left + lineWidth / 2, top + lineWidth / 2, width - lineWidth, height - lineWidth)
    context.fillStyle = labelFill
    context.fill()
    context.strokeStyle = invertsColors ? labelFill : editorSkin.colors['label-border']
    context.lineWidth = lineWidth
    context.stroke()
  })

  graphics.saveState()
  graphics.invertsColors = false
  graphics.transform(1, 0, 0, 1, 0, 0)
  const toMillimetres = coordinateTransform.inverse()
  if (toMillimetres) text.draw(graphics, toMillimetres.mapX(left + paddingX, 0), toMillimetres.mapY(0, top + paddingY))
  graphics.invertsColors = invertsColors
  graphics.restoreState()
  graphics.brushColor = brushColor
  if (font) graphics.setFontByName(font.name, font.size, font.style)
}

export function tintPage(graphics: Graphics): void {
  const { size, tintColor } = graphics
  paintMark(graphics, context => {
    context.globalAlpha = 1
    context.fillStyle = tintColor.style
    context.fillRect(0, 0, size.width, size.height)
  })
}

/** In device pixels. */
interface Point {
  x: number
  y: number
}

/** In the middle of a pixel as long as lines stay horizontal and vertical. */
function pointAt({ fullTransform }: Graphics, x: number, y: number): Point {
  const point = { x: fullTransform.mapX(x, y), y: fullTransform.mapY(x, y) }
  return isUpright(fullTransform) ? { x: pixelAt(point.x) + 0.5, y: pixelAt(point.y) + 0.5 } : point
}

/** The ends of a line of two pixels, which fills the pixels on both sides of these points. */
function barEnds(graphics: Graphics, x: number, y: number, height: number): [Point, Point] {
  const { fullTransform } = graphics
  const ends = [y, y + height].map(end => ({ x: fullTransform.mapX(x, end), y: fullTransform.mapY(x, end) }))
  const [top, bottom] = isUpright(fullTransform)
    ? ends.map(end => ({ x: pixelAt(end.x) - 1, y: pixelAt(end.y) }))
    : ends
  return [top!, bottom!]
}

/** Paints in device pixels and leaves the context as it was, but for its path. */
function paintMark(graphics: Graphics, paint: (context: PaintContext) => void): void {
  const { context } = graphics
  graphics.withIntegerGrid(true, () => {
    context.save()
    context.globalAlpha = graphics.globalAlpha
    context.lineWidth = 1
    context.setLineDash([])
    paint(context)
    context.restore()
    context.beginPath()
  })
}

function strokeLines(context: PaintContext, lines: readonly (readonly Point[])[]): void {
  context.beginPath()
  for (const line of lines)
    line.forEach(({ x, y }, index) => (index === 0 ? context.moveTo(x, y) : context.lineTo(x, y)))
  context.stroke()
}
