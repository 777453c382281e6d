import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { recordedValue } from '../../../common/base/records/recorded-fields'
import { nested, type FieldRecord } from '../../../common/base/records/records'
import type { FontRecord } from '../../../common/libfont/font-types'
import type { ParagraphItem, TrackedObject } from '../../text/item-contract'
import type { CParagraphContentPos } from '../../text/cursor/content-pos'
import type { CParagraph } from '../../text/paragraph/paragraph'
import { CReviewInfo, ReviewType } from '../../text/props/review-info'
import { CRunProps, type RunPropsRequest } from '../../text/props/run-props'
import { noRunProps, recordedRunProps } from '../../text/run/recorded-run-props'
import { copyRunProps, type CopyOptions } from '../../text/run/run-copy'
import { changedRunProps } from '../../text/run/run-formatting'
import { reviewInfoOfNewText } from '../../text/run/run-review'
import type { CTextRun } from '../../text/run/text-run'
import { addText } from '../../text/run/run-content'
import { CMathContainer } from '../math-container'
import { MathDFH } from '../math-dfh'
import type { MathLayout, MathPoint, MathSize } from '../math-layout'
import { writeObjectText } from '../math-seams'
import { CMathSlot, createMathSlot } from '../slot/math-slot'
import type { MathDrawState } from '../text/math-drawing'
import { argumentSizeFactor, mathAxisShift } from '../text/math-font'
import type { MathPiece, ObjectExtra, PieceCollector } from '../text/math-piece'
import { createMathRun } from '../text/math-run-props'
import { nothingArranged, type Arrangement, type PlacedSlot } from './arrangement'
import { applyTextColor } from './object-colours'
import { compileObjectRunProps, noGlyphFont } from './object-run-props'

/**
 * Anything in a slot that isn't a run, such as a fraction, a root or a matrix. Its arguments are slots, in the order in
 * which the cursor visits them.
 * Each kind of object is a class that defines the positions of its arguments and symbols (`arrange`), and how much
 * smaller its arguments are than the surrounding text (`sizeOfArgument`).
 */
export abstract class CMathObject extends CMathContainer implements MathSize {
  readonly itemKind = 'mathObject'
  /** A `MathKind`. Tests have other numbers. */
  abstract readonly kind: number
  /** Properties of this kind of object. The record is shared and never changed: the recorded setters replace it. */
  abstract props: Readonly<FieldRecord>
  /** Formatting of the object's symbols. It is changed with `objectRunProps`. */
  pr: Readonly<CRunProps> = noRunProps
  /** How the object was added or removed while changes were tracked. It is changed with `objectReviewInfo`. */
  reviewInfo: Readonly<CReviewInfo> | undefined = undefined

  /** Whether the rows of the object are aligned at alignment marks. */
  readonly alignsRows: boolean = false

  /** Whether the object is an alignment point, which is aligned with those in the other rows of an equation array. */
  get isAlignmentPoint(): boolean {
    return false
  }

  // Results of the layout

  /** Whether the equation is in a line of text. */
  isInline = true
  /** Size step of the object's own symbols relative to the surrounding text. */
  argumentSize = 0
  /** The slot that holds the object. */
  holder: CMathSlot | undefined = undefined
  compiledProps: Readonly<CRunProps> = noRunProps
  /** Font of the symbols and placeholders. */
  glyphFont: Readonly<FontRecord> = noGlyphFont
  leftGap = 0
  rightGap = 0
  height = 0
  ascent = 0
  /** Width in mm, without the gaps. */
  innerWidth = 0
  /** Left end including the gap, in mm from the left end of the equation's piece. */
  x = 0
  /** Top edge, in mm below the baseline of the equation's piece. */
  y = 0
  /** The piece of the equation that holds the object. Undefined while the object is split across lines. */
  piece: MathPiece | undefined = undefined
  private isMeasured = false
  /** Horizontal position at which the arguments have already been placed, or NaN. */
  private placedLeft = NaN
  private arrangement = nothingArranged

  /** Width in mm, including both gaps. */
  get width(): number {
    return this.leftGap + this.innerWidth + this.rightGap
  }

  /** The slots of the object. */
  get arguments(): readonly CMathSlot[] {
    return this.content.filter(item => item instanceof CMathSlot)
  }

  /** Fills a new object with empty slots. */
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
    // Only a part of the object would be a different formula.
    const copy = super.copy({ ...options, isSelectedOnly: false })
    if (!(copy instanceof CMathObject)) return undefined
    copy.pr = copyRunProps(this.pr, options)
    copy.reviewInfo = options.withReviewInfo ? this.reviewInfo : reviewInfoOfNewText(undefined)
    return copy
  }

  /** Always false, because an empty object would be removed before the user could fill it in. */
  override isEmpty(): boolean {
    return false
  }

  override correctContent(options?: { readonly keepsEmpty?: boolean }): void {
    for (const slot of this.arguments) slot.correctContent(options)
  }

  /** Sets the selection. If it reaches from one argument to another, the whole object is selected. */
  override setSelection(start: CParagraphContentPos, end: CParagraphContentPos, level: number): void {
    if (start.get(level) === end.get(level)) super.setSelection(start, end, level)
    else this.selectAll(start.compare(end) <= 0 ? 1 : -1)
  }

  override isSelectedAll(): boolean {
    return this.isSelected
  }

  get tracked(): TrackedObject {
    const { reviewInfo: info, piece, isSelected } = this
    return { info, piece, isSelected, setInfo: next => objectReviewInfo.set(this, next) }
  }

  /** Returns the object as text, for containers that are nested too deeply. */
  override releaseContent(): readonly ParagraphItem[] {
    const run = createMathRun()
    addText(run, this.toLinearText())
    return [run]
  }

  /**
   * The argument for text that is inserted together with the object: its base, the numerator of a fraction, or the
   * first cell.
   */
  get mainArgument(): CMathSlot | undefined {
    return this.arguments[0]
  }

  /** Whether an argument is hidden, so that the cursor passes over it. */
  isArgumentHidden(_slot: CMathSlot): boolean {
    return false
  }

  /** Whether the size of the arguments can be changed. */
  get allowsArgumentSizes(): boolean {
    return true
  }

  /** Returns the object as one line of text, in the linear format or in LaTeX. */
  toLinearText(isLaTeX = false): string {
    return writeObjectText(this, isLaTeX) ?? this.arguments.map(slot => slot.toLinearText(isLaTeX)).join('')
  }

  override applyRunProps(request: RunPropsRequest, toAll = false): undefined {
    if (toAll || this.isSelectedAll()) {
      const { RFonts: _fonts, FontFamily: _family, ...others } = request
      objectRunProps.set(this, changedRunProps(this.pr, others, this.compiledProps))
    }
    super.applyRunProps(request, toAll)
  }

  // Layout. The order of the calls is `prepareLayout`, `measure`, `setPosition`.

  /** Passes the state around the object on to its arguments. Does nothing if nothing has changed. */
  prepareLayout(holder: CMathSlot, argumentSize: number, layout: MathLayout): void {
    this.holder = holder
    if (!this.beginLayout(layout, argumentSize)) return
    this.isMeasured = false
    this.isInline = layout.isInline
    this.prepareArguments(argumentSize, layout)
  }

  /**
   * Determines the fonts of the object, and prepares its arguments. Kinds with smaller symbols set `argumentSize`
   * first.
   */
  protected prepareArguments(argumentSize: number, layout: MathLayout): void {
    compileObjectRunProps(this)
    this.arguments.forEach((slot, index) => slot.prepareLayout(this, this.sizeOfArgument(index, argumentSize), layout))
  }

  /**
   * Returns the size step of an argument. `outer` is that of the text around the object. Scripts are one step smaller.
   */
  protected sizeOfArgument(_index: number, outer: number): number {
    return outer
  }

  /**
   * Index of the argument that can be split across lines, or undefined. Everything to the left of this argument comes
   * before it, and the rest after it.
   */
  get breakableArgument(): number | undefined {
    return undefined
  }

  /** Font size of the object's symbols, in mm. */
  protected get em(): number {
    return this.glyphFont.size * millimetresPerPoint
  }

  /**
   * Height of the axis above the baseline, in mm. It is that of the surrounding text, so that bars are level with minus
   * signs.
   */
  protected get axis(): number {
    return mathAxisShift(this.glyphFont.size / argumentSizeFactor(this.argumentSize))
  }

  /** Returns the space that the object needs beside it, in 18ths of an em. See `element-gaps`. */
  getGapUnits(_side: 'left' | 'right'): number {
    return 0
  }

  measure(): void {
    if (this.isMeasured) return
    this.isMeasured = true
    this.placedLeft = NaN
    for (const slot of this.arguments) slot.measure()
    const { width, height, ascent } = (this.arrangement = this.arrange())
    this.innerWidth = width
    this.height = height
    this.ascent = ascent
  }

  /** Returns the positions of arguments and symbols. The arguments are already measured. */
  protected abstract arrange(): Arrangement

  /** Places the object as a whole. `point` is the left end of its baseline, and is moved to the right end. */
  setPosition(point: MathPoint, piece: MathPiece): void {
    const { x } = point
    const y = point.y - this.ascent
    const left = x + this.leftGap
    const isThere = this.piece === piece && this.x === x && this.y === y && this.placedLeft === left
    this.piece = piece
    this.x = x
    this.y = y
    if (!isThere) placeSlots(this.arrangement.slots, { x: left, y: point.y }, piece)
    this.placedLeft = left
    point.x += this.width
  }

  /**
   * Adds the object to the pieces between which lines can break. It is usually added as a whole. An object that is
   * wider than a line is split in its breakable argument.
   */
  addPieces(collector: PieceCollector): void {
    const { arrangement, breakableArgument, leftGap, rightGap } = this
    const slot = breakableArgument === undefined ? undefined : this.arguments[breakableArgument]
    const parted = arrangement.slots.find(placed => placed.slot === slot)
    if (!parted || this.width <= collector.lineWidth) {
      collector.addObject(this)
      return
    }
    this.placedLeft = NaN
    this.piece = undefined
    const end = parted.x + parted.slot.width
    const addExtra = (isThere: (item: MathPoint) => boolean, width: number, start: number): void => {
      const slots = arrangement.slots.filter(isThere)
      const signs = arrangement.signs?.filter(isThere) ?? []
      // A line without any of these parts doesn't get higher because of the object.
      const size = slots.length + signs.length > 0 ? this : nothingArranged
      collector.addExtra(size, width, ({ x, y }, piece) =>
        this.placeExtra({ slots, signs }, { x: x - start, y }, piece),
      )
    }
    addExtra(item => item.x < parted.x, leftGap + parted.x, -leftGap)
    collector.addSlot(parted.slot)
    addExtra(item => item.x > parted.x, arrangement.width - end + rightGap, end)
  }

  /**
   * Places the parts beside the argument that is split across lines. `point` is the left end of the baseline that the
   * object would have as a whole.
   */
  private placeExtra(parts: Pick<Arrangement, 'slots' | 'signs'>, point: MathPoint, piece: MathPiece): ObjectExtra {
    placeSlots(parts.slots, point, piece)
    return { slots: parts.slots.map(({ slot }) => slot), draw: state => this.drawParts(state, point, parts) }
  }

  /** Draws the object as a whole. */
  drawElements(state: MathDrawState): void {
    this.drawParts(state, { x: this.x + this.leftGap, y: this.y + this.ascent }, this.arrangement)
  }

  private drawParts(
    state: MathDrawState,
    base: MathPoint,
    { slots, signs = [] }: Pick<Arrangement, 'slots' | 'signs'>,
  ): void {
    for (const { slot } of slots) this.drawSlot(state, slot)
    if (signs.length === 0) return
    applyTextColor(state, this)
    for (const { glyph, x, y } of signs) glyph.draw(state.renderer, state.x + base.x + x, state.y + base.y + y)
  }

  /** Draws an argument. The placeholder of an empty one has the colour of the object. */
  protected drawSlot(state: MathDrawState, slot: CMathSlot): void {
    if (slot.isEmpty()) applyTextColor(state, this)
    slot.drawElements(state)
  }

  // Data of a new object for other users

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

function placeSlots(slots: readonly PlacedSlot[], base: MathPoint, piece: MathPiece): void {
  for (const { slot, x, y } of slots) slot.setPosition({ x: base.x + x, y: base.y + y }, piece)
}

const isTarget = (object: object): boolean => object instanceof CMathObject

/** Recorded setters for the formatting of an object itself. */
export const objectRunProps = recordedRunProps<CMathObject>(MathDFH.ObjectRunProps, {
  isTarget,
  get: object => object.pr,
  put(object, props) {
    object.pr = props
  },
  after: object => object.onContentChanged(),
})

/**
 * Recorded changes of an object's review state: whether it was added or removed while changes were tracked, and by
 * whom.
 */
export const objectReviewInfo = recordedValue(MathDFH.ObjectReviewInfo, nested(CReviewInfo), {
  isTarget,
  get: (object: CMathObject) => object.reviewInfo,
  put(object, info) {
    object.reviewInfo = info
  },
  after: object => object.onContentChanged(),
})

// Kinds of objects

interface MathObjectClass {
  /** Creates an object without slots. It gets a new id if none is given. */
  create(id?: string): CMathObject
  /** Returns the number of slots that a new object needs. Its properties are already set. */
  countSlots(object: CMathObject): number
}

const classes = new Map<number, MathObjectClass>()

/** Registers a kind of object, so that it can be inserted, read and restored by the history. */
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
  /** Properties in the record class of the kind. By default, they have its default values. */
  readonly props?: Readonly<FieldRecord> | undefined
  readonly runProps?: Readonly<CRunProps> | undefined
  readonly slots?: readonly CMathSlot[]
}

/** Whether the kind is registered. */
export function hasMathKind(kind: number): boolean {
  return classes.has(kind)
}

/**
 * Returns a new object that isn't in an equation yet. Its slots are empty if none are given. If `paragraph` is given
 * and its changes are tracked, the object counts as added.
 */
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
    const count = classes.get(kind)?.countSlots(object) ?? 1
    return object.fill(Array.from({ length: count }, () => createArgument(object)))
  }
  return slots ? object.fill(slots) : object.fillSlots(classes.get(kind)?.countSlots(object) ?? 1)
}

/** Creates the run of an empty argument. Text that is typed there gets the formatting of the object. */
export function createArgumentRun({ pr }: CMathObject): CTextRun {
  const run = createMathRun()
  run.pr = changedRunProps(pr, { RFonts: run.pr.RFonts }).share()
  return run
}

/** Creates an empty argument for an object, in which typed text looks like the rest of the object. */
export function createArgument(object: CMathObject): CMathSlot {
  return new CMathSlot().fill([createArgumentRun(object)])
}
