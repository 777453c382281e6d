/*
 * Checks the arithmetic of the ruler, the bars and the tooltip with plain numbers, without
 * painting anything. The tests share one ruler and one bar, which they leave unchanged. The play
 * head test makes its own ruler, because asking for the play head's position can scroll it.
 */
import { expect, test } from 'vitest'
import { dragEffectBar, edgesOf, hitTestEffectBar, isSameBar, type BarTimes } from './effect-bar'
import { getEffectTooltip, type EffectRow } from './effect-row'
import { formatTime, TimeRuler } from './time-ruler'

/**
 * At the initial zoom a second takes 30 px, so 300 px show 10 seconds.
 */
const ruler = Object.assign(new TimeRuler(), { width: 300, end: 20_000 })
/**
 * Three passes of 1000 ms run from 1000 to 4000 ms, which is 30 to 120 px. The start can move back
 * by 500 ms.
 */
const bar: BarTimes = { earliest: 500, start: 1000, length: 1000, repeat: 3000 }

test('the ruler shows seconds and scrolls with the play head, also back to its start', () => {
  expect(ruler.ticks.filter(({ time }) => time !== undefined).map(({ x }) => x)).toEqual(
    Array.from({ length: 11 }, (_, second) => 30 * second),
  )
  expect([0, 4.5, 65, 600].map(formatTime)).toEqual(['0', '4.5', '1:05', '10:00'])
  const playing = Object.assign(new TimeRuler(), { width: 300 })
  expect([playing.getPlayHeadX(2000, 500), playing.canScrollBack]).toEqual([75, false])
  // 12 s lies at 360 px, beyond the width of 300. The ruler scrolls by half its visible time, 5 s
  // or 150 px, which leaves 210. The next call depends on this scroll: 1 s is now left of the
  // visible part, so the ruler returns to 0.
  expect([playing.getPlayHeadX(12_000, 0), playing.startTime]).toEqual([210, 5])
  expect([playing.getPlayHeadX(1000, 0), playing.startTime]).toEqual([0, 0])
})

test('the edges of a bar, the borders between its passes and its middle can be pressed separately', () => {
  const { left, right } = edgesOf(bar, ruler)
  expect([left, right]).toEqual([30, 120])
  const hit = (x: number, times = bar) => hitTestEffectBar(times, ruler, x)
  // The press at 45 is 15 px from both the left edge and the first border, so it counts as the
  // middle only while the reach is below 15 px.
  expect([hit(30), hit(120), hit(60), hit(90), hit(45)]).toEqual([
    { type: 'left' },
    { type: 'right' },
    { type: 'partition', index: 1 },
    { type: 'partition', index: 2 },
    { type: 'center', offset: 15 },
  ])
  expect([hit(10), hit(200), hit(-5)]).toEqual([undefined, undefined, undefined])
  // An endless bar ends at the ruler's edge, 300, and its arrow begins at 294.
  expect(hit(298, { ...bar, repeat: -2 })).toEqual({ type: 'right' })
})

// Changes are in ms and are shared among the passes concerned. Moving the right edge by 300 adds
// 100 to each of 3 passes, and moving border 2 by 400 adds 200 to each pass. In the endless case
// the bar seems to end at 9000, which is 8 passes after its start, and dragging by -2000 leaves 6,
// or 6000 thousandths.
test.each<[string, Parameters<typeof dragEffectBar>, Partial<BarTimes>]>([
  ['dragging the middle stops at the earliest start', [bar, { type: 'center', offset: 0 }, -5000], { start: 500 }],
  ['dragging the right edge stretches all passes', [bar, { type: 'right' }, 300], { length: 1100 }],
  ['no pass gets shorter than 10 ms', [bar, { type: 'right' }, -9000], { length: 10 }],
  ['dragging the left edge keeps the end', [bar, { type: 'left' }, 300], { start: 1300, length: 900 }],
  [
    'dragging the left edge stops at the earliest start',
    [bar, { type: 'left' }, -9000],
    { start: 500, length: 1000 + 500 / 3 },
  ],
  ['dragging the left edge stops before the end', [bar, { type: 'left' }, 9000], { start: 3970, length: 10 }],
  ['dragging a border stretches the passes before it', [bar, { type: 'partition', index: 2 }, 400], { length: 1200 }],
  [
    'dragging the end of an endless effect gives it a repeat count',
    [{ ...bar, repeat: -2 }, { type: 'right' }, -2000, 9000],
    { repeat: 6000 },
  ],
])('%s', (_name, drag, expected) => {
  const dragged = dragEffectBar(...drag)
  expect(dragged).toMatchObject(expected)
  // A shift of 0.9 ms stays under the limit of 1 at which bars count as different.
  expect(isSameBar(dragged, { ...dragged, start: dragged.start + 0.9 })).toBe(true)
})

test('the tooltip shows times with one decimal', () => {
  // The cast suffices because the tooltip reads only the description from the row.
  const row = { description: ['On click', 'Entrance', '10', 'Star'] } as unknown as EffectRow
  expect(getEffectTooltip(row, bar, { dragged: { type: 'left' } })).toBe('Start: 1.0s')
  // The end shown is that of one pass, 1000 + 1000 ms, whatever the repeat count.
  expect(getEffectTooltip(row, bar, { isOnBar: true })).toBe('Start: 1.0s, End: 2.0s')
  expect(getEffectTooltip(row, bar, { dragged: { type: 'partition', index: 1 } })).toBe('Loop: 1.0s')
  expect(getEffectTooltip(row, bar, {})).toEqual(row.description)
})
