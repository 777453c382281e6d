/*
 * Checks how a diagram's data and layout definition become positioned and coloured shapes, from
 * the selection of single points up to whole layouts. Tests of iterations and of the tree builder
 * get their data from treeOf, which turns short links into a tree. Tests of positions go through
 * shapesIn, which wraps the letters of a string as points, runs layOutDiagram and returns what was
 * drawn. Between them stand tests of single conversions, such as parameters, colours and ids. The
 * table at the end pairs small layouts with functions that reduce the drawn shapes to one
 * comparable value.
 */
import { describe, expect, test } from 'vitest'
import { groupBy } from '../../base/groups'
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { rgbToHsl, type Hsl } from '../../drawing/format/color-modifiers'
import { rgbColor, schemeColor } from '../../drawing/format/colors'
import { createDefaultTheme } from '../../drawing/format/default-theme'
import {
  AxisType,
  ColorMethod,
  ConstraintRelation,
  ConstraintType,
  ElementType,
  HueDirection,
  ParameterId,
  PointType,
} from '../model/codes'
import { CSmartArtColorList } from '../model/colours'
import { CSmartArtConnection, CSmartArtDataModel, CSmartArtPoint, fromPlainDescription } from '../model/data-model'
import {
  CSmartArtConstraint,
  CSmartArtForEach,
  CSmartArtIterationAttrs,
  CSmartArtLayoutDef,
  CSmartArtLayoutNode,
  CSmartArtParam,
  CSmartArtShapeReference,
} from '../model/layout-definition'
import { getTypedValue } from '../model/parameters'
import { CSmartArtPresProps, isImagePlaceholder } from '../model/presentation-properties'
import { getRelationMaps } from '../relation-maps'
import { algorithm, forEach, layoutNode, share } from '../gallery/builders'
import { buildDataTree, collectIterationPoints, type CSmartArtTreeNode } from './data-tree'
import { adjustmentToPreset } from './drawing-shapes'
import { PresentationTreeBuilder } from './presentation-tree'
import { layOutDiagram } from './run'
import { CSmartArtProps } from '../smartart-props'
import { CSmartArtRandom } from './seeded-random'
import { getColorForShape } from './shape-colours'
import { CSmartArtShadowShape } from './shadow-shape'

/**
 * Builds a data tree. "0>a" makes a point "a" below 0, the document point. Each point has a transition to its next
 * sibling, named "a+".
 */
function treeOf(...links: readonly string[]): CSmartArtTreeNode {
  const ends = links.map(link => link.split('>') as [string, string])
  const names = new Set(ends.flat())
  // Every name gets a transition, even "0", but no connection refers to "0+", so that one never
  // enters the tree.
  const ptLst = [...names].flatMap(modelId => [
    new CSmartArtPoint({ modelId, type: modelId === '0' ? PointType.doc : PointType.node }),
    new CSmartArtPoint({ modelId: `${modelId}+`, type: PointType.sibTrans }),
  ])
  // The order numbers run through all links, not separately for each parent: in "0>a", "0>b",
  // "a>d" the point d gets 2 although it is the first child of a. Only the relative order of
  // siblings matters.
  const cxnLst = ends.map(
    ([srcId, destId], srcOrd) => new CSmartArtConnection({ srcId, destId, srcOrd, sibTransId: `${destId}+` }),
  )
  // There is a tree only if some link mentions "0", because buildDataTree returns undefined
  // without a document point.
  return buildDataTree(getRelationMaps(new CSmartArtDataModel({ ptLst, cxnLst })))!
}

/** Lays out a diagram with one point for each letter, all on the same level. */
function shapesIn(root: CSmartArtLayoutNode, letters: string, size = { width: 100, height: 100 }) {
  // The letters get no type, which filterByPointType treats as an ordinary node. An empty string
  // leaves the document point alone, which is enough for layouts that don't loop over points.
  // Letters must differ, because they serve as ids.
  const points = [{ modelId: '0', type: PointType.doc }, ...Array.from(letters, modelId => ({ modelId }))]
  const connections = Array.from(letters, (destId, srcOrd) => {
    return { modelId: `c${destId}`, srcId: '0', destId, srcOrd, destOrd: 0 }
  })
  const dataPart = fromPlainDescription({ points, connections })
  const { ptLst = [], cxnLst = [] } = dataPart.dataModel!
  // The transitions are needed for connectors.
  const model = new CSmartArtDataModel({
    ptLst: [
      ...ptLst,
      ...Array.from(letters, id => new CSmartArtPoint({ modelId: `${id}+`, type: PointType.sibTrans })),
    ],
    cxnLst: cxnLst.map(connection => Object.assign(connection.copy(), { sibTransId: `${connection.destId}+` })),
  })
  const layoutDef = new CSmartArtLayoutDef({ layoutNode: root })
  // The model from the plain description was given no transitions, so the copied data part
  // receives the extended model in its place.
  const art = new CSmartArtProps({ dataPart: Object.assign(dataPart.copy(), { dataModel: model }), layoutDef })
  // layOutDiagram may return no result, in which case this throws and the test fails.
  return layOutDiagram(art, size)!.drawn
}

/**
 * An empty selection becomes an empty string, which the tables below use as the expected value for
 * "nothing selected".
 */
const namesOf = (nodes: readonly CSmartArtTreeNode[]) => nodes.map(({ point }) => point.modelId).join(' ')

describe('data tree', () => {
  const { ch, des, followSib, precedSib, root } = AxisType
  const { all, node, sibTrans } = ElementType

  // The tree is 0 with the children a, b and c, where a has the children d and e. A start of -1
  // among three children gives the index 3 - 1 = 2, so c. From a, followSib with the sibTrans
  // filter includes a itself and finds a+, b+ and c+, of which a count of 1 keeps a+. From c it
  // finds just c+, the transition after the last sibling, which is dropped unless hideLastTrans is
  // false.
  test.each([
    [{ axis: [ch], ptType: [node] }, '0', 'a b c'],
    [{ axis: [ch], ptType: [node], st: [-1] }, '0', 'c'],
    [{ axis: [ch], ptType: [node], st: [1], step: [2] }, '0', 'a c'],
    [{ axis: [ch, ch], ptType: [all, all] }, '0', 'd e'],
    [{ axis: [des], ptType: [node] }, '0', 'a d e b c'],
    [{ axis: [followSib], ptType: [sibTrans], cnt: [1] }, 'a', 'a+'],
    [{ axis: [followSib], ptType: [sibTrans], cnt: [1] }, 'c', ''],
    [{ axis: [followSib], ptType: [sibTrans], cnt: [1], hideLastTrans: [false] }, 'c', 'c+'],
    [{ axis: [precedSib], ptType: [node] }, 'c', 'a b'],
    [{ axis: [root], ptType: [all] }, 'b', '0'],
    [{}, 'b', ''],
  ])('the iteration %j from point %s selects the points "%s"', (iteration, from, expected) => {
    const tree = treeOf('0>a', '0>b', '0>c', 'a>d', 'a>e')
    // Looks only at the document point and its direct children, so a case can't begin at d or e.
    const start = [tree, ...tree.children].find(({ point }) => point.modelId === from)!
    expect(namesOf(collectIterationPoints(new CSmartArtIterationAttrs(iteration), start))).toBe(expected)
  })

  test('adds points in a circular relation only once', () => {
    const tree = treeOf('0>a', 'a>b', 'b>a')
    expect(namesOf([...tree.children, ...tree.children[0]!.children])).toBe('a b')
    // The link from b back to a is skipped because a has been met already. Without that check the
    // queue would grow down to the depth limit.
    expect(tree.children[0]!.children[0]!.children).toEqual([])
  })
})

// Unknown names disappear from a list of points, while the known ones keep their order. An unknown
// direction stays as it is. "toString" is a sharp test for that, since a careless lookup in a
// plain object would find the inherited method of this name.
test.each([
  [ParameterId.begPts, 'tL nowhere radial', [9, 7]],
  [ParameterId.txAnchorHorz, 'ctr', true],
  [ParameterId.txAnchorHorz, 'none', false],
  [ParameterId.hierAlign, 'tCtrDes', 13],
  [ParameterId.stAng, '-90', -90],
  [ParameterId.linDir, 'toString', 'toString'],
  [ParameterId.lnSpAfParP, '50', expect.closeTo(0.2117, 4)],
])('parameter %d converts "%s" to its typed value', (type, val, expected) => {
  expect(getTypedValue(new CSmartArtParam({ type, val }))).toEqual(expected)
})

// A foreground label is enough whatever the name is, but a background label is not. The name
// "imageRepeatNode" shows that containing "image" is not enough either.
test.each([
  ['node1', 'imageRepeatNode', false],
  ['node1', 'bigimage', true],
  ['bgImgPlace1', 'LeftNode', false],
  ['fgImgPlace1', 'anything', true],
  ['node1', 'node', false],
])('with the label %s, a shape named %s is a picture placeholder: %s', (presStyleLbl, presName, expected) => {
  expect(isImagePlaceholder(new CSmartArtPresProps({ presStyleLbl, presName }))).toBe(expected)
})

test('shapes take the colours of a list in turn, or a mixture of its first two', () => {
  const [red, blue] = [rgbColor(255, 0, 0), rgbColor(0, 0, 255)]
  // Plain RGB colours don't depend on a theme, so an empty context will do here.
  const colorOf = (meth: ColorMethod | undefined, index: number, count: number, list = [red, blue]) => {
    const color = getColorForShape(new CSmartArtColorList({ meth, list }), { index, count }, {})
    return color && { ...(color.toObject() as { color: { R: number; G: number; B: number } }).color }
  }
  const { cycle, repeat, span } = ColorMethod
  // With two colours, repetition gives the shape with index 3 the colour 3 mod 2 = 1, the same as
  // for index 1.
  expect(colorOf(repeat, 3, 4)).toEqual(colorOf(repeat, 1, 4))
  expect(colorOf(span, 0, 3)).toMatchObject({ R: 255, G: 0, B: 0 })
  expect(colorOf(span, 2, 3)).toMatchObject({ R: 0, G: 0, B: 255 })
  // A single shape has no range to span: a share of index / (count - 1) would be 0 / 0. It must
  // get the first colour.
  expect(colorOf(span, 0, 1)).toMatchObject({ R: 255, G: 0, B: 0 })
  expect(colorOf(undefined, 1, 3)).toEqual(colorOf(span, 1, 3))
  expect(colorOf(cycle, 1, 2)).toMatchObject({ R: 0, G: 0, B: 255 })
  // With no colour to choose from the result is undefined, and styleOf then keeps the colour that
  // the style already has.
  expect(colorOf(cycle, 0, 2, [])).toBeUndefined()
})

// Both ends are variants of one theme colour, so their hues are nearly equal. Following the
// direction literally could then lead almost all the way round the colour circle and put foreign
// hues between them. The small spread of hues allowed below rules that out for both directions.
test.each(['cw', 'ccw'] as const)('shades of one colour run from dark to light, with the direction "%s"', direction => {
  const hueDir = HueDirection[direction]
  const context = { theme: createDefaultTheme() }
  const { accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot
  for (const slot of [accent1, accent2, accent3, accent4, accent5, accent6]) {
    const [dark, light] = [schemeColor(slot), schemeColor(slot)]
    dark.addMod('shade', 50_000)
    light.addMod('tint', 55_000)
    const list = new CSmartArtColorList({ meth: ColorMethod.span, hueDir, list: [dark, light] })
    const colors = [0, 1, 2, 3, 4].map(index => {
      const hsl: Hsl = [0, 0, 0]
      const { R, G, B } = getColorForShape(list, { index, count: 5 }, context)!.calculated(context).RGBA!
      rgbToHsl(R, G, B, hsl)
      return hsl
    })
    const hues = colors.map(([hue]) => hue)
    expect(Math.max(...hues) - Math.min(...hues)).toBeLessThan(8)
    const lightness = colors.map(([, , light]) => light)
    // toSorted returns a sorted copy, so this holds only if the lightness never decreases from one
    // shape to the next. Equal neighbours are allowed.
    expect(lightness).toEqual(lightness.toSorted((one, other) => one - other))
  }
})

test('a mixture of transparent colours is transparent', () => {
  const [glass, blue] = [rgbColor(255, 0, 0), rgbColor(0, 0, 255)]
  glass.addMod('alpha', 50_000)
  const list = new CSmartArtColorList({ meth: ColorMethod.span, list: [glass, blue] })
  // The second colour has no alpha and counts as opaque, 100,000. The middle shape therefore gets
  // (50,000 + 100,000) / 2 = 75,000, and the last one has no alpha modifier at all, hence null. A
  // precision of -3 tolerates a difference of less than 500.
  const alphas = [0, 1, 2].map(index => getColorForShape(list, { index, count: 3 }, {})!.getModValue('alpha'))
  expect(alphas).toEqual([expect.closeTo(50_000, -3), expect.closeTo(75_000, -3), null])
})

test('equal seeds give equal ids, and a negative width still gives correct bounds', () => {
  const ids = (seed: string) => {
    const random = new CSmartArtRandom(seed)
    return [random.nextId(), random.nextId()]
  }
  expect(ids('a')).toEqual(ids('a'))
  // Four different values mean that ids differ within one seed as well as between two seeds.
  expect(new Set([...ids('a'), ...ids('b')]).size).toBe(4)
  expect(ids('a')[0]).toMatch(/^\{[\dA-F]{8}(-[\dA-F]{4}){3}-[\dA-F]{12}\}$/)
  const shape = Object.assign(new CSmartArtShadowShape(), { x: 20, width: -10, height: 4 })
  expect(shape.getBounds()).toEqual({ left: 10, top: 0, right: 20, bottom: 4 })
  // The first adjustment of a blockArc is an angle: 450 degrees wrap to 90, times 60,000 is
  // 5,400,000. The third is a fraction: 0.25 times 100,000 is 25,000.
  expect([adjustmentToPreset('blockArc', 1, 450), adjustmentToPreset('blockArc', 3, 0.25)]).toEqual([5_400_000, 25_000])
})

test('creates diagram data from a plain description', () => {
  const { dataModel } = fromPlainDescription({
    points: [
      { modelId: '0', type: PointType.doc },
      { modelId: 'a', prSet: { phldr: true } },
    ],
    connections: [{ modelId: 'c', srcId: '0', destId: 'a', srcOrd: 0, destOrd: 0 }],
    hasBackground: true,
  })
  const { bg, whole, ptLst } = dataModel!
  expect([bg !== undefined, whole, ptLst?.map(({ prSet }) => prSet?.phldr)]).toEqual([
    true,
    undefined,
    [undefined, true],
  ])
  // A description without transitions still gives a usable tree.
  expect(namesOf(buildDataTree(getRelationMaps(dataModel!))!.children)).toBe('a')
})

test('an area with a fixed aspect ratio limits the size of its children', () => {
  const child = new CSmartArtLayoutNode({
    name: 'child',
    alg: algorithm('sp'),
    shape: new CSmartArtShapeReference({ type: 'rect' }),
  })
  const root = layoutNode('area', {
    alg: algorithm('composite', { ar: '2' }),
    constraints: [share('h', 'ch child', 'h'), share('w', 'ch child', 'h')],
    list: [child],
  })
  const [shown] = shapesIn(root, '', { width: 10, height: 8 })
  // With the ratio 2, a width of 10 allows a height of only 10 / 2 = 5 out of the 8 available.
  // Both sides of the child refer to that height, and the area is centred vertically at (8 - 5) /
  // 2 = 1.5.
  expect(shown!.shape).toMatchObject({ x: 0, y: 1.5, width: 5, height: 5 })
})

test.each([
  ['aft', [12.5, 25], [25, 75], [37.5, 62.5]],
  ['bef', [62.5, 25], [0, 75], [0, 62.5]],
])('accents of a pyramid lie along its slope, with the position "%s"', (pyraAcctPos, ...expected) => {
  // These values must equal the names of the layout nodes in `parts`, because the algorithm finds
  // the level, accent and text by name.
  const names = { pyraLvlNode: 'level', pyraAcctBkgdNode: 'accent', pyraAcctTxNode: 'text' }
  const part = (name: string, shape: string) => layoutNode(name, { alg: algorithm('sp'), shape })
  const parts = [part('level', 'trapezoid'), part('accent', 'nonIsoscelesTrapezoid'), part('text', 'rect')]
  // Without a reference the constraint is a fixed number: the accents get half of the width.
  const half = Object.assign(share('pyraAcctRatio', '', 'w'), { refType: undefined, val: 0.5 })
  const root = layoutNode('pyramid', {
    alg: algorithm('pyra', { ...names, pyraAcctPos }),
    constraints: [half],
    list: [forEach('ch node', layoutNode('row', { alg: algorithm('composite'), list: parts }))],
  })
  const drawn = shapesIn(root, 'ab')
  // The first three shapes are the level, accent and text of the top row. For "aft" the pyramid
  // fills 0 to 50 with its tip at 25. The upper of two levels is 25 wide at its base, so it spans
  // 12.5 to 37.5. The accent begins at the tip and the text at the level's lower corner, 37.5, and
  // both reach 100. "bef" is the mirror image.
  expect(drawn.slice(0, 3).map(({ shape }) => [shape.x, shape.width])).toEqual(expected)
})

test('a diagram whose loops multiply without creating a node is refused', () => {
  // Each loop returns to the root and selects both points again, so every level doubles the
  // passes: 22 nested loops make 2^22 - 1, about 4.2 million. One pass looks at (1 + 1) + (1 + 2)
  // = 5 by the count of SelectionWork, about 21 million altogether, against a limit of 10 million.
  const levels = 22
  const iteration = { axis: [AxisType.root, AxisType.ch], ptType: [ElementType.all, ElementType.node] }
  let loop = new CSmartArtForEach(iteration)
  for (let level = 1; level < levels; level++) loop = new CSmartArtForEach({ ...iteration, list: [loop] })
  const layoutDef = new CSmartArtLayoutDef({ layoutNode: new CSmartArtLayoutNode({ list: [loop] }) })
  const builder = new PresentationTreeBuilder(getRelationMaps(new CSmartArtDataModel()))
  expect(builder.build(layoutDef, treeOf('0>a', '0>b'))).toBeUndefined()
})

test('a diagram whose loops look at all points again and again, and select none, is refused', () => {
  const axis = [AxisType.root, AxisType.ch, AxisType.root, AxisType.ch]
  // The last filter selects assistants, of which there are none, so this loop never yields
  // anything and only its effort can reveal it. With 2,000 points, one pass counts 2 + 2,001 +
  // 4,000 + 2,000 × 2,001, about 4 million, so the third pass exceeds the limit. The intermediate
  // selections of 2,000 stay below the 5,000 at which an iteration ends early.
  const vain = new CSmartArtForEach({ axis, ptType: [...Array(3).fill(ElementType.all), ElementType.asst] })
  const loop = new CSmartArtForEach({ axis: [AxisType.ch], ptType: [ElementType.all], list: [vain] })
  const layoutDef = new CSmartArtLayoutDef({ layoutNode: new CSmartArtLayoutNode({ list: [loop] }) })
  const builder = new PresentationTreeBuilder(getRelationMaps(new CSmartArtDataModel()))
  // Names begin at 1 because "0" is the document point, which would otherwise be linked to itself.
  const points = Array.from({ length: 2000 }, (_, i) => `0>${i + 1}`)
  expect(builder.build(layoutDef, treeOf(...points))).toBeUndefined()
}, 10_000)

const box = (constraints: readonly CSmartArtConstraint[] = []) =>
  layoutNode('box', { alg: algorithm('sp'), shape: 'rect', constraints })
/**
 * By default the value applies to the children of the node that carries the constraint, not to
 * that node.
 */
const valueFor = (type: ConstraintType, val: number, relation: ConstraintRelation = ConstraintRelation.ch) =>
  new CSmartArtConstraint({ type, val, for: relation })
const squares = [valueFor(ConstraintType.w, 10), valueFor(ConstraintType.h, 10)]

/** Returns boxes on a circle, with connectors between them. They go round once for `turns` 1, and backwards for -1. */
const ring = (turns: number, connector: Parameters<typeof algorithm>[1]) =>
  layoutNode('ring', {
    alg: algorithm('cycle', { spanAng: String(turns * 360) }),
    constraints: [...squares, valueFor(ConstraintType.diam, 60, ConstraintRelation.self)],
    list: [
      forEach(
        'ch node',
        box(),
        forEach(
          'followSib sibTrans 1',
          layoutNode('arrow', { alg: algorithm('conn', { connRout: 'curve', ...connector }), shape: 'conn' }),
        ),
      ),
    ],
  })

const columns = (linDir: string, secLinDir: string) =>
  layoutNode('columns', {
    alg: algorithm('hierChild', { linDir, secLinDir }),
    constraints: squares,
    list: [forEach('ch node', box())],
  })

type Shapes = ReturnType<typeof shapesIn>
const sizes = (shapes: Shapes) => shapes.map(({ shape }) => [shape.width, shape.height])
/**
 * Connectors are drawn in the same list as boxes, so they have to be picked out before measuring.
 */
const arrows = (shapes: Shapes) => shapes.flatMap(({ shape, isConnector }) => (isConnector ? [shape] : []))
/** Returns the names of the points row by row. */
const rows = (shapes: Shapes) =>
  [...groupBy(shapes, ({ shape }) => Math.round(shape.y))]
    .toSorted(([one], [other]) => one - other)
    .map(([, row]) => namesOf(row.toSorted((a, b) => a.shape.x - b.shape.x).map(({ data }) => data)))

// Five points on a ring give four connectors, since the transition after the last one is hidden.
// Neighbours are 360 / 5 = 72 degrees apart, about 1.26 radians, so a swing between -1.3 and 0
// proves that a line takes the short way backwards. Corners are compared as fractions of the
// connector's size. Thick arcs swap their preset when the ring is reversed: a tip at the beginning
// going forwards looks like one at the end going backwards. Four boxes with two different x values
// mean that the root lines up with a column.
test.each<readonly [string, CSmartArtLayoutNode, string, (shapes: Shapes) => unknown, unknown]>([
  [
    'a constraint without a value takes the value of the node above',
    layoutNode('area', {
      alg: algorithm('composite'),
      constraints: [valueFor(ConstraintType.userC, 7)],
      list: [
        box([
          new CSmartArtConstraint({ type: ConstraintType.userC }),
          share('w', '', 'userC'),
          share('h', '', 'userC'),
        ]),
      ],
    }),
    '',
    sizes,
    [[7, 7]],
  ],
  [
    'a given height is limited by the aspect ratio of the area',
    layoutNode('area', {
      alg: algorithm('composite', { ar: '2' }),
      constraints: [valueFor(ConstraintType.h, 80)],
      list: [box()],
    }),
    '',
    shapes => sizes(shapes)[0]?.[1],
    50,
  ],
  [
    'lines in a reversed circle lead to the next node',
    ring(-1, { dim: '1D' }),
    'abcde',
    shapes =>
      arrows(shapes).map(({ path }) => path.some(step => step.kind === 'arc' && step.swing < 0 && step.swing > -1.3)),
    [true, true, true, true],
  ],
  [
    'automatic ends have no arrow',
    ring(1, { dim: '1D', endSty: 'auto' }),
    'ab',
    shapes => arrows(shapes)[0]?.hasTailArrow,
    false,
  ],
  ...(
    [
      [1, 'arr', 'arr', 'leftRightCircularArrow'],
      [1, 'arr', 'noArr', 'leftCircularArrow'],
      [-1, 'noArr', 'arr', 'leftCircularArrow'],
      [-1, 'arr', 'noArr', 'circularArrow'],
      [1, 'noArr', 'noArr', 'blockArc'],
    ] as const
  ).map(
    ([direction, begSty, endSty, type]) =>
      [
        `thick arcs have the tips that the layout gives: ${direction} ${begSty} ${endSty}`,
        ring(direction, { dim: '2D', begSty, endSty }),
        'abc',
        (shapes: Shapes) => arrows(shapes)[0]?.type,
        type,
      ] as const,
  ),
  ...(
    [
      ['midR', 'tCtr', [1, 0]],
      ['bCtr', 'midL', [0, 1]],
    ] as const
  ).map(
    ([begPts, endPts, corner]) =>
      [
        `a line from the ${begPts} of a box to the ${endPts} of another has one corner`,
        ring(0.25, { dim: '1D', connRout: 'bend', begPts, endPts }),
        'ab',
        (shapes: Shapes) =>
          arrows(shapes).map(({ path, width, height }) =>
            path.map(step => (step.kind === 'arc' ? [] : [step.x / width, step.y / height])),
          ),
        [[[0, 0], corner, [1, 1]]],
      ] as const,
  ),
  ...(
    [
      [{ connRout: 'stra' }, 'sibTrans2D1'],
      [{ connRout: 'curve' }, 'sibTrans2D1'],
      [{ connRout: 'stra', dim: '1D' }, 'parChTrans1D2'],
      [{ connRout: 'curve', dim: '1D' }, 'sibTrans1D1'],
    ] as const
  ).map(
    ([connector, label]) =>
      [
        `without a style label, the form of a connector determines its style: ${JSON.stringify(connector)}`,
        ring(0.25, connector),
        'ab',
        (shapes: Shapes) => shapes.filter(({ isConnector }) => isConnector).map(({ styleLabel }) => styleLabel),
        [label],
      ] as const,
  ),
  [
    'a root above two columns has no offset',
    layoutNode('tree', {
      alg: algorithm('hierRoot', { hierAlign: 'tL' }),
      constraints: [...squares, valueFor(ConstraintType.alignOff, 0.5, ConstraintRelation.self)],
      list: [box(), columns('fromL', 'fromT')],
    }),
    'abc',
    shapes => new Set(shapes.map(({ shape }) => shape.x)).size,
    2,
  ],
  ['two columns begin on the right', columns('fromR', 'fromT'), 'abcde', rows, ['b a', 'd c', 'e']],
  ['two columns begin at the bottom', columns('fromL', 'fromB'), 'abcde', rows, ['e', 'c d', 'a b']],
])('%s', (_title, root, letters, measure, expected) => {
  expect(measure(shapesIn(root, letters))).toEqual(expected)
})
