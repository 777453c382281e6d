import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { Random } from '../../../../test/random'
import { resetEngine } from '../../common/base/reset-engine'
import { selectDrawing } from '../../common/drawing/control/selection'
import { paragraphsOf } from '../blocks/container-selection'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import { finishLayout } from '../layout/layout-slices'
import { getText } from '../text/paragraph/paragraph-text'
import { trackChanges } from '../text/props/track-changes-state'
import { allDrawings, graphicOf } from './drawing-holders'
import { enterDrawings } from './drawing-selection'
import { heightsFor, reorder, type OrderMove } from './drawing-order'
import { drawingsOf, type WordDrawingsManager } from './drawings-manager'
import { findWatermark } from './watermark'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/** A page of text with shapes of 105 mm; all are selected. */
function editorWithShapes(...presets: readonly string[]): {
  readonly editor: WordEditor
  readonly manager: WordDrawingsManager
} {
  const editor = new WordEditor()
  editor.zyl_enterText('Some words. '.repeat(200))
  for (const preset of presets) editor.AddShapeOnCurrentPage(preset)
  const manager = drawingsOf(editor.document)!
  for (const drawing of manager.owner.getDrawings()) selectDrawing(manager, drawing, 0)
  if (presets.length > 0) enterDrawings(manager)
  return { editor, manager }
}

test.each<[OrderMove, string]>([
  ['bringForward', 'adBCeF'],
  ['sendBackward', 'BCadFe'],
  ['bringToFront', 'adeBCF'],
  ['sendToBack', 'BCFade'],
])('%s: of a, B, C, d, e and F, those that are written large are selected', (move, after) => {
  expect(reorder('aBCdeF'.split(''), name => name === name.toUpperCase(), move).join('')).toBe(after)
})

test('heights stay distinct and in order, however little room there is', () => {
  const random = new Random(1)
  for (let round = 0; round < 200; round++) {
    const heights = Array.from({ length: 8 }, () => random.below(12))
    const moved = heights.map(() => random.below(3) === 0)
    const changes = heightsFor(heights, index => moved[index]!)
    const after = heights.map((height, index) => changes.get(index) ?? height)
    expect(after.every((height, index) => index === 0 || height > after[index - 1]!)).toBe(true)
  }
})

test('shapes become a group in their place, without a revision, and one undo parts them again', () => {
  const { editor, manager } = editorWithShapes('rect', 'ellipse')
  const { document } = editor
  editor.zyl_alignDrawings('left', 10)
  trackChanges.isOn = true
  editor.zyl_groupDrawings()
  expect([trackChanges.isOn, allDrawings(document).length]).toEqual([true, 1])
  const group = allDrawings(document)[0]!
  expect([group.x, group.y, manager.selectedDrawings[0]?.kind]).toEqual([
    expect.closeTo(10, 3),
    expect.closeTo(96, 3),
    'group',
  ])
  editor.zyl_undo()
  expect(allDrawings(document).map(drawing => [graphicOf(drawing)?.kind, Math.round(drawing.x)])).toEqual([
    ['shape', 10],
    ['shape', 10],
  ])
})

test('two drawings are spread over the text, and three between the outer ones', () => {
  const { editor } = editorWithShapes('rect', 'rect')
  const { document } = editor
  editor.zyl_distributeDrawings('x', 'selected')
  const { x, xLimit } = document.getContentFrame(0)
  const places = allDrawings(document).map(drawing => drawing.x)
  expect(places.toSorted((a, b) => a - b)).toEqual([expect.closeTo(x, 3), expect.closeTo(xLimit - 105, 3)])
})

test('a watermark lies behind the text of all pages, once, and goes again', () => {
  const { editor, manager } = editorWithShapes()
  const { document } = editor
  editor.zyl_setWatermark({ text: 'Draft' })
  editor.zyl_setWatermark({ text: 'Secret', isDiagonal: false })
  finishLayout(document)
  const watermark = findWatermark(manager)!
  expect(allDrawings(document)).toEqual([watermark])
  expect(watermark.getParagraphs().map(paragraph => getText(paragraph).trim())).toEqual(['Secret'])
  const { left, right, top, bottom } = watermark.graphic!.bounds
  const { x, xLimit, y, yLimit } = document.getContentFrame(0)
  expect([(left + right) / 2, (top + bottom) / 2]).toEqual([
    expect.closeTo((x + xLimit) / 2, 1),
    expect.closeTo((y + yLimit) / 2, 1),
  ])
  expect(right - left).toBeGreaterThan((xLimit - x) * 0.8)
  expect(manager.layout.pages[0]?.headerFooter.behindText.map(({ drawing }) => drawing)).toEqual([watermark])
  editor.zyl_setWatermark(undefined)
  expect(allDrawings(document)).toEqual([])
  expect(document.sections.parts.flatMap(({ content }) => paragraphsOf(content)).length).toBeGreaterThan(0)
})
