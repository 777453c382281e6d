import { createCanvas } from '@napi-rs/canvas'
import { beforeEach, describe, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { selectAll } from '../../../word/text/cursor/paragraph-selection'
import { colorOfComments } from '../../../word/text/drawing/line-decorations'
import { noTextMarks, registerTextMarks, type TextMarks } from '../../../word/text/drawing/text-marks'
import { addCommentMarks } from '../../../word/text/marks/comment-range'
import { setBullet, setParagraphIndent } from '../../../word/text/paragraph/paragraph-setters'
import { listTriggerBullet } from '../../../word/text/typing/typed-lists'
import { resetEngine } from '../../base/reset-engine'
import { TextAnchor, TextAutofit, TextWrap, VerticalText } from '../../base/constants/drawing-codes'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { recordLetters } from '../../graphics/renderer.test-model'
import { CTextAutofit, CTextWarp } from '../format/text-body-properties'
import { themeFields } from '../format/theme'
import { CThemeFontCollection } from '../format/theme-fonts'
import { transformFields } from '../objects/drawing-props'
import { placedGroup } from '../objects/drawings.test-model'
import { measurePath } from '../geometry/path-length'
import { hitAdjustHandle } from '../objects/shape/shape-hit-tests'
import { addToGroup } from '../objects/shape/shape-group'
import type { Shape } from '../objects/shape/shape'
import { setShapeText, shapeWith, TestSheet } from '../objects/shape/shapes.test-model'
import { getPresetNames } from '../geometry/preset-geometries'
import { getBodyProps } from './body-props'
import { drawTextBody } from './shape-text-drawing'
import { fitWidthToColumns } from './shape-text-measure'
import { columnAt, hitTextArea, hitTextRect } from './shape-text-hits'
import { fitToText } from './text-autofit'
import { getTextFrame, getTextRectBounds, textInsets, textRect } from './text-frame'

// The reset also drops the surroundings and record numbers that `getTextSurroundings` shares
// between shapes. Without it, a test could get styles that another one compiled.
beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Without a `fontScale`, text with `normAutofit` starts at its full size.
 */
const anchored = (type: TextAutofit) => new CTextAutofit({ type })

describe('text placement', () => {
  // The seed makes a failing case repeatable. The values depend on the order of the draws, so a
  // draw added in between changes the shapes of all seeds.
  test.each([1, 2, 3, 4, 5, 6, 7, 8])('text in turned, flipped and grouped shapes is never mirrored, seed %i', seed => {
    const random = new Random(seed)
    const shape = shapeWith('Some words', {
      preset: random.pick('rect', 'star5', 'triangle', 'cube'),
      box: [random.below(50), random.below(50), 40 + random.below(40), 40 + random.below(40)],
      body: {
        anchor: TextAnchor.ctr,
        rot: random.pick(undefined, 1_800_000),
        upright: random.pick(undefined, true),
        vert: random.pick(undefined, VerticalText.vert, VerticalText.vert270),
      },
    })
    // The angle is in radians, so 6 is just short of a full turn.
    transformFields.rot.set(shape, random.next() * 6)
    transformFields.flipH.set(shape, random.pick(true, false))
    transformFields.flipV.set(shape, random.pick(true, false))
    let inner: Parameters<typeof addToGroup>[1] = shape
    // Each pass puts the result of the last one into another group, so `inner` ends up as the
    // outermost object.
    for (let depth = random.below(3); depth > 0; depth--) {
      const frame = { x: 5, width: 90, height: 70, rot: random.next() * 6, flipH: random.pick(true, false) }
      const group = placedGroup(frame, [1 + random.next(), 1 + random.next()])
      addToGroup(group, inner)
      inner = group
    }
    // The outermost object comes first and the shape last. Without a group, both calls reach the
    // same shape.
    inner.recalculate()
    shape.recalculate()

    const { transform, measured } = shape.shownText!
    // The determinant is -1 for mirrored text, and would be 4 for text enlarged twofold in both
    // directions. A value of 1 shows that neither flips nor the scales of groups reach the
    // letters.
    expect(transform.a * transform.d - transform.b * transform.c).toBeCloseTo(1)
    const { center } = getTextFrame(shape)
    const middle = [measured.width / 2, measured.height / 2] as const
    // Wrapped text that isn't centred as a block reports the full width of its box, so even short
    // words have their middle at the centre of the frame.
    expect(transform.mapX(...middle)).toBeCloseTo(shape.transform.mapX(center.x, center.y))
    expect(transform.mapY(...middle)).toBeCloseTo(shape.transform.mapY(center.x, center.y))

    const letter = [measured.width / 2, 0.3 * measured.height] as const
    expect(hitTextArea(shape, transform.mapX(...letter), transform.mapY(...letter))).toBe(true)
    // Mapped back, this point is at x = -1, which `hitText` rejects because the text begins at 0.
    expect(hitTextArea(shape, transform.mapX(-1, 0), transform.mapY(-1, 0))).toBe(false)
  })

  test('text is anchored at the top, in the middle or at the bottom, and overflows at the opposite side', () => {
    // Returns the space above and below the text in a shape that reaches from y = 20 to y = 60. A
    // negative value is the length by which the text overflows on that side.
    const topOf = (anchor: TextAnchor, text = 'One line') => {
      const { shownText } = shapeWith(text, { body: { anchor } })
      return [shownText!.transform.f - 20, 20 + 40 - shownText!.transform.f - shownText!.measured.height]
    }
    expect(topOf(TextAnchor.t)[0]).toBeCloseTo(1.27)
    expect(topOf(TextAnchor.b)[1]).toBeCloseTo(1.27)
    const [above, below] = topOf(TextAnchor.ctr)
    expect(above).toBeCloseTo(below!)
    const long = Array(20).fill('line').join('\n')
    // Twenty lines are higher than the shape. Anchored at the bottom, they keep the lower inset of
    // 1.27 and overflow at the top by as much as text anchored at the top does at the bottom.
    expect(topOf(TextAnchor.b, long)).toEqual([expect.closeTo(topOf(TextAnchor.t, long)[1]!), expect.closeTo(1.27)])
  })

  test('insets that leave no room shrink in proportion, and only in text documents include the outline', () => {
    // Insets of 10 and 20 compete for a width of 4. They shrink to 1 and 2, so the text reaches
    // from x = 1 to x = 2, which gives a width of 1 and a centre of 1.5.
    const narrow = getTextFrame(shapeWith('a', { box: [0, 0, 4, 4], body: { lIns: 10, rIns: 20 } }))
    expect([narrow.width, narrow.center.x]).toEqual([expect.closeTo(1), expect.closeTo(1.5)])
    expect(textInsets(shapeWith('a'))).toEqual({ left: 2.54, top: 1.27, right: 2.54, bottom: 1.27 })
    const word = shapeWith('a', { context: { isWordShape: true } })
    word.pen = Object.assign(word.pen!.copy(), { w: 25_400 })
    // The outline adds half its width: 25 400 / 36 000 is about 0.7056 mm, and half of that is
    // 0.3528 mm.
    expect(textInsets(word).left).toBeCloseTo(2.54 + 0.3528, 4)
  })

  test('text is measured again when the fonts of the theme change', () => {
    const sheet = new TestSheet()
    const shape = shapeWith('Some words', {}, sheet)
    const { height } = shape.shownText!.measured
    const { theme } = sheet.colorContext
    const minor = new CThemeFontCollection({ latin: 'Cambria' })
    // The font scheme is replaced by a copy rather than changed in place. `numberOfRecord`
    // remembers its number by object, so a scheme edited in place would keep its old number, and
    // the shape would find its old surroundings again.
    themeFields.fontScheme.set(theme, Object.assign(theme.props.fontScheme.copy(), { minor }))
    shape.onParentChanged()
    shape.recalculate()
    expect(shape.shownText!.measured.height).not.toBe(height)
  })

  test('a shape that moves keeps its laid-out lines', () => {
    const shape = shapeWith('Some words')
    const [line] = shape.getParagraphs()[0]!.lines
    const { transform } = shape.shownText!
    transformFields.offX.set(shape, 30)
    shape.recalculate()
    // `toBe` compares identity, so a new layout with equal lines would fail. Lines can stay
    // because text is laid out from (0, 0), and a move from x = 10 to x = 30 changes just the
    // transform, by 20.
    expect(shape.getParagraphs()[0]!.lines[0]).toBe(line)
    expect(shape.shownText!.transform.e).toBeCloseTo(transform.e + 20)
  })
})

describe('columns', () => {
  const text = 'Many words that fill two columns and stand side by side in them, one line below the other.'

  test('text continues in the next column, and a press finds the nearest column', () => {
    const shape = shapeWith(text, { box: [0, 0, 60, 26], body: { numCol: 2, spcCol: 4 } })
    const content = shape.textContent!
    expect(content.columns.length).toBe(2)
    expect(content.columns[1]!.x - content.columns[0]!.xLimit).toBeCloseTo(4)
    // Column positions count from the left edge of the text. The shape begins at x = 0, so adding
    // the left inset of 2.54 gives positions on the page.
    const [left, right] = content.columns.map(({ x, xLimit }) => (x + xLimit) / 2 + 2.54)
    // The press at 30 hits the middle of the gap. If the text needs no widening, the columns are
    // (60 - 5.08 - 4) / 2 = 25.46 wide, and the middle is at 2.54 + 25.46 + 2 = 30. `columnAt`
    // takes the left column just for points before the middle, so this one belongs to the right
    // column.
    expect([columnAt(content, left!, 5), columnAt(content, right!, 5), columnAt(content, 30, 5)]).toEqual([0, 1, 1])
    const mirrored = shapeWith(text, { box: [0, 0, 60, 26], body: { numCol: 2, rtlCol: true } })
    // Columns keep their index in reading order. With `rtlCol`, column 0 gets position 2 - 1 - 0 =
    // 1 and so stands on the right.
    expect(mirrored.textContent!.columns[0]!.x).toBeGreaterThan(mirrored.textContent!.columns[1]!.x)
  })

  // In the second case, the steps start at 0 because 6 × 50 is more than 100. Widths of 50 and 100
  // fail, 150 fits, and halving between 100 and 150 closes in on 120. In the last case, the steps
  // end at 6 × 20 = 120, which is still too narrow, so the search ends at 120 plus the margin of
  // 0.01.
  test.each([
    // needed, least, height, result, fits
    [80, 100, 15, 100, true],
    [120, 100, 50, 120, true],
    // Six steps of 15 mm all end below the least width.
    [120, 100, 15, 120, true],
    [500, 50, 20, 120.01, false],
  ])(
    'columns that need %d mm and are widened from %d mm in steps of %d mm end up %d mm wide, and all text fits: %s',
    (needed, least, height, found, fits) => {
      // The last width tried matters most, because a real layout function leaves the text laid out
      // at that width.
      const tried: number[] = []
      const result = fitWidthToColumns(width => {
        tried.push(width)
        return { fits: width >= needed, height }
      }, least)
      expect(result).toBe(fits)
      // The search stops within 0.1 of the limit and then adds 0.01, so the result can be off by
      // 0.11.
      expect(Math.abs(tried.at(-1)! - found)).toBeLessThan(0.12)
    },
  )
})

describe('fitToText', () => {
  const text = 'This text needs more room than it has, and so one of both has to give way.'

  test.each(['rect', 'ellipse'])(
    'a shape with the preset "%s" grows until its text fits, and its upper side stays in place',
    preset => {
      for (const [rot, flipV] of [
        [0, false],
        [1, false],
        [2, true],
      ] as const) {
        const shape = shapeWith(text, {
          preset,
          box: [10, 20, 40, 10],
          body: { anchor: TextAnchor.t, textFit: anchored(TextAutofit.spAutoFit) },
        })
        transformFields.rot.set(shape, rot)
        transformFields.flipV.set(shape, flipV)
        shape.recalculate()
        // Text in a vertically flipped shape is upside down, so that it always begins at the shape's own upper side.
        const side = (): readonly number[] => [shape.transform.mapX(20, 0), shape.transform.mapY(20, 0)]
        // The point (20, 0) is the middle of the upper side, as the shape is 40 wide. A shape
        // turns about its centre, and that moves when the height grows, so `fitToText` has to
        // adjust the offset of a turned shape to keep this side in place.
        const before = side()
        expect(fitToText(shape)).toBe(true)
        expect(side()).toEqual(before.map(value => expect.closeTo(value, 2)))
        expect([shape.extX, shape.shownText!.measured.fits]).toEqual([expect.closeTo(40), true])
        // The result tells whether the shape changed. A second call must find nothing to do, or a
        // shape would keep growing each time it is fitted.
        expect(fitToText(shape)).toBe(false)
        // Taking away 1 mm makes the text overflow, which shows that the shape didn't grow more
        // than it had to.
        transformFields.extY.set(shape, shape.extY - 1)
        shape.recalculate()
        expect(shape.shownText!.measured.fits).toBe(false)
      }
    },
  )

  test('the bounds of the text area are not rotated, and have the same centre as in the turned shape', () => {
    const shape = shapeWith(text, { box: [10, 20, 60, 40], body: { tIns: 10, bIns: 0 } })
    transformFields.rot.set(shape, Math.PI / 2)
    shape.recalculate()
    const { left, top, right, bottom } = getTextRectBounds(shape)
    // In the shape, the text area is 54.92 × 30 and its centre is 5 below that of the shape. The
    // quarter turn moves this centre 5 to the left of the shape's centre (40, 40), to (35, 40).
    // The unrotated bounds around it are 35 ± 27.46 and 40 ± 15.
    expect([left, top, right, bottom]).toEqual([7.54, 25, 62.46, 55].map(value => expect.closeTo(value)))
  })

  test('East Asian letters are upright in vertical text, and others lie on their side', () => {
    const shape = shapeWith('本ー語。a①😀', { box: [0, 0, 40, 60], body: { vert: VerticalText.eaVert } })
    const drawn = recordLetters(renderer => drawTextBody(shape, renderer))
    // The long vowel mark ー is an exception among the East Asian letters: it runs along the line,
    // so it is turned by 90 degrees like the Latin letter.
    expect(drawn.map(({ letter, angle, top }) => [letter, angle, top])).toEqual([
      ['本', 0, 19],
      ['ー', 90, 19],
      ['語', 0, 27],
      ['。', 0, 29],
      ['a', 90, 32],
      ['①', 0, 38],
      ['😀', 0, 44],
    ])
  })

  test('a shape without line wrapping grows in width with its text', () => {
    const shape = shapeWith(text, { body: { wrap: TextWrap.none, textFit: anchored(TextAutofit.spAutoFit) } })
    fitToText(shape)
    expect(shape.getParagraphs()[0]!.lines.length).toBe(1)
    // The width of the shape is that of the text plus the left and right insets of 2.54 each.
    expect(shape.extX).toBeCloseTo(shape.shownText!.measured.width + 5.08, 1)
  })

  test.each([
    ['a number', 'a)', 0],
    ['a number in a hanging indent', 'a)', -20],
    ['an indented first line', undefined, 20],
  ])('a shape without line wrapping has room for %s', (_, number, FirstLine) => {
    const shape = shapeWith(text, { body: { wrap: TextWrap.none, textFit: anchored(TextAutofit.spAutoFit) } })
    const [paragraph] = shape.getParagraphs()
    if (number) setBullet(paragraph!, listTriggerBullet(number)!)
    setParagraphIndent(paragraph!, { Left: 20, FirstLine })
    fitToText(shape)
    // If the number or the indent were missing from the measured width, the line would be a little
    // too long for the shape and would break in two.
    expect(paragraph!.lines.length).toBe(1)
  })

  // The last two values are the indexes of the paragraph with the title and of an empty one at the
  // end where paragraphs are added. For text in the middle, the paragraph with just a no-break
  // space counts as empty too.
  test.each([
    ['below a text', TextAnchor.t, 'Title\n\n\n\n', 0, 4],
    ['above a text', TextAnchor.b, '\n\n\n\nTitle', 4, 0],
    ['around a text', TextAnchor.ctr, '\n\u00a0\nTitle\n\n', 2, 4],
  ])('empty lines %s do not shrink it, except for an added paragraph', (_, anchor, lines, title, added) => {
    const body = { anchor, textFit: anchored(TextAutofit.normAutofit) }
    const shape = shapeWith(lines, { box: [0, 0, 40, 16], body })
    let isEdited = false
    // The replaced method reads `isEdited` at each call, so the test can make the cursor visible
    // later without building a new shape.
    Object.assign(shape.parent!, { isTextTarget: () => isEdited })
    const scaleWithCursorIn = (index: number) => {
      shape.shownText!.text.cursor.index = index
      fitToText(shape)
      return getBodyProps(shape).textFit!.fontScale
    }
    // The overflow is read before the first fit, as array elements are evaluated in order. The
    // text is too high for its box, yet no scale is stored, because the excess consists of empty
    // lines.
    expect([shape.shownText!.measured.fits, scaleWithCursorIn(title)]).toEqual([false, undefined])
    // Without a visible cursor, no paragraph is new.
    expect(scaleWithCursorIn(added)).toBeUndefined()
    isEdited = true
    // With a visible cursor in it, the empty paragraph counts as text, and so do the lines between
    // it and the title. The scale drops below 90%.
    expect(scaleWithCursorIn(added)).toBeLessThan(90_000)
    // The scale is worked out anew each time, so it disappears once the cursor leaves the added
    // paragraph.
    expect(scaleWithCursorIn(title)).toBeUndefined()
  })

  test('empty lines below a centred text do not push it out of its box', () => {
    const body = { anchor: TextAnchor.ctr, textFit: anchored(TextAutofit.normAutofit) }
    const shape = shapeWith('Title\n\n\n\n', { box: [0, 50, 40, 16], body })
    fitToText(shape)
    shape.recalculate()
    const [letter] = recordLetters(renderer => drawTextBody(shape, renderer))
    // The box begins at y = 50. Centring all five lines as one block could lift the title above
    // that edge.
    expect(letter!.top).toBeGreaterThan(50)
  })

  test('text shrinks to the largest size that fits, and keeps its unscaled font size', () => {
    const shape = shapeWith(text, {
      box: [0, 0, 40, 16],
      body: { textFit: anchored(TextAutofit.normAutofit) },
    })
    fitToText(shape)
    const { fontScale = 100_000, lnSpcReduction } = getBodyProps(shape).textFit!
    // Scales are multiples of 2500, or 2.5%, and the line spacing is reduced by 20%.
    expect([fontScale % 2500, shape.shownText!.measured.fits, lnSpcReduction]).toEqual([0, true, 20_000])
    expect(fontScale).toBeLessThan(90_000)
    expect(fitToText(shape)).toBe(false)
    const surroundings = shape.surroundings!
    const { pr, markPr } = shape.getParagraphs()[0]!
    // The stored scale applies to the inherited formatting, not to the runs: at 62 500, for
    // example, a size of 12 would be shown as 7.5, while `unscaled` still gives 12.
    expect(surroundings.text(pr, markPr).FontSize).toBeCloseTo((12 * fontScale) / 100_000)
    expect(surroundings.unscaled.text(pr, markPr).FontSize).toBe(12)

    const larger = getBodyProps(shape).copy()
    // One step more must overflow, which proves that the scale found is the largest. The
    // properties are replaced by changed copies, and the shape is told about it before it is laid
    // out again.
    larger.textFit = new CTextAutofit({ type: TextAutofit.normAutofit, fontScale: fontScale + 2500, lnSpcReduction })
    shape.textBody!.props = Object.assign(shape.textBody!.props.copy(), { bodyPr: larger }).share()
    shape.onTextFrameChanged()
    shape.recalculate()
    expect(shape.shownText!.measured.fits).toBe(false)

    setShapeText(shape, 'Short', 12)
    fitToText(shape)
    // Text that fits at full size loses its stored scale instead of keeping the one of the longer
    // text.
    expect(getBodyProps(shape).textFit!.fontScale).toBeUndefined()
  })
})

describe('warped text', () => {
  const outlinesOf = (shape: Shape) => shape.shownText!.warp!.outlines.flatMap(({ parts }) => parts.flat())
  // `textNoShape` stands for text that isn't bent, so it has no outlines to check.
  const warps = getPresetNames().filter(name => name.startsWith('text') && name !== 'textNoShape')

  test.each(warps)('%s bends text, and keeps it between the edges of its outline if it has them', prst => {
    const shape = shapeWith('Bent words', { body: { prstTxWarp: new CTextWarp({ prst }) }, size: 14 })
    const { warp } = shape.shownText!
    const points = outlinesOf(shape)
    // This also guards the checks below, which would pass for an empty list of points.
    expect(points.length).toBeGreaterThan(100)
    expect(points.every(({ x, y }) => Number.isFinite(x) && Number.isFinite(y))).toBe(true)
    const paths = warp!.outline.paths.map(({ numbers }) => measurePath(numbers))
    // Outlines with an upper and a lower edge have their paths in pairs. With an odd number, there
    // is no such pair that the letters must stay between.
    if (paths.length % 2 > 0) return
    // A single line of text lies between the first two paths.
    const edges = paths.slice(0, 2).flatMap(path => Array.from({ length: 101 }, (_, i) => path.pointAt(i / 100)))
    const [xs, ys] = [edges.map(({ x }) => x), edges.map(({ y }) => y)]
    // The check uses the box around both edges, not the curves themselves, and allows 0.1 mm
    // because each edge is sampled at 101 points.
    const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)]
    const isOutside = ({ x, y }: { readonly x: number; readonly y: number }): boolean =>
      x < left - 0.1 || x > right + 0.1 || y < top - 0.1 || y > bottom + 0.1
    expect(points.filter(isOutside)).toEqual([])
  })

  test('textPlain fills the whole box', () => {
    const shape = shapeWith('Bent words', { body: { prstTxWarp: new CTextWarp({ prst: 'textPlain' }) } })
    const points = outlinesOf(shape)
    const { width, height } = getTextFrame(shape)
    const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)]
    const edges = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)]
    expect(edges).toEqual([0, width, 0, height].map(edge => expect.closeTo(edge, 1)))
  })

  test('every letter on an arch touches the path', () => {
    const shape = shapeWith('HHHHHH', { body: { prstTxWarp: new CTextWarp({ prst: 'textArchUp' }) }, size: 14 })
    const { width, height } = getTextFrame(shape)
    // The frame is scaled so that its ellipse becomes a circle of radius 1 around the origin. The
    // top of the arch, at x = width / 2 and y = 0, becomes (0, -1) with a distance of 0, and
    // points outside have positive distances.
    for (const { parts } of shape.shownText!.warp!.outlines) {
      // Distance of the innermost point from the ellipse, as a fraction of its radius.
      const distance = Math.min(
        ...parts.flat().map(({ x, y }) => Math.hypot((2 * x) / width - 1, (2 * y) / height - 1) - 1),
      )
      expect(Math.abs(distance)).toBeLessThan(0.02)
    }
  })

  test('commented words are marked while the document shows the comment', () => {
    const body = { prstTxWarp: new CTextWarp({ prst: 'textPlain' }) }
    // The warp stretches both lines over the whole box, so the first fills the upper 50 mm and the
    // second the lower 50. The canvas has one pixel per mm, so the same numbers serve as pixel
    // rows.
    const shape = shapeWith('HHH\nHHH', { box: [0, 0, 100, 100], body })
    const [, second] = shape.getParagraphs()
    selectAll(second!)
    addCommentMarks(second!, 'question')
    shape.recalculate()
    /** Returns whether the marks can be seen behind each of the two lines. */
    const marked = (marks: Partial<TextMarks>): readonly boolean[] => {
      registerTextMarks(() => ({ ...noTextMarks, ...marks }))
      const context = createCanvas(100, 100).getContext('2d') as unknown as CanvasRenderingContext2D
      shape.draw(new CanvasGraphics(context, { width: 100, height: 100, widthMm: 100, heightMm: 100 }))
      // The expected colour is computed from the same marks that are registered for drawing, so it
      // stays right when it depends on the current comment.
      const color = colorOfComments(['question'], { ...noTextMarks, ...marks })
      return [0, 50].map(top => {
        const { data } = context.getImageData(0, top, 100, 50)
        // Pixels take four bytes each, so the search for red starts at multiples of four. A single
        // pixel of the exact colour is enough, and blended pixels at the edges of letters don't
        // matter.
        return data.some(
          (red, i) => i % 4 === 0 && red === color.R && data[i + 1] === color.G && data[i + 2] === color.B,
        )
      })
    }
    expect(marked({})).toEqual([false, false])
    expect(marked({ showsComment: id => id === 'question' })).toEqual([false, true])
    expect(marked({ showsComment: () => true, currentComment: 'question' })).toEqual([false, true])
  })

  test('a handle of the warp is hit at its place in the turned shape', () => {
    const shape = shapeWith('Bent', { body: { prstTxWarp: new CTextWarp({ prst: 'textWave1' }) } })
    transformFields.rot.set(shape, 1)
    shape.recalculate()
    const { outline, transform } = shape.shownText!.warp!
    const [{ x, y } = { x: 0, y: 0 }] = outline.xyHandles
    // Handles are stored in the coordinates of the warp's outline, so its transform gives their
    // place on the turned page. `isOfText` tells them from the handles of the shape's own
    // geometry.
    const hit = hitAdjustHandle(shape, transform.mapX(x, y), transform.mapY(x, y), 1)
    expect(hit).toEqual({ polar: false, index: 0, isOfText: true })
  })

  test('an unknown warp is ignored, and a press on warped text hits the text rectangle', () => {
    expect(shapeWith('a', { body: { prstTxWarp: new CTextWarp({ prst: 'textMöbius' }) } }).shownText!.warp).toBe(
      undefined,
    )
    const shape = shapeWith('a', { body: { prstTxWarp: new CTextWarp({ prst: 'textWave1' }) } })
    const { left, top } = textRect(shape)
    // The shape begins at (10, 20), so the first point is 1 mm inside the corner of the text
    // rectangle and counts even where no letter is. The second is 1 mm to the left of the shape.
    expect([hitTextArea(shape, 11 + left, 21 + top), hitTextRect(shape, 9, 21)]).toEqual([true, false])
  })
})
