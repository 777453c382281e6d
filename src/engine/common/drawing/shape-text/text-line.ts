import { CBlockContainer } from '../../../word/blocks/block-container'
import { drawColumn } from '../../../word/blocks/container-drawing'
import { recalculateContainer } from '../../../word/blocks/container-layout'
import { createTextRun } from '../../../word/text/fields/field-result'
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import { CRunProps } from '../../../word/text/props/run-props'
import { allFonts, fontNamed } from '../../../word/text/props/run-fonts'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { objectRegistry } from '../../base/object-registry'
import { Matrix2D } from '../../graphics/matrix-2d'
import type { RendererBase } from '../../graphics/renderer-base'

/** Layout area, in mm. No text of the interface is longer. */
const frame = { x: 0, y: 0, xLimit: 1000, yLimit: 1000 }

interface LineFont {
  readonly name: string
  /** Font size, in points. */
  readonly size: number
  readonly isBold?: boolean
  readonly isItalic?: boolean
}

/** Line of text that belongs to no document, such as a name in a list or a font sample. Lengths are in mm. */
export class TextLine {
  readonly width: number
  readonly height: number
  private readonly text: CBlockContainer

  constructor(text: string, { name, size, isBold = false, isItalic = false }: LineFont) {
    this.text = objectRegistry.withoutRegistration(() =>
      runWithoutHistory(() => {
        const container = new CBlockContainer(undefined, { frame, presentation: true })
        const props = new CRunProps({
          FontFamily: fontNamed(name),
          RFonts: allFonts(name),
          FontSize: size,
          FontSizeCS: size,
          Bold: isBold,
          BoldCS: isBold,
          Italic: isItalic,
          ItalicCS: isItalic,
        })
        const [paragraph] = container.content
        if (isParagraph(paragraph)) paragraph.fill([createTextRun(text, props.share())])
        recalculateContainer(container)
        return container
      }),
    )
    const [paragraph] = this.text.content
    const [line] = isParagraph(paragraph) ? paragraph.lines : []
    this.width = line?.ranges[0]?.width ?? 0
    this.height = line ? line.bottom - line.top : 0
  }

  /** Draws the line. `transform` maps the text, whose upper left corner is (0, 0), to the page. */
  draw(renderer: RendererBase, transform: Readonly<Matrix2D>): void {
    this.text.transform = transform.copy()
    drawColumn(this.text, 0, renderer)
  }
}
