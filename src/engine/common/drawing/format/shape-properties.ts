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

/** How a drawing looks by itself, without its style and its theme. Other records hold them too, such as those of charts. */
export class CShapeProps extends record(
  {
    bwMode: enumeration(BlackWhiteMode),
    xfrm: part(CTransform2D),
    /** The outline. */
    geometry: higherRecord('geometry'),
    fill: comparable(CFillSpec),
    ln: comparable(CLineSpec),
    /** An empty list says that there are no effects. */
    effectLst: nested(CEffectList),
    /** A graph of effects, which is only kept. */
    effectDag: bytes,
    /** Camera and light, and the depth of the shape, which are only kept. */
    scene3d: bytes,
    sp3d: bytes,
  },
  'flags',
) {
  declare geometry: Readonly<Geometry> | undefined
}
