import type { RegisteredObject } from '../../base/object-registry'
import { enumeration, int32, list, nested, record, reference, string } from '../../base/records/records'
import { CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import { ConnectionType, PointType } from './codes'
import { CSmartArtPresProps } from './presentation-properties'

const isTextBody = (object: RegisteredObject): object is CShapeTextBody => object instanceof CShapeTextBody

/** Something that the user has written, or that says how such a thing is shown. Points know each other by their `modelId`. */
export class CSmartArtPoint extends record({
  modelId: string,
  /** Unset: `node`. */
  type: enumeration(PointType),
  /** Of transitions: the connection that they belong to. */
  cxnId: string,
  prSet: nested(CSmartArtPresProps),
  /** Goes over what the layout gives the shape. */
  spPr: nested(CShapeProps),
  /** Never edited in place: a changed text puts another one here. */
  t: reference(isTextBody),
}) {}

/** Children of a point (`parOf`), the shapes that show one (`presOf`), and how those stand in each other (`presParOf`). */
export class CSmartArtConnection extends record({
  modelId: string,
  /** Unset: `parOf`. */
  type: enumeration(ConnectionType),
  srcId: string,
  destId: string,
  /** The place among the children of the source. */
  srcOrd: int32,
  destOrd: int32,
  parTransId: string,
  sibTransId: string,
  presId: string,
}) {}

/** How the graphic looks as a whole, or what lies behind it. */
export class CSmartArtSurface extends record({ fill: nested(CFillSpec), ln: nested(CLineSpec) }) {}

export class CSmartArtDataModel extends record({
  ptLst: list(nested(CSmartArtPoint)),
  cxnLst: list(nested(CSmartArtConnection)),
  bg: nested(CSmartArtSurface),
  whole: nested(CSmartArtSurface),
}) {}

/** The data part of a graphic, or one of the samples of a layout. */
export class CSmartArtData extends record({ dataModel: nested(CSmartArtDataModel) }) {}

/** A data part in short, as samples are written. */
interface PlainSmartArtData {
  readonly points: readonly {
    readonly modelId: string
    readonly type?: PointType
    readonly prSet?: { readonly phldr?: boolean }
  }[]
  readonly connections: readonly {
    readonly modelId: string
    readonly srcId: string
    readonly destId: string
    readonly srcOrd: number
    readonly destOrd: number
  }[]
  readonly hasBackground?: boolean
  readonly hasWhole?: boolean
}

export function fromPlainDescription({
  points,
  connections,
  hasBackground = false,
  hasWhole = false,
}: PlainSmartArtData): CSmartArtData {
  const dataModel = new CSmartArtDataModel({
    ptLst: points.map(({ modelId, type, prSet }) => {
      const props = prSet && new CSmartArtPresProps(prSet.phldr ? { phldr: true } : {})
      return new CSmartArtPoint({ modelId, type, prSet: props })
    }),
    cxnLst: connections.map(connection => new CSmartArtConnection(connection)),
  })
  if (hasBackground) dataModel.bg = new CSmartArtSurface()
  if (hasWhole) dataModel.whole = new CSmartArtSurface()
  return new CSmartArtData({ dataModel })
}
