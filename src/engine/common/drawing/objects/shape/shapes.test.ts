/*
 * Checks how shapes look, respond to pointer positions, inherit from placeholders, and survive
 * copying and conversion between sheets and text documents, along with tables in frames. Tests
 * typically build a shape, change its stored data through the field accessors, recalculate it and
 * then read derived values such as brush, bounds or compiled text formatting. The order matters,
 * because setting a field alone doesn't refresh those values. Conversion tests turn a sheet shape
 * into a word shape and often back again, comparing text and formatting on both sides. The engine
 * and the fonts are set up anew before each test.
 */
import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { CBlockContainer } from '../../../../word/blocks/block-container'
import { Table } from '../../../../word/tables/table'
import { compiledRunProps } from '../../../../word/text/paragraph/compiled-props'
import { OwnText } from '../../../../word/text/paragraph/own-text.test-model'
import { runsOf } from '../../../../word/text/paragraph/paragraph-content'
import { createTextRun } from '../../../../word/text/fields/field-result'
import { CHyperlinkContainer } from '../../../../word/text/containers/hyperlink-container'
import { noRunProps } from '../../../../word/text/run/recorded-run-props'
import { CTextRun } from '../../../../word/text/run/text-run'
import { CParagraphProps } from '../../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../../word/text/props/run-props'
import { CTextListStyle } from '../../../../word/text/styles/text-list-style'
import { resetEngine } from '../../../base/reset-engine'
import {
  DrawingColorKind,
  PlaceholderType,
  TextAutofit,
  ThemeColorSlot,
  VerticalOverflow,
  VerticalText,
  c_oZylFill,
} from '../../../base/constants/drawing-codes'
import { CanvasGraphics } from '../../../graphics/canvas-graphics'
import { CColorModifierList } from '../../format/color-modifiers'
import { rgbColor, schemeColor } from '../../format/colors'
import {
  CFillSpec,
  CGradientFillSpec,
  CGradientStop,
  CGroupFillSpec,
  noFill,
  solidFill,
  solidFillFromRgb,
} from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { CNvApplicationProps, CPlaceholder } from '../../format/non-visual-properties'
import { createDefaultShapeStyle, createPlainShapeStyle } from '../../format/shape-styles'
import { CTextAutofit } from '../../format/text-body-properties'
import { CTextWrapPolygon, spanInBand } from '../../format/text-wrap-polygon'
import { CTransform2D } from '../../format/transform'
import { circleIntersections } from '../../geometry/circle-intersections'
import { setHitDistances } from '../../geometry/hit-distances'
import { convertRunFormatting, runPropsForWordText } from '../../shape-text/run-conversion'
import { showsPrompt } from '../../shape-text/shape-text-drawing'
import { setBullet } from '../../../../word/text/paragraph/paragraph-setters'
import { listTriggerBullet } from '../../../../word/text/typing/typed-lists'
import { getText } from '../../../../word/text/paragraph/paragraph-text'
import { fillFromWordShape, toWordShape } from '../../shape-text/text-conversion'
import { drawingFields, nonVisualFields, shapeFields, transformFields } from '../drawing-props'
import { placed, placedGroup } from '../drawings.test-model'
import { FrameBar, hitFrameBar } from '../frame-bars'
import { setXfrmFromBounds } from '../frame-helpers'
import { Shape } from './shape'
import { getCompiledFill, getCompiledTransparency } from './shape-appearance'
import { hitAdjustHandle, hitFillArea, hitOutline, rotationAngleAt } from './shape-hit-tests'
import { addToGroup } from './shape-group'
import { setShapeText, shapeWith, TestSheet, textOf } from './shapes.test-model'
import { CTableFrame } from '../table-frame'
import { tableCopyForDocument, wrapTableInFrame } from '../wrap/table-wrapping'
import { applyTextXfrm } from './shape-copy'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Needs a recalculated shape that has a brush. Channels are rounded because colours derived from a
 * theme can have fractions.
 */
const colorOf = ({ brush }: Shape): readonly number[] => {
  const { R, G, B } = brush!.getRGBAColor()
  return [R, G, B].map(Math.round)
}

describe('appearance of shapes', () => {
  test("a shape's own fill takes precedence over its group and style, while transparency is inherited separately", () => {
    const shape = shapeWith('')
    // Without a fill of its own and outside a group, the shape shows the colour that its style
    // takes from the default theme.
    expect(colorOf(shape)).toEqual([79, 129, 189])
    const group = placedGroup()
    shapeFields.fill.set(group, Object.assign(solidFillFromRgb(1, 2, 3), { transparent: 100 }))
    addToGroup(group, shape)
    expect(getCompiledFill(shape)?.getRGBAColor()).toBeDefined()
    shapeFields.fill.set(shape, solidFillFromRgb(4, 5, 6))
    shape.recalculate()
    // The colour comes from the shape itself, but its fill says nothing about transparency, so the
    // 100 of the group's fill still applies, also in the brush.
    expect([colorOf(shape), getCompiledTransparency(shape), shape.brush!.transparent]).toEqual([[4, 5, 6], 100, 100])
    // This kind of fill asks explicitly for the fill of the group, so the colour changes from 4,
    // 5, 6 to 1, 2, 3.
    shapeFields.fill.set(shape, new CFillSpec({ fill: new CGroupFillSpec() }))
    shape.recalculate()
    expect(colorOf(shape)).toEqual([1, 2, 3])
    // Outside a group there is nothing to take the fill from. The result is then undefined instead
    // of the fill of the style.
    drawingFields.group.set(shape, undefined)
    expect(getCompiledFill(shape)).toBeUndefined()
  })

  test('a shape in a group keeps the fill of its style, whatever the other members have', () => {
    const [red, styled] = [shapeWith(''), shapeWith('')]
    shapeFields.fill.set(red, solidFillFromRgb(255, 0, 0))
    const group = placedGroup()
    for (const member of [red, styled]) addToGroup(group, member)
    // Recalculating the group also updates its members. The second one must not pick up the red of
    // the first.
    group.recalculate()
    expect([colorOf(red), colorOf(styled)]).toEqual([
      [255, 0, 0],
      [79, 129, 189],
    ])
  })

  test('a gradient without colours is replaced by that of the theme without recording a change', () => {
    const sheet = new TestSheet()
    const { theme } = sheet.colorContext
    const ofTheme = new CFillSpec({
      fill: new CGradientFillSpec({ gsLst: [new CGradientStop({ pos: 0, color: rgbColor(1, 2, 3) })] }),
    })
    const fmtScheme = theme.props.fmtScheme.copy()
    fmtScheme.fillStyleLst = [ofTheme, solidFillFromRgb(0, 0, 0)]
    // Shared properties are replaced by a changed copy that is shared again, not altered in place.
    theme.props = Object.assign(theme.props.copy(), { fmtScheme }).share()
    const shape = shapeWith('', {}, sheet)
    const before = sheet.changes
    shapeFields.fill.set(shape, new CFillSpec({ fill: new CGradientFillSpec() }))
    shape.recalculate()
    expect(shape.props.spPr.fill?.type).toBe(c_oZylFill.FILL_TYPE_GRADIENT)
    expect(shape.props.spPr.fill?.isEqual(ofTheme)).toBe(true)
    // The one additional change is the fill set above. Filling in the gradient during
    // recalculation must not count as a change, or merely showing the shape would modify the
    // document.
    expect(sheet.changes).toBe(before + 1)
  })

  test('a shape is drawn only in the visible area, or handed over to the object drawer', () => {
    const context = createCanvas(100, 100).getContext('2d') as unknown as CanvasRenderingContext2D
    // One pixel corresponds to one millimetre, so positions of shapes can be read as pixels.
    const graphics = new CanvasGraphics(context, { width: 100, height: 100, widthMm: 100, heightMm: 100 })
    const shape = shapeWith('Text')
    const fill = vi.spyOn(graphics, 'fill')
    // The shape reaches from 10 to 70 horizontally, so it lies entirely to the left of this area,
    // which begins at 90.
    graphics.visibleArea = { left: 90, top: 0, right: 100, bottom: 100 }
    shape.draw(graphics)
    expect(fill).not.toHaveBeenCalled()
    graphics.visibleArea = undefined
    // With an object drawer in place, the shape passes itself on and must not paint anything, so
    // the count of fills stays at 0.
    graphics.objectDrawer = vi.fn()
    shape.draw(graphics)
    expect([fill.mock.calls.length, graphics.objectDrawer]).toEqual([0, expect.anything()])
    expect(graphics.objectDrawer).toHaveBeenCalledWith(shape)
    graphics.objectDrawer = undefined
    const before = context.getTransform().toString()
    shape.draw(graphics)
    // Drawing sets its own transform, which has to be undone at the end, or whatever is drawn next
    // would be misplaced.
    expect([fill.mock.calls.length > 0, context.getTransform().toString()]).toEqual([true, before])
  })
})

test.each([
  ['is also drawn where the shape itself is not visible', VerticalOverflow.overflow, true],
  ['is cut off if the shape says so', VerticalOverflow.clip, false],
])('text that is higher than its shape %s', (_, vertOverflow, isDrawn) => {
  const context = createCanvas(100, 100).getContext('2d') as unknown as CanvasRenderingContext2D
  const graphics = new CanvasGraphics(context, { width: 100, height: 100, widthMm: 100, heightMm: 100 })
  // The shape ends at 50 and only the area from 60 on is visible, so any painted pixel found there
  // must come from the overflowing text. This also shows that the visibility check can't go by the
  // box of the shape alone.
  graphics.visibleArea = { left: 0, top: 60, right: 100, bottom: 100 }
  shapeWith('Text\n'.repeat(20), { box: [10, 30, 40, 20], body: { vertOverflow } }).draw(graphics)
  expect(context.getImageData(0, 60, 100, 40).data.some(value => value > 0)).toBe(isDrawn)
})

describe('hit tests', () => {
  test('the fill is hit inside the outline, and a thick line within its own width', () => {
    const shape = shapeWith('', { preset: 'ellipse', box: [0, 0, 60, 40] })
    // The point 2, 2 lies inside the box but outside the ellipse: measured from the centre 30, 20,
    // it is 28/30 and 18/20 of the radii away, and the squares add up to about 1.68, more than 1.
    expect([hitFillArea(shape, 30, 20), hitFillArea(shape, 2, 2)]).toEqual([true, false])
    expect([hitOutline(shape, 30, 4), hitOutline(shape, 30, 0)]).toEqual([false, true])
    // Line widths count 36,000 units per millimetre, so this line is 5 mm wide. The point 4 mm
    // below the top of the ellipse now hits it, while the one at 6 mm doesn't. The pen is derived
    // data, so the next recalculation may replace it.
    shape.pen = Object.assign(shape.pen!.copy(), { w: 5 * 36_000 })
    expect([hitOutline(shape, 30, 4), hitOutline(shape, 30, 6)]).toEqual([true, false])
    shapeFields.fill.set(shape, noFill())
    shape.recalculate()
    expect(hitFillArea(shape, 30, 20)).toBe(false)
  })

  test('the angle to the rotation handle increases clockwise, also in a flipped shape', () => {
    const shape = shapeWith('', { box: [0, 0, 60, 40] })
    // The centre is 30, 20 and the handle is above it. A point straight to the right is therefore
    // a quarter turn clockwise, and one to the left a quarter turn back.
    expect([rotationAngleAt(shape, 80, 20), rotationAngleAt(shape, -20, 20)]).toEqual(
      [Math.PI / 2, -Math.PI / 2].map(angle => expect.closeTo(angle)),
    )
    const { flipH, flipV } = transformFields
    flipH.set(shape, true)
    shape.recalculate()
    expect(rotationAngleAt(shape, 80, 20)).toBeCloseTo(Math.PI / 2)
    flipV.set(shape, true)
    shape.recalculate()
    // With both flips set, only the size of the angle is checked, not its sign.
    expect(Math.abs(rotationAngleAt(shape, 80, 20))).toBeCloseTo(Math.PI / 2)
  })

  test('an adjustment handle is hit only near its position', () => {
    const shape = shapeWith('', { preset: 'roundRect', box: [0, 0, 60, 40] })
    const [handle] = shape.calculatedGeometry!.xyHandles
    // One millimetre beside the handle is within the tolerance of 2, and the result names the
    // handle by its index in the list.
    expect(hitAdjustHandle(shape, handle!.x, handle!.y + 1, 2)).toEqual({ polar: false, index: 0, isOfText: false })
    expect(hitAdjustHandle(shape, 30, 30, 2)).toBeUndefined()
  })

  test('a frame has middle handles only on long sides', () => {
    // The distances are global settings, and the coordinates below depend on them, so they are set
    // before the first hit test.
    setHitDistances(1, false)
    const at = (width: number, x: number, y: number) => hitFrameBar(x, y, placed(new Shape(), { width, height: 200 }))
    // The top handle in the middle is missing at a width of 80 and present at 81, so a side has to
    // be longer than 80 to get one.
    expect([at(80, 40, 2), at(81, 40, 2)]).toEqual([-1, FrameBar.Top])
    // The second point lies near the top right corner, the third in the middle of the right side,
    // which is 200 long. The last one is inside the frame, away from every handle.
    expect([at(100, 3, 15), at(100, 98, 3), at(100, 98, 100), at(100, 50, 50)]).toEqual([
      FrameBar.TopLeft,
      FrameBar.TopRight,
      FrameBar.Right,
      -1,
    ])
  })
})

test('a rotated shape can be fitted into an upright box', () => {
  const shape = placed(new Shape(), { rot: Math.PI / 2 })
  // The box has its centre at 30, 35. After a quarter turn, width and height swap roles, so the
  // shape becomes 30 by 40, and its unrotated corner is 30 - 15 = 15 and 35 - 20 = 15.
  setXfrmFromBounds(shape, { x: 10, y: 20, width: 40, height: 30 })
  expect(shape.props.spPr.xfrm.toObject()).toMatchObject({ offX: 15, offY: 15, extX: 30, extY: 40 })
})

test('text wraps around the outline, which rotates with the shape', () => {
  const shape = shapeWith('', { preset: 'triangle', box: [0, 0, 60, 40] })
  const polygon = new CTextWrapPolygon()
  polygon.calculate(shape)
  // The tip is at the top in the middle, at 30, 0. Halfway down, the triangle is half as wide as
  // its base of 60, so it covers 15 to 45.
  expect(spanInBand(polygon.calculatedPoints, 20, 20)).toEqual({ min: expect.closeTo(15), max: expect.closeTo(45) })
  transformFields.rot.set(shape, Math.PI)
  shape.recalculate()
  // The polygon doesn't follow the shape by itself and has to be calculated again. Upside down,
  // the tip is at 30, 40, so at height 30 the width is 60 * 10 / 40 = 15, centred on 30.
  polygon.calculate(shape)
  expect(spanInBand(polygon.calculatedPoints, 30, 30)).toEqual({ min: expect.closeTo(22.5), max: expect.closeTo(37.5) })
})

test('circles intersect in two points, touch in one, or have none in common', () => {
  // Each circle is given as centre and radius. Both have radius 5 and their centres are 6 apart,
  // so the points lie at x = 3 and, as 9 + 16 = 25, at y = -4 and 4.
  expect(circleIntersections(0, 0, 5, 6, 0, 5)).toEqual([
    { x: 3, y: expect.closeTo(-4) },
    { x: 3, y: expect.closeTo(4) },
  ])
  // The distance of 3 radii equals the sum of 1 and 2 radii, so the circles touch from outside.
  // The one common point is returned twice, and callers can count on pairs. Fractional radii make
  // sure that rounding doesn't lose it.
  for (const radius of [0.1, 0.7, 1 / 3]) {
    const points = circleIntersections(0, 0, radius, 3 * radius, 0, 2 * radius)
    expect(points).toEqual([1, 2].map(() => ({ x: expect.closeTo(radius), y: expect.closeTo(0) })))
  }
  // In the first case the circles are too far apart, 9 against radii of 1 and 1. In the second,
  // the small one lies within the large one.
  expect([circleIntersections(0, 0, 1, 9, 0, 1), circleIntersections(0, 0, 5, 1, 0, 1)]).toEqual([[], []])
  // Identical circles share infinitely many points, which is reported as none.
  expect(circleIntersections(1, 1, 2, 1, 1, 2)).toEqual([])
})

describe('placeholders', () => {
  function placeholder(type: PlaceholderType, parent: TestSheet, text = ''): Shape {
    // No font size is set on the text, so that inherited sizes can show.
    const shape = shapeWith(text, { size: null }, parent)
    const nvPr = new CNvApplicationProps({ ph: new CPlaceholder({ type }) })
    nonVisualFields.nvPr.set(shape, nvPr)
    // The style has to go, because a shape style can take precedence over the fill and line of the
    // master.
    drawingFields.style.set(shape, undefined)
    return shape
  }

  /** Returns a slide with its layout and master, which have a title each. */
  function slides() {
    const [slide, layout, master] = ['slide', 'layout', 'master'].map(kind =>
      Object.assign(new TestSheet(), { drawingParentKind: kind }),
    ) as [TestSheet, TestSheet, TestSheet]
    const ofMaster = placeholder(PlaceholderType.title, master, 'Master')
    const ofLayout = placeholder(PlaceholderType.title, layout, 'Layout')
    // The lookup ignores what is searched for and returns the one title of the page. The sources
    // link the slide to the layout and the layout to the master.
    Object.assign(master, { findPlaceholder: () => ofMaster })
    Object.assign(layout, { findPlaceholder: () => ofLayout, placeholderSource: master })
    Object.assign(slide, { placeholderSource: layout })
    return { slide, layout, master, ofLayout, ofMaster }
  }

  test('placeholders inherit position, fill and text formatting from the layout and the master', () => {
    const { slide, layout, master, ofLayout, ofMaster } = slides()
    const title = placeholder(PlaceholderType.title, slide, 'Title')
    // Empty transforms on the title and on the layout force the search for a position up to the
    // master, whose title has the default box with x = 10 and width 60.
    shapeFields.xfrm.set(title, new CTransform2D())
    shapeFields.xfrm.set(ofLayout, new CTransform2D())
    shapeFields.fill.set(ofMaster, solidFillFromRgb(9, 8, 7))
    ofLayout.textBody!.props = Object.assign(ofLayout.textBody!.props.copy(), {
      lstStyle: new CTextListStyle({ Lvl0: new CParagraphProps({ DefaultRunPr: new CRunProps({ FontSize: 33 }) }) }),
    }).share()
    title.recalculate()
    expect([title.x, title.extX, colorOf(title)]).toEqual([10, 60, [9, 8, 7]])
    // The size is defined in the list style of the layout, for the first level only, and reaches
    // the run through the text body.
    expect(compiledRunProps([...runsOf(title.getParagraphs()[0]!)][0]!).FontSize).toBe(33)

    // The chain ends if two pages refer to each other.
    Object.assign(master, { placeholderSource: layout })
    // The title has to look up its sources again, or it could keep what it found before the master
    // was linked back to the layout.
    title.onParentChanged()
    title.recalculate()
    expect(colorOf(title)).toEqual([9, 8, 7])
  })

  test('a placeholder with a shape style uses the fill and line of that style, whatever the master says', () => {
    const { slide, ofMaster } = slides()
    shapeFields.fill.set(ofMaster, Object.assign(noFill(), { transparent: 100 }))
    shapeFields.ln.set(ofMaster, new CLineSpec({ fill: noFill() }))
    const title = placeholder(PlaceholderType.title, slide, 'Title')
    // Recalculates on each call, so one function can be used after every change of style.
    const look = () => {
      title.recalculate()
      return [title.brush!.type, title.brush!.transparent, title.pen?.fill?.type]
    }
    const { FILL_TYPE_NOFILL: none, FILL_TYPE_SOLID: solid } = c_oZylFill
    expect(look()).toEqual([none, 100, none])
    drawingFields.style.set(title, createDefaultShapeStyle())
    // The style brings a fill and a line of its own, and the transparency of 100 from the master
    // no longer applies either.
    expect(look()).toEqual([solid, undefined, solid])
    drawingFields.style.set(title, createPlainShapeStyle())
    // The plain style doesn't override them, so the values of the master are back.
    expect(look()).toEqual([none, 100, none])
  })

  test('an empty text placeholder shows its prompt, a chart placeholder always does, and one for any object never does', () => {
    const { title, obj, chart } = PlaceholderType
    const sheet = new TestSheet()
    const shown = (type: PlaceholderType, text = '') => showsPrompt(placeholder(type, sheet, text))
    // The object placeholder is empty and still shows no prompt, while the chart placeholder shows
    // one although it has text.
    expect([shown(title), shown(title, 'a'), shown(obj), shown(chart, 'a')]).toEqual([true, false, false, true])
  })
})

describe('conversion between shapes of sheets and text documents', () => {
  test('text keeps its content and appearance', () => {
    const shape = shapeWith('First line\nSecond', { size: null })
    const [first, second] = shape.getParagraphs()
    const run = [...runsOf(first!)][0]!
    // The first run gets a fixed colour and size, the second a theme colour with modifiers, 40% of
    // the luminance plus 60%. Both ways of giving a colour are thus taken through the conversion.
    run.pr = new CRunProps({ FontSize: 21, Unifill: solidFillFromRgb(200, 100, 50) }).share()
    const accent = schemeColor(ThemeColorSlot.accent2, CColorModifierList.of(['lumMod', 40_000], ['lumOff', 60_000]))
    ;[...runsOf(second!)][0]!.pr = new CRunProps({ Unifill: solidFill(accent), Bold: true }).share()
    const look = (shape: Shape) =>
      shape.getParagraphs().map(paragraph => {
        // The colour can be in different properties, depending on the kind of document: as a fill
        // in sheets, or as a plain colour or text fill in text documents. If none is set, the kind
        // of the colour in the font reference is reported.
        const { FontSize, Bold, RFonts, Unifill, TextFill, Color, FontRef } = compiledRunProps(
          [...runsOf(paragraph)][0]!,
        )
        const { theme } = paragraph.parent!.surroundings!
        const fill = (TextFill ?? Unifill)?.calculate({ theme }).getRGBAColor()
        const color =
          Color?.Auto === false ? [Color.r, Color.g, Color.b] : fill && [fill.R, fill.G, fill.B].map(Math.round)
        return { FontSize, Bold, font: RFonts.Latin?.Name, color: color ?? FontRef?.color.color?.type }
      })
    const before = look(shape)

    const word = toWordShape(shape)
    // Converting doesn't just read the source: it marks the original shape as deleted, and the new
    // one takes its place. Callers that still need the original have to convert a copy.
    expect([shape.deleted, word.deleted, word.textContent, textOf(word)]).toEqual([
      true,
      false,
      expect.any(CBlockContainer),
      'First line\nSecond',
    ])
    const sheet = new TestSheet()
    const back = fillFromWordShape(word, new Shape())
    // The new shape has no page yet, and theme colours can't be resolved without one, so the
    // parent is set before recalculating.
    drawingFields.parent.set(back, sheet)
    back.recalculate()
    expect(textOf(back)).toBe('First line\nSecond')
    look(back).forEach((now, i) => {
      // Colours are left out here and compared channel by channel below, since the conversion may
      // shift each by a little, less than 3.
      expect({ ...now, color: undefined }).toEqual({ ...before[i], color: undefined })
      const expected = before[i]!.color as readonly number[]
      ;(now.color as readonly number[]).forEach((value, c) => expect(Math.abs(value - expected[c]!)).toBeLessThan(3))
    })
  })

  test.each([
    ['an RGB colour', solidFill(rgbColor(1, 2, 3)), { Color: { r: 1, g: 2, b: 3, Auto: false } }],
    [
      'a colour with an empty list of modifiers',
      solidFill(Object.assign(rgbColor(1, 2, 3).copy(), { mods: new CColorModifierList() })),
      { Color: { r: 1, g: 2, b: 3, Auto: false } },
    ],
    ['a theme colour', solidFill(schemeColor(ThemeColorSlot.accent1)), undefined],
    ['a gradient', new CFillSpec({ fill: new CGradientFillSpec() }), { TextFill: expect.anything() }],
  ])('text keeps %s in text documents', (_, Unifill, expected) => {
    const converted = runPropsForWordText(new CRunProps({ Unifill }))
    // A theme colour without modifiers yields no converted properties at all, so the caller has to
    // cope with undefined.
    if (expected) expect(converted).toMatchObject(expected)
    else expect(converted).toBeUndefined()
    expect(converted?.Unifill).toBeUndefined()
  })

  test('bullets become plain text', () => {
    const shape = shapeWith('One')
    const [paragraph] = shape.getParagraphs()
    setBullet(paragraph!, listTriggerBullet('a)')!)
    // The bullet and a tab, shown here as '>', are put in front of the text.
    expect(getText(toWordShape(shape).getParagraphs()[0]!, { tabText: '>', paragraphSeparator: '' })).toBe('a)>One')
  })

  test('links keep the font size of the text around them, and can be replaced with their text', () => {
    const shape = shapeWith('See ', { size: null })
    const link = new CHyperlinkContainer()
    const inner = new CHyperlinkContainer()
    inner.fill([createTextRun('link', noRunProps)])
    link.fill([createTextRun('A ', noRunProps), inner])
    // The link is added after the existing text, so the paragraph reads 'See A link', with the
    // last word in a link inside the link.
    shape.getParagraphs()[0]!.fill([link])
    const word = toWordShape(shape)
    const sizes = Array.from(runsOf(word.getParagraphs()[0]!), run => run.pr.FontSize)
    // The set has a single entry only if every run, in or outside the links, ends up with size 18.
    expect(new Set(sizes)).toEqual(new Set([18]))
    // Flattening has to reach the inner link as well, so that nothing but runs is left in the
    // paragraph.
    const plain = fillFromWordShape(word, new Shape(), { flattenHyperlinks: true })
    expect(textOf(plain)).toBe('See A link')
    expect(plain.getParagraphs()[0]!.content.every(item => item instanceof CTextRun)).toBe(true)
  })

  test('the text of a link is underlined and has its own colour, unless links are replaced with their text', () => {
    const word = toWordShape(shapeWith('See '))
    const link = new CHyperlinkContainer({ address: 'https://example.com' })
    link.fill([createTextRun('link', new CRunProps({ RStyle: 'Hyperlink' }).share())])
    word.getParagraphs()[0]!.fill([link])
    const looks = (flattenHyperlinks: boolean) => {
      const shape = fillFromWordShape(word, new Shape(), { flattenHyperlinks })
      // Pairs underline and fill of each run, so a run counts as looking like a link only if it
      // has both.
      return Array.from(runsOf(shape.getParagraphs()[0]!), ({ pr }) => [pr.Underline, pr.Unifill !== undefined])
    }
    expect(looks(false)).toContainEqual([true, true])
    expect(looks(true)).not.toContainEqual([true, true])
  })

  test('equations in links are copied as a whole', () => {
    const word = toWordShape(shapeWith('See '))
    const equation = new OwnText().fill([createTextRun('x', noRunProps)])
    word.getParagraphs()[0]!.fill([new CHyperlinkContainer().fill([equation])])
    const shape = fillFromWordShape(word, new Shape(), { flattenHyperlinks: true })
    // Leaving out the runs, exactly one item remains: the equation itself, without the link around
    // it and not broken up into its runs.
    const [copied, ...others] = shape.getParagraphs()[0]!.content.filter(item => item.itemKind !== 'run')
    expect([others.length, textOf(word)]).toEqual([0, 'See x'])
    expect(copied).toBeInstanceOf(OwnText)
  })

  test('equations get the font for equations', () => {
    // The second argument says that the text belongs to an equation.
    expect(runPropsForWordText(new CRunProps({ Bold: true }), true)?.RFonts.EastAsia?.Name).toBe('Cambria Math')
    expect(convertRunFormatting([])).toBeUndefined()
  })
})

test.each([
  [90, { vert: VerticalText.vert, rot: undefined }],
  [270, { vert: VerticalText.vert270, rot: undefined }],
  [180, { vert: undefined, rot: 10_800_000 }],
  [355, { vert: undefined, rot: 355 * 60_000 }],
])('text rotated by %d degrees by a diagram becomes rotated or vertical text in its shape', (degrees, expected) => {
  const shape = shapeWith('a')
  // The transform takes radians, while the expected rotation is in 60,000ths of a degree, so 180
  // degrees become 10,800,000. Only 90 and 270 degrees have a matching vertical text direction,
  // and other angles stay a rotation.
  drawingFields.txXfrm.set(shape, new CTransform2D({ rot: (degrees / 180) * Math.PI }))
  // Converting marks its source as deleted, and the original is still needed below, so a copy is
  // converted.
  const word = toWordShape(shape.copy())
  expect(word.props.bodyPr).toMatchObject(expected)
  applyTextXfrm(shape)
  const { vert, rot } = shape.textBody!.props.bodyPr
  // The separate transform must be gone once its rotation is in the body properties, or the text
  // would be turned twice.
  expect([{ vert, rot }, shape.props.txXfrm.hasAny()]).toEqual([expected, false])
})

describe('copies', () => {
  test('a copy has its own text, and with baked formatting it looks the same in another document', () => {
    const shape = shapeWith('Text')
    const copy = shape.copy()
    setShapeText(copy, 'Other')
    // The body of the copy has to refer to the copy, otherwise changes of its text would concern
    // the original.
    expect([textOf(shape), textOf(copy), copy.textBody?.shape]).toEqual(['Text', 'Other', copy])
    const baked = shape.copy({ bakeFormatting: true })
    const { fill, ln } = baked.props.spPr
    expect(
      [fill?.fill, ln?.fill?.fill].map(fill => (fill as { color: { color: { type: number } } }).color.color.type),
    ).toEqual([1, 1])
    // Font name and colour are written into the default run properties of the paragraph, so they
    // no longer depend on the theme of the document that receives the copy.
    const ofText = baked.getParagraphs()[0]!.pr.DefaultRunPr
    expect([ofText?.RFonts.Latin?.Name, ofText?.FontRef?.color.color?.type]).toEqual(['Calibri', DrawingColorKind.rgb])
  })

  test('a copy with baked formatting keeps the background fill of its original page', () => {
    const pageOf = (red: number) => Object.assign(new TestSheet(), { backgroundFill: solidFill(rgbColor(red, 0, 0)) })
    const shape = shapeWith('', {}, pageOf(1))
    drawingFields.useBgFill.set(shape, true)
    const baked = shape.copy({ bakeFormatting: true })
    // The new page has a different red, 9 instead of 1. A fill that still referred to the
    // background would change with it.
    drawingFields.parent.set(baked, pageOf(9))
    baked.recalculate()
    expect(baked.brush?.getRGBAColor().R).toBe(1)
  })

  test('copies and converted shapes keep the size of text that was shrunk to fit', () => {
    const textFit = new CTextAutofit({ type: TextAutofit.normAutofit, fontScale: 50_000 })
    const shape = shapeWith('Text', { size: null, body: { textFit } })
    const sizeOf = (shape: Shape) => compiledRunProps([...runsOf(shape.getParagraphs()[0]!)][0]!).FontSize
    // The default size of 18 is scaled by 50,000, which means 50%, so the compiled size is 9.
    expect(sizeOf(shape)).toBe(9)
    const baked = shape.copy({ bakeFormatting: true })
    // A size of 4.5 would mean that the scale was written into the text and then applied once
    // more.
    expect(sizeOf(baked)).toBe(9)
    expect(sizeOf(fillFromWordShape(toWordShape(shape), new Shape()))).toBe(9)
  })
})

describe('tables in frames', () => {
  function framed(grid: readonly number[] = [20, 20]): CTableFrame {
    const table = new Table(undefined, { rows: 2, columns: 2, grid })
    const frame = wrapTableInFrame(table)
    drawingFields.parent.set(frame, new TestSheet())
    frame.recalculate()
    return frame
  }

  test('a frame has the size of its table and follows changes of its position', () => {
    // The width comes from the columns, 80 + 80, and not from a size given to the frame.
    expect(framed([80, 80]).bounds.w).toBe(160)
    const frame = framed()
    const { extY } = frame
    // The height depends on the fonts, so only a plausible range is checked, but the bounds have
    // to agree with it exactly.
    expect([extY > 5, extY < 30, frame.bounds.w, frame.bounds.h]).toEqual([true, true, 40, extY])
    transformFields.offX.set(frame, 40)
    frame.recalculate()
    // Moving the frame must also move the content, whose transform holds the horizontal offset in
    // e.
    expect([frame.bounds.x, frame.content.transform?.e]).toEqual([40, 40])
  })

  test("a press in a cell sets the cursor there, a press with the right button doesn't", () => {
    const frame = framed()
    expect(frame.startTableSelection({ isRightButton: true }, 5, 2)).toBeUndefined()
    expect(frame.wasRightPressed).toBe(true)
    // With columns of 20 each, x = 30 is in the second one, and 2 above the lower edge is in the
    // second row, hence the last cell.
    expect(frame.startTableSelection({}, 30, frame.extY - 2)).toBeDefined()
    expect(frame.table!.currentCell).toBe(frame.table!.rows[1]!.cells[1])
  })

  test('a table copied for a text document has paragraphs for text documents, and a frame without rows draws nothing', () => {
    const frame = framed()
    const copy = tableCopyForDocument(frame)!
    const [paragraph] = copy.rows[0]!.cells[0]!.content.content
    expect([copy.presentation, paragraph]).toEqual([false, expect.objectContaining({ isInDocument: true })])
    expect(frame.copy().table).not.toBe(frame.table)
    const empty = new CTableFrame()
    drawingFields.table.set(empty, new Table(undefined, { presentation: true }))
    drawingFields.deleted.set(empty, false)
    empty.recalculate()
    // There are no graphics to draw on, so this passes only if drawing ends before using them.
    empty.draw(undefined as never)
    drawingFields.deleted.set(empty, true)
    expect(empty.deleted).toBe(true)
  })
})
