import type { Point } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'
import type { CChartDrawing } from '../model/chart-drawing'
import type { ChartText } from '../model/text/chart-text'
import type { CChartTextProps } from '../model/parts/records'
import type { ShownText } from '../model/labels/shown-texts'
import type { ChartTexts } from './chart-texts'

/** Units of 1/60,000 degree in half a turn. */
const unitsPerHalfTurn = 10_800_000

/** A label of an axis. `share` is its position between the start (0) and the end (1) of the axis. */
export interface AxisLabel {
  readonly share: number
  readonly text: string
}

/** Side of an axis on which its labels are. */
export type LabelSide = 'left' | 'right' | 'top' | 'bottom'

interface LabelOptions {
  readonly txPr: Readonly<CChartTextProps> | undefined
  /** Clockwise rotation, in 1/60,000 degree. */
  readonly rotation?: number
  /** Width at which lines break, in mm. Missing if each label has one line. */
  readonly maxWidth?: number | undefined
  /** Name of the numbers' unit, for example "Millions". Shown at the end of the axis. */
  readonly unitName?: string | undefined
}

/** Distance between the labels and the name of their unit, in mm. */
const unitGap = 0.5

/** Labels of an axis, in the form in which they are drawn. Lengths are in mm. */
export class AxisLabels implements ShownText {
  private readonly labels: readonly { readonly share: number; readonly text: ChartText }[]
  private readonly unit: ChartText | undefined
  private readonly turn: number
  private readonly lineHeight: number
  private readonly isHorizontal: boolean

  constructor(texts: ChartTexts, labels: readonly AxisLabel[], isHorizontal: boolean, options: LabelOptions) {
    const { txPr, rotation = 0, maxWidth, unitName } = options
    this.isHorizontal = isHorizontal
    this.turn = (rotation / unitsPerHalfTurn) * Math.PI
    this.lineHeight = this.turn === 0 ? 0 : texts.measure('0', txPr).height
    this.labels = labels
      .filter(({ text, share }) => text !== '' && Number.isFinite(share))
      .map(({ share, text }) => ({ share, text: texts.get(text, txPr, this.turn, maxWidth) }))
    this.unit = unitName ? texts.get(unitName, txPr, isHorizontal ? 0 : -Math.PI / 2) : undefined
  }

  /** Space that the labels need beside the axis, in mm. */
  get extent(): number {
    const { isHorizontal, unit } = this
    const sizeOf = ({ width, height }: ChartText): number => (isHorizontal ? height : width)
    const greatest = this.labels.reduce((most, { text }) => Math.max(most, sizeOf(text)), 0)
    return greatest + (unit ? sizeOf(unit) + unitGap : 0)
  }

  /** Returns how far a label begins before its mark. The end or start of a rotated label is at the mark. */
  private before({ width, height }: ChartText, side: LabelSide): number {
    if (!this.isHorizontal) return height / 2
    const [cos, sin] = [Math.cos(this.turn), Math.sin(this.turn)]
    if (Math.abs(sin) < 1e-3 || Math.abs(cos) < 1e-3) return width / 2
    const corner = (this.lineHeight / 2) * Math.abs(sin)
    return sin < 0 === (side === 'bottom') ? width - corner : corner
  }

  /**
   * Returns how far labels extend beyond the left or upper end and beyond the other end of an axis. `length` is the
   * length of the axis.
   */
  getOverhang(side: LabelSide, positionOf: (share: number) => number, length: number): readonly [number, number] {
    let [start, end] = [0, 0]
    for (const { share, text } of this.labels) {
      const from = positionOf(share) - this.before(text, side)
      start = Math.max(start, -from)
      end = Math.max(end, from + (this.isHorizontal ? text.width : text.height) - length)
    }
    return [start, end]
  }

  /**
   * Places the labels on the given side of the axis. `startAt` converts a position on the axis, from 0 to 1, into the
   * point of the chart at which the label's edge next to the plot is.
   */
  place(chart: CChartDrawing, side: LabelSide, startAt: (share: number) => Point): void {
    const isAfter = side === 'right' || side === 'bottom'
    const across = (extent: number, from: number): number => (isAfter ? from : from - extent)
    let most = 0
    for (const { share, text } of this.labels) {
      const { x, y } = startAt(share)
      const before = this.before(text, side)
      most = Math.max(most, this.isHorizontal ? text.height : text.width)
      if (this.isHorizontal) text.place(chart, x - before, across(text.height, y))
      else text.place(chart, across(text.width, x), y - before)
    }
    const { unit } = this
    if (!unit) return
    const [start, end] = [startAt(0), startAt(1)]
    const beyond = (isAfter ? 1 : -1) * (most + unitGap)
    if (this.isHorizontal) {
      unit.place(chart, Math.max(start.x, end.x) - unit.width, across(unit.height, end.y + beyond))
    } else unit.place(chart, across(unit.width, end.x + beyond), Math.min(start.y, end.y))
  }

  /** Upright boxes around the labels. */
  get boxes(): readonly Pick<ChartText, 'x' | 'y' | 'width' | 'height'>[] {
    return this.labels.map(({ text }) => text)
  }

  draw(renderer: RendererBase): void {
    for (const { text } of this.labels) text.draw(renderer)
    this.unit?.draw(renderer)
  }

  follow(chart: CChartDrawing): void {
    for (const { text } of this.labels) text.follow(chart)
    this.unit?.follow(chart)
  }
}
