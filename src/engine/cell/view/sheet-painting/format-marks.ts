/** Draws data bars and icons, with which conditional formats show how large numbers are. */
import type { CondFormatIconSet } from '../../format/format-names'
import { type CellAccess, CellValueType } from '../../model/cells/cell-access'
import { cellRules } from '../../model/conditional/cell-rules'
import type { Worksheet } from '../../model/worksheet'
import { VerticalAlign } from '../../format/cell-alignment'
import { boxOf } from './cell-backgrounds'
import type { ShownText } from './cell-text'
import { conditionIcon, type IconShape } from './condition-icons'
import { CellMark, type GridArea } from './grid-area'

/**
 * A data bar in a cell. Positions are parts of the cell's width, from 0 to 1, measured from the side where the sheet
 * begins.
 */
interface DataBar {
  readonly from: number
  readonly to: number
  /** Position of the value 0 if there are bars on both sides of it. */
  readonly axis?: number | undefined
  /** Colour as 0xRRGGBB, like all colours here. */
  readonly color: number
  readonly borderColor?: number | undefined
  readonly axisColor?: number | undefined
  /** Whether the bar fades with the distance from the axis. */
  readonly isGradient?: boolean
}

/** Data bar or icon that one conditional format gives to a number. */
export interface MarkRule {
  /** The rule with the smallest number takes precedence. */
  readonly priority: number
  readonly bar?: DataBar | undefined
  /** Icon to show. Index 0 is for the lowest values. */
  readonly icon?: { readonly set: CondFormatIconSet; readonly index: number } | undefined
  /** Whether the number is shown as well. */
  readonly showsValue: boolean
}

/** Data bar and icon that result from all rules of a cell. */
export interface ConditionMarks {
  readonly bar: DataBar | undefined
  readonly icon: readonly IconShape[] | undefined
  readonly showsValue: boolean
}

/** Returns the rule with the highest precedence that has a data bar or an icon to draw, depending on `kind`. */
export function findIconOrBarRule(
  rules: readonly MarkRule[],
  kind: 'bar' | 'icon',
  isTurned: boolean,
): MarkRule | undefined {
  let found: MarkRule | undefined
  for (const rule of rules) {
    if (found && found.priority <= rule.priority) continue
    if (kind === 'bar' ? rule.bar : hasIcon(rule, isTurned)) found = rule
  }
  return found
}

/** Whether a rule shows an icon. A rotated number isn't replaced by one. */
function hasIcon({ icon, showsValue }: MarkRule, isTurned: boolean): boolean {
  return icon !== undefined && !(isTurned && !showsValue) && conditionIcon(icon.set, icon.index) !== undefined
}

/** Returns the data bar and icon of a cell. Undefined if the cell has no number or no rule applies to it. */
export function findConditionMarks(
  sheet: Worksheet,
  { row, column }: CellAccess,
  { number, angle }: Pick<ShownText, 'number' | 'angle'>,
): ConditionMarks | undefined {
  const rules = number === undefined ? [] : cellRules(sheet, row, column).marks
  const barRule = findIconOrBarRule(rules, 'bar', angle !== 0)
  const iconRule = findIconOrBarRule(rules, 'icon', angle !== 0)
  const deciding =
    barRule && iconRule ? (barRule.priority < iconRule.priority ? barRule : iconRule) : (barRule ?? iconRule)
  if (!deciding) return undefined
  const icon = iconRule?.icon && conditionIcon(iconRule.icon.set, iconRule.icon.index)
  return { bar: barRule?.bar, icon, showsValue: deciding.showsValue }
}

/** Height and width of an icon in relation to the font size. */
const iconScale = 1.1

/**
 * Returns the width of the icon beside the number of a cell, in pixels at zoom 1 and 96 pixels per inch, or 0 if there
 * is none.
 */
export function widthOfIcon(sheet: Worksheet, cell: CellAccess, angle: number, fontSize: number): number {
  if (cell.valueType !== CellValueType.Number) return 0
  const marks = findConditionMarks(sheet, cell, { number: cell.number, angle })
  return marks?.icon && marks.showsValue ? (fontSize / 72) * 96 * iconScale : 0
}

export function drawConditionMarks(area: GridArea): void {
  const { columns, xs, ys, cells, marks, merges } = area
  cells.forEach(({ conditionMarks, text }, index) => {
    if (!conditionMarks || !text || marks[index]! & CellMark.Covered) return
    const row = Math.floor(index / columns.length)
    const column = index % columns.length
    drawIconOrBar(area, conditionMarks, text, xs[column]!, ys[row]!, xs[column + 1]!, ys[row + 1]!)
  })
  for (const { cell, range } of merges) {
    if (cell.conditionMarks && cell.text) drawIconOrBar(area, cell.conditionMarks, cell.text, ...boxOf(area, range))
  }
}

function drawIconOrBar(
  area: GridArea,
  { bar, icon, showsValue }: ConditionMarks,
  text: ShownText,
  left: number,
  top: number,
  right: number,
  bottom: number,
): void {
  const pixel = area.context.lineWidth(1)
  const [start, end, upper, lower] = [left + pixel, right - 2 * pixel, top + pixel, bottom - 2 * pixel]
  if (end <= start || lower <= upper) return
  if (bar) drawBar(area, bar, start, upper, end, lower)
  if (icon) drawIcon(area, icon, showsValue ? undefined : text.align, text, start, upper, end, lower)
}

const gradientSteps = 24

function drawBar(area: GridArea, bar: DataBar, left: number, top: number, right: number, bottom: number): void {
  const { context } = area
  const pixel = context.lineWidth(1)
  const at = (share: number): number => Math.round(left + (right - left) * Math.min(Math.max(share, 0), 1))
  const [from, to] = [at(Math.min(bar.from, bar.to)), at(Math.max(bar.from, bar.to))]
  const { axis = 0 } = bar
  if (to > from) {
    context.setFillColor(bar.color)
    if (bar.isGradient) {
      const growsBack = (bar.from + bar.to) / 2 < axis
      for (let step = 0; step < gradientSteps; step++) {
        const [start, end] = [step, step + 1].map(part => Math.round(from + ((to - from) * part) / gradientSteps))
        const share = growsBack ? 1 - step / gradientSteps : step / gradientSteps
        context.setFillColor(lighter(bar.color, 0.85 * share))
        area.fillRect(start!, top, end!, bottom)
      }
    } else {
      area.fillRect(from, top, to, bottom)
    }
    if (bar.borderColor !== undefined) {
      context.setFillColor(bar.borderColor)
      area.fillRect(from, top, to, top + pixel)
      area.fillRect(from, bottom - pixel, to, bottom)
      area.fillRect(from, top, from + pixel, bottom)
      area.fillRect(to - pixel, top, to, bottom)
    }
  }
  if (bar.axis === undefined || bar.axis <= 0 || bar.axis >= 1) return
  context.setFillColor(bar.axisColor ?? 0)
  const x = at(bar.axis)
  for (let y = top; y < bottom; y += 4 * pixel) area.fillRect(x, y, x + pixel, Math.min(y + 2 * pixel, bottom))
}

function lighter(rgb: number, share: number): number {
  const mix = (shift: number): number => {
    const part = (rgb >> shift) & 0xff
    return Math.round(part + (255 - part) * share) << shift
  }
  return mix(16) | mix(8) | mix(0)
}

/**
 * Draws an icon that is as high as a letter. If `align` is undefined, the icon is at the start of the cell, beside the
 * number. Otherwise it is aligned as the text would be.
 */
function drawIcon(
  area: GridArea,
  icon: readonly IconShape[],
  align: ShownText['align'] | undefined,
  { fontSize, verticalAlign }: ShownText,
  left: number,
  top: number,
  right: number,
  bottom: number,
): void {
  const { context, view } = area
  const size = Math.min((fontSize / 72) * context.resolutionY * view.zoom * iconScale, bottom - top, right - left)
  const boxLeft = area.canvasX(left, right)
  const free = right - left - size
  const isAtEnd = align === undefined ? view.isRightToLeft : align === 'right'
  const x = boxLeft + (align === 'center' ? free / 2 : isAtEnd ? free : 0)
  const room = bottom - top - size
  const y = top + (verticalAlign === VerticalAlign.top ? 0 : verticalAlign === VerticalAlign.center ? room / 2 : room)
  for (const { color, points } of icon) {
    context.setFillColor(color)
    context.fillPolygon(points.map(point => ({ x: x + point.x * size, y: y + point.y * size })))
  }
}
