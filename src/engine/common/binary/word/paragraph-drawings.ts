/*
 * Converts drawings that are anchored in text between `CParagraphDrawing` and their records in a
 * payload. A drawing is one `Drawing` item: first a property list with placement, size, outline
 * and description, gathered in `CStoredDrawing`, then a `Graphic` property whose content is left
 * to the registered form. Reading takes the list in a first pass and the content in a second one
 * over the same bytes. The form must be registered before that, or drawings come back as a
 * `KeptElement` with their raw bytes.
 */
import { childRecords, propertyList, recordsOf } from '../../base/records/forms'
import { int32, nested, record } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { CNvCommonProps } from '../../drawing/format/non-visual-properties'
import {
  CRelativePoint,
  CTextWrapPolygon,
  CWrapPolygonProps,
  relativeUnits,
  toRelativePoints,
} from '../../drawing/format/text-wrap-polygon'
import { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import { getWrapContour } from '../../drawing/objects/wrap/wrap-contour'
import type { AnchoredGraphic } from '../../../word/text/floating/anchored-graphic'
import { CDrawingPositionH, CDrawingPositionV } from '../../../word/text/floating/drawing-position'
import {
  CDrawingExtent,
  CDrawingPlacement,
  CEffectExtent,
  CParagraphDrawing,
  CRelativeSize,
  WrapKind,
} from '../../../word/text/floating/paragraph-drawing'
import { drawingLink } from '../drawing/hyperlink-records'
import { rawBytes, copyFields } from '../stored-fields'
import { KeptElement } from './kept-records'
import type { DocyReadState } from './read-state'
import {
  DocPrRecord,
  DrawingExtentProperty,
  DrawingPositionProperty,
  DrawingProperty,
  EffectExtentProperty,
  ListEntry,
  PointProperty,
  RelativeSizeProperty,
  RunContentRecord,
  WrapPolygonProperty,
} from './record-numbers'
import type { DocySaveContext } from './save-context'

/** Writes and reads the content of drawings in text: shapes, pictures, groups and charts. */
interface DrawingObjectForm {
  /**
   * The caller opens an item with a length around this call, so an implementation writes nothing
   * but the content.
   */
  write(context: DocySaveContext, graphic: AnchoredGraphic): void
  /** Reads the content up to the end of the stream. Returns undefined if it is unknown. */
  read(state: DocyReadState, drawing: CParagraphDrawing): AnchoredGraphic | undefined
}

let objects: DrawingObjectForm | undefined

/**
 * Registers the format for the content of drawings, and returns the one registered before. Unknown content is kept
 * unchanged and not shown.
 */
export function registerDrawingObjects(form: DrawingObjectForm | undefined): DrawingObjectForm | undefined {
  // A caller can put the earlier form back by passing the returned value in again.
  const before = objects
  objects = form
  return before
}

/**
 * Joins the placement with the fields that `CParagraphDrawing` keeps outside it, so that one
 * property list covers both.
 */
class CStoredDrawing extends record({
  ...CDrawingPlacement.rows,
  Extent: nested(CDrawingExtent),
  WrapPolygon: nested(CWrapPolygonProps),
  RelativeHeight: int32,
  DocPr: nested(CNvCommonProps),
}) {}

const relativeSize = propertyList(CRelativeSize, RelativeSizeProperty)

const docPr = childRecords(CNvCommonProps, {
  ...DocPrRecord,
  hlinkClick: [DocPrRecord.hlinkClick, drawingLink],
  hlinkHover: [DocPrRecord.hlinkHover, drawingLink],
})

/**
 * `Graphic` is split off because its content is no field of `CStoredDrawing`. It is written and
 * read by hand after the list.
 */
const { Graphic, ...placementNumbers } = DrawingProperty

/**
 * The entries after the spread replace plain numbers with a number and a form. They must stay
 * below it, since the later key wins.
 */
const storedDrawing = propertyList(CStoredDrawing, {
  ...placementNumbers,
  Extent: [DrawingProperty.Extent, propertyList(CDrawingExtent, DrawingExtentProperty)],
  EffectExtent: [DrawingProperty.EffectExtent, propertyList(CEffectExtent, EffectExtentProperty)],
  PositionH: [DrawingProperty.PositionH, propertyList(CDrawingPositionH, DrawingPositionProperty)],
  PositionV: [DrawingProperty.PositionV, propertyList(CDrawingPositionV, DrawingPositionProperty)],
  SizeRelH: [DrawingProperty.SizeRelH, relativeSize],
  SizeRelV: [DrawingProperty.SizeRelV, relativeSize],
  WrapPolygon: [
    DrawingProperty.WrapPolygon,
    propertyList(CWrapPolygonProps, {
      edited: WrapPolygonProperty.edited,
      points: [WrapPolygonProperty.points, recordsOf(ListEntry, propertyList(CRelativePoint, PointProperty))],
    }),
  ],
  DocPr: [DrawingProperty.DocPr, docPr],
})

/** New ids begin above this one, which documents don't reach. */
const firstFreshId = 1_000_000

/**
 * Returns the name, description and other properties of a drawing, with an id that no other drawing in the file has.
 */
function describedDrawing({ drawingIds }: DocySaveContext, { docPr }: CParagraphDrawing): CNvCommonProps {
  // A copy, so that an id chosen for the file doesn't reach the drawing in the document.
  const props = docPr?.copy() ?? new CNvCommonProps()
  let { id = 0 } = props
  // An id that is neither 0 nor taken is kept. Otherwise numbers are tried from 1,000,000 plus the
  // count of ids so far: with three ids taken, 1,000,003 comes first, then 1,000,004.
  for (let fresh = firstFreshId + drawingIds.size; id === 0 || drawingIds.has(id); fresh++) id = fresh
  drawingIds.add(id)
  props.id = id
  return props
}

const { Tight, Through } = WrapKind

/** Returns the outline that surrounding text follows. Files must have it even if the user hasn't edited it. */
function wrapOutline({ wrapPolygon, placement, graphic }: CParagraphDrawing): Readonly<CWrapPolygonProps> | undefined {
  const { props } = wrapPolygon ?? {}
  const isFollowed = placement.WrapKind === Tight || placement.WrapKind === Through
  if (!isFollowed || props?.edited || !(graphic instanceof GraphicObjectBase)) return props
  // Unedited points are replaced for the kind 'shape' alone. Other graphics get a computed outline
  // just when they have no points.
  if (props?.points?.length && graphic.kind !== 'shape') return props
  // Must run before the inverse transform and the contour are read, which depend on the current
  // geometry.
  graphic.recalculate()
  const { invertTransform: inverse } = graphic
  const points = inverse && toRelativePoints(graphic, inverse, getWrapContour(graphic) ?? [])
  // `edited` stays false so that a computed outline isn't taken for the user's own when the file
  // is loaded and saved again.
  return new CWrapPolygonProps({ edited: false, points: points ?? wholeBox })
}

const wholeBox = [
  [0, 0],
  [relativeUnits, 0],
  [relativeUnits, relativeUnits],
  [0, relativeUnits],
].map(([x, y]) => new CRelativePoint({ x, y }))

/** Writes the placement of a drawing in its text, and then its content. */
export function writeDrawing(context: DocySaveContext, drawing: CParagraphDrawing): void {
  const { writer, stream } = context
  const { graphic } = drawing
  writer.writeItem(RunContentRecord.Drawing, () => {
    const stored = copyFields(CStoredDrawing, drawing.placement)
    stored.Extent = drawing.extent
    stored.WrapPolygon = wrapOutline(drawing)
    stored.RelativeHeight = drawing.relativeHeight
    stored.DocPr = describedDrawing(context, drawing)
    storedDrawing.write(stream, stored)
    // The item then ends after its property list, and is read back as a drawing without a graphic.
    if (!graphic || !objects) return
    // Number, value type and length are written by hand in the layout of any other property,
    // because `readDrawing` finds this one through `readProperties`.
    stream.writeByte(Graphic)
    stream.writeByte(rawBytes.valueType)
    writer.writeItemWithLength(() => objects?.write(context, graphic))
  })
}

export function readDrawing(state: DocyReadState, length: number): CParagraphDrawing | KeptElement {
  const { stream, reader } = state
  const start = stream.pos
  const stored = storedDrawing.read(stream, length)
  stream.seek(start)
  // Takes the bytes from the current position, so the stream must be back at `start` before each
  // call.
  const keep = (): KeptElement => {
    state.hasUnreadDrawings = true
    return new KeptElement(true, RunContentRecord.Drawing, stream.readBytes(length))
  }
  // A hidden drawing is not shown, but saved again.
  if (!objects || stored.DocPr?.hidden) return keep()
  const drawing = new CParagraphDrawing()
  drawing.placement = copyFields(CDrawingPlacement, stored).share()
  drawing.extent = stored.Extent
  drawing.relativeHeight = stored.RelativeHeight
  drawing.docPr = stored.DocPr
  if (stored.WrapPolygon) {
    drawing.wrapPolygon = new CTextWrapPolygon()
    drawing.wrapPolygon.props = stored.WrapPolygon
  }
  // Stays false if there is no `Graphic` property, so a drawing without content is still returned
  // as a drawing.
  let isUnknown = false
  reader.readProperties(length, property => {
    if (property !== Graphic) return ReadResult.ReadUnknown
    // Placement, size and description are set by now, so the form can use them.
    drawing.graphic = objects?.read(state, drawing)
    isUnknown = !drawing.graphic
    return ReadResult.ReadOk
  })
  if (!isUnknown) return drawing
  stream.seek(start)
  return keep()
}
