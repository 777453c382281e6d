import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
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
import { argumentSizeFactor, mathAxisShift } from '../text/math-font'
import type { MathPiece, ObjectExtra, PieceCollector } from '../text/math-piece'
import { createMathRun } from '../text/math-run-props'
import { nothingArranged, type Arrangement, type PlacedSlot } from './arrangement'
import { applyTextColor } from './object-colours'
import { compileObjectRunProps, noGlyphFont } from './object-run-props'

/**
 * What stands in a slot beside runs: a fraction, a root, a matrix. Its arguments are slots, its content in the order of the
 * cursor.
 *
 * A kind of objects is a class that says where its arguments and its signs stand (`arrange`), and by how much its arguments are
 * smaller than the text around (`sizeOfArgument`).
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

  /** The rows of the object are aligned at alignment marks. */
  readonly alignsRows: boolean = false

  /** In a row of an equation array, the object stands below the points of the other rows. */
  get isAlignmentPoint(): boolean {
    return false
  }

  // What layout has found out. Lengths are in mm.

  /** The equation stands in a line of text. */
  isInline = true
  /** By how many steps the object's own signs are smaller than the text around it. */
  argumentSize = 0
  /** The slot that holds the object. */
  holder: CMathSlot | undefined = undefined
  compiledProps: Readonly<CRunProps> = noRunProps
  /** Signs and placeholders are drawn with it. */
  glyphFont: Readonly<FontRecord> = noGlyphFont
  leftGap = 0
  rightGap = 0
  height = 0
  ascent = 0
  /** Between the gaps. */
  innerWidth = 0
  /** The left end, gap included, from that of the piece of the equation. */
  x = 0
  /** The top edge, below the baseline of the piece. */
  y = 0
  /** Undefined while lines part the object. */
  piece: MathPiece | undefined = undefined
  private isMeasured = false
  /** Where the cells begin that are placed already. */
  private placedLeft = NaN
  private arrangement = nothingArranged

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
  prepareLayout(holder: CMathSlot, argumentSize: number, layout: MathLayout): void {
    this.holder = holder
    if (!this.takeChange(layout, argumentSize)) return
    this.isMeasured = false
    this.isInline = layout.isInline
    this.prepareArguments(argumentSize, layout)
  }

  /** Finds the object's fonts, and prepares its arguments. Kinds whose signs are smaller set `argumentSize` before. */
  protected prepareArguments(argumentSize: number, layout: MathLayout): void {
    compileObjectRunProps(this)
    this.arguments.forEach((slot, index) => slot.prepareLayout(this, this.sizeOfArgument(index, argumentSize), layout))
  }

  /** `outer` is the size of the text around the object. Scripts and their like are a step smaller. */
  protected sizeOfArgument(_index: number, outer: number): number {
    return outer
  }

  /** Lines can part the object in the argument with that index. What stands on its left comes before it, all else behind. */
  get breakableArgument(): number | undefined {
    return undefined
  }

  /** The font size of the object's signs, in mm. */
  protected get em(): number {
    return this.glyphFont.size * millimetresPerPoint
  }

  /** How high the axis lies above the baseline: that of the text around, so that bars stand in one line with minus signs. */
  protected get axis(): number {
    return mathAxisShift(this.glyphFont.size / argumentSizeFactor(this.argumentSize))
  }

  /** The room that the object wants beside it, in 18ths of an em: see `element-gaps`. */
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

  /** Says where arguments and signs stand. The arguments are measured. */
  protected abstract arrange(): Arrangement

  /** Places the object as a whole, with the left end of its baseline at the point, which moves to the right end. */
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
   * Adds the object to the pieces between which lines can end. As a rule it goes as a whole into the one that is open; one that
   * is wider than a line is parted in its breakable argument.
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
      // A line without any of them is no higher for them.
      const size = slots.length + signs.length > 0 ? this : nothingArranged
      collector.addExtra(size, width, ({ x, y }, piece) =>
        this.placeExtra({ slots, signs }, { x: x - start, y }, piece),
      )
    }
    addExtra(item => item.x < parted.x, leftGap + parted.x, -leftGap)
    collector.addSlot(parted.slot)
    addExtra(item => item.x > parted.x, arrangement.width - end + rightGap, end)
  }

  /** Places what stands beside the argument that lines part. The point is the left end of the baseline, as if it were whole. */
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

  /** An empty slot shows its sign in the colour of the object. */
  protected drawSlot(state: MathDrawState, slot: CMathSlot): void {
    if (slot.isEmpty()) applyTextColor(state, this)
    slot.drawElements(state)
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

function placeSlots(slots: readonly PlacedSlot[], base: MathPoint, piece: MathPiece): void {
  for (const { slot, x, y } of slots) slot.setPosition({ x: base.x + x, y: base.y + y }, piece)
}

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
