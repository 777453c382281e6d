/*
 * Records drawing calls as outlines instead of painting them. Commands form a stack: paragraphs
 * and lines join the document as they open, and the innermost command helps to select the list
 * that takes a path. Pen, brush, text properties and transform are state that is read at the
 * moment of painting, so they have to be set before. Strokes, fills, bands and glyphs then go
 * through `itemFor`, which puts neighbouring paths of the same appearance into one item.
 * `finished` is set when the outermost `document` command ends, so commands have to be opened and
 * closed in pairs.
 */
import { CRunProps } from '../../../word/text/props/run-props'
import { Matrix2D } from '../../graphics/matrix-2d'
import { OffScreenRenderer } from '../../graphics/off-screen-renderer'
import type {
  FillColor,
  LineAlignment,
  RendererBase,
  RendererCommand,
  RendererKind,
} from '../../graphics/renderer-base'
import type { FontStyle, TextFonts } from '../../libfont/font-types'
import { solidFillFromRgb } from '../format/fills'
import { CLineSpec } from '../format/lines'
import type { CDrawingTheme } from '../format/theme'
import type { PathNumbers } from '../geometry/path-numbers'
import { bandPath, doubleBandTops, outlineOf, sideOf } from './decoration-lines'
import { OutlineFont } from './outline-font'
import { PathRecording, replayPath, TransformingPen, type RecordedPath } from './path-recording'
import { hasSpecialFill, withColor } from './text-fill'
import {
  LineList,
  TextPathDocument,
  TextPathItem,
  TextPathLine,
  TextPathParagraph,
  type RecordedPen,
} from './text-path-records'

export interface TextPathOptions {
  /** Whether horizontal and vertical lines are recorded as curves, so that a warp can bend them. */
  readonly forBending?: boolean
}

/** Largest deviation, in mm, at which a line still counts as horizontal or vertical. */
const tolerance = 0.01
const micrometresPerMm = 1000
const black: FillColor = { red: 0, green: 0, blue: 0, alpha: 255 }
/**
 * Marks the absence of a transform. `placed` compares by reference, so `transform` has to
 * substitute this object for an equal matrix. It is frozen because drawers share it.
 */
const identity: Readonly<Matrix2D> = Object.freeze(new Matrix2D())
/**
 * Used while the font isn't given as `CRunProps`. `setPenColor` recognises it by reference and
 * then leaves the letters' outlines alone.
 */
const plainProps: Readonly<CRunProps> = new CRunProps().share()

/** Lists for the lines and fills that are drawn within a command. */
const listOfCommand: Readonly<Partial<Record<RendererCommand, LineList>>> = {
  shading: LineList.Shading,
  leader: LineList.Leaders,
  underline: LineList.Underlines,
  strike: LineList.Strikes,
  paragraphBorder: LineList.Source,
  table: LineList.Source,
}

/**
 * Records text as outlines while it is drawn. The result in `finished` can be bent, moved letter by letter, or
 * converted to a shape.
 */
export class TextPathDrawer extends OffScreenRenderer implements RendererBase {
  readonly kind: RendererKind = 'textPath'
  /** Document that was completed last. */
  finished: TextPathDocument | undefined = undefined
  /** Whether everything that is drawn is ignored. */
  isSuspended = false

  private readonly theme: CDrawingTheme | undefined
  private readonly isForBending: boolean
  /** Open commands, the innermost last. */
  protected readonly commands: RendererCommand[] = []
  private document = new TextPathDocument()
  private paragraphs: TextPathParagraph[] = []
  private lines: TextPathLine[] = []
  /** Index of the last line in the current text, or -1 if there is none yet. */
  private lineIndex = -1
  /** Values of `lineIndex` for the texts around the current one. */
  private readonly outerIndexes: number[] = []

  private props = plainProps
  private pen: RecordedPen = { ...black, width: 0 }
  private brush = black
  private readonly colored = new Map<string, Readonly<CRunProps>>()
  private matrix = identity
  private readonly matrices: Readonly<Matrix2D>[] = []
  private path = new PathRecording()
  /** Item and record of the current path, or undefined if it hasn't been filled or stroked yet. */
  private painted: { readonly item: TextPathItem; readonly path: RecordedPath } | undefined = undefined

  private readonly font = new OutlineFont()

  constructor(theme?: CDrawingTheme, { forBending: isForBending = false }: TextPathOptions = {}) {
    super()
    this.theme = theme
    this.isForBending = isForBending
  }

  // Commands

  beginCommand(command: RendererCommand): void {
    const { commands, outerIndexes } = this
    // A nested document goes on recording into the outer one; replacing it here would lose the
    // paragraphs recorded so far.
    if (command === 'document' && !commands.includes('document')) this.document = new TextPathDocument()
    // Line numbers restart within a cell or a nested document. If the outer text has reached index
    // 2, then 2 is saved, the lines of the cell count from 0, and the outer line after the cell
    // gets index 3.
    if (command === 'document' || command === 'tableCell') {
      outerIndexes.push(this.lineIndex)
      this.lineIndex = -1
    } else if (command === 'paragraph') {
      const paragraph = new TextPathParagraph()
      this.document.paragraphs.push(paragraph)
      this.paragraphs.push(paragraph)
    } else if (command === 'line') {
      const line = new TextPathLine(++this.lineIndex)
      this.paragraphs.at(-1)?.lines.push(line)
      this.lines.push(line)
    }
    commands.push(command)
  }

  endCommand(): void {
    const command = this.commands.pop()
    if (command === 'paragraph') this.paragraphs.pop()
    else if (command === 'line') this.lines.pop()
    else if (command === 'document' || command === 'tableCell') this.lineIndex = this.outerIndexes.pop() ?? -1
    // The ended command is already off the stack, so a `document` that is still found there is an
    // outer one, and the text isn't complete yet.
    if (command === 'document' && !this.commands.includes('document')) this.finished = this.document
  }

  /** List for the lines and fills that are drawn now. */
  private get list(): LineList {
    // The innermost command alone counts: in an `underline` within a `line` the result is
    // `Underlines`, directly in the `line` it is `OtherLines`.
    const command = this.commands.at(-1)
    return (command && listOfCommand[command]) ?? LineList.OtherLines
  }

  /**
   * Returns the item for the next path with this appearance: the last one of the list if it matches, otherwise a new
   * one.
   */
  protected itemFor(list: LineList, props: Readonly<CRunProps>, pen?: RecordedPen): TextPathItem {
    const items = this.lines.at(-1)?.items(list) ?? this.document.source
    // Comparing with the last item alone keeps the order of painting: black, red and black letters
    // give three items. `mergeItems` can join the first and the third later.
    const last = items.at(-1)
    if (last?.looksLike({ props, pen })) return last
    const item = new TextPathItem(props, pen)
    items.push(item)
    return item
  }

  // Colours

  override setTextProps(props: TextFonts): void {
    super.setTextProps(props)
    this.props = props instanceof CRunProps ? props : plainProps
    // The cached variants were derived from the previous properties, so later letters would be
    // recorded with an outdated look.
    this.colored.clear()
  }

  /** Within a line of text, also sets the colour of the letters' outlines. */
  setPenColor(red: number, green: number, blue: number, alpha: number): void {
    // Items hold a reference to the pen they were made with. Changing that object instead of
    // replacing it would recolour lines that are already recorded.
    this.pen = { ...this.pen, red, green, blue, alpha }
    // A pen colour that is set within an inner command, such as `underline`, must not reach the
    // letters.
    if (this.commands.at(-1) !== 'line' || !this.theme || this.props === plainProps) return
    const props = this.props.copy()
    const outline = props.TextOutline?.copy() ?? new CLineSpec()
    outline.fill = solidFillFromRgb(red, green, blue)
    props.TextOutline = outline
    this.setTextProps(props.share())
  }

  setPenWidth(micrometres: number): void {
    this.pen = { ...this.pen, width: micrometres / micrometresPerMm }
  }

  setBrushColor(red: number, green: number, blue: number, alpha: number): void {
    this.brush = { red, green, blue, alpha }
  }

  private coloredProps(color: FillColor): Readonly<CRunProps> {
    const key = `${color.red} ${color.green} ${color.blue} ${color.alpha}`
    let props = this.colored.get(key)
    // Returning the same object for the same colour lets `looksLike` match by reference, without
    // comparing the properties.
    if (!props) this.colored.set(key, (props = withColor(this.props, color)))
    return props
  }

  // Transform

  transform(a: number, b: number, c: number, d: number, e: number, f: number): void {
    const matrix = new Matrix2D(a, b, c, d, e, f)
    this.matrix = matrix.isEqual(identity) ? identity : matrix
  }

  saveState(): void {
    // A reference is enough, since `transform` replaces the matrix instead of changing it. Colours
    // and pen width aren't saved.
    this.matrices.push(this.matrix)
  }

  restoreState(): void {
    this.matrix = this.matrices.pop() ?? this.matrix
  }

  /** Returns a path mapped by the current transform. */
  private placed(numbers: PathNumbers, x: number, y: number): Pick<RecordedPath, 'numbers' | 'x' | 'y'> {
    const { matrix } = this
    if (matrix === identity) return { numbers, x, y }
    const placed = new PathRecording()
    replayPath({ numbers, x, y, isFilled: true, isStroked: false }, new TransformingPen(placed, matrix))
    // The offset is already contained in the mapped numbers, so it must not be applied again.
    return { numbers: placed.numbers, x: 0, y: 0 }
  }

  // Paths

  beginPath(): void {
    if (this.isSuspended) return
    this.path = new PathRecording()
    this.painted = undefined
  }

  moveTo(x: number, y: number): void {
    if (!this.isSuspended) this.path.moveTo(x, y)
  }

  lineTo(x: number, y: number): void {
    if (this.isSuspended) return
    const { path, isForBending, commands } = this
    const [acrossBy, downBy] = [Math.abs(x - path.x), Math.abs(y - path.y)]
    // The shorter side must be below the tolerance and below the other side. From (0, 0) to (10,
    // 0.001), 0.001 meets both conditions, so the line is horizontal. A line of length 0 meets
    // neither and stays a line.
    const isStraight = (acrossBy < tolerance && acrossBy < downBy) || (downBy < tolerance && downBy < acrossBy)
    if (isForBending && isStraight && commands.at(-1) !== 'paragraphBorder') path.curveStraightTo(x, y)
    else path.lineTo(x, y)
  }

  quadTo(controlX: number, controlY: number, x: number, y: number): void {
    if (!this.isSuspended) this.path.quadTo(controlX, controlY, x, y)
  }

  curveTo(c1X: number, c1Y: number, c2X: number, c2Y: number, x: number, y: number): void {
    if (!this.isSuspended) this.path.curveTo(c1X, c1Y, c2X, c2Y, x, y)
  }

  closePath(): void {
    if (!this.isSuspended) this.path.closePath()
  }

  /** Drops the current path if it wasn't painted. */
  endPath(): void {
    this.beginPath()
  }

  rect(x: number, y: number, width: number, height: number): void {
    if (this.isSuspended) return
    this.beginPath()
    const { path, isForBending } = this
    if (isForBending) return path.append(bandPath(x, x + width, y, y + height))
    path.moveTo(x, y)
    path.lineTo(x + width, y)
    path.lineTo(x + width, y + height)
    path.lineTo(x, y + height)
    path.lineTo(x, y)
  }

  fillRect(x: number, y: number, width: number, height: number): void {
    // `rect` starts a path of its own, so the path under construction and its record are kept here
    // and put back afterwards.
    const { path, painted } = this
    this.rect(x, y, width, height)
    this.fill()
    this.path = path
    this.painted = painted
  }

  stroke(): void {
    if (this.isSuspended) return
    const { painted, path, pen, list } = this
    // A path that was already painted keeps its item and gets a second flag, so the current pen
    // isn't used for it. `fill` treats the brush in the same way.
    if (painted) return this.repaint(painted, { isStroked: true })
    this.paint(this.itemFor(list, this.props, pen), path, { isFilled: false, isStroked: true })
  }

  fill(): void {
    if (this.isSuspended) return
    const { painted, path, brush, list } = this
    if (painted) return this.repaint(painted, { isFilled: true })
    this.paint(this.itemFor(list, this.coloredProps(brush)), path, { isFilled: true, isStroked: false })
  }

  private paint(item: TextPathItem, { numbers }: PathRecording, how: PaintedAs): void {
    // Empty paths and those with NaN or infinite numbers are dropped. The item that the caller
    // fetched may then remain without paths, and its `draw` skips it.
    if (numbers.length === 0 || !numbers.every(Number.isFinite)) return
    const path = { ...this.placed(numbers, 0, 0), ...how }
    item.paths.push(path)
    this.painted = { item, path }
  }

  /** Marks a path as both filled and stroked instead of recording it a second time. */
  private repaint({ item, path }: NonNullable<TextPathDrawer['painted']>, how: Partial<PaintedAs>): void {
    // The copy takes the position of the old record, so the order of painting stays.
    const painted = { ...path, ...how }
    item.paths[item.paths.lastIndexOf(path)] = painted
    // A further `fill` or `stroke` searches the item for this object, so it has to be the copy.
    this.painted = { item, path: painted }
  }

  // Lines. With `asShape`, they are strokes in the colour of the text; otherwise, horizontal ones are filled bands.

  drawHorizontalLine(
    _alignment: LineAlignment,
    y: number,
    x1: number,
    x2: number,
    thickness: number,
    asShape = false,
  ): void {
    // `y` is the centre of the stroke here, but the upper edge of the band in the other case.
    if (asShape) this.strokeShape(thickness, x1, y, x2, y)
    else this.paintBand(this.list, x1, x2, y, thickness)
  }

  drawDoubleHorizontalLine(alignment: LineAlignment, y: number, x1: number, x2: number, thickness: number): void {
    const list = this.list === LineList.Strikes ? LineList.DoubleStrikes : this.list
    for (const top of doubleBandTops(alignment, y, thickness)) this.paintBand(list, x1, x2, top, thickness)
  }

  drawVerticalLine(
    alignment: LineAlignment,
    x: number,
    y1: number,
    y2: number,
    thickness: number,
    asShape = false,
  ): void {
    // `sideOf` gives a factor for half the thickness: with x = 10, a thickness of 1 and a factor
    // of 1, the middle is at 10.5.
    const middle = x + sideOf(alignment) * (thickness / 2)
    if (asShape) return this.strokeShape(thickness, middle, y1, middle, y2)
    // The setter takes micrometres, so 0.5 mm is passed as 500. The pen keeps this width after the
    // line.
    this.setPenWidth(thickness * micrometresPerMm)
    this.beginPath()
    this.moveTo(middle, y1)
    this.lineTo(middle, y2)
    this.stroke()
    this.endPath()
  }

  private paintBand(list: LineList, x1: number, x2: number, top: number, thickness: number): void {
    if (this.isSuspended) return
    // A band has the colour of the pen although it is recorded as a fill. Since no pen is passed
    // on, its edge gets the text outline from the properties, as with letters.
    const item = this.itemFor(list, this.coloredProps(this.pen))
    this.paint(item, bandPath(x1, x2, top, top + thickness), { isFilled: true, isStroked: true })
    this.endPath()
  }

  private strokeShape(thickness: number, x1: number, y1: number, x2: number, y2: number): void {
    if (this.isSuspended) return
    const item = this.itemFor(this.list, outlineOf(this.props, thickness, { theme: this.theme }))
    const path = new PathRecording()
    path.moveTo(x1, y1)
    // Goes to the recording directly, not through `lineTo` of the drawer, so it stays a straight
    // line even if `isForBending` is set.
    path.lineTo(x2, y2)
    this.paint(item, path, { isFilled: false, isStroked: true })
    this.endPath()
  }

  // Text

  setFontByName(name: string, size: number, style: FontStyle): void {
    this.font.set(name, size, style)
  }

  fillText(text: string, x: number, y: number): undefined {
    if (!this.isSuspended) this.font.drawText(text, this, x, y)
  }

  fillGlyph(glyph: number, x: number, y: number): void {
    const { font, props, brush, commands } = this
    // The sum isn't finite if x or y is NaN or infinite, so one check covers both.
    const numbers = this.isSuspended || !Number.isFinite(x + y) ? undefined : font.outline(glyph)
    if (!numbers) return
    const list = commands.at(-1) === 'leader' ? LineList.Leaders : LineList.Text
    // A special fill in the text properties takes precedence over the brush colour.
    const item = this.itemFor(list, hasSpecialFill(props) ? props : this.coloredProps(brush))
    // Added without `paint`, so a path under construction and its record aren't affected.
    item.paths.push({ ...this.placed(numbers, x, y), isFilled: true, isStroked: true })
  }

  // Clips, and drawing that has no outline, are ignored

  setDashPattern(): void {}
  setLineShape(): void {}
  setShadow(): void {}
  setBrushTexture(): void {}
  fillTexture(): void {}
  fillGradient(): void {}
  fillPattern(): void {}
  drawImage(): void {}
  addClipRect(): void {}
  beginClipPath(): void {}

  endClipPath(): void {
    // A clip path is built with the usual path methods, so it has to be dropped here. Otherwise, a
    // later `fill` would paint it.
    this.endPath()
  }
}

type PaintedAs = Pick<RecordedPath, 'isFilled' | 'isStroked'>
