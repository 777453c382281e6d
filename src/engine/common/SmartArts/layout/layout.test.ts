import { describe, expect, test } from 'vitest'
import { rgbColor } from '../../drawing/format/colors'
import { AxisType, ColorMethod, ElementType, ParameterId, PointType } from '../model/codes'
import { CSmartArtColorList } from '../model/colours'
import { CSmartArtConnection, CSmartArtDataModel, CSmartArtPoint, fromPlainDescription } from '../model/data-model'
import {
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
import { layOutDiagram } from './run'
import { CSmartArtProps } from '../smartart-props'
import { CSmartArtRandom } from './seeded-random'
import { getColorForShape } from './shape-colours'
import { CSmartArtShadowShape } from './shadow-shape'

/**
 * Builds a data tree. "0>a" makes a point "a" below 0, the document point. Each point has a transition to its next
 * sibling, named "a+".
 */
function treeOf(...ways: readonly string[]): CSmartArtTreeNode {
  const ends = ways.map(way => way.split('>') as [string, string])
  const names = new Set(ends.flat())
  const ptLst = [...names].flatMap(modelId => [
    new CSmartArtPoint({ modelId, type: modelId === '0' ? PointType.doc : PointType.node }),
    new CSmartArtPoint({ modelId: `${modelId}+`, type: PointType.sibTrans }),
  ])
  const cxnLst = ends.map(
    ([srcId, destId], srcOrd) => new CSmartArtConnection({ srcId, destId, srcOrd, sibTransId: `${destId}+` }),
  )
  return buildDataTree(getRelationMaps(new CSmartArtDataModel({ ptLst, cxnLst })))!
}

const namesOf = (nodes: readonly CSmartArtTreeNode[]) => nodes.map(({ point }) => point.modelId).join(' ')

describe('data tree', () => {
  const { ch, des, followSib, precedSib, root } = AxisType
  const { all, node, sibTrans } = ElementType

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
  ])('%o from point %s selects "%s"', (iteration, from, wanted) => {
    const tree = treeOf('0>a', '0>b', '0>c', 'a>d', 'a>e')
    const start = [tree, ...tree.children].find(({ point }) => point.modelId === from)!
    expect(namesOf(collectIterationPoints(new CSmartArtIterationAttrs(iteration), start))).toBe(wanted)
  })

  test('adds points in a circular relation only once', () => {
    const tree = treeOf('0>a', 'a>b', 'b>a')
    expect(namesOf([...tree.children, ...tree.children[0]!.children])).toBe('a b')
    expect(tree.children[0]!.children[0]!.children).toEqual([])
  })
})

test.each([
  [ParameterId.begPts, 'tL nowhere radial', [9, 7]],
  [ParameterId.txAnchorHorz, 'ctr', true],
  [ParameterId.txAnchorHorz, 'none', false],
  [ParameterId.hierAlign, 'tCtrDes', 13],
  [ParameterId.stAng, '-90', -90],
  [ParameterId.linDir, 'toString', 'toString'],
  [ParameterId.lnSpAfParP, '50', expect.closeTo(0.2117, 4)],
])('parameter %d converts "%s" to its typed value', (type, val, wanted) => {
  expect(getTypedValue(new CSmartArtParam({ type, val }))).toEqual(wanted)
})

test.each([
  ['node1', 'imageRepeatNode', false],
  ['node1', 'bigimage', true],
  ['bgImgPlace1', 'LeftNode', false],
  ['fgImgPlace1', 'anything', true],
  ['node1', 'node', false],
])('with the label %s, a shape named %s is a picture placeholder: %s', (presStyleLbl, presName, wanted) => {
  expect(isImagePlaceholder(new CSmartArtPresProps({ presStyleLbl, presName }))).toBe(wanted)
})

test('shapes take the colours of a list in turn, or a mixture of its first two', () => {
  const [red, blue] = [rgbColor(255, 0, 0), rgbColor(0, 0, 255)]
  const colorOf = (meth: ColorMethod, index: number, count: number, list = [red, blue]) => {
    const color = getColorForShape(new CSmartArtColorList({ meth, list }), { index, count }, {})
    return color && { ...(color.toObject() as { color: { R: number; G: number; B: number } }).color }
  }
  const { cycle, repeat, span } = ColorMethod
  expect(colorOf(repeat, 3, 4)).toEqual(colorOf(repeat, 1, 4))
  expect(colorOf(span, 0, 3)).toMatchObject({ R: 255, G: 0, B: 0 })
  expect(colorOf(span, 2, 3)).toMatchObject({ R: 0, G: 0, B: 255 })
  expect(colorOf(span, 0, 1)).toMatchObject({ R: 255, G: 0, B: 0 })
  expect(colorOf(cycle, 1, 2)).toMatchObject({ R: 0, G: 0, B: 255 })
  expect(colorOf(cycle, 0, 2, [])).toBeUndefined()
})

test('equal seeds give equal ids, and a negative width still gives correct bounds', () => {
  const ids = (seed: string) => {
    const random = new CSmartArtRandom(seed)
    return [random.nextId(), random.nextId()]
  }
  expect(ids('a')).toEqual(ids('a'))
  expect(new Set([...ids('a'), ...ids('b')]).size).toBe(4)
  expect(ids('a')[0]).toMatch(/^\{[\dA-F]{8}(-[\dA-F]{4}){3}-[\dA-F]{12}\}$/)
  const shape = Object.assign(new CSmartArtShadowShape(), { x: 20, width: -10, height: 4 })
  expect(shape.getBounds()).toEqual({ left: 10, top: 0, right: 20, bottom: 4 })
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
  const dataPart = fromPlainDescription({ points: [{ modelId: '0', type: PointType.doc }], connections: [] })
  const layoutDef = new CSmartArtLayoutDef({ layoutNode: root })
  const [shown] = layOutDiagram(new CSmartArtProps({ dataPart, layoutDef }), { width: 10, height: 8 })!.drawn
  expect(shown!.shape).toMatchObject({ x: 0, y: 1.5, width: 5, height: 5 })
})

test.each([
  ['aft', [12.5, 25], [25, 75], [37.5, 62.5]],
  ['bef', [62.5, 25], [0, 75], [0, 62.5]],
])('accents of a pyramid lie along its slope: %s', (pyraAcctPos, ...wanted) => {
  const names = { pyraLvlNode: 'level', pyraAcctBkgdNode: 'accent', pyraAcctTxNode: 'text' }
  const part = (name: string, shape: string) => layoutNode(name, { alg: algorithm('sp'), shape })
  const parts = [part('level', 'trapezoid'), part('accent', 'nonIsoscelesTrapezoid'), part('text', 'rect')]
  const half = Object.assign(share('pyraAcctRatio', '', 'w'), { refType: undefined, val: 0.5 })
  const root = layoutNode('pyramid', {
    alg: algorithm('pyra', { ...names, pyraAcctPos }),
    constraints: [half],
    list: [forEach('ch node', layoutNode('row', { alg: algorithm('composite'), list: parts }))],
  })
  const points = [{ modelId: '0', type: PointType.doc }, { modelId: 'a' }, { modelId: 'b' }]
  const connections = ['a', 'b'].map((destId, srcOrd) => ({
    modelId: `c${destId}`,
    srcId: '0',
    destId,
    srcOrd,
    destOrd: 0,
  }))
  const art = new CSmartArtProps({
    dataPart: fromPlainDescription({ points, connections }),
    layoutDef: new CSmartArtLayoutDef({ layoutNode: root }),
  })
  const { drawn } = layOutDiagram(art, { width: 100, height: 100 })!
  expect(drawn.slice(0, 3).map(({ shape }) => [shape.x, shape.width])).toEqual(wanted)
})
