import type { CBlockContainer } from '../../../word/blocks/block-container'
import type { Table } from '../../../word/tables/table'
import type { IsTarget } from '../../base/history/zyl-dfh'
import type { RegisteredObject } from '../../base/object-registry'
import { recordedFields, type Accessor } from '../../base/records/recorded-fields'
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
import { ShapeDFH } from './shape/shape-dfh'
import type { CShapeGroup } from './shape/shape-group'

/** Largest depth to which groups can be nested. */
export const deepestNesting = 64

/** Behaviour of a drawing on its sheet: whether it is locked when the sheet is protected, and whether it is printed. */
export class CClientData extends record({
  fLocksWithSheet: bool.default(true),
  fPrintsWithSheet: bool.default(true),
}) {}

/** Editor that opens an embedded object. */
export const OleType = { document: 0, spreadsheet: 1, formula: 2 } as const
export type OleType = (typeof OleType)[keyof typeof OleType]

/** Size in pixels. */
export class CPixelSize extends record({ width: int32, height: int32 }) {}

/** Equation that is shown as an embedded object. */
interface EmbeddedEquation extends RegisteredObject {
  readonly isEquation: true
  copy(): EmbeddedEquation
}

const isEquation = (object: RegisteredObject): object is EmbeddedEquation => 'isEquation' in object
const isGroup = (object: RegisteredObject): object is CShapeGroup => 'spTree' in object
const isTextBody = (object: RegisteredObject): object is CShapeTextBody => 'isTextBody' in object
const isTable = (object: RegisteredObject): object is Table => 'isInline' in object && 'rows' in object
const isContainer = (object: RegisteredObject): object is CBlockContainer => 'isBlockContainer' in object

/** Properties of drawings of all kinds. They share one record, since unset fields cost nothing. */
export class CDrawingProps extends record({
  parent: reference(isDrawingParent),
  group: reference(isGroup),
  spPr: part(CShapeProps),
  nonVisual: part(CNonVisualProps),
  style: nested(CShapeStyleRefs),
  /** Picture that a picture, a media file or an embedded object shows. */
  blipFill: nested(CPictureFillSpec),
  /** Whether the drawing is deleted. This is also the state of a new drawing until it is placed. */
  deleted: bool.default(true),
  clientData: part(CClientData),
  /** Whether the text can't be edited on a protected sheet. */
  fLocksText: bool,
  macro: string,
  /** Formula whose result is shown as the text. */
  textlink: string,
  /** Id of the point in the data of a SmartArt that the shape shows. */
  modelId: string,

  // Shapes

  /** Separate position and size of the text, if it isn't inside the shape. */
  txXfrm: part(CTransform2D),
  signatureLine: nested(CSignatureLine),
  /** Whether the shape is filled like the background of its slide. */
  useBgFill: bool.default(false),
  /** Whether the text belongs to a text document. `bodyPr` then contains the properties of the text frame. */
  isWordShape: bool.default(false),
  bodyPr: nested(CTextBodyProps),
  /** Text of a shape on a sheet or slide. */
  txBody: reference(isTextBody),
  /** Text of a shape in a text document, as part of the document's text. */
  textBox: reference(isContainer),

  // Table frames

  table: reference(isTable),

  // Embedded objects

  data: string,
  applicationId: string,
  pixelSize: nested(CPixelSize),
  objectFile: string,
  oleType: enumeration(OleType),
  binaryData: bytes,
  equation: reference(isEquation),

  // Slicers

  /** Name of the slicer that the drawing shows. */
  slicerName: string,

  // Values that are only kept for saving

  /** Whether a group is of the second of two kinds that files distinguish. Both behave alike. */
  isSecondKind: bool,
  /** Code that files give the table of a table frame. */
  tableDirection: byte,
  /** Records that are not interpreted, but written back unchanged. */
  keptRecords: bytes,
}) {}

const isTarget: IsTarget = object => 'staleParts' in object

const drawingAccessor: Accessor<GraphicObjectBase, CDrawingProps> = {
  get: drawing => drawing.props,
  put(drawing, props) {
    drawing.props = isInside(props.group, drawing) ? outsideOfGroups(props) : props
  },
  isTarget,
}

/** Whether the group is inside the drawing, or nested too deeply. */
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

/** Returns the accessor of a field inside a record, so that it can be changed on its own. */
function innerAccessor<Outer extends { copy(): Outer; share(): Readonly<Outer> }, Name extends keyof Outer>(
  outer: Accessor<GraphicObjectBase, Outer>,
  name: Name,
): Accessor<GraphicObjectBase, Outer[Name]> {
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

/** Returns a change number with the function that marks `stale` parts for recalculation after the change. */
const row = (number: number, stale: number): [number, Follows] => [number, drawing => drawing.invalidate(stale)]

const { Everything, Nothing, Text, Fill, Line, Style } = StaleAfter

/** Recorded fields of all drawings: `drawingFields.deleted.set(drawing, false)`. */
export const drawingFields = recordedFields(CDrawingProps, drawingAccessor, {
  parent: [DFH.Parent, drawing => drawing.onParentChanged()],
  group: [DFH.OuterGroup, drawing => drawing.onParentChanged()],
  spPr: row(DFH.ShapeProps, Everything),
  nonVisual: row(DFH.NonVisual, Stale.Bounds),
  style: row(DFH.Style, Style),
  // While the drawing was deleted, its parent did not recalculate it, so the parent must be notified again.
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
  bodyPr: row(DFH.BodyProps, StaleAfter.Extents),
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

const spPrAccessor = innerAccessor(drawingAccessor, 'spPr')

/** Recorded fields of the shape properties. */
export const shapeFields = recordedFields(CShapeProps, spPrAccessor, {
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

/** Recorded fields of the position and size. */
export const transformFields = createTransformFields(innerAccessor(spPrAccessor, 'xfrm'), {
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

/** Recorded fields of the separate position of a shape's text. */
export const textTransformFields = recordedFields(CTransform2D, innerAccessor(drawingAccessor, 'txXfrm'), {
  offX: row(DFH.TextOffX, Text),
  offY: row(DFH.TextOffY, Text),
  extX: row(DFH.TextExtX, Text),
  extY: row(DFH.TextExtY, Text),
  rot: row(DFH.TextRot, Text),
})

const nonVisualAccessor = innerAccessor(drawingAccessor, 'nonVisual')

/** Recorded fields of the properties apart from layout and style, such as the name, the placeholder and the locks. */
export const nonVisualFields = recordedFields(CNonVisualProps, nonVisualAccessor, {
  cNvPr: row(DFH.Common, Stale.Bounds),
  // A placeholder inherits nearly everything.
  nvPr: row(DFH.Application, Everything),
  cNvCxnSpPr: row(DFH.Connection, Nothing),
})

/** Recorded field with all locks of a drawing in one number: `locks.set(drawing, word)`. See `DrawingLock`. */
export const { locks } = recordedFields(CConnectionProps, innerAccessor(nonVisualAccessor, 'cNvCxnSpPr'), {
  locks: row(DFH.Locks, Nothing),
})
