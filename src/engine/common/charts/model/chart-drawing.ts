import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import type { MemoryStream } from '../../base/memory-stream'
import type { ColorContext } from '../../drawing/format/colors'
import type { DrawingCopyOptions } from '../../drawing/objects/copy-options'
import { drawInPlace } from '../../drawing/objects/shape/draw-shape'
import { Stale, StaleAfter } from '../../drawing/objects/drawing-staleness'
import { DrawingWithAlternative } from '../../drawing/objects/drawing-with-alternative'
import type { DrawingKind } from '../../drawing/objects/graphic-object-base'
import { penWidth } from '../../drawing/objects/shape/shape-appearance'
import type { GraphicObjectsController } from '../../drawing/control/controller'
import type { PointerAnswer, PressPlace } from '../../drawing/control/gestures/pointer-state'
import type { DrawingText } from '../../drawing/objects/group-walks'
import { ShapeTextCommands } from '../../drawing/shape-text/shape-text-commands'
import { fontsVersion } from '../../libfont/fonts-version'
import type { RendererBase } from '../../graphics/renderer-base'
import { recalculateLooks } from '../styles/recalculate-looks'
import { copyChartInto } from './chart-copy'
import { pressChart } from './chart-press'
import { ChartSelection } from './chart-selection'
import { ChartDFH } from './chart-dfh'
import { createChartRenderer, type ChartRenderer } from './chart-renderer'
import { CChartSpaceProps } from './chart-space'
import { chartDataSource } from './data/data-source'
import { numberedFields } from '../../base/records/numbered-fields'
import type { CChartModel } from './parts/chart-model'
import { changeHeld, ChartPart, type PartHolder } from './parts/chart-part'
import type { CChartPlotArea } from './parts/plot-area'
import type { CChartTextProps } from './parts/records'
import { PlainRenderer } from './plain-renderer'
import { shownTexts } from './labels/shown-texts'
import { shownUserShapes } from './user-shapes'

const noSpace = new CChartSpaceProps().share()

/**
 * A chart as a drawing, which can be moved, resized, copied and grouped like others. Its content is in `chartSpace` and
 * in the parts there. `chartFields` changes it. Most operations are functions in the other modules of this folder.
 */
export class CChartDrawing extends DrawingWithAlternative implements PartHolder {
  get kind(): DrawingKind {
    return 'chart'
  }

  get classNumber(): number {
    return ChartDFH.Drawing
  }

  chartSpace: Readonly<CChartSpaceProps> = noSpace
  /** Whether the chart is drawn for a list of designs or for another program, not on its page. */
  isPreview = false
  /** Whether the chart is on a page or sheet, directly or in a group. */
  isPlaced = false
  private measuredFonts = -1
  private ownRenderer: ChartRenderer | undefined = undefined

  private readonly selection = new ChartSelection(this)

  override get innerSelection(): ChartSelection {
    return this.selection
  }

  override get isSolid(): boolean {
    return true
  }

  get drawing(): this {
    return this
  }

  get chart(): CChartModel | undefined {
    return this.chartSpace.chart
  }

  get plotArea(): CChartPlotArea | undefined {
    return this.chart?.plotArea
  }

  get renderer(): ChartRenderer {
    return (this.ownRenderer ??= createChartRenderer?.() ?? new PlainRenderer())
  }

  /** Whether the chart can be painted. If not, an alternative drawing is shown and its parts are invisible. */
  private get isPainted(): boolean {
    return this.renderer.canDraw?.(this) !== false
  }

  /** Theme and colour mapping for the chart's colours. The chart can replace those of its parent. */
  get colorContext(): ColorContext {
    const { themeOverride, clrMapOvr } = this.chartSpace
    const { colorContext } = this.parent ?? {}
    return {
      ...colorContext,
      ...(themeOverride && { theme: themeOverride }),
      ...(clrMapOvr && { mapping: clrMapOvr }),
    }
  }

  /**
   * Replaces the content of the chart without recording the change. Use `chartFields` for recorded changes. Also sets
   * the parent of all parts.
   */
  putSpace(space: Readonly<CChartSpaceProps>): void {
    changeHeld(this.chartSpace, object => {
      if (object instanceof ChartPart && object.parent === this) object.parent = undefined
      return object
    })
    const { chart, chartData } = this.chartSpace
    this.chartSpace = space
    changeHeld(space, object => {
      if (object instanceof ChartPart) object.parent = this
      return object
    })
    if (chart !== space.chart || chartData?.formulas.join() !== space.chartData?.formulas.join()) {
      this.onReferencesChanged()
    }
  }

  /** Replaces the formatting that all text of the chart inherits, and records the change. */
  setTextProps(txPr: Readonly<CChartTextProps> | undefined): void {
    chartFields.txPr.set(this, txPr)
  }

  /** Called when the chart may refer to different cells, so that the data source reads `referencesOf` again. */
  onReferencesChanged(): void {
    chartDataSource.referencesChanged?.(this)
  }

  /** Called after every change of the chart's content. */
  onPartChanged(stale: number): void {
    this.invalidate(stale)
  }

  override writeRecord(stream: MemoryStream): void {
    super.writeRecord(stream)
    this.chartSpace.write(stream)
  }

  override readRecord(stream: BinaryStreamReader): void {
    super.readRecord(stream)
    this.putSpace(new CChartSpaceProps().read(stream).share())
  }

  /** Marks colours as outdated too if the content changes, because the parts of the chart can then be different. */
  override markStale(stale: number): void {
    super.markStale(stale & Stale.Content ? stale | Stale.Brush | Stale.Pen : stale)
  }

  protected override recalculateColors(): void {
    recalculateLooks(this)
  }

  protected override recalculateText(): void {
    this.measuredFonts = fontsVersion()
    this.renderer.recalculate(this)
  }

  override getText(): DrawingText | undefined {
    const text = this.innerSelection.getText()
    return text && new ShapeTextCommands(this, text)
  }

  override press(controller: GraphicObjectsController, place: PressPlace): PointerAnswer | undefined {
    return this.isPainted ? pressChart(controller, this, place) : undefined
  }

  /** Called when the chart is added to a document or removed from it. Only charts in a document follow their cells. */
  override onPlaced(isThere: boolean): void {
    this.isPlaced = isThere
    this.onReferencesChanged()
  }

  override onPasted(isFromHere: boolean): void {
    chartDataSource.pasted?.(this, isFromHere)
  }

  copy(options?: DrawingCopyOptions): CChartDrawing {
    const copy = copyChartInto(this, new CChartDrawing(), options)
    this.copyAlternativeTo(copy, options)
    return copy
  }

  override updateTransformMatrix(): void {
    super.updateTransformMatrix()
    for (const text of shownTexts(this)) text.follow(this)
  }

  draw(renderer: RendererBase): void {
    // New fonts change the widths of the texts.
    if (this.measuredFonts !== fontsVersion()) {
      this.markStale(Stale.Content)
      this.recalculate()
    }
    if (!this.isPainted) return this.drawAlternative(renderer)
    drawInPlace(this, renderer, () => {
      const margin = penWidth(this)
      renderer.addClipRect(-margin, -margin, this.extX + 2 * margin, this.extY + 2 * margin)
      this.renderer.draw(this, renderer)
      for (const text of shownTexts(this)) text.draw(renderer)
      for (const shape of shownUserShapes(this)) shape.draw(renderer)
    })
  }
}

registerObjectClass(ChartDFH.Drawing, id => new CChartDrawing(id))

/** Fields that affect the colours and fonts of all parts. */
const ofEverything: ReadonlySet<string> = new Set([
  'chart',
  'clrMapOvr',
  'style',
  'themeOverride',
  'chartStyle',
  'chartColors',
])

/** Recorded setters for the content of a chart: `chartFields.style.set(drawing, 2)`. */
export const chartFields = numberedFields(
  CChartSpaceProps,
  {
    get: (drawing: CChartDrawing) => drawing.chartSpace,
    put: (drawing, space) => drawing.putSpace(space),
    isTarget: object => object instanceof CChartDrawing,
  },
  ChartDFH.DrawingFields,
  (drawing, field) => drawing.onPartChanged(ofEverything.has(field) ? StaleAfter.Everything : Stale.Content),
)
