/** JSON format of drawings in texts. */
import { bool, double, enumeration, int32, type Kind, type PlainObject } from '../../base/records/records'
import { emuPerMillimetre } from '../../base/constants/units'
import {
  CRelativePoint,
  CTextWrapPolygon,
  CWrapPolygonProps,
  relativeUnits,
} from '../../drawing/format/text-wrap-polygon'
import { CNvCommonProps } from '../../drawing/format/non-visual-properties'
import { GraphicObjectBase } from '../../drawing/objects/graphic-object-base'
import {
  CDrawingPositionH,
  CDrawingPositionV,
  DrawingAlignH,
  DrawingAlignV,
  DrawingRelationH,
  DrawingRelationV,
} from '../../../word/text/floating/drawing-position'
import {
  CDrawingExtent,
  CDrawingPlacement,
  CEffectExtent,
  CParagraphDrawing,
  CRelativeSize,
  DrawingType,
  WrapKind,
} from '../../../word/text/floating/paragraph-drawing'
import { cNvPr } from '../common-props'
import { readDrawing, writeDrawing } from '../drawing-forms'
import { emu, isObject, jsonObject, jsonValue, asList } from '../json-forms'
import { operations } from '../operations'
import type { CJsonReader } from '../json-reader'
import type { CJsonWriter } from '../json-writer'
import { writeFrameLocks } from '../locks'

/**
 * Either axis of a drawing's position. The two classes share the fields that position() converts,
 * so one format serves both.
 */
type Position = CDrawingPositionH | CDrawingPositionV

/**
 * Creates the format of a position: an alignment, an offset in EMU, or a percentage, which is written as in the model.
 */
function position<Held extends Position>(
  type: new (given: Partial<Position>) => Held,
  align: Kind<number>,
  relation: Kind<number>,
): Kind<Held> {
  // Writing gives an aligned position no posOffset, and any other position no align. The unit of
  // posOffset depends on percent: with Percent set, a Value of 25 is written as 25, otherwise
  // Value is converted to EMU and a missing one counts as 0.
  return jsonValue<Held>(
    ({ Align, Value, Percent, RelativeFrom }) => ({
      align: Align && Value !== undefined ? align.toPlain(Value) : undefined,
      relativeFrom: RelativeFrom === undefined ? undefined : relation.toPlain(RelativeFrom),
      posOffset: Align ? undefined : Percent ? Value : emu.toPlain(Value ?? 0),
      percent: Percent ?? false,
    }),
    plain => {
      if (!isObject(plain)) return undefined
      // A readable alignment wins over posOffset, even if both are present. Align is derived from
      // whether the alignment could be read, so a position without one falls back to its offset.
      const aligned = align.fromPlain(plain.align)
      const Percent = bool.fromPlain(plain.percent)
      // Percent has to be read first, because it decides whether posOffset is a plain number or a
      // length in EMU.
      const offset = (Percent ? double : emu).fromPlain(plain.posOffset)
      // Tested with ?? and against undefined rather than for truth, so an alignment whose code is
      // 0 still counts as one.
      const drawingPosition = new type({ Align: aligned !== undefined, Value: aligned ?? offset, Percent })
      // Assigned even when the relation can't be read, so that undefined then replaces any value
      // the constructor has set.
      Object.assign(drawingPosition, { RelativeFrom: relation.fromPlain(plain.relativeFrom) })
      return drawingPosition
    },
  )
}

/**
 * The axes differ in their tables of alignments and relations, so a name is looked up in the table
 * of its own axis.
 */
export const positionH = position(CDrawingPositionH, enumeration(DrawingAlignH), enumeration(DrawingRelationH))
export const positionV = position(CDrawingPositionV, enumeration(DrawingAlignV), enumeration(DrawingRelationV))

const relativeSize = jsonObject(CRelativeSize, { RelativeFrom: 'relativeFrom', Percent: 'val' })
const extent = jsonObject(CDrawingExtent, { Width: ['cx', emu], Height: ['cy', emu] })

/**
 * The shorthand properties in the enumerations below turn these constant names into the names in
 * JSON. Renaming a constant here would change the format.
 */
const { Inline: inline, Anchor: anchor } = DrawingType
const { None: none, Square: square, Tight: tight, Through: through, TopAndBottom: topAndBottom } = WrapKind

/**
 * These fields have no object of their own in JSON. writeParaDrawing spreads them into the object
 * of the drawing, and readParaDrawing passes that whole object to fromPlain. A new name here must
 * therefore differ from docPr, extent, graphic and the other names used there.
 */
const placement = jsonObject(CDrawingPlacement, {
  EffectExtent: [
    'effectExtent',
    jsonObject(CEffectExtent, { Left: ['l', emu], Top: ['t', emu], Right: ['r', emu], Bottom: ['b', emu] }),
  ],
  PositionH: ['positionH', positionH],
  PositionV: ['positionV', positionV],
  SimplePos: 'simplePos.use',
  SimpleX: ['simplePos.x', emu],
  SimpleY: ['simplePos.y', emu],
  SizeRelH: ['sizeRelH', relativeSize],
  SizeRelV: ['sizeRelV', relativeSize],
  DistB: ['distB', emu],
  DistL: ['distL', emu],
  DistR: ['distR', emu],
  DistT: ['distT', emu],
  AllowOverlap: 'allowOverlap',
  BehindDoc: 'behindDoc',
  Hidden: 'hidden',
  LayoutInCell: 'layoutInCell',
  Locked: 'locked',
  WrapKind: ['wrapType', enumeration({ none, square, tight, through, topAndBottom })],
  DrawingType: ['drawingType', enumeration({ inline, anchor })],
})

/** Values that are also written if a drawing doesn't have them. */
const usualPlacement = new CDrawingPlacement({
  EffectExtent: new CEffectExtent({ Left: 0, Top: 0, Right: 0, Bottom: 0 }),
  PositionH: new CDrawingPositionH(),
  PositionV: new CDrawingPositionV(),
  SimplePos: false,
  SimpleX: 0,
  SimpleY: 0,
}).share()

/**
 * Writes a drawing in a text, with its name and its position even if they are not set. Returns undefined if the drawing
 * has no JSON format.
 */
export function writeParaDrawing(writer: CJsonWriter, drawing: CParagraphDrawing): PlainObject | undefined {
  const { docPr, extent: size, graphic, placement: placed, relativeHeight } = drawing
  if (!(graphic instanceof GraphicObjectBase)) return undefined
  const plain = writeDrawing(writer, graphic)
  if (!plain) return undefined
  // The outline matters to tight and through wrapping alone, so it is left undefined for the other
  // kinds even if the drawing holds one.
  const polygon = placed.WrapKind === tight || placed.WrapKind === through ? writePolygon(drawing) : undefined
  // The placement is merged into a copy, since usualPlacement is one constant used for all
  // drawings. The order of the properties matters: drawingType follows the spread and replaces the
  // value from there, so a drawing without a type is written as inline.
  return {
    docPr: cNvPr.toPlain(docPr ?? new CNvCommonProps()),
    extent: size && extent.toPlain(size),
    graphic: plain,
    ...placement.toPlain(usualPlacement.copy().merge(placed)),
    drawingType: placed.DrawingType === anchor ? 'anchor' : 'inline',
    cNvGraphicFramePr: writeFrameLocks(graphic),
    relativeHeight,
    type: 'paraDrawing',
    [placed.WrapKind === tight ? 'wrapTight' : 'wrapThrough']: polygon,
  }
}

/** Returns the outline around which text wraps, in EMU. That of a shape is written only if a user has changed it. */
function writePolygon({ wrapPolygon, extent: size, graphic }: CParagraphDrawing): readonly PlainObject[] | undefined {
  // An outline of any graphic other than a shape is written whether or not it was edited.
  if (!wrapPolygon || !(wrapPolygon.edited || (graphic instanceof GraphicObjectBase && graphic.kind !== 'shape'))) {
    return undefined
  }
  const [width, height] = sizeInEmu(size)
  // Points are stored as fractions of the size, in relativeUnits. With a width of 10 mm, which is
  // 360000 EMU, an x of half of relativeUnits becomes 180000.
  return wrapPolygon.relativePoints.map(({ x = 0, y = 0 }) => ({
    x: Math.round((x * width) / relativeUnits),
    y: Math.round((y * height) / relativeUnits),
  }))
}

/**
 * Converts millimetres to EMU. The parameter defaults cover undefined, and || 0 also covers null
 * and NaN, so a missing size gives [0, 0] and callers can calculate with the result.
 */
function sizeInEmu({ Width = 0, Height = 0 }: Readonly<CDrawingExtent> = new CDrawingExtent()): [number, number] {
  return [(Width || 0) * emuPerMillimetre, (Height || 0) * emuPerMillimetre]
}

/**
 * Reads what writeParaDrawing writes. The graphic comes last, so readDrawing receives a drawing
 * that already has its placement, size and outline. If no graphic results, the whole drawing is
 * dropped and undefined is returned.
 */
export function readParaDrawing(reader: CJsonReader, plain: unknown): CParagraphDrawing | undefined {
  if (!isObject(plain)) return undefined
  return reader.run(() => {
    const drawing = new CParagraphDrawing()
    const placed = placement.fromPlain(plain) ?? new CDrawingPlacement()
    // A missing type means anchor here, unlike in writing. It is filled in before the placement is
    // shared with the drawing.
    placed.DrawingType ??= anchor
    drawing.placement = placed.share()
    drawing.extent = extent.fromPlain(plain.extent)?.share()
    drawing.docPr = cNvPr.fromPlain(plain.docPr)?.share()
    drawing.relativeHeight = int32.fromPlain(plain.relativeHeight)
    const isTight = placed.WrapKind === tight
    // The outline is stored under a name that depends on the kind of wrapping, and the extent must
    // already be set, because the points are converted relative to it.
    if (isTight || placed.WrapKind === through) {
      drawing.wrapPolygon = readPolygon(isTight ? plain.wrapTight : plain.wrapThrough, drawing.extent)
    }
    return reader.readPage(() => readDrawing(reader, plain.graphic, drawing)) ? drawing : undefined
  })
}

/**
 * Reverses writePolygon: EMU become fractions of the size. Entries that aren't objects are
 * skipped, and without any points there is no polygon rather than an empty one.
 */
function readPolygon(plain: unknown, size: Readonly<CDrawingExtent> | undefined): CTextWrapPolygon | undefined {
  const [width, height] = sizeInEmu(size)
  // With a length of 360000, a coordinate of 180000 becomes half of relativeUnits. A length of 0
  // would cause a division by zero, so the result is then 0, as it is for an unreadable coordinate
  // at any length.
  const relative = (coordinate: unknown, length: number): number =>
    length > 0 ? Math.round(((int32.fromPlain(coordinate) ?? 0) * relativeUnits) / length) : 0
  const points = asList(plain).flatMap(point =>
    isObject(point) ? new CRelativePoint({ x: relative(point.x, width), y: relative(point.y, height) }) : [],
  )
  if (points.length === 0) return undefined
  const polygon = new CTextWrapPolygon()
  // Marked as edited because writePolygon omits the outline of a shape without this mark, so it
  // would be lost when the drawing is written again.
  polygon.props = new CWrapPolygonProps({ edited: true, points }).share()
  return polygon
}

/**
 * The order in each pair is fixed: writing first, then reading. Both use the same format as the
 * positions inside a placement.
 */
export const [writePositionH, readPositionH] = operations(positionH)
export const [writePositionV, readPositionV] = operations(positionV)
