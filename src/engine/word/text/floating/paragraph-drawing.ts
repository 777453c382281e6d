import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { HistoryTarget } from '../../../common/base/history/change'
import { ofClass, registerObjectClass } from '../../../common/base/history/zyl-dfh'
import type { MemoryStream } from '../../../common/base/memory-stream'
import { objectRegistry, type RecordedObject } from '../../../common/base/object-registry'
import { recordedFields, recordedValue } from '../../../common/base/records/recorded-fields'
import { bool, double, enumeration, int32, nested, record, reference } from '../../../common/base/records/records'
import type { ColorContext } from '../../../common/drawing/format/colors'
import { CNvCommonProps } from '../../../common/drawing/format/non-visual-properties'
import { CTextWrapPolygon } from '../../../common/drawing/format/text-wrap-polygon'
import type { DrawingCopyOptions } from '../../../common/drawing/objects/copy-options'
import type { DrawingParent } from '../../../common/drawing/objects/drawing-parent'
import type { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import type { ViewPort } from '../../../common/page/view-port'
import type { CBlockContainer } from '../../blocks/block-container'
import type { ContainerDocument } from '../../blocks/container-owner'
import { InlineDFH } from '../containers/inline-dfh'
import { RunElementKind, type ParagraphItem } from '../item-contract'
import type { Bounds } from '../layout/layout-records'
import { surroundingsOf } from '../paragraph/compiled-props'
import type { CParagraph } from '../paragraph/paragraph'
import { containerOf } from '../paragraph/paragraph-commands'
import { isNear } from '../props/text-constants'
import { drawingChanges } from '../run/drawn-texts'
import { registerRunElement } from '../run/element-registry'
import type { CopyOptions } from '../run/run-copy'
import { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import { isAnchoredGraphic, type AnchoredGraphic } from './anchored-graphic'
import { CDrawingPositionH, CDrawingPositionV } from './drawing-position'
import { cornerInLine, measureDrawing, measureWithText } from './drawing-room'

/** Whether a drawing is part of its line, like a character, or has its own position on the page. */
export const DrawingType = { Inline: 0, Anchor: 1 } as const
export type DrawingType = (typeof DrawingType)[keyof typeof DrawingType]

/** How text flows around an anchored drawing. */
export const WrapKind = { None: 0, Square: 1, Tight: 2, Through: 3, TopAndBottom: 4 } as const
export type WrapKind = (typeof WrapKind)[keyof typeof WrapKind]

/** Size of a drawing, in per cent of the width or height of a part of the page. */
export class CRelativeSize extends record({ RelativeFrom: int32, Percent: double }) {}

/** Space that a drawing needs for its effects beyond its own size, in mm. */
export class CEffectExtent extends record({ Left: double, Top: double, Right: double, Bottom: double }) {}

/** Position of a drawing in its text, and the way in which text flows around it. Lengths are in mm. */
export class CDrawingPlacement extends record({
  DrawingType: enumeration(DrawingType).default(DrawingType.Inline),
  EffectExtent: nested(CEffectExtent),
  PositionH: nested(CDrawingPositionH),
  PositionV: nested(CDrawingPositionV),
  SimplePos: bool.default(false),
  SimpleX: double.default(0),
  SimpleY: double.default(0),
  SizeRelH: nested(CRelativeSize),
  SizeRelV: nested(CRelativeSize),
  WrapKind: enumeration(WrapKind).default(WrapKind.None),
  /** Distance to the text above the drawing. */
  DistT: double.default(0),
  /** Distance to the text below the drawing. */
  DistB: double.default(0),
  /** Distance to the text on the left. */
  DistL: double.default(0),
  /** Distance to the text on the right. */
  DistR: double.default(0),
  AllowOverlap: bool.default(true),
  BehindDoc: bool.default(false),
  Hidden: bool.default(false),
  /** Whether a drawing in a table is positioned relative to its cell instead of the page. */
  LayoutInCell: bool.default(true),
  Locked: bool.default(false),
}) {}

const noPlacement = new CDrawingPlacement().share()

/** Size of a drawing, in mm. If a number is missing or NaN, the size of the graphic applies. */
export class CDrawingExtent extends record({ Width: double, Height: double }) {}

/** Area into which a drawing is fitted if it is too wide. */
interface ReferenceBox {
  readonly id: string
  readonly x: number
  readonly xLimit: number
}

/** A picture, shape, chart or group in a text, either inline or with its own position on the page. */
export class CParagraphDrawing extends CRunElement implements HistoryTarget, RecordedObject, DrawingParent {
  readonly id: string
  readonly classNumber = InlineDFH.Drawing
  readonly drawingParentKind = 'text'
  private heldGraphic: AnchoredGraphic | undefined = undefined
  private heldPolygon: CTextWrapPolygon | undefined = undefined
  /** Size of the drawing. `drawingExtent` changes it and records the change. */
  extent: Readonly<CDrawingExtent> | undefined = undefined
  /** Position in the text. `anchorFields` changes it and records the change. */
  placement: Readonly<CDrawingPlacement> = noPlacement
  /** Stacking order. Drawings with a higher number are in front of others. */
  relativeHeight: number | undefined = undefined
  docPr: Readonly<CNvCommonProps> | undefined = undefined
  /** Equation that the drawing shows as a picture. */
  equation: ParagraphItem | undefined = undefined

  /** Run that contains the drawing, or undefined if there is none. */
  run: CTextRun | undefined = undefined
  referenceBox: ReferenceBox | undefined = undefined

  // Results of the layout, in mm on the page
  x = 0
  y = 0
  /** Index of the page, counted from the document's start. */
  page = 0
  override inlineHeight = 0

  constructor(id: string = objectRegistry.newId()) {
    super()
    this.id = id
    objectRegistry.register(this)
  }

  get graphic(): AnchoredGraphic | undefined {
    return this.heldGraphic
  }

  set graphic(graphic: AnchoredGraphic | undefined) {
    if (graphic === this.heldGraphic) return
    this.heldGraphic?.setHolder?.(undefined)
    this.heldGraphic = graphic
    graphic?.setHolder?.(this)
    drawingChanges.count++
  }

  /** Sets the space that the drawing takes up in its line, in mm. */
  setRoom(width: number, height: number): void {
    this.width = width
    this.inlineHeight = height
  }

  /** Outline for tight and through wrapping. */
  get wrapPolygon(): CTextWrapPolygon | undefined {
    return this.heldPolygon
  }

  set wrapPolygon(polygon: CTextWrapPolygon | undefined) {
    if (polygon === this.heldPolygon) return
    if (this.heldPolygon) this.heldPolygon.owner = undefined
    this.heldPolygon = polygon
    if (polygon) polygon.owner = this
  }

  get kind(): number {
    return RunElementKind.Drawing
  }

  get paragraph(): CParagraph | undefined {
    return this.run?.paragraph
  }

  /** Transformation of the text around the drawing. Text in a shape or in a rotated cell has its own coordinates. */
  get drawingTransform(): Readonly<Matrix2D> | undefined {
    let text = this.outerContainer
    while (text && !text.transform) text = text.outerContainer
    return text?.transform
  }

  get colorContext(): ColorContext {
    return surroundingsOf(this.paragraph).colorContext
  }

  get outerContainer(): CBlockContainer | undefined {
    return containerOf(this.paragraph?.parent)
  }

  get viewPort(): ViewPort | undefined {
    return this.outerContainer?.viewPort
  }

  get document(): ContainerDocument | undefined {
    return this.outerContainer?.document
  }

  get holdsForm(): boolean {
    return this.docPr?.form === true
  }

  override get isInline(): boolean {
    return this.placement.DrawingType !== DrawingType.Anchor
  }

  /** Whether text flows around the drawing. */
  get isWrapped(): boolean {
    return !this.isInline && (this.placement.WrapKind ?? WrapKind.None) !== WrapKind.None
  }

  get height(): number {
    return this.inlineHeight
  }

  /**
   * Returns the edges of the table cell at which the drawing is cut off. Undefined outside tables, in text with
   * coordinates of its own, such as that of a shape, and for drawings in front of the text or behind it.
   */
  getClipRect(): Bounds | undefined {
    const { graphic, paragraph, page } = this
    if (!graphic || !(this.isInline || this.isWrapped) || this.drawingTransform) return undefined
    const { left, top, right, bottom } = graphic.bounds
    return paragraph?.parent
      ?.getCellBounds?.(page)
      .find(cell => cell.left < right && left < cell.right && cell.top < bottom && top < cell.bottom)
  }

  override measureInline(): number {
    if (this.isInline) measureWithText(this)
    return this.width
  }

  override onInserted(run: CTextRun): void {
    this.run = run
    run.holdsDrawings = true
    if (run.paragraph) run.paragraph.mayHaveFields = true
    drawingChanges.count++
    measureDrawing(this)
  }

  override onRemoved(): void {
    this.run = undefined
    drawingChanges.count++
  }

  override getParagraphs(): readonly CParagraph[] {
    return this.graphic?.getParagraphs?.() ?? []
  }

  override drawInline(renderer: RendererBase, x: number, y: number): void {
    const { graphic } = this
    if (!graphic) return
    Object.assign(this, cornerInLine(this, x, y))
    graphic.moveTo(this.x, this.y, this.page)
    graphic.draw(renderer)
  }

  onDrawingChanged(): void {
    this.onChanged()
  }

  /** Called when the graphic has grown with its text, or when its new content has a different size. */
  onDrawingResized(): void {
    this.graphic?.recalculate()
    const { extX = Number.NaN, extY = Number.NaN } = this.graphic ?? {}
    const { Width = Number.NaN, Height = Number.NaN } = this.extent ?? {}
    const isSame = isNear(extX, Width) && isNear(extY, Height)
    if (!isSame) drawingExtent.set(this, new CDrawingExtent({ Width: extX, Height: extY }))
  }

  clearRelativeSize(width: boolean, height: boolean): void {
    if (width && this.placement.SizeRelH) anchorFields.SizeRelH.set(this, undefined)
    if (height && this.placement.SizeRelV) anchorFields.SizeRelV.set(this, undefined)
  }

  /** Called after every change of the drawing. */
  onChanged(): void {
    const { run } = this
    measureDrawing(this)
    if (!run) return
    const position = run.elements.indexOf(this)
    run.markChanged(position, position + 1)
    run.onContentChanged()
  }

  /**
   * Returns a copy. Text inside the drawing is copied as a whole, with the other options of the text around the
   * drawing.
   */
  copy(options: CopyOptions = {}): CParagraphDrawing {
    const { drawings: idMap } = options
    return copyDrawing(this, { text: { ...options, isSelectedOnly: false }, ...(idMap && { idMap }) })
  }

  /** Writes a reference to the drawing, and its placement, which `writeRecord` leaves out. */
  override writeBody(stream: MemoryStream): void {
    objectRegistry.writeReference(stream, this)
    this.placement.write(stream)
  }

  writeRecord(stream: MemoryStream): void {
    const { extent, graphic, referenceBox, paragraph, wrapPolygon, relativeHeight, docPr } = this
    writeOptional(stream, extent?.Width, width => stream.writeDouble(width))
    writeOptional(stream, extent?.Height, height => stream.writeDouble(height))
    for (const object of [graphic, referenceBox, paragraph, wrapPolygon]) {
      writeOptional(stream, object, named => objectRegistry.writeReference(stream, named))
    }
    writeOptional(stream, relativeHeight, height => stream.writeInt32(height))
    writeOptional(stream, docPr, props => props.write(stream))
  }

  readRecord(stream: BinaryStreamReader): void {
    const read = <Value>(value: () => Value): Value | undefined => (stream.readBool() ? value() : undefined)
    const readObject = () => read(() => objectRegistry.readReference(stream))
    const Width = read(() => stream.readDouble())
    const Height = read(() => stream.readDouble())
    this.extent =
      Width === undefined && Height === undefined ? undefined : new CDrawingExtent({ Width, Height }).share()
    const graphic = readObject()
    this.graphic = graphic && isAnchoredGraphic(graphic) ? graphic : undefined
    const box = readObject()
    this.referenceBox = box && isReferenceBox(box) ? box : undefined
    // The paragraph is already known from the run.
    readObject()
    const polygon = readObject()
    this.wrapPolygon = polygon instanceof CTextWrapPolygon ? polygon : undefined
    this.relativeHeight = read(() => stream.readInt32())
    this.docPr = read(() => new CNvCommonProps().read(stream).share())
  }
}

function writeOptional<Value>(stream: MemoryStream, value: Value | undefined, write: (value: Value) => void): void {
  stream.writeBool(value !== undefined)
  if (value !== undefined) write(value)
}

function isReferenceBox(object: object): object is ReferenceBox {
  return 'xLimit' in object
}

registerObjectClass(InlineDFH.Drawing, id => new CParagraphDrawing(id))
registerRunElement(RunElementKind.Drawing, stream => {
  const drawing = objectRegistry.readReference(stream)
  const placement = new CDrawingPlacement().read(stream).share()
  if (!(drawing instanceof CParagraphDrawing)) return undefined
  // A drawing that already exists here may have been changed since, so it keeps its placement.
  if (drawing.placement === noPlacement) drawing.placement = placement
  return drawing
})

// Setters that record each change

const isTarget = ofClass(InlineDFH.Drawing)
const after = (drawing: CParagraphDrawing): void => drawing.onChanged()

export const drawingGraphic = recordedValue(InlineDFH.DrawingGraphic, reference(isAnchoredGraphic), {
  isTarget,
  after,
  get: (drawing: CParagraphDrawing) => drawing.graphic,
  put(drawing, graphic) {
    drawing.graphic = graphic
  },
})

export const drawingExtent = recordedValue(InlineDFH.DrawingExtent, nested(CDrawingExtent), {
  isTarget,
  after,
  get: (drawing: CParagraphDrawing) => drawing.extent,
  put(drawing, extent) {
    drawing.extent = extent
  },
})

export const drawingWrapPolygon = recordedValue(
  InlineDFH.DrawingWrapPolygon,
  reference(object => object instanceof CTextWrapPolygon),
  {
    isTarget,
    after,
    get: (drawing: CParagraphDrawing) => drawing.wrapPolygon,
    put(drawing, polygon) {
      drawing.wrapPolygon = polygon
    },
  },
)

export const drawingRelativeHeight = recordedValue(InlineDFH.DrawingRelativeHeight, int32, {
  isTarget,
  after,
  get: (drawing: CParagraphDrawing) => drawing.relativeHeight,
  put(drawing, height) {
    drawing.relativeHeight = height
  },
})

export const drawingDocPr = recordedValue(InlineDFH.DrawingDocPr, nested(CNvCommonProps), {
  isTarget,
  after,
  get: (drawing: CParagraphDrawing) => drawing.docPr,
  put(drawing, props) {
    drawing.docPr = props
  },
})

const first = InlineDFH.DrawingProps

export const anchorFields = recordedFields(
  CDrawingPlacement,
  {
    isTarget,
    after,
    get: (drawing: CParagraphDrawing): Readonly<CDrawingPlacement> => drawing.placement,
    put(drawing, placement) {
      drawing.placement = placement
    },
  },
  {
    DrawingType: first,
    EffectExtent: first + 1,
    PositionH: first + 2,
    PositionV: first + 3,
    SimplePos: first + 4,
    SimpleX: first + 5,
    SimpleY: first + 6,
    SizeRelH: first + 7,
    SizeRelV: first + 8,
    WrapKind: first + 9,
    DistT: first + 10,
    DistB: first + 11,
    DistL: first + 12,
    DistR: first + 13,
    AllowOverlap: first + 14,
    BehindDoc: first + 15,
    Hidden: first + 16,
    LayoutInCell: first + 17,
    Locked: first + 18,
  },
)

/** Returns a copy that isn't in a text yet. `options` are used for the copy of its graphic. */
function copyDrawing(drawing: CParagraphDrawing, options: DrawingCopyOptions): CParagraphDrawing {
  const { placement, graphic, extent, relativeHeight, docPr, equation, wrapPolygon } = drawing
  const copy = new CParagraphDrawing()
  Object.assign(copy, { placement, extent, relativeHeight, docPr })
  copy.graphic = graphic?.copy(options)
  copy.wrapPolygon = wrapPolygon?.copy()
  copy.equation = equation?.copy({})
  return copy
}
