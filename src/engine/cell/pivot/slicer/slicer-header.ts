/** Draws the header of a slicer: its caption and two icons. */
import { type FillBox, LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import { headerHeight, headerInset, iconBox, sideMargin } from './slicer-layout'
import type { ShownSlicer, SlicerShape } from './slicer-shape'
import { componentsOf, drawSide, fillColor, ownBorder, styleBorder, styleFormat } from './slicer-style'

/** Icons of the header, by their position in `iconBox`. */
export const HeaderIcon = { multiSelect: 0, clear: 1 } as const
/**
 * The values 0 and 1 are also what `iconBox` accepts, so a new icon needs a position there too.
 */
export type HeaderIcon = (typeof HeaderIcon)[keyof typeof HeaderIcon]

/** Colours of icons and scroll arrows as 0xRRGGBB, by pointer state. */
export const iconColors = { normal: 0x606060, hovered: 0x404040, pressed: 0x202020 } as const
const pale = 0xc0c0c0
const chosen = 0xd0d0d0

/**
 * Paints from back to front: fill, caption, icons, then borders, so that the fill doesn't cover
 * the lines.
 */
export function drawHeader(renderer: RendererBase, shape: SlicerShape, shown: ShownSlicer): void {
  const { workbook, slicer } = shown
  const { extX: width } = shape
  const format = styleFormat(workbook, slicer.style, 'headerRow')
  const whole = styleFormat(workbook, slicer.style, 'wholeTable')
  const fill = fillColor(workbook, format?.fill)
  if (fill !== undefined) {
    renderer.setBrushColor(...componentsOf(fill), 255)
    renderer.fillRect(0, 0, width, headerHeight)
  }
  const box = { x: 0, y: 0, width, height: headerHeight }
  const font = format?.font ?? whole?.font
  // The two icons take up the last 14.4 mm, 2 * (6.4 + 0.8), so an inset of 16 keeps the caption
  // clear of them.
  shape.texts.draw(renderer, workbook, slicer.caption ?? '', box, { font, isHeader: true, inset: headerInset })
  // Set again after the text, as in `drawButtons`, so that icons and borders use the coordinates
  // of the slicer.
  renderer.setTransformMatrix(shape.transform)
  // Hovering takes precedence over the font colour of the style, and the normal grey is used only
  // if the font has no colour.
  const colorOf = (icon: HeaderIcon): number =>
    shape.hovered?.icon === icon ? iconColors.hovered : (font?.color?.getRgb(workbook.theme) ?? iconColors.normal)
  const { multiSelect, clear } = HeaderIcon
  drawMultiSelect(renderer, iconBox(width, multiSelect), colorOf(multiSelect), shape.isMultiSelect)
  // Without a filter the icon stays pale, even under the pointer.
  drawClear(renderer, iconBox(width, clear), shown.isFiltered ? colorOf(clear) : pale)
  // Drawing the icons has switched the grid off in `preparePen`, and the borders need it again.
  renderer.setIntegerGrid(true)

  const alignment = LineAlignment.Center
  const border = ownBorder(format)
  // These ends match the left and right edges of the button list: for a width of 50 the line runs
  // from 2.54 to 47.46.
  const inset = { at: headerHeight, from: sideMargin, to: width - sideMargin, alignment }
  // If the header has no border of its own, only the bottom line from `styleBorder` is drawn.
  if (!border) return drawSide(renderer, workbook, styleBorder(workbook, slicer.style, 'headerRow').bottom, inset)
  const { start, top, end, bottom } = border
  drawSide(renderer, workbook, start, { isVertical: true, at: 0, from: 0, to: headerHeight, alignment })
  drawSide(renderer, workbook, top, { at: 0, from: 0, to: width, alignment })
  drawSide(renderer, workbook, end, { isVertical: true, at: width, from: 0, to: headerHeight, alignment })
  // A header that stands out by its fill or has a line on another side gets a bottom line over the
  // full width. Otherwise the line keeps the side margins.
  const hasOwnLook = fill !== undefined && fill !== fillColor(workbook, whole?.fill)
  const isWide = hasOwnLook || [start, top, end].some(side => side?.hasLine())
  drawSide(renderer, workbook, bottom, isWide ? { ...inset, from: 0, to: width } : inset)
}

/** Draws lines whose points are given as fractions of the box. */
function strokeIn(renderer: RendererBase, { x, y, width }: FillBox, lines: readonly (readonly number[])[]): void {
  renderer.beginPath()
  for (const line of lines) {
    for (let i = 0; i < line.length; i += 2) {
      // Both coordinates are scaled by the width, which suits the square boxes of `iconBox`: at
      // 6.4 mm, the fraction 0.5 is 3.2 mm from the edge.
      const [pointX, pointY] = [x + width * line[i]!, y + width * line[i + 1]!]
      if (i === 0) renderer.moveTo(pointX, pointY)
      else renderer.lineTo(pointX, pointY)
    }
  }
  renderer.stroke()
  renderer.endPath()
}

function preparePen(renderer: RendererBase, color: number): void {
  renderer.setIntegerGrid(false)
  renderer.setDashPattern([])
  renderer.setPenWidth(400)
  renderer.setPenColor(...componentsOf(color), 255)
}

/** Draws three lines with check marks. */
function drawMultiSelect(renderer: RendererBase, box: FillBox, color: number, isOn: boolean): void {
  if (isOn) {
    renderer.setBrushColor(...componentsOf(chosen), 255)
    renderer.fillRect(box.x, box.y, box.width, box.height)
  }
  // While multiple selection is on, the passed colour is ignored, so hovering doesn't change the
  // icon.
  preparePen(renderer, isOn ? iconColors.pressed : color)
  const heights = [0.26, 0.5, 0.74]
  // For the height 0.5, the check mark goes down to 0.57 and up to 0.43, and the line beside it
  // stays at 0.5.
  strokeIn(
    renderer,
    box,
    heights.flatMap(y => [
      [0.16, y, 0.23, y + 0.07, 0.35, y - 0.07],
      [0.47, y, 0.84, y],
    ]),
  )
}

/** Draws a funnel with a cross. */
function drawClear(renderer: RendererBase, box: FillBox, color: number): void {
  preparePen(renderer, color)
  // The funnel returns to its first point to close its outline. The two strokes of the cross meet
  // at (0.76, 0.74), to the lower right of it.
  strokeIn(renderer, box, [
    [0.14, 0.2, 0.76, 0.2, 0.53, 0.48, 0.53, 0.78, 0.37, 0.66, 0.37, 0.48, 0.14, 0.2],
    [0.64, 0.62, 0.88, 0.86],
    [0.88, 0.62, 0.64, 0.86],
  ])
}
