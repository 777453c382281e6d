/*
 * Checks line records by themselves and on their way to the user interface and back. Two sample
 * lines, which differ in some properties and agree in others, serve the tests of comparing and
 * merging; the first is also the starting point for the stroke tests. Methods that modify a line
 * are called on copies, because the samples are shared by several tests.
 */
import { expect, test } from 'vitest'
import {
  c_oDashType,
  c_oZylLineJoinType,
  c_oZylStrokeType,
  LineCap,
  LineEndSize,
  LineEndType,
  ThemeColorSlot,
} from '../../base/constants/drawing-codes'
import { CColorModifierList } from './color-modifiers'
import { rgbColor, schemeColor } from './colors'
import { createDefaultTheme } from './default-theme'
import { CFillSpec, CGradientFillSpec, noFill, solidFill, solidFillFromRgb } from './fills'
import { zyl_CColor } from './interface-colors'
import { CLineEndSpec, CLineJoin, CLineSpec } from './lines'
import { lineFromUiStroke, lineToUiStroke, zyl_CStroke } from './stroke-conversion'

// Ordinary sizes multiply the larger of line width and minimum, which is 2 if omitted: lg gives 5
// × 2 = 10, and sm on width 3 gives 2 × 3 = 6. The numbered sizes ignore the minimum, so 100 has
// no effect on size1.
test.each([
  ['lg', 1, undefined, 10],
  [undefined, 1, undefined, 6],
  ['med', 1, 1, 3],
  ['sm', 3, undefined, 6],
  ['size1', 1, 100, 0.0391 * 25.4 + 0.028],
  ['size7', 2, undefined, 0.499 * 25.4 + 0.056],
] as const)(
  'a line end of the size %s, on a line of width %f with the minimum %s, is %f wide',
  (name, lineWidth, minimum, drawn) => {
    // An undefined name stays undefined, which is drawn like medium.
    const size = name && LineEndSize[name]
    expect(new CLineEndSpec({ w: size }).getEndWidth(lineWidth, minimum)).toBeCloseTo(drawn, 10)
    expect(new CLineEndSpec({ len: size }).getEndLength(lineWidth, minimum)).toBeCloseTo(drawn, 10)
  },
)

const arrow = new CLineEndSpec({ type: LineEndType.arrow, w: LineEndSize.lg })
/**
 * The width 0 is a set value, unlike the missing width of the second line.
 */
const first = new CLineSpec({
  fill: solidFillFromRgb(1, 2, 3),
  prstDash: c_oDashType.dash,
  lineJoin: new CLineJoin({ type: c_oZylLineJoinType.miter, limit: 800_000 }),
  headEnd: arrow,
  cap: LineCap.rnd,
  w: 0,
})
const second = new CLineSpec({
  fill: noFill(),
  prstDash: c_oDashType.dot,
  lineJoin: new CLineJoin({ type: c_oZylLineJoinType.miter }),
  headEnd: new CLineEndSpec({ type: LineEndType.oval, w: LineEndSize.lg }),
  tailEnd: arrow,
  cap: LineCap.rnd,
})

test('comparing two lines keeps the properties that they have in common', () => {
  // The fills differ in type, so an empty fill remains. The joins agree in type, so the first one
  // is kept with its limit. The line ends share only their width, and the dash style and
  // properties set on one side are dropped.
  const common = new CLineSpec({
    fill: new CFillSpec(),
    lineJoin: first.lineJoin,
    headEnd: new CLineEndSpec({ w: LineEndSize.lg }),
    cap: LineCap.rnd,
  })
  expect(first.compare(second)?.isEqual(common)).toBe(true)
  expect(first.compare(undefined)).toBeUndefined()
})

test('merging lines takes over all set properties, except a fill without a type', () => {
  // The second line wins wherever it has a value, and its join replaces the first one whole, so
  // the limit 800,000 is gone. Only the width 0 of the first line is left.
  expect(
    first
      .copy()
      .merge(second)
      .isEqual(second.copy().merge(new CLineSpec({ w: 0 }))),
  ).toBe(true)
  const silent = new CLineSpec({ fill: new CFillSpec({ transparent: 9 }), w: 5 })
  const merged = first.copy().merge(silent)
  expect([merged.fill?.isEqual(solidFillFromRgb(1, 2, 3)), merged.w]).toEqual([true, 5])
  expect(second.copy().merge(first).w).toBe(0)
})

// A missing width counts as 12,700 EMU, a fraction is cut off, and 0 stays 0 instead of becoming
// the default.
test.each([
  [undefined, 12_700 / 36_000],
  [12_700.9, 12_700 / 36_000],
  [0, 0],
])('the user interface shows a line of %s EMU as %f mm wide', (w, width) => {
  expect(lineToUiStroke(new CLineSpec({ fill: noFill(), w })).get_width()).toBe(width)
})

test('the user interface shows no colour for lines without a solid fill', () => {
  const seen = (line: CLineSpec) => {
    const { type, color, width, prstDash } = lineToUiStroke(line)
    return { type, color, hasWidth: width !== undefined, prstDash }
  }
  const nothing = { type: undefined, color: undefined, hasWidth: false, prstDash: undefined }
  expect(seen(new CLineSpec({ w: 5 }))).toEqual(nothing)
  expect(seen(new CLineSpec({ fill: new CFillSpec({ fill: new CGradientFillSpec() }) }))).toEqual({
    ...nothing,
    hasWidth: true,
  })
  // A dash style of null is an explicit solid line and is shown as such, while a missing one stays
  // undefined.
  expect(seen(new CLineSpec({ fill: noFill(), prstDash: null }))).toEqual({
    ...nothing,
    type: c_oZylStrokeType.STROKE_NONE,
    hasWidth: true,
    prstDash: c_oDashType.solid,
  })
})

test('converts a line to the user interface and back unchanged', () => {
  const mods = CColorModifierList.of(['lumMod', 40_000], ['lumOff', 60_000])
  const source = first.copy()
  source.fill = solidFill(schemeColor(ThemeColorSlot.accent1, mods))
  // One number from 0 to 8 holds both sizes of a line end, the width in steps of three and the
  // length in the remainder. For example, 5 gives w = 2 - 1 = 1 and len = 2 - 2 = 0.
  for (let size = 0; size < 9; size++) {
    const ends = Object.assign(new zyl_CStroke(), { beginSize: size, endSize: 8 - size, endStyle: LineEndType.oval })
    const line = lineFromUiStroke(ends, source) ?? source
    const stroke = lineToUiStroke(line, { canChangeArrows: true })
    expect([stroke.beginSize, stroke.endSize, stroke.canChangeArrows]).toEqual([size, 8 - size, true])
    expect([line.headEnd?.w, line.headEnd?.len]).toEqual([2 - Math.floor(size / 3), 2 - (size % 3)])

    const back = lineFromUiStroke(stroke, line)?.copy() ?? source
    // The user interface doesn't know the limit of a mitre.
    back.lineJoin = line.lineJoin
    expect(back.isEqual(line)).toBe(true)
  }
})

test('a stroke from the user interface changes a copy of the line', () => {
  const stroke = new zyl_CStroke()
  expect(lineFromUiStroke(undefined, first)).toBe(first)
  // NaN is no usable width, so the result below has the default of 12,700 EMU. Transparency
  // without a colour or an existing line gives a solid black fill.
  stroke.put_width(NaN)
  stroke.put_transparent(76.5)
  const black = new CLineSpec({
    fill: new CFillSpec({ transparent: 76.5, fill: solidFill(rgbColor(0, 0, 0)).fill }),
    w: 12_700,
  })
  expect(lineFromUiStroke(stroke, undefined)?.isEqual(black)).toBe(true)

  const accent = new zyl_CColor()
  accent.value = ThemeColorSlot.accent1
  stroke.put_type(c_oZylStrokeType.STROKE_COLOR)
  stroke.put_color(accent)
  // The colour's own channels are still 0, so 0x4F81BD can only come from accent1 of the theme.
  // The transparency set earlier still applies.
  const colored = lineFromUiStroke(stroke, first.share(), { theme: createDefaultTheme() })
  expect([colored?.fill?.getRGBAColor().number, colored?.fill?.transparent]).toEqual([0x4f81bd, 76.5])

  // The stroke still has a colour and a transparency, but this type takes precedence over them.
  stroke.put_type(c_oZylStrokeType.STROKE_NONE)
  expect(lineFromUiStroke(stroke, first)?.fill?.type).toBe(noFill().type)
})
