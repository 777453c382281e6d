import { CTextBodyProps } from '../../drawing/format/text-body-properties'
import { fitTextWithEllipsis } from '../../drawing/shape-text/text-ellipsis'
import type { CChartDrawing } from '../model/chart-drawing'
import { ChartText, createShownText } from '../model/text/chart-text'
import type { CChartTextProps } from '../model/parts/records'

/** Width of a text without line breaks, in mm. */
const unlimited = 20_000
const noInsets = new CTextBodyProps({ lIns: 0, rIns: 0, tIns: 0, bIns: 0 }).share()

type TextProps = Readonly<CChartTextProps> | undefined

interface KnownTexts {
  readonly texts: ChartText[]
  /** Number of these texts that the current layout uses. */
  used: number
  /** Number of the last layout that used the text. */
  layout: number
}

/**
 * Short texts of a chart, such as labels. Each layout uses those of the previous one again, because a drag would
 * otherwise create hundreds at each step.
 */
export class ChartTexts {
  private readonly chart: CChartDrawing
  private readonly known = new Map<TextProps, Map<string, KnownTexts>>()
  private layout = 0

  constructor(chart: CChartDrawing) {
    this.chart = chart
  }

  /**
   * Begins a new layout, in which all texts can be used again. Texts that the previous layout didn't use are removed.
   */
  beginLayout(): void {
    for (const [txPr, texts] of this.known) {
      for (const [text, known] of texts) {
        known.used = 0
        if (known.layout < this.layout) texts.delete(text)
      }
      if (texts.size === 0) this.known.delete(txPr)
    }
    this.layout++
  }

  private find(text: string, txPr: TextProps): KnownTexts {
    let ofProps = this.known.get(txPr)
    if (!ofProps) this.known.set(txPr, (ofProps = new Map()))
    let known = ofProps.get(text)
    if (!known) ofProps.set(text, (known = { texts: [], used: 0, layout: 0 }))
    known.layout = this.layout
    return known
  }

  /**
   * Returns a text that is measured, but has no position yet. `turn` is its clockwise rotation in radians. Lines break
   * at `maxWidth`, in mm.
   */
  get(text: string, txPr: TextProps, turn = 0, maxWidth = unlimited): ChartText {
    const known = this.find(text, txPr)
    const shown = (known.texts[known.used] ??= new ChartText(createShownText(this.chart, text, txPr)))
    known.used++
    shown.layOut(noInsets, maxWidth, turn)
    return shown
  }

  measure(text: string, txPr: TextProps, maxWidth?: number): { readonly width: number; readonly height: number } {
    const { width, height } = this.get(text, txPr, 0, maxWidth)
    this.find(text, txPr).used--
    return { width, height }
  }

  /** Returns the text, shortened with an ellipsis if it is wider than `width`. Empty if not even its beginning fits. */
  fit(text: string, txPr: TextProps, width: number): string {
    return fitTextWithEllipsis(text, part => this.measure(part, txPr).width <= width)
  }
}
