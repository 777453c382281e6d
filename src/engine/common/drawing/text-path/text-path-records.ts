import type { CRunProps } from '../../../word/text/props/run-props'
import { emuPerMillimetre } from '../../base/constants/units'
import { Matrix2D } from '../../graphics/matrix-2d'
import type { FillColor, RendererBase } from '../../graphics/renderer-base'
import type { PaintedPath } from '../../graphics/shape-painter'
import type { ColorContext } from '../format/colors'
import { solidFillFromRgb } from '../format/fills'
import { CLineSpec } from '../format/lines'
import { paintPaths } from '../geometry/paint-paths'
import { replayPath, type RecordedPath } from './path-recording'
import { getTextFill } from './text-fill'

/** Colour and width of a recorded line. The width is in mm. */
export interface RecordedPen extends FillColor {
  readonly width: number
}

const page = Object.freeze(new Matrix2D())

/** Recorded paths with the same appearance. */
export class TextPathItem {
  readonly props: Readonly<CRunProps>
  /** Pen of a stroked line. If it is undefined, the text outline in `props` is used. */
  readonly pen: RecordedPen | undefined
  /** Id of the comment on the text. Items with a comment are never merged. */
  comment: string | undefined = undefined
  /** Whether the item is never merged with others. */
  staysAlone = false
  paths: RecordedPath[] = []

  constructor(props: Readonly<CRunProps>, pen?: RecordedPen) {
    this.props = props
    this.pen = pen
  }

  /** Whether the item has these text properties and this pen. Two items with the same appearance can be merged. */
  looksLike({ props, pen }: Pick<TextPathItem, 'props' | 'pen'>): boolean {
    if (props !== this.props && !props.isEqual(this.props)) return false
    if (!pen || !this.pen) return pen === this.pen
    const { red, green, blue, alpha, width } = this.pen
    return pen.width === width && pen.red === red && pen.green === green && pen.blue === blue && pen.alpha === alpha
  }

  /** Draws the paths. `transform` is that of the renderer, and is needed for fills that don't turn with the text. */
  draw(renderer: RendererBase, context: ColorContext, transform: Readonly<Matrix2D> = page): void {
    const { paths, props } = this
    if (paths.length === 0) return
    const painted = paths.map((path): PaintedPath => {
      return { list: path, replay: pen => replayPath(path, pen) }
    })
    const pen = this.pen ? lineOf(this.pen) : props.TextOutline?.copy().calculate(context)
    paintPaths(renderer, painted, transform, { brush: getTextFill(props, context), pen })
  }
}

function lineOf({ red, green, blue, alpha, width }: RecordedPen): CLineSpec {
  const fill = solidFillFromRgb(red, green, blue)
  fill.transparent = alpha
  return new CLineSpec({ fill, w: width * emuPerMillimetre }).calculate({})
}

/** Numbers of the lists in which a text line keeps its items, one for each kind of content. */
export const LineList = {
  Text: 1,
  /** Fills among the items of `Source`. */
  SourceFills: 2,
  /** Lines among the items of `Source`. */
  SourceLines: 3,
  Shading: 4,
  Leaders: 5,
  Underlines: 6,
  Strikes: 7,
  DoubleStrikes: 8,
  OtherLines: 9,
  /** Shading and borders of the paragraph. */
  Source: 10,
} as const
export type LineList = (typeof LineList)[keyof typeof LineList]

const listNumbers = Object.values(LineList)
const { SourceFills, SourceLines, Shading, Source } = LineList
const listsBehindText: readonly LineList[] = [SourceFills, SourceLines, Shading, Source]

export class TextPathLine {
  /** Index among the lines of the text, from 0. The lines of a table cell are counted separately. */
  readonly index: number
  private readonly lists = new Map(listNumbers.map(list => [list, [] as TextPathItem[]]))

  constructor(index: number) {
    this.index = index
  }

  items(list: LineList): TextPathItem[] {
    return this.lists.get(list)!
  }

  /** Returns the letters, and the lines below, through and between them. */
  collectText(): TextPathItem[] {
    return listNumbers.filter(list => !listsBehindText.includes(list)).flatMap(list => this.items(list))
  }

  /** Returns the lines and the shading behind the text, without `SourceFills` and `Source`. */
  collectBehindText(): TextPathItem[] {
    return [SourceLines, Shading].flatMap(list => this.items(list))
  }

  collectItems(): TextPathItem[] {
    return [...this.collectBehindText(), ...this.collectText()]
  }

  drawBehindText(renderer: RendererBase, context: ColorContext): void {
    const isDerived = this.items(SourceFills).length + this.items(SourceLines).length > 0
    for (const list of listsBehindText) {
      if (list === Source && isDerived) continue
      for (const item of this.items(list)) item.draw(renderer, context)
    }
  }

  drawText(renderer: RendererBase, context: ColorContext): void {
    for (const item of this.collectText()) item.draw(renderer, context)
  }
}

export class TextPathParagraph {
  readonly lines: TextPathLine[] = []
}

/** Text as it was drawn. Lengths are in mm. */
export class TextPathDocument {
  readonly paragraphs: TextPathParagraph[] = []
  /** Items outside of text lines, such as the shading and borders of paragraphs and tables. */
  readonly source: TextPathItem[] = []
  /** Items of `source` that are fills. Empty before `mergeItems` is called. */
  fills: readonly TextPathItem[] = []
  /** Items of `source` that are lines. Empty before `mergeItems` is called. */
  lines: readonly TextPathItem[] = []

  /** Draws the whole text. The renderer's integer grid should be off. */
  draw(renderer: RendererBase, context: ColorContext): void {
    const { fills, lines, source } = this
    const behind = fills.length + lines.length > 0 ? [...fills, ...lines] : source
    for (const item of behind) item.draw(renderer, context)
    const textLines = this.paragraphs.flatMap(paragraph => paragraph.lines)
    // Merged letters are in the first of their lines, so everything behind the text must be drawn before any text.
    for (const line of textLines) line.drawBehindText(renderer, context)
    for (const line of textLines) line.drawText(renderer, context)
  }
}
