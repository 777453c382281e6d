import { CTextBodyProps } from '../../drawing/format/text-body-properties'
import { fitTextWithEllipsis } from '../../drawing/shape-text/text-ellipsis'
import type { CChartDrawing } from '../model/chart-drawing'
import { ChartText, createShownText } from '../model/chart-text'
import type { CChartTextProps } from '../model/parts/records'

/** In mm: no line of a label breaks. */
const unlimited = 20_000
const noInsets = new CTextBodyProps({ lIns: 0, rIns: 0, tIns: 0, bIns: 0 }).share()

type TextProps = Readonly<CChartTextProps> | undefined

/** The short texts of a chart. A layout takes over those of the one before, or a drag would make hundreds for each step. */
export class ChartTexts {
  private readonly chart: CChartDrawing
  private free = new Map<TextProps, Map<string, ChartText[]>>()
  private used = new Map<TextProps, Map<string, ChartText[]>>()

  constructor(chart: CChartDrawing) {
    this.chart = chart
  }

  /** What has been handed out is free again. */
  beginLayout(): void {
    this.free = this.used
    this.used = new Map()
  }

  /** Measured, but not placed. `turn`: clockwise, in radians. */
  get(text: string, txPr: TextProps, turn = 0): ChartText {
    const shown = this.free.get(txPr)?.get(text)?.pop() ?? new ChartText(createShownText(this.chart, text, txPr))
    let ofProps = this.used.get(txPr)
    if (!ofProps) this.used.set(txPr, (ofProps = new Map()))
    const same = ofProps.get(text)
    if (same) same.push(shown)
    else ofProps.set(text, [shown])
    shown.layOut(noInsets, unlimited, turn)
    return shown
  }

  /** What was only measured can be handed out again. */
  release(text: string, txPr: TextProps): void {
    const shown = this.used.get(txPr)?.get(text)?.pop()
    if (!shown) return
    let ofProps = this.free.get(txPr)
    if (!ofProps) this.free.set(txPr, (ofProps = new Map()))
    const same = ofProps.get(text)
    if (same) same.push(shown)
    else ofProps.set(text, [shown])
  }

  measure(text: string, txPr: TextProps): { readonly width: number; readonly height: number } {
    const { width, height } = this.get(text, txPr)
    this.release(text, txPr)
    return { width, height }
  }

  /** The text, or its beginning with dots behind; empty where nothing of it has room. */
  fit(text: string, txPr: TextProps, width: number): string {
    return fitTextWithEllipsis(text, part => this.measure(part, txPr).width <= width)
  }
}
