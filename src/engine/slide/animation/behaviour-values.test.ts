/*
 * Checks the numbers that animation behaviours produce, from formulas and motion paths up to whole
 * behaviours. Formulas and paths are evaluated directly, while behaviours go through `sheetOf`,
 * which applies one node to an attribute sheet and returns the entries as a plain object. Expected
 * places and sizes follow from the bounds and slide size in `target`.
 */
import { expect, test } from 'vitest'
import { rgbColor } from '../../common/drawing/format/colors'
import { DrawingBounds } from '../../common/drawing/geometry/drawing-bounds'
import {
  CAnimVariant,
  CColorAnimation,
  CMotionAnimation,
  CPropertyAnimation,
  CRotationAnimation,
  CScaleAnimation,
  CTimeAnimateValue,
  CCommonBehavior,
} from '../model/timing/behaviours'
import type { TimeNode } from '../model/timing/time-node-props'
import { AnimColorSpace, PathEditMode } from '../model/timing/timing-codes'
import { applyToSheet, type AttributeSheet, type TargetPlace } from './behaviour-values'
import { evaluate } from './formula'
import { MotionPath, parsePath } from './motion-path'

/**
 * `#ppt_x` and `ppt_x` differ on purpose, so a formula that mixes up the resting and the current
 * value gives a wrong result.
 */
const variables = { '#ppt_x': 0.25, ppt_x: 0.5, ppt_x_no_attr: 1, $: 0.5 }

// The power binds tighter than a leading minus, so -2^2 is -4. With $ = 0.5, the sine row takes
// the sine of pi/2, which is 1.
test.each<[string, number | undefined]>([
  ['1+2*3-4/2', 5],
  ['-2^2', -4],
  ['2^-1', 0.5],
  ['(1 + 2) * -3', -9],
  ['#ppt_x+ppt_x*$', 0.5],
  ['ppt_x_no_attr', 1],
  ['cosh(0)+cos(0)', 2],
  ['max(1, 3, 2)', 3],
  ['sin(2.5*pi*$*0.4)', 1],
  ['1e2', 100],
  ['1/0', undefined],
  ['alert(1)', undefined],
  ['1 2', undefined],
  ['(1', undefined],
  ['', undefined],
])('evaluates the formula %s', (text, expected) => {
  if (expected === undefined) expect(evaluate(text, variables)).toBeUndefined()
  else expect(evaluate(text, variables)).toBeCloseTo(expected)
})

test('a formula can have up to 50 nested parentheses, but not 1201 characters', () => {
  // The limit lies between these two depths: 50 still gives 1, and 51 gives undefined.
  const nested = [50, 51].map(depth => `${'('.repeat(depth)}1${')'.repeat(depth)}`)
  const results = [...nested, `${'1+'.repeat(600)}1`].map(text => evaluate(text, variables))
  expect(results).toEqual([1, undefined, undefined])
})

test('paths consist of lines and curves with absolute or relative points, and end at unknown commands', () => {
  const at = (path: string, progress: number) => new MotionPath(parsePath(path)).pointAt(progress)
  expect([at('M 0 0 L 0.5 0 E', 0.5), at('M 0 0 L 0.5 0', 0)]).toEqual([
    { x: 0.25, y: 0 },
    { x: 0, y: 0 },
  ])
  // In `.25.5` the second point starts a new number, and the pair is another relative line, to
  // (0.5, 0.5). Z leads back to the start, so x is almost 0 near the end.
  expect(at('m0 0 l.25 0 .25.5 Z', 0.999)!.x).toBeLessThan(0.01)
  // Halfway, both control points weigh 3/8, so y is 2 × 3/8 × 0.1 = 0.075.
  expect(at('M 0 0 C 0 0.1 1 0.1 1 0 E', 0.5)).toEqual({ x: expect.closeTo(0.5), y: expect.closeTo(0.075) })
  expect(parsePath('M 0 0 L 1 1 Q 5 5 L 2 2').length).toBe(2)
  expect([at('', 0.5), at('nothing', 0.5)]).toEqual([undefined, undefined])
})

/** A drawing of 40 × 20 mm. Its left edge is at a tenth of the slide's width. */
const target: TargetPlace = {
  bounds: new DrawingBounds(20, 10, 60, 30),
  size: { width: 200, height: 100 },
  colorContext: {},
  colorOf: () => rgbColor(0, 0, 0),
}

/**
 * Entries passed in `sheet` act as results of earlier animations. The map is changed in place, and
 * the default is a new one for each call.
 */
function sheetOf(node: TimeNode, progress: number, sheet: AttributeSheet = new Map()): Record<string, unknown> {
  applyToSheet(node, progress, sheet, target)
  return Object.fromEntries(sheet)
}

const text = (strVal: string): CAnimVariant => new CAnimVariant({ strVal })
/**
 * Times are in 100,000ths of the duration, so '50000' is halfway.
 */
const points = (...values: readonly (readonly [tm: string, value: string])[]) =>
  values.map(([tm, value]) => new CTimeAnimateValue({ tm, val: text(value) }))
const of = (name: string): CCommonBehavior => new CCommonBehavior({ attrNameLst: [name] })

// The drawing's centre is at 0.2 of the slide in both directions, and its width is 0.2. The
// property animation thus runs from 0 - 0.2/2 = -0.1 to 0.2, which is 0.05 halfway.
test.each<[string, TimeNode, number, Record<string, unknown>]>([
  ['moves by a quarter of the slide', new CMotionAnimation({ byX: 25, byY: 0 }), 1, { ppt_x: 0.35, ppt_y: 0.1 }],
  [
    'moves along a path from the middle of the drawing',
    new CMotionAnimation({ path: 'M 0 0 L 0.5 0', pathEditMode: PathEditMode.relative }),
    0.5,
    { ppt_x: 0.45, ppt_y: 0.2 },
  ],
  ['scales to twice the size', new CScaleAnimation({ toX: 200_000, toY: 200_000 }), 0.5, { ScaleX: 1.5, ScaleY: 1.5 }],
  ['rotates by a quarter of a turn', new CRotationAnimation({ by: 5_400_000 }), 1, { r: 5_400_000 }],
  [
    'moves from outside the slide to the place of the drawing',
    new CPropertyAnimation({ cBhvr: of('ppt_x'), tavLst: points(['0', '0-#ppt_w/2'], ['100000', '#ppt_x']) }),
    0.5,
    { ppt_x: 0.05 },
  ],
  [
    'switches between words without mixing them',
    new CPropertyAnimation({ cBhvr: of('style.visibility'), tavLst: points(['0', 'hidden'], ['50000', 'visible']) }),
    0.4,
    { 'style.visibility': 'hidden' },
  ],
])('an animation %s', (_name, node, progress, expected) => {
  const sheet = sheetOf(node, progress)
  // Only the expected names are compared, so further entries in the sheet don't fail the test.
  for (const [name, value] of Object.entries(expected)) {
    if (typeof value === 'number') expect(sheet[name]).toBeCloseTo(value)
    else expect(sheet[name]).toBe(value)
  }
})

test('rotations continue where the last one ended, and colours can become lighter', () => {
  const turn = new CRotationAnimation({ by: 5_400_000 })
  // Without `from`, the turn starts at the angle in the sheet: 5,400,000 + 0.5 × 5,400,000 =
  // 8,100,000.
  expect(sheetOf(turn, 0.5, new Map([['r', 5_400_000]]))).toEqual({ r: 8_100_000 })
  const lighter = new CColorAnimation({ clrSpc: AnimColorSpace.hsl, byL: 50_000, cBhvr: of('fillcolor') })
  // Half of the lightness range is added to black, 0.5 × 255 = 127.5, which gives 128 in each
  // channel.
  expect(sheetOf(lighter, 1).fillcolor).toMatchObject({ color: { R: 128, G: 128, B: 128 } })
  const red = new CColorAnimation({ to: rgbColor(255, 0, 0), cBhvr: of('fillcolor') })
  // The sheet has no colour yet, so the change starts at the black of `colorOf`: 0.2 × 255 = 51.
  expect(sheetOf(red, 0.2).fillcolor).toMatchObject({ color: { R: 51, G: 0, B: 0 } })
})
