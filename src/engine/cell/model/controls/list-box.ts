import { millimetresPerPixel } from '../../../common/base/constants/units'
import type { Point } from '../../../common/graphics/matrix-2d'
import type { FillBox, RendererBase } from '../../../common/graphics/renderer-base'
import {
  controlColors,
  drawRoundedFrameAndClip,
  drawRowText,
  fillBox,
  rowHeight,
  strokeFrame,
} from './control-painting'
import { ListSelection } from './control-props'
import { controlFields } from './control-fields'
import type { CFormControlShape } from './control-shape'
import type { ControlUse } from './control-use'
import { chooseEntry, chosenEntry, entryAt, entryCount } from './control-values'
import { type ControlGesture, type ControlWidget, isInBox } from './control-widget'
import { CScrollBarWidget } from './scroll-bar'

/** Default width of the scroll bar, in pixels. */
const usualBarWidth = 16
/** Distance between the left edge and the texts, in mm. */
const textIndent = 1

/** List that shows several of its rows, with one or more chosen rows. */
export class CListBoxControl implements ControlWidget {
  readonly takesFinger = true
  private readonly control: CFormControlShape
  private readonly bar = new CScrollBarWidget(true, () => this.scrolled())
  /** First visible row, or undefined until the list has been scrolled. */
  private scrolledTo: number | undefined = undefined
  /** Chosen rows at the beginning of a press. They stay marked until it ends, even if the linked cell changes. */
  private markedRows: ReadonlySet<number> | undefined = undefined

  constructor(control: CFormControlShape) {
    this.control = control
  }

  private get rows(): FillBox {
    const { extX, extY, formProps } = this.control
    const bar = Math.min((formProps.dx || usualBarWidth) * millimetresPerPixel, extX / 2)
    this.bar.layOut({ x: extX - bar, y: 0, width: bar, height: extY })
    return { x: 0, y: 0, width: extX - bar, height: extY }
  }

  /** Height of a row in mm. On touch screens it is enlarged in the same way as the cells around the list. */
  private get line(): number {
    return rowHeight() * (this.control.sheet?.drawings.places?.touchScale ?? 1)
  }

  private get visibleRows(): number {
    return Math.max(1, Math.floor(this.control.extY / this.line))
  }

  private get lastTop(): number {
    return Math.max(0, entryCount(this.control) - this.visibleRows)
  }

  /** First visible row. Until the list is scrolled, it begins with the chosen row if this would otherwise be hidden. */
  private get top(): number {
    const [chosen = 0] = this.chosen()
    const start = this.scrolledTo ?? (chosen < this.visibleRows ? 0 : chosen)
    return Math.min(start, this.lastTop)
  }

  private scrolled() {
    const { visibleRows, lastTop: maximum, top: value } = this
    const set = (row: number): boolean => {
      this.scrolledTo = Math.round(row)
      this.control.redraw()
      return true
    }
    return { minimum: 0, maximum, value, step: 1, page: Math.max(1, Math.floor(visibleRows / 2)), set }
  }

  private get hasSeveral(): boolean {
    return this.control.formProps.selType === ListSelection.Multi
  }

  /** Returns the indexes of the chosen rows, from 0. */
  private chosen(): ReadonlySet<number> {
    const { control, markedRows } = this
    if (markedRows) return markedRows
    if (this.hasSeveral) {
      const indexes = (control.formProps.multiSel ?? '').split(', ').map(part => Number.parseInt(part, 10) - 1)
      return new Set(indexes.filter(index => index >= 0))
    }
    const index = chosenEntry(control)
    return new Set(index === undefined ? [] : [index])
  }

  draw(renderer: RendererBase): void {
    const { control, rows, top } = this
    const { extX: width, extY: height, transform } = control
    const frame = { x: 0, y: 0, width, height }
    drawRoundedFrameAndClip(renderer, frame)
    fillBox(renderer, rows, controlColors.field)
    renderer.saveState()
    renderer.addClipRect(rows.x, rows.y, rows.width, rows.height)
    const chosen = this.chosen()
    const { line } = this
    const textTop = (line - rowHeight()) / 2
    const end = Math.min(top + this.visibleRows + 1, entryCount(control))
    for (let row = top; row < end; row++) {
      const y = (row - top) * line
      if (chosen.has(row)) fillBox(renderer, { x: 0, y, width: rows.width, height: line }, controlColors.chosen)
      drawRowText(renderer, entryAt(control, row), transform, { x: textIndent, y: y + textTop })
    }
    renderer.restoreState()
    this.bar.draw(renderer)
    renderer.restoreState()
    strokeFrame(renderer, frame)
  }

  press(point: Point, use: ControlUse): ControlGesture | undefined {
    const { rows, top } = this
    if (!isInBox(rows, point)) return this.bar.press(point, use)
    let isScrolled = false
    return {
      start: () => (this.markedRows = this.chosen()),
      move: to => {
        // Only a finger scrolls the rows.
        if (!use.isFinger) return
        isScrolled = true
        this.scrolled().set(Math.min(Math.max(top + (point.y - to.y) / this.line, 0), this.lastTop))
      },
      end: to => {
        this.markedRows = undefined
        const row = this.top + Math.floor(to.y / this.line)
        if (!isScrolled && isInBox(rows, to) && row < entryCount(this.control)) this.choose(row, use)
      },
      cancel: () => (this.markedRows = undefined),
    }
  }

  private choose(row: number, use: ControlUse): void {
    const { control } = this
    this.scrolledTo = this.top
    if (!this.hasSeveral) return void use.change(() => chooseEntry(control, row))
    const indexes = new Set(this.chosen())
    if (!indexes.delete(row)) indexes.add(row)
    const text = [...indexes].sort((one, other) => one - other).map(index => index + 1)
    use.changeOwn(() => controlFields.multiSel.set(control, text.length > 0 ? text.join(', ') : undefined))
  }
}
