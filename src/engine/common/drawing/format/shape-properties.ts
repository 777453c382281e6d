import { BlackWhiteMode } from '../../base/constants/drawing-codes'
import { enumeration, later, nested, part, record, type AnyRecord } from '../../base/records/records'
import { bytes } from './bytes-kind'
import { CEffectList } from './effects'
import { comparable } from './field-kinds'
import { CFillSpec } from './fills'
import { CLineSpec } from './lines'
import { CTransform2D } from './transform'

/** Stands for the outline of drawings as long as nothing is loaded that knows outlines. */
let geometryClass: AnyRecord = class extends record({}) {}

/** The record of a drawing's outline lies in a higher layer and registers when it is loaded. */
export function registerGeometry(type: AnyRecord): void {
  geometryClass = type
}

/** How a drawing looks by itself, without its style and its theme. Other records hold them too, such as those of charts. */
export class CShapeProps extends record(
  {
    bwMode: enumeration(BlackWhiteMode),
    xfrm: part(CTransform2D),
    geometry: later(() => geometryClass),
    fill: comparable(CFillSpec),
    ln: comparable(CLineSpec),
    /** An empty list says that there are no effects. */
    effectLst: nested(CEffectList),
    /** A graph of effects, which is only kept. */
    effectDag: bytes,
  },
  'flags',
) {}
