import { BlackWhiteMode } from '../../base/constants/drawing-codes'
import { enumeration, nested, part, record } from '../../base/records/records'
import type { Geometry } from '../geometry/geometry'
import { bytes } from './bytes-kind'
import { CEffectList } from './effects'
import { comparable } from './field-kinds'
import { CFillSpec } from './fills'
import { higherRecord } from './higher-records'
import { CLineSpec } from './lines'
import { CTransform2D } from './transform'

/** Appearance of a drawing, apart from its style and theme. Also used in other records, such as those of charts. */
export class CShapeProps extends record(
  {
    bwMode: enumeration(BlackWhiteMode),
    xfrm: part(CTransform2D),
    /** The outline of the shape. */
    geometry: higherRecord('geometry'),
    fill: comparable(CFillSpec),
    ln: comparable(CLineSpec),
    /** Effects of the drawing. An empty list means explicitly none. */
    effectLst: nested(CEffectList),
    /** A graph of effects, which is only kept for saving. */
    effectDag: bytes,
    /** Camera and light, which are only kept for saving. */
    scene3d: bytes,
    /** Depth of the shape, which is only kept for saving. */
    sp3d: bytes,
  },
  'flags',
) {
  declare geometry: Readonly<Geometry> | undefined
}
