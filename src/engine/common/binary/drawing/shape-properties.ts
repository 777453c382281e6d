import { attributeBlock, childRecords, type Form } from '../../base/records/forms'
import { converted, int32, Kind, nested, record, scaled } from '../../base/records/records'
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { bytes } from '../../drawing/format/bytes-kind'
import { CEffectList } from '../../drawing/format/effects'
import type { CFillSpec } from '../../drawing/format/fills'
import { CShapeProps } from '../../drawing/format/shape-properties'
import { CShapeStyleRefs } from '../../drawing/format/shape-styles'
import { CTransform2D } from '../../drawing/format/transform'
import { unitsPerRadian } from '../../drawing/geometry/ellipse-arc'
import { presetGeometry } from '../../drawing/geometry/preset-geometries'
import { copyFields } from '../stored-fields'
import { storedEffectList, storedFill } from './fill-records'
import { storedGeometry } from './geometry-records'
import { emu } from './kind-records'
import { storedLine } from './line-records'
import { storedFontRef, storedStyleRef } from './style-references'

/** File format of a drawing's position and size. A record with a negative size is read as undefined. */
export const storedTransform: Kind<CTransform2D> = converted<CTransform2D, CTransform2D>(
  attributeBlock(CTransform2D, {
    offX: [0, emu],
    offY: [1, emu],
    extX: [2, emu],
    extY: [3, emu],
    chOffX: [4, emu],
    chOffY: [5, emu],
    chExtX: [6, emu],
    chExtY: [7, emu],
    flipH: 8,
    flipV: 9,
    rot: [10, scaled(int32, unitsPerRadian)],
  }),
  transform => transform,
  transform => {
    const { extX = 0, extY = 0, chExtX = 0, chExtY = 0 } = transform
    return Math.min(extX, extY, chExtX, chExtY) < 0 ? undefined : transform
  },
)

export const storedStyle: Form<CShapeStyleRefs> = childRecords(CShapeStyleRefs, {
  lnRef: [0, storedStyleRef],
  fillRef: [1, storedStyleRef],
  effectRef: [2, storedStyleRef],
  fontRef: [3, storedFontRef],
})

/** The effects of a drawing, as a list or as a graph. The type of the record tells which. */
class CStoredEffects extends record({ list: nested(CEffectList), graph: bytes }) {}
const effectListType = 0
const effectGraphType = 1

class EffectsRecord extends Kind<CStoredEffects> {
  write(stream: MemoryStream, { list, graph }: CStoredEffects): void {
    stream.writeByte(list ? effectListType : effectGraphType)
    stream.writeLengthPrefixed(undefined, () => {
      if (list) storedEffectList.write(stream, list)
      else if (graph) stream.writeBytes(graph)
    })
  }

  read(stream: BinaryStreamReader): CStoredEffects | undefined {
    if (stream.bytesLeft === 0) return undefined
    const type = stream.readByte()
    const length = stream.readUInt32()
    if (type === effectListType) return new CStoredEffects({ list: storedEffectList.read(stream, length) })
    stream.pictures?.keepAll?.()
    return new CStoredEffects({ graph: stream.readBytes(length) })
  }
}

class CStoredShapeProps extends record({ ...CShapeProps.rows, effects: nested(CStoredEffects) }) {}

export const storedShapeProps: Kind<CShapeProps> = converted<CShapeProps, CStoredShapeProps>(
  attributeBlock(
    CStoredShapeProps,
    { bwMode: 0 },
    {
      xfrm: [0, storedTransform],
      geometry: [1, storedGeometry],
      fill: [2, storedFill],
      ln: [3, storedLine],
      effects: [4, new EffectsRecord()],
      scene3d: 5,
      sp3d: 6,
    },
  ),
  props => {
    const stored = copyFields(CStoredShapeProps, props)
    const { effectLst: list, effectDag: graph } = props
    if (list || graph) stored.effects = new CStoredEffects({ list, graph })
    return stored
  },
  stored => {
    const props = copyFields(CShapeProps, stored)
    props.effectLst = stored.effects?.list
    props.effectDag = stored.effects?.graph
    return props
  },
)

interface ShownWith {
  /** The visible fill. It is stored if the shape's own fill has nothing but an opacity. */
  readonly computedFill?: Readonly<CFillSpec> | undefined
  /** Whether the shape is laid out by a diagram, which knows its geometry. */
  readonly isDiagramPoint?: boolean
}

const opaque = 255

/**
 * Returns the properties as other programs need them. A drawing with a fill or a line gets a rectangular outline if it
 * has none, except in a diagram. A fill that has nothing but an opacity is replaced by the visible one.
 */
export function shapePropsForFile(props: Readonly<CShapeProps>, shown: ShownWith = {}): Readonly<CShapeProps> {
  const { fill, ln, geometry } = props
  const isPlain = !geometry && !shown.isDiagramPoint && (fill !== undefined || ln?.fill !== undefined)
  const { transparent = opaque } = fill ?? {}
  const takesFill =
    fill !== undefined && !fill.fill && !fill.unread && transparent !== opaque && shown.computedFill !== undefined
  if (!isPlain && !takesFill) return props
  const changed = props.copy()
  if (isPlain) changed.geometry = presetGeometry('rect')
  if (takesFill) changed.fill = shown.computedFill
  return changed
}
