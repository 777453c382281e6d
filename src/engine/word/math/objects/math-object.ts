import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry } from '../../../common/base/object-registry'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { nested, type FieldRecord } from '../../../common/base/records/records'
import type { FontRecord } from '../../../common/libfont/font-types'
import type { ParagraphItem, TrackedObject } from '../../text/item-contract'
import type { CParagraphContentPos } from '../../text/cursor/content-pos'
import { runsOf } from '../../text/paragraph/paragraph-content'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { CReviewInfo, ReviewType } from '../../text/props/review-info'
import { CRunProps, type RunPropsRequest } from '../../text/props/run-props'
import { noRunProps, recordedRunProps } from '../../text/run/recorded-run-props'
import { copyRunProps, type CopyOptions } from '../../text/run/run-copy'
import { changedRunProps } from '../../text/run/run-formatting'
import { reviewInfoOfNewText } from '../../text/run/run-review'
import type { TextRequest } from '../../text/run/run-text'
import { addText } from '../../text/run/run-content'
import { CMathContainer } from '../math-container'
import { MathDFH } from '../math-dfh'
import type { MathLayout, MathPoint, MathSize } from '../math-layout'
import { writeObjectText } from '../math-seams'
import { CMathSlot, createMathSlot } from '../slot/math-slot'
import type { MathDrawState } from '../text/math-drawing'
import type { MathPiece, ObjectExtra, PieceCollector } from '../text/math-piece'
import { createMathRun } from '../text/math-run-props'
import { MathGrid } from './grid-placement'
import { compileObjectRunProps, noGlyphFont } from './object-run-props'

/**
 * What stands in a slot beside runs: a fraction, a root, a matrix. Its arguments are slots, its content in the order of the
 * cursor. The grid says how they stand, and can also hold parts: objects that an object makes for itself.
 *
 * A kind of objects is a class that builds its grid (`fillContent`), prepares its arguments where they are smaller than the text
 * around (`prepareArguments`), and draws its signs. One that is no plain grid also computes its size and places its cells.
 */
export abstract class CMathObject extends CMathContainer implements MathSize {
  readonly itemKind = 'mathObject'
  /** A `MathKind`; tests have others. */
  abstract readonly kind: number
  /** What is special about the kind. Its recorded setters put another record here. */
  abstract props: Readonly<FieldRecord>
  /** What the object itself says about how its signs look. `objectRunProps` changes it. */
  pr: Readonly<CRunProps> = noRunProps
  /** Undefined when nobody added or removed the object while changes were tracked. `objectReviewInfo` changes it. */
  reviewInfo: Readonly<CReviewInfo> | undefined = undefined

  /** Made by another object for itself: such a part has no id, no content and no parent, and is placed with its top edge. */
  isPart = false
  /** The object may be parted between two lines, in the argument with that index. */
  canBreak = false
  breakableArgument = -1
  /** The rows of the object are aligned at alignment marks. */
  readonly alignsRows: boolean = false

  // What layout has found out. Lengths are in mm.

  readonly grid = new MathGrid()
  /** By how many steps the object's own signs are smaller than the text around it. */
  argumentSize = 0
  /** The slot that holds the object, or the object that has made this part. */
  holder: CMathSlot | CMathObject | undefined = undefined
  compiledProps: Readonly<CRunProps> = noRunProps
  /** Signs and placeholders are drawn with it. */
  glyphFont: Readonly<FontRecord> = noGlyphFont
  leftGap = 0
  rightGap = 0
  height = 0
  ascent = 0
  /** Between the gaps. */
  innerWidth = 0
  /** What stands before the first and behind the last argument when the object is parted between lines. */
  startExtra = 0
  endExtra = 0
  /** The left end, gap included, from that of the piece of the equation. */
  x = 0
  /** The top edge, below the baseline of the piece. */
  y = 0
  piece: MathPiece | undefined = undefined
  private isMeasured = false
  /** Where the cells begin that are placed already. */
  private placedLeft = NaN
  private filledWith: Readonly<FieldRecord> | undefined = undefined
  private filledCount = -1

  /** With both gaps. */
  get width(): number {
    return this.leftGap + this.innerWidth + this.rightGap
  }

  /** The slots of the object. */
  get arguments(): readonly CMathSlot[] {
    return this.content.filter(item => item instanceof CMathSlot)
  }

  /** Gives a new object as many empty slots. */
  fillSlots(count: number): this {
    return this.fill(Array.from({ length: count }, createMathSlot))
  }

  createAlike(): CMathObject {
    const alike = newObject(this.kind)
    alike.props = this.props
    alike.pr = this.pr
    return alike
  }

  override copy(options: CopyOptions): CMathObject | undefined {
    if (options.withoutRemoved && this.reviewInfo?.Type === ReviewType.Removed) return undefined
    // A part of it would be another formula.
    const copy = super.copy({ ...options, isSelectedOnly: false })
    if (!(copy instanceof CMathObject)) return undefined
    copy.pr = copyRunProps(this.pr, options)
    copy.reviewInfo = options.withReviewInfo ? this.reviewInfo : reviewInfoOfNewText(undefined)
    return copy
  }

  /** It would vanish before anybody has filled it in. */
  override isEmpty(): boolean {
    return false
  }

  override correctContent(options?: { readonly keepsEmpty?: boolean }): void {
    for (const slot of this.arguments) slot.correctContent(options)
  }

  /** A selection from one argument to another takes the whole object. */
  override setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void {
    if (start.get(level) === end.get(level)) super.setSelection(start, end, level)
    else this.selectAll(start.compare(end) <= 0 ? 1 : -1)
  }

  override isSelectedAll(): boolean {
    return this.isSelected
  }

  get tracked(): TrackedObject | undefined {
    const { reviewInfo: info, piece, isSelected } = this
    return info && { info, piece, isSelected, setInfo: next => objectReviewInfo.set(this, next) }
  }

  /** What lies too deep becomes text. */
  override releaseContent(): readonly ParagraphItem[] {
    const run = createMathRun()
    addText(run, this.toLinearText())
    return [run]
  }

  /** The argument that takes what is to stand in the object: its base, the numerator of a fraction, the first cell. */
  get mainArgument(): CMathSlot | undefined {
    return this.arguments[0]
  }

  /** Whether the cursor passes over an argument, which is not shown. */
  isArgumentHidden(_slot: CMathSlot): boolean {
    return false
  }

  /** The slots may be made smaller and larger. */
  get allowsArgumentSizes(): boolean {
    return true
  }

  /** What text gets that is typed into an empty argument. */
  getArgumentRunProps(): Readonly<CRunProps> {
    return this.pr
  }

  /** In one line, in the linear format or in LaTeX. */
  toLinearText(isLaTeX = false): string {
    return writeObjectText(this, isLaTeX) ?? this.arguments.map(slot => slot.toLinearText(isLaTeX)).join('')
  }

  override collectText(request: TextRequest): void {
    if (request.withoutRemoved && this.reviewInfo?.Type === ReviewType.Removed) return
    if (request.text !== undefined) request.text += this.toLinearText()
  }

  override applyRunProps(request: RunPropsRequest, toAll = false): undefined {
    if (toAll || this.isSelectedAll()) {
      const { RFonts: _fonts, FontFamily: _family, ...others } = request
      objectRunProps.set(this, changedRunProps(this.pr, others, this.compiledProps))
    }
    super.applyRunProps(request, toAll)
  }

  // Layout: `prepareLayout`, `measure`, then `setPosition`

  /** Hands down what holds around the object. Nothing happens where nothing has changed. */
  prepareLayout(holder: CMathSlot | CMathObject, argumentSize: number, layout: MathLayout): void {
    this.holder = holder
    // The slots of a part tell the object that has made it.
    if (!this.takeChange(layout, argumentSize) && !this.isPart) return
    this.isMeasured = false
    this.prepareArguments(argumentSize, layout)
  }

  /**
   * Finds the object's fonts, builds its grid anew if that is due, and prepares what stands in it. Kinds whose signs are smaller
   * set `argumentSize` before.
   */
  protected prepareArguments(argumentSize: number, layout: MathLayout): void {
    this.compileRunProps()
    this.refill()
    this.arguments.forEach((slot, index) => slot.prepareLayout(this, this.sizeOfArgument(index, argumentSize), layout))
  }

  /** `outer` is the size of the text around the object. Scripts and their like are a step smaller. */
  protected sizeOfArgument(_index: number, outer: number): number {
    return outer
  }

  /** After `argumentSize` is set. */
  protected compileRunProps(): void {
    compileObjectRunProps(this)
  }

  /** Builds the grid anew when properties or arguments have changed. */
  protected refill(): void {
    const count = this.content.length
    if (this.filledWith === this.props && this.filledCount === count && !this.isPart) return
    this.filledWith = this.props
    this.filledCount = count
    this.fillContent()
  }

  /** Puts the arguments, and the parts that the object makes for itself, into `grid`. */
  protected abstract fillContent(): void

  measure(): void {
    if (this.isMeasured) return
    this.isMeasured = true
    this.placedLeft = NaN
    this.measureCells()
    this.recalculateSize()
  }

  protected measureCells(): void {
    this.grid.measure()
  }

  /** Sets `innerWidth`, `height` and `ascent` from the cells, which are measured. */
  protected recalculateSize(): void {
    const { width, height, ascent } = this.grid
    this.innerWidth = width
    this.height = height
    this.ascent = ascent
  }

  /** The room that the object wants beside it, in 18ths of an em: see `element-gaps`. */
  getGapUnits(_side: 'left' | 'right'): number {
    return 0
  }

  /**
   * Places the object as a whole: a part with its top left corner at the point, others with the left end of their baseline.
   * The point moves to the right end.
   */
  setPosition(point: MathPoint, piece: MathPiece): void {
    const { x } = point
    const y = this.isPart ? point.y : point.y - this.ascent
    const left = x + this.leftGap
    const isThere = this.piece === piece && this.x === x && this.y === y && this.placedLeft === left
    this.piece = piece
    this.x = x
    this.y = y
    if (!isThere) this.placeCells(piece)
    this.placedLeft = left
    point.x += this.width
  }

  /** Places what stands in the grid. `x` and `y` are set. */
  protected placeCells(piece: MathPiece): void {
    this.grid.place({ x: this.x + this.leftGap, y: this.y }, piece)
  }

  /**
   * Adds the object to the pieces between which lines can end. As a rule it goes as a whole into the one that is open; one that
   * is wider than a line is parted in its breakable argument.
   */
  addPieces(collector: PieceCollector): void {
    const slot = this.canBreak && this.width > collector.lineWidth ? this.arguments[this.breakableArgument] : undefined
    if (!slot) {
      collector.addObject(this)
      return
    }
    this.placedLeft = NaN
    const { leftGap, startExtra, endExtra, rightGap } = this
    collector.addExtra(this, leftGap + startExtra, (point, piece) => this.placeExtra('start', point, piece))
    collector.addSlot(slot)
    collector.addExtra(this, endExtra + rightGap, (point, piece) => this.placeExtra('end', point, piece))
  }

  /**
   * Places what stands before or behind the breakable argument where lines part that: a bracket, other arguments. The point is the
   * left end of the room that `startExtra` and `endExtra` give it, gap included, on the baseline.
   */
  protected placeExtra(_side: 'start' | 'end', _point: Readonly<MathPoint>, _piece: MathPiece): ObjectExtra {
    return nothingElse
  }

  /** Draws the object as a whole. Kinds with signs of their own draw these too, after `setSignColor`. */
  drawElements(state: MathDrawState): void {
    this.grid.draw(state, this)
  }

  // What other instances get of a new object

  protected writeOwn(stream: MemoryStream): void {
    this.props.write(stream)
    this.pr.write(stream)
    stream.writeBool(this.reviewInfo !== undefined)
    this.reviewInfo?.write(stream)
  }

  protected readOwn(stream: BinaryStreamReader): void {
    this.props = this.props.copy().clear().read(stream).share()
    this.pr = new CRunProps().read(stream).share()
    this.reviewInfo = stream.readBool() ? new CReviewInfo().read(stream).share() : undefined
  }
}

const nothingElse: ObjectExtra = { slots: [], draw() {} }

const isTarget = (object: object): boolean => object instanceof CMathObject

/** The recorded setters of an object's own formatting. */
export const objectRunProps = recordedRunProps<CMathObject>(MathDFH.ObjectRunProps, {
  isTarget,
  get: object => object.pr,
  put(object, props) {
    object.pr = props
  },
  after: object => object.onContentChanged(),
})

/** Whether the object was added or removed while changes were tracked, and by whom. */
export const objectReviewInfo = recordedValue(MathDFH.ObjectReviewInfo, nested(CReviewInfo), {
  isTarget,
  get: (object: CMathObject) => object.reviewInfo,
  put(object, info) {
    object.reviewInfo = info
  },
  after: object => object.onContentChanged(),
})

// Kinds

interface MathObjectClass {
  /** Without an id, it gets one. The object has no slots yet. */
  create(id?: string): CMathObject
  /** How many slots a new object has with these properties; it has set them already. */
  countSlots(object: CMathObject): number
}

const classes = new Map<number, MathObjectClass>()

/** Makes a kind of objects known: to the history under its class number, and to whoever inserts or reads equations. */
export function registerMathObject(kind: number, classNumber: number, objectClass: MathObjectClass): void {
  classes.set(kind, objectClass)
  registerObjectClass(classNumber, id => objectClass.create(id))
}

function newObject(kind: number): CMathObject {
  const object = classes.get(kind)?.create()
  if (!object) throw new Error(`No objects of the kind ${kind} are registered`)
  return object
}

export interface NewMathObject {
  /** Of the record that the kind has. Missing: its defaults. */
  readonly props?: Readonly<FieldRecord> | undefined
  readonly runProps?: Readonly<CRunProps> | undefined
  readonly slots?: readonly CMathSlot[]
}

/** Somebody has registered the kind. */
export function hasMathKind(kind: number): boolean {
  return classes.has(kind)
}

/** A new object that stands nowhere yet, with empty slots where none are given. While changes are tracked, it counts as added. */
export function buildMathObject(
  kind: number,
  { props, runProps, slots }: NewMathObject = {},
  paragraph?: CParagraph,
): CMathObject {
  const object = newObject(kind)
  if (props) object.props = props
  if (runProps) object.pr = runProps
  object.reviewInfo = paragraph && reviewInfoOfNewText(paragraph)
  if (!slots && runProps) {
    object.fillSlots(classes.get(kind)?.countSlots(object) ?? 1)
    // What is typed into the object looks like it.
    for (const run of runsOf(object)) run.pr = changedRunProps(runProps, { RFonts: run.pr.RFonts }).share()
    return object
  }
  return slots ? object.fill(slots) : object.fillSlots(classes.get(kind)?.countSlots(object) ?? 1)
}

/** A part that an object makes for itself. It takes no id: others would count otherwise. */
export function createPart<Part extends CMathObject>(create: (id: string) => Part): Part {
  const part = objectRegistry.withoutRegistration(() => create(''))
  part.isPart = true
  return part
}
