import { CBlockContainer } from '../../../../word/blocks/block-container'
import { forgetLayout } from '../../../../word/blocks/container-layout'
import { drawColumn } from '../../../../word/blocks/container-drawing'
import type { ContainerOwner } from '../../../../word/blocks/container-owner'
import { createTextRun } from '../../../../word/text/fields/field-result'
import { isParagraph } from '../../../../word/text/layout/paragraph-spacing'
import type { CTextRun } from '../../../../word/text/run/text-run'
import type { TextSurroundings } from '../../../../word/text/paragraph/text-surroundings'
import { TextAnchor, TextWrap } from '../../../base/constants/drawing-codes'
import { runWithoutHistory } from '../../../base/history/run-without-history'
import { objectRegistry } from '../../../base/object-registry'
import { CTextBodyProps } from '../../../drawing/format/text-body-properties'
import { verticalTurn } from '../../../drawing/shape-text/body-props'
import { LaidOutText } from '../../../drawing/shape-text/laid-out-text'
import type { TextFrame } from '../../../drawing/shape-text/text-frame'
import { fontsVersion } from '../../../libfont/fonts-version'
import type { RendererBase } from '../../../graphics/renderer-base'
import type { CChartDrawing } from '../chart-drawing'
import type { CChartTextProps } from '../parts/records'
import { textSurroundings } from './text-style'

/** Owner of a text that is generated from the chart and can't be edited. */
class ShownTextOwner implements ContainerOwner {
  readonly id = 'chart text'
  readonly containerKind = 'shape'
  private readonly chart: CChartDrawing
  private readonly txPr: Readonly<CChartTextProps> | undefined

  constructor(chart: CChartDrawing, txPr: Readonly<CChartTextProps> | undefined) {
    this.chart = chart
    this.txPr = txPr
  }

  get surroundings(): TextSurroundings {
    return textSurroundings(this.chart, this.txPr)
  }

  pageOfColumn(): number {
    return this.chart.page
  }

  onContentChanged(): void {}
}

/** Creates the runs for a line of text. */
export type CreateRuns = (line: string) => readonly CTextRun[]

const plainRuns: CreateRuns = line => [createTextRun(line)]

/** Creates a text that is formatted according to `txPr`. Each line becomes a paragraph. */
export function createShownText(
  chart: CChartDrawing,
  text: string,
  txPr: Readonly<CChartTextProps> | undefined,
  createRuns = plainRuns,
): CBlockContainer {
  return objectRegistry.withoutRegistration(() =>
    runWithoutHistory(() => {
      const frame = { x: 0, y: 0, xLimit: 0, yLimit: 0 }
      const container = new CBlockContainer(new ShownTextOwner(chart, txPr), { frame, presentation: true })
      const [first = '', ...others] = text.split('\n')
      const [paragraph] = container.content
      if (isParagraph(paragraph)) paragraph.fill(createRuns(first))
      const added = others.map(line => {
        const further = container.createParagraph()
        further.fill(createRuns(line))
        return further
      })
      if (added.length > 0) container.putIn(1, added)
      return container
    }),
  )
}

/** Units of 1/60,000 degree in half a turn. */
const unitsPerHalfTurn = 10_800_000
const centredText = new CTextBodyProps({ anchor: TextAnchor.ctr, anchorCtr: true, wrap: TextWrap.square }).share()

/** A text of the chart after its layout. Lengths are in mm, relative to the chart. */
export class ChartText {
  private readonly laidOut: LaidOutText
  private bodyPr: Readonly<CTextBodyProps> = centredText
  private givenBodyPr: Readonly<CTextBodyProps> | undefined = undefined
  private maxWidth = 0
  private angle = 0
  private fonts = -1
  x = 0
  y = 0
  /** Width of the upright box around the text and its insets, including any rotation. */
  width = 0
  /** Height of the upright box around the text and its insets, including any rotation. */
  height = 0

  constructor(text: CBlockContainer) {
    this.laidOut = new LaidOutText(text)
  }

  get text(): CBlockContainer {
    return this.laidOut.text
  }

  /** Distance between the top of the box and the middle of the first line. */
  get firstLineMiddle(): number {
    const [paragraph] = this.text.content
    const [line] = isParagraph(paragraph) ? paragraph.lines : []
    return (this.bodyPr.tIns ?? 0) + (line ? (line.top + line.bottom) / 2 : 0)
  }

  /** Calculates the size of the text. `turn` is a clockwise rotation in radians, in addition to the one in `bodyPr`. */
  layOut(bodyPr: Readonly<CTextBodyProps>, maxWidth: number, turn = 0): void {
    // New fonts change the widths of the characters.
    if (this.fonts !== fontsVersion()) forgetLayout(this.text)
    this.fonts = fontsVersion()
    // Passing the same record again tells the layout that nothing has changed.
    if (this.givenBodyPr !== bodyPr) this.bodyPr = bodyPr.copy().merge(centredText).share()
    this.givenBodyPr = bodyPr
    this.maxWidth = maxWidth
    this.angle = turn + verticalTurn(bodyPr) + ((bodyPr.rot ?? 0) / unitsPerHalfTurn) * Math.PI
    this.laidOut.layOut(this.bodyPr, this.frameAt(0, 0, 0))
    const { lIns = 0, rIns = 0, tIns = 0, bIns = 0 } = bodyPr
    const { measured } = this.laidOut
    const [along, across] = [measured.width + lIns + rIns, measured.height + tIns + bIns]
    const [cos, sin] = [Math.abs(Math.cos(this.angle)), Math.abs(Math.sin(this.angle))]
    this.width = cos * along + sin * across
    this.height = sin * along + cos * across
  }

  private frameAt(x: number, y: number, turned: number): TextFrame {
    const { maxWidth: width, angle } = this
    return { center: { x, y }, width, height: 0, angle: angle + turned, isSideways: false }
  }

  /** Moves the upper left corner of the box to the given position. */
  place(chart: CChartDrawing, x: number, y: number): void {
    this.x = x
    this.y = y
    // Text is never mirrored.
    const { c, d } = chart.localTransform
    this.laidOut.layOut(this.bodyPr, this.frameAt(x + this.width / 2, y + this.height / 2, Math.atan2(-c, d)))
    this.laidOut.place(chart)
  }

  /** Updates the text after the chart or its group has moved. */
  follow(chart: CChartDrawing): void {
    this.laidOut.follow(chart)
  }

  /** Whether the box contains a point of the chart, given in mm. */
  contains(x: number, y: number): boolean {
    return x >= this.x && x <= this.x + this.width && y >= this.y && y <= this.y + this.height
  }

  draw(renderer: RendererBase): void {
    renderer.setIntegerGrid(true)
    drawColumn(this.text, 0, renderer)
  }
}
