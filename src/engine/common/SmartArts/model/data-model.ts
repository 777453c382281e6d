import type { RegisteredObject } from '../../base/object-registry'
import { enumeration, int32, list, nested, record, reference, string } from '../../base/records/records'
import { CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import { ConnectionType, PointType } from './codes'
import { CSmartArtPresProps } from './presentation-properties'

const isTextBody = (object: RegisteredObject): object is CShapeTextBody => object instanceof CShapeTextBody

/**
 * A point of the diagram's data: content from the user, or the description of a shape that shows it. Connections refer
 * to points by `modelId`.
 */
export class CSmartArtPoint extends record({
  modelId: string,
  /** Kind of point. Unset means `node`. */
  type: enumeration(PointType),
  /** Id of the connection that a transition belongs to. */
  cxnId: string,
  prSet: nested(CSmartArtPresProps),
  /** Shape properties that override those of the layout. */
  spPr: nested(CShapeProps),
  /** Text of the point. It is never edited in place: a change replaces the whole object. */
  t: reference(isTextBody),
}) {}

/**
 * A relation between two points: a point and its child (`parOf`), a point and a shape that shows it (`presOf`), or a
 * shape and one inside it (`presParOf`).
 */
export class CSmartArtConnection extends record({
  modelId: string,
  /** Kind of connection. Unset means `parOf`. */
  type: enumeration(ConnectionType),
  srcId: string,
  destId: string,
  /** Index among the children of the source point. */
  srcOrd: int32,
  destOrd: int32,
  parTransId: string,
  sibTransId: string,
  presId: string,
}) {}

/** Fill and line of the whole diagram or of its background. */
export class CSmartArtSurface extends record({ fill: nested(CFillSpec), ln: nested(CLineSpec) }) {}

export class CSmartArtDataModel extends record({
  ptLst: list(nested(CSmartArtPoint)),
  cxnLst: list(nested(CSmartArtConnection)),
  bg: nested(CSmartArtSurface),
  whole: nested(CSmartArtSurface),
}) {}

/** Data part of a diagram, or sample data of a layout. */
export class CSmartArtData extends record({ dataModel: nested(CSmartArtDataModel) }) {}

/** Short description of a data part. */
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
