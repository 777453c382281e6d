import { drawColumn } from '../../word/blocks/container-drawing'
import { drawnHeights } from '../../word/text/layout/layout-records'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import type { ColorContext } from '../../common/drawing/format/colors'
import { boundsOfPaths } from '../../common/drawing/geometry/calculated-geometry'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { replayPath } from '../../common/drawing/text-path/path-recording'
import { TextPathDrawer } from '../../common/drawing/text-path/text-path-drawer'
import { LineList, TextPathItem, type RecordedPen } from '../../common/drawing/text-path/text-path-records'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase, RendererCommand } from '../../common/graphics/renderer-base'
import type { CRunProps } from '../../word/text/props/run-props'

/** A character as it was drawn. Spaces have no outline, but are recorded too. */
export interface RecordedGlyph {
  text: string
  /** Position among all characters of the text. Each paragraph end counts as one more character. */
  readonly index: number
  readonly items: TextPathItem[]
  readonly line: RecordedLine
}

interface RecordedLine {
  /** Position among the lines of the text. */
  readonly index: number
  readonly glyphs: RecordedGlyph[]
  /** Upper edge in the coordinates of the text, in mm. */
  readonly top: number
  /** Lower edge in the coordinates of the text, in mm. */
  readonly bottom: number
}

export interface RecordedParagraph {
  /** Position of the paragraph in its text. */
  readonly index: number
  readonly lines: RecordedLine[]
}

/** The pieces into which a text is cut. */
export type TextGrain = 'word' | 'letter'

/** Position of the word or letter that a piece shows. Pieces of spaces have none. */
interface PiecePlace {
  readonly paragraph: number
  readonly line: number
  /** Position of the first character that is not a space. */
  readonly index: number
}

/** What all pieces of a text have in common. */
interface TextLook {
  readonly transform: Readonly<Matrix2D>
  readonly colorContext: ColorContext
}

/** A part of a text that moves separately. */
export class TextPieceDrawing {
  readonly id: string
  readonly glyphs: readonly RecordedGlyph[]
  readonly place: PiecePlace | undefined
  readonly look: TextLook
  private knownBox: DrawingBounds | undefined = undefined

  constructor(id: string, glyphs: readonly RecordedGlyph[], look: TextLook, place?: PiecePlace) {
    this.id = id
    this.glyphs = glyphs
    this.look = look
    this.place = place
  }

  get text(): string {
    return this.glyphs.map(({ text }) => text).join('')
  }

  /** Box on the slide, in mm. It is as high as the lines of the piece. */
  get bounds(): DrawingBounds {
    return this.box.copy().transform(this.look.transform)
  }

  /** Box in the coordinates of the text, in mm. */
  get box(): Readonly<DrawingBounds> {
    return (this.knownBox ??= this.measure())
  }

  private measure(): DrawingBounds {
    const boxes = this.glyphs.flatMap(({ items, line: { top, bottom } }) => {
      const paths = items.flatMap(item => item.paths)
      const outline = boundsOfPaths(paths.map(path => ({ replay: pen => replayPath(path, pen) })))
      return outline ? [new DrawingBounds(outline.left, top, outline.right, bottom)] : []
    })
    const [first, ...others] = boxes
    return others.reduce((box, other) => box.add(other), first ?? new DrawingBounds())
  }

  /** Draws the piece. `transform` can place it somewhere else than in its text. */
  draw(renderer: RendererBase, transform = this.look.transform): void {
    renderer.saveState()
    renderer.setIntegerGrid(false)
    renderer.setTransformMatrix(transform)
    for (const { items } of this.glyphs) {
      for (const item of items) item.draw(renderer, this.look.colorContext, transform)
    }
    renderer.restoreState()
  }
}

/** The text of a shape, drawn once and recorded letter by letter. */
export class RecordedText {
  readonly paragraphs: readonly RecordedParagraph[]
  /** What is drawn behind the letters: shading and paragraph borders. */
  readonly behind: readonly TextPathItem[]
  readonly look: TextLook
  private readonly id: string

  constructor(shape: Shape, paragraphs: readonly RecordedParagraph[], behind: readonly TextPathItem[], look: TextLook) {
    this.id = shape.id
    this.paragraphs = paragraphs
    this.behind = behind
    this.look = look
  }

  /**
   * Cuts paragraphs into words or letters. Spaces belong to the piece after them, and spaces at the end are a separate
   * piece.
   */
  cut(grain: TextGrain, paragraphs: Iterable<RecordedParagraph> = this.paragraphs): TextPieceDrawing[] {
    return [...paragraphs].flatMap(paragraph =>
      cutParagraph(paragraph, grain).map(({ glyphs, place }) => this.piece(glyphs, place)),
    )
  }

  /**
   * Returns the characters from `first` up to, but not including, `end`: in one piece, or cut into words or letters.
   */
  range(first: number, end: number, grain?: TextGrain): TextPieceDrawing[] {
    const inRange = this.paragraphs.flatMap(({ index, lines }) => {
      const glyphs = lines.map(line => ({
        ...line,
        glyphs: line.glyphs.filter(glyph => glyph.index >= first && glyph.index < end),
      }))
      return glyphs.some(line => line.glyphs.length > 0) ? [{ index, lines: glyphs }] : []
    })
    if (grain) return this.cut(grain, inRange)
    const glyphs = inRange.flatMap(({ lines }) => lines.flatMap(line => line.glyphs))
    return glyphs.length > 0 ? [this.piece(glyphs)] : []
  }

  private piece(glyphs: readonly RecordedGlyph[], place?: PiecePlace): TextPieceDrawing {
    return new TextPieceDrawing(`${this.id} ${glyphs[0]?.index} ${glyphs.at(-1)?.index}`, glyphs, this.look, place)
  }
}

const isBlank = ({ text }: RecordedGlyph): boolean => text.trim() === ''

interface GlyphGroup {
  readonly glyphs: readonly RecordedGlyph[]
  readonly place?: PiecePlace
}

function cutParagraph({ index: paragraph, lines }: RecordedParagraph, grain: TextGrain): GlyphGroup[] {
  const groups: GlyphGroup[] = []
  let glyphs: RecordedGlyph[] = []
  const all = lines.flatMap(line => line.glyphs)
  for (const [i, glyph] of all.entries()) {
    glyphs.push(glyph)
    const next = all[i + 1]
    if (isBlank(glyph) || (grain === 'word' && next && !isBlank(next))) continue
    const { index, line } = glyphs.find(glyph => !isBlank(glyph)) ?? glyph
    groups.push({ glyphs, place: { paragraph, line: line.index, index } })
    glyphs = []
  }
  if (glyphs.length > 0) groups.push({ glyphs })
  return groups
}

/**
 * Records the text of a shape. Returns undefined if there is no text, or if it can't be cut into letters because it is
 * warped or contains an equation or a drawing.
 */
export function recordText(shape: Shape): RecordedText | undefined {
  const shown = shape.shownText
  if (!shown || shown.warp) return undefined
  const { text } = shown
  const recorder = new LetterRecorder(shape.getParagraphs())
  const { transform } = text
  // Letters that are upright in vertical text have their own transforms, so there must be one for the text.
  text.transform = new Matrix2D()
  try {
    recorder.beginCommand('document')
    for (const column of text.columns.keys()) drawColumn(text, column, recorder)
    recorder.endCommand()
  } finally {
    text.transform = transform
  }
  if (recorder.hasObjects) return undefined
  const look = { transform: shown.transform, colorContext: text.surroundings?.colorContext ?? {} }
  return new RecordedText(shape, [...recorder.recorded.values()], recorder.finished?.source ?? [], look)
}

const decorationLists: readonly LineList[] = [
  LineList.Underlines,
  LineList.Strikes,
  LineList.DoubleStrikes,
  LineList.OtherLines,
]
const objectCharacter = '\uFFFC'

/** Records each drawn path with the character that it belongs to. */
class LetterRecorder extends TextPathDrawer {
  readonly recorded = new Map<CParagraph, RecordedParagraph>()
  hasObjects = false
  private readonly all: readonly CParagraph[]
  private paragraph = -1
  private current: RecordedParagraph | undefined = undefined
  private line: RecordedLine | undefined = undefined
  private lineCount = 0
  private characterCount = 0
  /** What is drawn before the first letter of a line, such as a bullet. */
  private ahead: TextPathItem[] = []

  constructor(paragraphs: readonly CParagraph[]) {
    super()
    this.all = paragraphs
  }

  override beginCommand(command: RendererCommand): void {
    super.beginCommand(command)
    if (command === 'paragraph') this.beginParagraph()
    else if (command === 'line') this.beginLine()
  }

  override endCommand(): void {
    if (this.commands.at(-1) === 'line') this.line = undefined
    super.endCommand()
  }

  /** Begins a paragraph, or continues the last one: a paragraph that spans two columns is drawn in two parts. */
  private beginParagraph(): void {
    const before = this.all[this.paragraph]
    const isWhole = !before || (this.current?.lines.length ?? 0) >= before.lines.length
    if (isWhole) {
      // The end of a paragraph counts as a character.
      if (before) this.characterCount++
      this.paragraph++
    }
    const paragraph = this.all[this.paragraph]
    if (!paragraph) return
    this.current = this.recorded.get(paragraph) ?? { index: this.paragraph, lines: [] }
    this.recorded.set(paragraph, this.current)
  }

  private beginLine(): void {
    const { current } = this
    const paragraph = this.all[this.paragraph]
    const index = current?.lines.length ?? 0
    const line = paragraph?.lines[index]
    if (!current || !line) return
    const page = paragraph.parts.find(({ firstLine, lastLine }) => index >= firstLine && index <= lastLine)
    const { top, bottom } = drawnHeights(line)
    const y = page?.y ?? 0
    this.line = { index: this.lineCount++, glyphs: [], top: y + top, bottom: y + bottom }
    current.lines.push(this.line)
    this.ahead = []
  }

  addCharacter(text: string, isRest: boolean): void {
    const { line } = this
    if (!line) return
    if (text === objectCharacter) this.hasObjects = true
    const last = line.glyphs.at(-1)
    if (isRest && last) last.text += text
    else line.glyphs.push({ text, index: this.characterCount, items: this.ahead.splice(0), line })
    this.characterCount += text.length
  }

  protected override itemFor(list: LineList, props: Readonly<CRunProps>, pen?: RecordedPen): TextPathItem {
    const { line } = this
    if (!line || (list !== LineList.Text && !decorationLists.includes(list))) return super.itemFor(list, props, pen)
    const items = line.glyphs.at(-1)?.items ?? this.ahead
    const last = items.at(-1)
    if (last?.looksLike({ props, pen })) return last
    const item = new TextPathItem(props, pen)
    items.push(item)
    return item
  }
}
