import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { EffectKind } from '../../base/constants/drawing-codes'
import { nested, record, type Kind } from '../../base/records/records'
import {
  CEffectBlur,
  CEffectFillOverlay,
  CEffectGlow,
  CEffectInnerShadow,
  CEffectOuterShadow,
  CEffectPresetShadow,
  CEffectReflection,
  CEffectSoftEdge,
  effect,
  type Effect,
} from './fills'

export { CEffectOuterShadow, type Effect } from './fills'

/** Creates an empty effect. Returns undefined if the kind is unknown. */
export function createEffect(kind: EffectKind): Effect | undefined {
  return effect.create(kind)
}

/** An effect of one fixed kind. The code in front of it is written, but ignored when reading. */
function member<Held extends Effect>(type: new () => Held): Kind<Held, Readonly<Held> | undefined> {
  const kind = nested(type)
  const readBody = kind.read.bind(kind)
  return Object.assign(kind, {
    write: effect.write.bind(effect),
    read(stream: BinaryStreamReader): Held | undefined {
      stream.readInt32()
      return readBody(stream)
    },
  })
}

/** Effects of a drawing, with at most one of each kind. */
export class CEffectList extends record({
  blur: member(CEffectBlur),
  fillOverlay: member(CEffectFillOverlay),
  glow: member(CEffectGlow),
  innerShdw: member(CEffectInnerShadow),
  outerShdw: member(CEffectOuterShadow),
  prstShdw: member(CEffectPresetShadow),
  reflection: member(CEffectReflection),
  softEdge: member(CEffectSoftEdge),
}) {}
