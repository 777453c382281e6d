import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { Table } from '../../../word/tables/table'
import type { IsTarget } from '../../base/history/zyl-dfh'
import type { RegisteredObject } from '../../base/object-registry'
import { recordedFields, type Place } from '../../base/records/recorded-fields'
import { bool, byte, enumeration, int32, nested, part, record, reference, string } from '../../base/records/records'
import { bytes } from '../format/bytes-kind'
import { CPictureFillSpec } from '../format/fills'
import { CConnectionProps, CNonVisualProps } from '../format/non-visual-properties'
import { CShapeProps } from '../format/shape-properties'
import { CShapeStyleRefs } from '../format/shape-styles'
import { CSignatureLine } from '../format/signature-line'
import { CTextBodyProps } from '../format/text-body-properties'
import { CTransform2D, createTransformFields } from '../format/transform'
import type { CShapeTextBody } from '../shape-text/shape-text-body'
import { DrawingObjectDFH as DFH } from './drawing-object-dfh'
import { isDrawingParent } from './drawing-parent'
import { Stale, StaleAfter } from './drawing-staleness'
import type { GraphicObjectBase } from './graphic-object-base'
import { ShapeDFH } from './shape-dfh'
import type { CShapeGroup } from './shape-group'

/** So deep groups may stand in each other. */
export const deepestNesting = 64

/** What a drawing does with its sheet; both hold when unset. */
export class CClientData extends record({
  fLocksWithSheet: bool.default(true),
  fPrintsWithSheet: bool.default(true),
}) {}

/** Which editor opens an embedded object. */
export const OleType = { document: 0, spreadsheet: 1, formula: 2 } as const
export type OleType = (typeof OleType)[keyof typeof OleType]

/** In pixels. */
export class CPixelSize extends record({ width: int32, height: int32 }) {}

/** An equation that an embedded object stands for. */
interface EmbeddedEquation extends RegisteredObject {
  readonly isEquation: true
  copy(): EmbeddedEquation
}

const isEquation = (object: RegisteredObject): object is EmbeddedEquation => 'isEquation' in object
const isGroup = (object: RegisteredObject): object is CShapeGroup => 'spTree' in object
const isTextBody = (object: RegisteredObject): object is CShapeTextBody => 'isTextBody' in object
const isTable = (object: RegisteredObject): object is Table => 'isInline' in object && 'rows' in object
const isContainer = (object: RegisteredObject): object is CBlockContainer => 'isBlockContainer' in object

/** What a drawing holds, whatever its kind: one table, since unset rows cost nothing. */
export class CDrawingProps extends record({
  parent: reference(isDrawingParent),
  group: reference(isGroup),
  spPr: part(CShapeProps),
  nonVisual: part(CNonVisualProps),
  style: nested(CShapeStyleRefs),
  /** The picture of pictures, media and embedded objects. */
  blipFill: nested(CPictureFillSpec),
  /** A drawing is not there until somebody places it. */
  deleted: bool.default(true),
  clientData: part(CClientData),
  /** On a protected sheet the text can't be edited. */
  fLocksText: bool,
  macro: string,
  /** A formula whose result is the text. */
  textlink: string,
  /** The point of a SmartArt's data that the shape shows. */
  modelId: string,

  // Of shapes

  /** Where the text stands, when that is not inside the shape. */
  txXfrm: part(CTransform2D),
  signatureLine: nested(CSignatureLine),
  /** Filled as the slide behind it. */
  useBgFill: bool.default(false),
  /** The text is that of a word document, and these are the properties of its frame. */
  isWordShape: bool.default(false),
  bodyPr: nested(CTextBodyProps),
  /** The text of shapes on sheets and slides. */
  txBody: reference(isTextBody),
  /** That of a shape in a word document, as a part of the document's text. */
  textBox: reference(isContainer),

  // Of table frames

  table: reference(isTable),

  // Of embedded objects

  data: string,
  applicationId: string,
  pixelSize: nested(CPixelSize),
  objectFile: string,
  oleType: enumeration(OleType),
  binaryData: bytes,
  equation: reference(isEquation),

  // Of slicers

  /** Of the slicer that the drawing shows. */
  slicerName: string,

  // What only files have

  /** Of groups: files have two kinds, which behave alike. This is the second. */
  isSecondKind: bool,
  /** Of table frames: a code that files give the table. */
  tableDirection: byte,
  /** Records that nobody reads. */
  keptRecords: bytes,
}) {}

const isTarget: IsTarget = object => 'staleParts' in object

const drawingPlace: Place<GraphicObjectBase, CDrawingProps> = {
  get: drawing => drawing.props,
  put(drawing, props) {
    drawing.props = isInside(props.group, drawing) ? outsideOfGroups(props) : props
  },
  isTarget,
}

/** The group stands in the drawing, or groups around it in each other. */
function isInside(group: CShapeGroup | undefined, drawing: GraphicObjectBase): boolean {
  let depth = 0
  for (let outer = group; outer; outer = outer.props.group)
    if (outer === drawing || ++depth > deepestNesting) return true
  return false
}

function outsideOfGroups(props: Readonly<CDrawingProps>): Readonly<CDrawingProps> {
  const changed = props.copy()
  changed.group = undefined
  return changed.share()
}

/** The place of a part inside a record. Nothing follows a change but what its own fields say. */
function placeInside<Outer extends { copy(): Outer; share(): Readonly<Outer> }, Name extends keyof Outer>(
  outer: Place<GraphicObjectBase, Outer>,
  name: Name,
): Place<GraphicObjectBase, Outer[Name]> {
  return {
    get: drawing => outer.get(drawing)[name],
    put(drawing, value) {
      const changed = outer.get(drawing).copy()
      changed[name] = value
      outer.put(drawing, changed.share())
    },
    isTarget,
  }
}

type Follows = (drawing: GraphicObjectBase) => void

/** A change number, and what the change makes stale. */
const row = (number: number, stale: number): [number, Follows] => [number, drawing => drawing.invalidate(stale)]

const { Everything, Nothing, Text, Fill, Line, Style } = StaleAfter

/** The recorded setters of what drawings hold: `drawingFields.deleted.set(drawing, false)`. */
export const drawingFields = recordedFields(CDrawingProps, drawingPlace, {
  parent: [DFH.Parent, drawing => drawing.onParentChanged()],
  group: [DFH.OuterGroup, drawing => drawing.onParentChanged()],
  spPr: row(DFH.ShapeProps, Everything),
  nonVisual: row(DFH.NonVisual, Stale.Bounds),
  style: row(DFH.Style, Style),
  // Its page did not recalculate the drawing meanwhile, and has to hear of it again.
  deleted: [DFH.Deleted, drawing => drawing.onParentChanged()],
  clientData: row(DFH.ClientData, Nothing),
  fLocksText: row(DFH.LocksText, Nothing),
  macro: row(DFH.Macro, Nothing),
  textlink: row(DFH.TextLink, Nothing),
  modelId: row(DFH.ModelId, Nothing),
  txXfrm: row(DFH.TextTransform, Text),
  signatureLine: row(DFH.SignatureLine, Nothing),
  useBgFill: row(DFH.UseBackgroundFill, Fill),
  isWordShape: row(DFH.IsWordShape, Text),
  bodyPr: row(DFH.BodyProps, Text),
  txBody: [ShapeDFH.HeldTextBody, drawing => drawing.onTextReplaced()],
  textBox: [ShapeDFH.TextBox, drawing => drawing.onTextReplaced()],
  table: [ShapeDFH.Table, drawing => drawing.onTextReplaced()],
  data: row(DFH.Data, Nothing),
  applicationId: row(DFH.ApplicationId, Nothing),
  pixelSize: row(DFH.PixelSize, Nothing),
  objectFile: row(DFH.ObjectFile, Nothing),
  oleType: row(DFH.OleType, Nothing),
  binaryData: row(DFH.BinaryData, Nothing),
  equation: row(DFH.Equation, Stale.Content),
  slicerName: row(DFH.SlicerName, Stale.Content),
})

const spPrPlace = placeInside(drawingPlace, 'spPr')

/** Those of the shape properties. */
export const shapeFields = recordedFields(CShapeProps, spPrPlace, {
  bwMode: row(DFH.BlackWhiteMode, Style),
  xfrm: row(DFH.Transform, StaleAfter.Extents),
  geometry: row(DFH.Geometry, StaleAfter.Geometry),
  fill: row(DFH.Fill, Fill),
  ln: row(DFH.Line, Line),
  effectLst: row(DFH.Effects, Stale.Brush | Stale.Bounds),
  effectDag: row(DFH.EffectGraph, Stale.Bounds),
  scene3d: row(DFH.Scene3D, Nothing),
  sp3d: row(DFH.Shape3D, Nothing),
})

/** Those of the place and size. */
export const transformFields = createTransformFields(placeInside(spPrPlace, 'xfrm'), {
  offX: DFH.OffX,
  offY: DFH.OffY,
  extX: DFH.ExtX,
  extY: DFH.ExtY,
  chOffX: DFH.ChOffX,
  chOffY: DFH.ChOffY,
  chExtX: DFH.ChExtX,
  chExtY: DFH.ChExtY,
  flipH: DFH.FlipH,
  flipV: DFH.FlipV,
  rot: DFH.Rot,
})

/** Those of the text's own place. */
export const textTransformFields = recordedFields(CTransform2D, placeInside(drawingPlace, 'txXfrm'), {
  offX: row(DFH.TextOffX, Text),
  offY: row(DFH.TextOffY, Text),
  extX: row(DFH.TextExtX, Text),
  extY: row(DFH.TextExtY, Text),
  rot: row(DFH.TextRot, Text),
})

const nonVisualPlace = placeInside(drawingPlace, 'nonVisual')

/** Those of what the drawing is, as opposed to how it looks. */
export const nonVisualFields = recordedFields(CNonVisualProps, nonVisualPlace, {
  cNvPr: row(DFH.Common, Stale.Bounds),
  // A placeholder takes nearly everything from others.
  nvPr: row(DFH.Application, Everything),
  cNvCxnSpPr: row(DFH.Connection, Nothing),
})

/** `locks.set(drawing, word)`; see `DrawingLock`. */
export const { locks } = recordedFields(CConnectionProps, placeInside(nonVisualPlace, 'cNvCxnSpPr'), {
  locks: row(DFH.Locks, Nothing),
})
