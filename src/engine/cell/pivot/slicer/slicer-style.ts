/** Styles of the parts of a slicer, and functions that draw their borders. Colours are 0xRRGGBB. */
import { LineAlignment, type RendererBase } from '../../../common/graphics/renderer-base'
import { BorderSide, BorderStyle, CellBorder } from '../../format/cell-border'
import { RgbColor } from '../../format/cell-colors'
import type { CellFill } from '../../format/cell-fill'
import type { CellFormat } from '../../format/cell-format'
import { FillPattern } from '../../format/cell-fill'
import type { SlicerStyle } from '../../model/tables/table-styles'
import type { Workbook } from '../../model/workbook'

/**
 * The names are the keys of the row table in `SlicerStyle`, so renaming a row there makes the
 * literals returned by `itemElement` fail to compile, instead of letting `styleFormat` silently
 * find nothing.
 */
export type SlicerElement = Exclude<keyof typeof SlicerStyle.rows, 'name'>

/** State of a slicer button. */
interface ItemState {
  readonly isSelected: boolean
  readonly hasData: boolean
  readonly isHovered: boolean
}

/**
 * Turns the three flags into one of eight element names. Hovering is tested first because it
 * switches to a separate set of four names, in which selection and data still count: a hovered,
 * selected button without data gives 'hoveredSelectedItemWithNoData'.
 */
export function itemElement({ isSelected, hasData, isHovered }: ItemState): SlicerElement {
  if (isHovered) {
    if (isSelected) return hasData ? 'hoveredSelectedItemWithData' : 'hoveredSelectedItemWithNoData'
    return hasData ? 'hoveredUnselectedItemWithData' : 'hoveredUnselectedItemWithNoData'
  }
  if (isSelected) return hasData ? 'selectedItemWithData' : 'selectedItemWithNoData'
  return hasData ? 'unselectedItemWithData' : 'unselectedItemWithNoData'
}

/** Returns the format of a slicer element, or undefined if the style doesn't have one. */
export function styleFormat(
  { tableStyles: styles }: Workbook,
  name: string | undefined,
  element: SlicerElement,
): Readonly<CellFormat> | undefined {
  // An unset or unknown name falls back to the default slicer style of the workbook. The result is
  // still undefined if that one isn't found either.
  const style = (name && styles.slicerStyles.find(name)) || styles.slicerStyles.find(styles.defaultSlicerStyle)
  const format = style?.[element]
  // Button elements end here, even without a format. The whole panel and the header can also take
  // theirs from a custom table style, which is looked up by the given name, not by that of the
  // default style.
  if (format || (element !== 'wholeTable' && element !== 'headerRow')) return format
  return styles.tableStyles.custom.get(name ?? '')?.[element]?.dxf
}

/**
 * Thin has no entry in `widths`, so `drawSide` draws these lines with the factor 1, which is 0.25
 * mm.
 */
const thinLine = (rgb: number): BorderSide => new BorderSide({ style: BorderStyle.thin, color: new RgbColor({ rgb }) })
const blue = thinLine(0x5b9bd5)
const grey = thinLine(0xcccccc)
const allSides = (side: BorderSide): Readonly<CellBorder> =>
  new CellBorder({ start: side, top: side, end: side, bottom: side }).share()
/**
 * Last resort of `styleBorder`. These three borders are created once and returned for every slicer
 * that needs them, so callers must not change them.
 */
const wholeBorder = allSides(blue)
const headerBorder = new CellBorder({ bottom: blue }).share()
const itemBorder = allSides(grey)

/**
 * A border whose sides are all missing or without a line counts as no border. This lets
 * `styleBorder` go on to its next choice with `??`.
 */
const hasLines = (border: Readonly<CellBorder> | undefined): border is Readonly<CellBorder> =>
  border !== undefined && [border.start, border.top, border.end, border.bottom].some(side => side?.hasLine())

/** Returns the border of a format, or undefined if it has no visible lines. */
export function ownBorder(format: Readonly<CellFormat> | undefined): Readonly<CellBorder> | undefined {
  return hasLines(format?.border) ? format.border : undefined
}

export function styleBorder(
  workbook: Workbook,
  name: string | undefined,
  element: SlicerElement,
): Readonly<CellBorder> {
  const format = styleFormat(workbook, name, element)
  // An element without a format takes over the border of the whole panel. If it has a format
  // without lines, the panel is not asked and the built-in border below is used: such a button
  // gets thin grey lines even when the panel has thick ones.
  const border = ownBorder(format) ?? (format ? undefined : ownBorder(styleFormat(workbook, name, 'wholeTable')))
  if (border) return border
  if (element === 'wholeTable') return wholeBorder
  return element === 'headerRow' ? headerBorder : itemBorder
}

/** Returns the fill colour, or undefined if nothing is filled. */
export function fillColor({ theme }: Workbook, fill: Readonly<CellFill> | undefined): number | undefined {
  if (!fill?.hasVisibleFill()) return undefined
  const { patternType, fgColor, bgColor, gradient } = fill
  // A gradient is reduced to the colour of its first stop. Otherwise a solid pattern gives its
  // foreground colour, and other patterns give their background colour, or the foreground if there
  // is none.
  const color = gradient?.stops?.[0]?.color ?? (patternType === FillPattern.solid ? fgColor : (bgColor ?? fgColor))
  return color?.getRgb(theme)
}

/** Splits a colour into its components. */
export function componentsOf(rgb: number): readonly [red: number, green: number, blue: number] {
  // For example, 0x5b9bd5 gives 91, 155 and 213.
  return [(rgb >> 16) & 0xff, (rgb >> 8) & 0xff, rgb & 0xff]
}

// Borders. Lengths are in mm

const hairline = 0.25
/**
 * Factors of `hairline`, not lengths: medium gives 2 × 0.25 = 0.5 mm, thick and double give 0.75
 * mm. Styles that aren't listed count as 1.
 */
const widths = new Map<BorderStyle, number>([
  [BorderStyle.medium, 2],
  [BorderStyle.mediumDashed, 2],
  [BorderStyle.mediumDashDot, 2],
  [BorderStyle.mediumDashDotDot, 2],
  [BorderStyle.double, 3],
  [BorderStyle.thick, 3],
])

interface Line {
  readonly isVertical?: boolean
  /**
   * Fixed coordinate of the line: x if it is vertical, y if it is horizontal. `from` and `to` run
   * along the other axis.
   */
  readonly at: number
  readonly from: number
  readonly to: number
  readonly alignment: LineAlignment
}

export function drawSide(
  renderer: RendererBase,
  { theme }: Workbook,
  side: Readonly<BorderSide> | undefined,
  { isVertical = false, at, from, to, alignment }: Line,
): void {
  if (!side?.hasLine()) return
  // A side without a colour is drawn in black.
  renderer.setPenColor(...componentsOf(side.color?.getRgb(theme) ?? 0), 255)
  const width = hairline * (widths.get(side.style!) ?? 1)
  if (isVertical) renderer.drawVerticalLine(alignment, at, from, to, width)
  else renderer.drawHorizontalLine(alignment, at, from, to, width)
}

/** Draws a border around a box. The first alignment is for the left and upper side, the second for the others. */
export function drawFrame(
  renderer: RendererBase,
  workbook: Workbook,
  { start, top, end, bottom }: Readonly<CellBorder>,
  { x, y, width, height }: { readonly x: number; readonly y: number; readonly width: number; readonly height: number },
  [before, after]: readonly [LineAlignment, LineAlignment] = [LineAlignment.Center, LineAlignment.Center],
): void {
  const [right, lower] = [x + width, y + height]
  // Each side spans the full length of the box, so the corners are closed. Where two sides meet,
  // the one drawn later covers the other.
  drawSide(renderer, workbook, start, { isVertical: true, at: x, from: y, to: lower, alignment: before })
  drawSide(renderer, workbook, top, { at: y, from: x, to: right, alignment: before })
  drawSide(renderer, workbook, end, { isVertical: true, at: right, from: y, to: lower, alignment: after })
  drawSide(renderer, workbook, bottom, { at: lower, from: x, to: right, alignment: after })
}
