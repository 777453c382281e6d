import { double, enumeration, list, nested, record, type Kind } from '../../../common/base/records/records'
import { isNear } from './text-constants'

/** Kinds of tab stops. `Clear` removes the stop that a style has at the same position. */
export const TabKind = { Right: 0, Left: 1, Center: 2, Clear: 3, Decimal: 4, Bar: 5 } as const
export type TabKind = (typeof TabKind)[keyof typeof TabKind]

/** What is drawn in the space of a tab. */
export const TabLeader = { Dot: 0, Heavy: 1, Hyphen: 2, MiddleDot: 3, None: 4, Underscore: 5 } as const
export type TabLeader = (typeof TabLeader)[keyof typeof TabLeader]

export class CTabStop extends record({
  /**
   * Distance from the left edge of the text, in mm. In right-to-left paragraphs, it is measured from the right edge.
   */
  Pos: double,
  Value: enumeration(TabKind).default(TabKind.Left),
  Leader: enumeration(TabLeader).default(TabLeader.None),
}) {}

/** Tab stops, ordered by their positions. */
export type CTabStops = readonly Readonly<CTabStop>[]

export function findTabStop(stops: CTabStops, position: number): Readonly<CTabStop> | undefined {
  return stops.find(({ Pos = 0 }) => isNear(Pos, position))
}

/**
 * Returns the tab stops that a paragraph needs to have exactly `all`, although its style has others. Stops of the kind
 * `Clear` in `all` don't count.
 */
export function differentStops(all: CTabStops, ofStyle: CTabStops): CTabStops {
  const wanted = all.filter(({ Value }) => Value !== TabKind.Clear)
  const added = wanted.filter(stop => !findTabStop(ofStyle, stop.Pos ?? 0)?.isEqual(stop))
  const removed = ofStyle.filter(({ Pos = 0, Value }) => Value !== TabKind.Clear && !findTabStop(wanted, Pos))
  return [...added, ...removed.map(({ Pos }) => new CTabStop({ Pos, Value: TabKind.Clear }))]
}

/** Combines tab stops. If both have one at the same position, that of `upper` is kept, even if its kind is `Clear`. */
function unite(lower: CTabStops | undefined = [], upper: CTabStops): CTabStops {
  return sorted([...lower.filter(({ Pos = 0 }) => !findTabStop(upper, Pos)), ...upper])
}

function sorted(stops: CTabStops): CTabStops {
  return stops.toSorted((a, b) => (a.Pos ?? 0) - (b.Pos ?? 0))
}

const stopList = list(nested(CTabStop))

export const tabStops: Kind<CTabStops> = Object.assign(list(nested(CTabStop)), {
  merged: unite,
  share: (stops: CTabStops) => stopList.share(isSorted(stops) ? stops : sorted(stops)),
})

function isSorted(stops: CTabStops): boolean {
  return stops.every(({ Pos = 0 }, i) => i === 0 || Pos >= (stops[i - 1]?.Pos ?? 0))
}
