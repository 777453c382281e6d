import { findLocale } from '../../../cell/format/numbers/locales'
import { currentDocument } from '../fields/field-document'
import { compiledRunProps } from '../paragraph/compiled-props'
import { TabKind, TabLeader } from '../props/tab-stops'
import { defaultTabInterval, finite, isNear, positionTolerance } from '../props/text-constants'
import type { CTextRun } from '../run/text-run'
import type { CPendingTab, CParagraphRecalcState } from './recalc-state'

/** The stop to which a tab leads. Lengths are in mm. */
interface TabTarget {
  /** Distance from the start of the tab to its end. */
  readonly width: number
  readonly kind: 'left' | 'right' | 'center' | 'decimal'
  readonly isDefault: boolean
  readonly leader: TabLeader
  /** Whether the tab ends at the right edge of the text, where there is no stop. */
  readonly endsAtLimit: boolean
  readonly origin: number
  /** Distance from the start of the tab to the right edge of the text. */
  readonly room: number
}

const kinds: Readonly<Record<TabKind, TabTarget['kind'] | undefined>> = {
  [TabKind.Left]: 'left',
  [TabKind.Right]: 'right',
  [TabKind.Center]: 'center',
  [TabKind.Decimal]: 'decimal',
  [TabKind.Clear]: undefined,
  // A bar is a line across the text, not a place where tabs end.
  [TabKind.Bar]: undefined,
}

interface Stop {
  readonly position: number
  readonly kind: TabTarget['kind']
  readonly leader: TabLeader
}

/** Finds where a tab that begins at `x` leads. With `countsHere`, a stop exactly at `x` counts too. */
export function findTabTarget(state: CParagraphRecalcState, x: number, countsHere = false): TabTarget {
  const { props, paragraph } = state
  const part = paragraph.parts[state.partIndex]
  let origin = part?.x ?? 0
  let rightLimit = part?.xLimit ?? 0
  const [interval] = state.intervals
  if (interval && isNear(interval.left, part?.x ?? 0)) origin = interval.right
  let from = x
  if (props.Bidi) {
    // Stops are measured from the right edge, and so is the start of the tab.
    from = x - state.x + (part?.xLimit ?? 0) - state.xEnd
    rightLimit -= part?.x ?? 0
    origin = 0
  }

  const left = finite(props.Ind.Left)
  const target = (stop: Stop | undefined, position: number, endsAtLimit = false): TabTarget => ({
    width: Math.max(position - from, 0),
    kind: stop?.kind ?? 'left',
    isDefault: stop === undefined,
    leader: stop?.leader ?? TabLeader.None,
    endsAtLimit,
    origin,
    room: rightLimit - from,
  })
  const stop = tabStopsOf(state, left).find(({ position }) => {
    const difference = rounded(position + origin) - rounded(from)
    return countsHere ? difference >= 0 : difference > 0
  })
  if (stop) return target(stop, stop.position + origin)

  let position = from
  const step = finite(props.DefaultTab ?? paragraph.parent?.defaultTab ?? defaultTabInterval)
  if (from < origin + left) position = origin + left
  else if (step >= positionTolerance) {
    position = origin + Math.max(Math.floor((from + positionTolerance - origin) / step) + 1, 0) * step
  }
  const endsAtLimit = from < rightLimit && position >= rightLimit && finite(props.Ind.Right) <= 0
  return target(undefined, endsAtLimit ? rightLimit : position, endsAtLimit)
}

/** Returns the tab stops of the paragraph. The left indent is a stop too, so that a hanging indent is aligned. */
function tabStopsOf({ props }: CParagraphRecalcState, left: number): readonly Stop[] {
  const stops: Stop[] = []
  const indent: Stop = { position: left, kind: 'left', leader: TabLeader.None }
  let isIndentDue = true
  for (const { Pos, Value: value = TabKind.Left, Leader: leader = TabLeader.None } of props.Tabs ?? []) {
    if (Pos === undefined || !Number.isFinite(Pos)) continue
    if (isIndentDue && Pos > left) {
      stops.push(indent)
      isIndentDue = false
    }
    const kind = kinds[value]
    if (kind) stops.push({ position: Pos, kind, leader })
  }
  if (isIndentDue) stops.push(indent)
  return stops
}

/** Rounds a position to a multiple of `positionTolerance`, because documents and layout use different units. */
function rounded(position: number): number {
  return Math.round(position / positionTolerance) * positionTolerance
}

/**
 * Sets the width of a right, centre or decimal tab when the text after it is known. That text ends at `x`, plus a word
 * and spaces that `x` doesn't include yet. For a decimal tab, only the part before the decimal sign counts. The tab
 * moves the text no further than to `limit` and the edge of the page's text. Returns the new end of the text.
 */
export function completePendingTab(
  pending: CPendingTab,
  x: number,
  limit: number,
  followsOlderRules: boolean,
  { wordWidth = 0, spaceWidth = 0 } = {},
): number {
  let { kind, target } = pending
  const { tab, x: start } = pending
  pending.kind = 'none'
  pending.tab = undefined
  if (!tab || kind === 'none' || kind === 'left') return x
  const end = kind === 'decimal' ? pending.signX : undefined
  const text = (end ?? x + wordWidth + spaceWidth) - start
  if (!followsOlderRules && target > pending.rightLimit) {
    target = pending.rightLimit
    kind = 'right'
  }
  let width = Math.max(target - (start + (kind === 'center' ? text / 2 : text)), 0)
  const lastX = Math.min(limit, pending.rightLimit)
  if (x + width > lastX) width = Math.max(lastX - x, 0)
  tab.width = width
  return x + width
}

/** Returns the code point of the document's decimal sign, or else of the one in the text's language. */
export function decimalSignOf(run: CTextRun): number | undefined {
  const { decimalSeparator = findLocale(compiledRunProps(run).Lang.Val ?? 0)?.decimalSeparator } = currentDocument ?? {}
  return (decimalSeparator ?? '.').codePointAt(0)
}
