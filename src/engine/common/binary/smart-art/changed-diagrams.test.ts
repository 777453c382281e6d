/*
 * Changes the text, format and number of shapes in a small diagram and checks that its data model
 * follows. Each shape is tied by its modelId to a point such as 'p2', while the text it shows
 * belongs to a separate point such as '2'. The tests therefore look at both kinds of points,
 * mostly after a selection command has run, as the data are brought up to date with the command.
 * Several tests write the diagram before the changes and compare it again once everything is
 * undone.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { applyingToAll } from '../../../word/blocks/container-selection'
import { createTextRun } from '../../../word/text/fields/field-result'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { insertContentItems, runsOf } from '../../../word/text/paragraph/paragraph-content'
import { applyRunProps } from '../../../word/text/paragraph/paragraph-run-props'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { CRunProps } from '../../../word/text/props/run-props'
import { addText } from '../../../word/text/run/run-content'
import { resetEngine } from '../../base/reset-engine'
import { runSelectionCommand } from '../../drawing/control/commands/command-protocol'
import { ungroupSelection } from '../../drawing/control/commands/group-commands'
import { copyMembers } from '../../drawing/control/commands/grouping'
import { moveSelectionBy } from '../../drawing/control/gestures/committed-moves'
import { getPasteOffset } from '../../drawing/control/commands/pasted-copies'
import { PlainPage } from '../../drawing/control/plain-page.test-model'
import { removeSelectedDrawings } from '../../drawing/control/commands/remove-drawings'
import { selectDrawing, selectMember } from '../../drawing/control/selection/selection'
import { removeSelection, typeText } from '../../drawing/control/text/text-commands'
import { startTextEditOfSelection } from '../../drawing/control/text/text-editing'
import { solidFillFromRgb } from '../../drawing/format/fills'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { StaleAfter } from '../../drawing/objects/drawing-staleness'
import type { Shape } from '../../drawing/objects/shape/shape'
import { textOf } from '../../drawing/objects/shape/shapes.test-model'
import { syncSmartArtFontSizes } from '../../SmartArts/font-sizes'
import type { CSmartArtPoint } from '../../SmartArts/model/data-model'
import { diagramOf } from '../../SmartArts/smart-art.test-model'
import type { CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { paragraphsOfPoint } from '../../SmartArts/text-of-points'
import { written } from '../drawing/drawings.test-model'
import './frame-content'

let page: PlainPage
/**
 * Some tests put another diagram here. The helpers below read the variable at each call, so they
 * follow it.
 */
let diagram: CSmartArtDrawing

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
  diagram = diagramOf(['Ann', 'Bob', 'Cem'], page)
  page.fill([diagram])
})

/**
 * Fails at its first use if no shape has this id, for instance after the shape was deleted.
 */
const shapeOf = (id: string): Shape => diagram.drawingPart!.spTree.find(({ props }) => props.modelId === id) as Shape
const point = (id: string): Readonly<CSmartArtPoint> =>
  diagram.art.dataPart!.dataModel!.ptLst!.find(({ modelId }) => modelId === id)!
/**
 * Gives one list for each point, with one string for each paragraph. The empty separator keeps the
 * end of a paragraph from adding a character, so 'Ann' is compared as plain 'Ann'.
 */
const texts = () =>
  ['1', '2', '3'].map(id =>
    paragraphsOfPoint(point(id)).map(paragraph => getText(paragraph, { paragraphSeparator: '' })),
  )
const enter = (id: string): void => selectMember(page.controller, diagram, shapeOf(id), 0)

test('text typed into a shape is stored in its data point, and an empty shape shows its placeholder text', () => {
  const before = written([diagram])
  enter('p2')
  startTextEditOfSelection(page.controller)
  typeText(page.controller, 'Bea', 1)
  expect(texts()).toEqual([['Ann'], ['Bea'], ['Cem']])
  // Started again because typing leaves just a cursor behind. A new edit has the whole text
  // selected, so removeSelection empties the shape.
  startTextEditOfSelection(page.controller)
  removeSelection(page.controller)
  // The placeholder text is set when the diagram itself is recalculated, so this has to come
  // before the checks.
  diagram.recalculate()
  // An emptied text still has one paragraph, hence [''] and not []. The shape's own text stays
  // empty as well, because the placeholder text is kept apart from it.
  expect([texts()[1], point('2').prSet?.phldr, textOf(shapeOf('p2'))]).toEqual([[''], true, ''])
  expect(shapeOf('p2').shownPrompt).toBeDefined()
  page.history.undo({ all: true })
  expect(written([diagram])).toEqual(before)
})

test('an empty shape from a file shows its placeholder text even if the shapes are laid out before their diagram', () => {
  diagram = diagramOf(['Ann', ''], page)
  // Puts the text body in the state it has before its diagram has given it a placeholder text.
  shapeOf('p2').textBody!.prompt = undefined
  diagram.markStale(StaleAfter.Everything)
  // Lays out the shapes without their diagram. The placeholder text must be missing now and still
  // appear below, so the earlier layout may not count as final.
  diagram.drawingPart!.recalculate()
  expect(shapeOf('p2').shownPrompt).toBeUndefined()
  diagram.recalculate()
  expect(shapeOf('p2').shownPrompt).toBeDefined()
})

test('moving and filling a shape changes its data, but not the frame of the diagram', () => {
  const before = written([diagram])
  enter('p1')
  moveSelectionBy(page.controller, 4, 10)
  runSelectionCommand(page.controller, () => shapeFields.fill.set(shapeOf('p1'), solidFillFromRgb(1, 2, 3)))
  // Moves are stored as fractions of the shape's size: with sides of 40, these are 4 / 40 = 0.1
  // and 10 / 40 = 0.25. They and the fill go to 'p1', the point of the shape, and not to '1',
  // which holds its text.
  const { prSet, spPr } = point('p1')
  expect([prSet?.custLinFactX, prSet?.custLinFactY, spPr?.fill?.isEqual(shapeOf('p1').props.spPr.fill!)]).toEqual([
    expect.closeTo(0.1),
    expect.closeTo(0.25),
    true,
  ])
  expect([diagram.extX, diagram.extY]).toEqual([150, 80])
  page.history.undo({ all: true })
  expect(written([diagram])).toEqual(before)
})

/**
 * A set with one entry proves that all runs have the same size. A run without a size of its own
 * would add undefined and break the comparison.
 */
const sizesIn = (paragraphs: readonly CParagraph[]) =>
  new Set(paragraphs.flatMap(paragraph => Array.from(runsOf(paragraph), ({ pr }) => pr.FontSize)))

test('a font size that is chosen for a shape stays, also in its data', () => {
  const shape = shapeOf('p1')
  enter('p1')
  // The second round starts from a shape whose size has already been chosen, so a later choice has
  // to replace an earlier one.
  for (const FontSize of [18, 16]) {
    runSelectionCommand(page.controller, () =>
      applyingToAll(shape.getParagraphs()[0]!, paragraph => applyRunProps(paragraph, { FontSize })),
    )
    // The runs of the shape and those of its data point are put together, so a size that reached
    // only one side would show as a second entry.
    expect(sizesIn([...shape.getParagraphs(), ...paragraphsOfPoint(point('1'))])).toEqual(new Set([FontSize]))
  }
})

test('a font size that is chosen at the cursor counts as soon as text is typed with it', () => {
  // A run without letters stands for the size chosen at a cursor.
  const typed = createTextRun('')
  typed.pr = new CRunProps({ FontSize: 9 }).share()
  enter('p1')
  // Two separate commands: the first inserts the empty run, the second puts a letter into it. The
  // mark custT is read after each, since an empty run must not count as a choice yet.
  const steps = [() => insertContentItems(shapeOf('p1').getParagraphs()[0]!, 1, [typed]), () => addText(typed, '!')]
  const isChosen = steps.map(step => {
    runSelectionCommand(page.controller, step)
    return point('1').prSet?.custT
  })
  expect(isChosen).toEqual([undefined, true])
})

test.each([
  ['Bob', 'Bob Smith'],
  ['', ' Smith'],
])('text that is pasted into a shape with the text "%s" is as large as typed text', (text, expected) => {
  const shape = shapeOf('p2')
  enter('p2')
  startTextEditOfSelection(page.controller)
  // Leaves the shape empty for the second case, where the pasted text is then all there is.
  if (text === '') removeSelection(page.controller)
  const pasted = createTextRun(' Smith')
  pasted.pr = new CRunProps({ FontSize: 60 }).share()
  runSelectionCommand(page.controller, () => insertContentItems(shape.getParagraphs()[0]!, 1, [pasted]))
  // The run came with size 60 and is changed itself, so its own props show the 20 that the text in
  // this diagram has.
  expect([texts()[1], pasted.pr.FontSize]).toEqual([[expected], 20])
})

test('deleting a shape also deletes its data point, and ungrouping a diagram leaves ordinary shapes', () => {
  const before = written([diagram])
  enter('p2')
  removeSelectedDrawings(page.controller)
  const { ptLst = [], cxnLst = [] } = diagram.art.dataPart!.dataModel!
  // Both points of the deleted shape are gone, '2' with the text and 'p2' for the shape, and so
  // are the connections that belonged to them. Then c3 follows c1 directly with the orders 0 and
  // 1, while h3 stands at 2.
  expect(ptLst.map(({ modelId }) => modelId)).toEqual(['0', '1', '3', 'p0', 'p1', 'p3'])
  expect(cxnLst.map(({ modelId, srcOrd }) => [modelId, srcOrd])).toEqual([
    ['c1', 0],
    ['s1', 0],
    ['h1', 0],
    ['c3', 1],
    ['s3', 0],
    ['h3', 2],
  ])
  expect(diagram.drawingPart!.spTree).toHaveLength(2)
  selectDrawing(page.controller, diagram, 0)
  ungroupSelection(page.controller)
  // Ungrouped shapes have no modelId any more, so nothing ties them to a data point.
  expect(page.drawings.map(({ kind, props, x }) => [kind, props.modelId, x])).toEqual([
    ['shape', undefined, 5],
    ['shape', undefined, 105],
  ])
  page.history.undo({ all: true })
  expect(written([diagram])).toEqual(before)
})

test('a shape that is copied alone becomes an ordinary shape and is pasted beside the original', () => {
  const [copy] = copyMembers([shapeOf('p2')])
  copy!.recalculate()
  const { left, top } = shapeOf('p2').bounds
  // The copy has no group, so its position counts on the page. It therefore takes the left and top
  // of the original's bounds and not the x and y that count inside the diagram.
  expect([copy!.x, copy!.y, copy!.props.modelId, copy!.group]).toEqual([left, top, undefined, undefined])
  expect(textOf(copy as Shape)).toBe('Bob')
  // The copy lies exactly over a shape inside the diagram, so the search for covered drawings has
  // to look at members too.
  expect(getPasteOffset([diagram], [copy!])).toBeGreaterThan(0)
})

test('paragraphs with smaller text stay smaller when the text shrinks', () => {
  diagram = diagramOf(['Everybody who works in the office and the yard, at the bank and on the boats\nSales'], page)
  const shape = shapeOf('p1')
  const [name, task] = shape.getParagraphs()
  // 10 is half the usual size of 20, and that ratio is what must survive the shrinking.
  applyingToAll(task!, paragraph => applyRunProps(paragraph, { FontSize: 10 }))
  syncSmartArtFontSizes(diagram, new Set([shape]))
  // A missing size counts as 20, which makes the next check fail instead of passing unnoticed.
  const size = name!.markPr.FontSize ?? 20
  expect(size).toBeLessThan(20)
  // If the name shrinks to 14, the task gets 7; at 15 it would be 7.5, which is rounded to 8.
  expect(task!.markPr.FontSize).toBe(Math.round(size / 2))
})
