import { nested, type FieldRecord, type Kind } from '../../../common/base/records/records'

/**
 * A record that may be missing. Unlike `nested`, merging and intersecting go inside where both sides have one: `commonOf`
 * says what two different ones have in common.
 */
export function layered<Held extends FieldRecord>(
  type: new () => Held,
  commonOf: (a: Held, b: Held) => Held | undefined = (a, b) => a.copy().intersect(b),
): Kind<Held, Readonly<Held> | undefined> {
  const kind = nested(type)
  kind.merged = (lower, upper) => (lower ? lower.copy().merge(upper).share() : upper)
  kind.common = (a, b) => a && b && commonOf(a, b)?.share()
  return kind
}
