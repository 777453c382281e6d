/*
 * Edits diagrams on a plain page the way a user would, by selecting, moving, typing, resizing and
 * deleting, and checks what the layout makes of it. Where a test selects something, its diagram
 * has first been put on the page with page.fill. The edits then run on the page's controller,
 * which holds the selection and hands it on from one call to the next. Results are compared as
 * rounded frames, as font sizes or as the written form of the diagram. The last test combines
 * these edits at random for each layout in the gallery and adds undo, redo and reading back.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../test/fonts'
import { Random } from '../../../../../test/random'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { resetEngine } from '../../base/reset-engine'
import { applyDrawingProps } from '../../drawing/control/commands/apply-properties'
import { runSelectionCommand } from '../../drawing/control/commands/command-protocol'
import { moveSelectionBy } from '../../drawing/control/gestures/committed-moves'
import { describeSelection } from '../../drawing/control/commands/describe-selection'
import { zyl_CImgProperty } from '../../drawing/control/commands/interface-records'
import { Hand, PlainPage } from '../../drawing/control/plain-page.test-model'
import { removeSelectedDrawings } from '../../drawing/control/commands/remove-drawings'
import { clearSelection, selectDrawing, selectMember } from '../../drawing/control/selection/selection'
import { typeText } from '../../drawing/control/text/text-commands'
import { startTextEditOfSelection } from '../../drawing/control/text/text-editing'
import { solidFillFromRgb, type CPictureFillSpec } from '../../drawing/format/fills'
import { shapeFields } from '../../drawing/objects/drawing-props'
import { applyImageSize, setRotation } from '../../drawing/objects/drawing-size'
import { Shape } from '../../drawing/objects/shape/shape'
import { textOf } from '../../drawing/objects/shape/shapes.test-model'
import { arrange } from '../../SmartArts/arrange'
import { algorithm, forEach, layoutNode } from '../../SmartArts/gallery/builders'
import { createSmartArt } from '../../SmartArts/gallery/create-smart-art'
import { galleryLayouts } from '../../SmartArts/gallery/definitions'
import { PointType } from '../../SmartArts/model/codes'
import type { CSmartArtPoint } from '../../SmartArts/model/data-model'
import { CSmartArtLayoutDef } from '../../SmartArts/model/layout-definition'
import { getRelationMaps } from '../../SmartArts/relation-maps'
import type { CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { textOfPoint } from '../../SmartArts/text-of-points'
import { read, written } from '../drawing/drawings.test-model'
import './frame-content'

/**
 * Replaced before each test, so the helpers below must be called from inside a test and not while
 * the module loads.
 */
let page: PlainPage

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
  page = new PlainPage()
})

/**
 * Builds a chart with Ann at the top and three children below her, puts it on the page and returns
 * it. The page must exist already, because its colour context goes into the diagram.
 */
function organisation(): CSmartArtDrawing {
  const children = ['Bob', 'Cem', 'Dee'].map(name => ({ text: textOfPoint(name) }))
  const points = [{ text: textOfPoint('Ann'), children }]
  // The first argument is an index into galleryLayouts, as the tests below that look it up there
  // show. Reordering the gallery would therefore change which layout is tested here.
  const diagram = createSmartArt(7, { width: 120, height: 80 }, page.colorContext, points)!
  page.fill([diagram])
  return diagram
}

/** Returns the position, size and rotation of each shape, in hundredths of a millimetre and of a radian. */
const framesOf = ({ drawingPart }: CSmartArtDrawing) =>
  drawingPart!.spTree.map(({ x, y, extX, extY, rot }) =>
    [x, y, extX, extY, rot].map(value => Math.round(value * 100)).join(' '),
  )

test('laying out a diagram keeps the position, rotation and fill that the user has set', () => {
  const diagram = organisation()
  // Lines either lack getText or return an empty text, so both cases are passed over and the last
  // box with letters is taken.
  const box = diagram.drawingPart!.spTree.findLast(drawing => drawing.getText?.()) as Shape
  selectMember(page.controller, diagram, box, 0)
  moveSelectionBy(page.controller, -6, 5)
  runSelectionCommand(page.controller, () => {
    setRotation(box, 0.3)
    shapeFields.fill.set(box, solidFillFromRgb(1, 2, 3))
  })
  // Taken after the user's changes, so the comparison asks whether a new layout keeps them, not
  // whether it restores the first arrangement. Rounding hides tiny arithmetic differences: a
  // rotation of 0.3 is compared as 30.
  const before = framesOf(diagram)
  expect(arrange(diagram)).toBe(true)
  page.recalculate()
  expect(framesOf(diagram)).toEqual(before)
})

test('the other boxes close the gap of a deleted one, and a wider diagram is laid out again', () => {
  const diagram = organisation()
  const { art } = diagram
  // A function and not a list, because removing a box changes the shape tree and a list made
  // earlier would still hold the deleted box.
  const boxesOf = () => diagram.drawingPart!.spTree.filter(drawing => drawing.getText?.())
  // The boxes come with the root first, so index 2 is the second of the three children. Taking one
  // from the middle leaves a gap that the others have to close.
  selectMember(page.controller, diagram, boxesOf()[2]!, 0)
  removeSelectedDrawings(page.controller)
  // Three of the four boxes remain. The other 5 - 3 = 2 drawings have no text, one for each child
  // that is left, so the deleted box took its line with it.
  expect([boxesOf().length, diagram.drawingPart!.spTree.length]).toEqual([3, 5])
  const [root, first, last] = boxesOf()
  // The root has to stand over the middle of its remaining children. If the first spanned 0 to 40
  // and the last 60 to 100, the right side would be (0 + 60 + 40) / 2 = 50.
  expect(root!.x + root!.extX / 2).toBeCloseTo((first!.x + last!.x + last!.extX) / 2)
  // Compares identity: the deletion has to put a new art object in place of the old one instead of
  // changing it.
  expect(diagram.art).not.toBe(art)

  // Kept as plain numbers, since the new layout may change the shapes they come from.
  const [width, height] = [first!.extX, first!.extY]
  // The next command is meant for the diagram as a whole, so the selection inside it has to go
  // first.
  clearSelection(page.controller)
  selectDrawing(page.controller, diagram, 0)
  runSelectionCommand(page.controller, () => {
    const xfrm = diagram.props.spPr.xfrm.copy()
    // The frame and the coordinate space of its members both become 240 wide. Their ratio does not
    // change, so the wider boxes expected below come from a new layout and not from stretching.
    shapeFields.xfrm.set(diagram, Object.assign(xfrm, { extX: 240, chExtX: 240 }))
  })
  // The boxes keep their proportions and use all the available space.
  const [, wider] = boxesOf()
  expect(wider!.extX / wider!.extY).toBeCloseTo(width / height)
  expect(wider!.extX).toBeGreaterThan(width)
})

test('a diagram that was stretched with its cells closes the gap of a deleted box, too, and fills its new frame', () => {
  const diagram = organisation()
  // Only the outer height changes here, while the height of the members' coordinate space stays.
  // The shapes are therefore stretched with their frame, unlike in the test above, and the change
  // is no step that undo could take back.
  runWithoutHistory(() => {
    const xfrm = diagram.props.spPr.xfrm.copy()
    shapeFields.xfrm.set(diagram, Object.assign(xfrm, { extY: 130 }))
  })
  page.recalculate()
  const boxesOf = () => diagram.drawingPart!.spTree.filter(drawing => drawing.getText?.())
  selectMember(page.controller, diagram, boxesOf()[2]!, 0)
  removeSelectedDrawings(page.controller)
  expect([boxesOf().length, diagram.drawingPart!.spTree.length]).toEqual([3, 5])
  page.recalculate()
  // Bounds are used because x, y and the extents of a member count in the diagram's inner
  // coordinates, which differ from those of the page once the diagram is stretched.
  const edges = boxesOf().flatMap(({ bounds }) => [bounds.top, bounds.bottom])
  // 65 is half the new height of 130, so the highest top edge and the lowest bottom edge must lie
  // equally far from the middle of the frame.
  expect((Math.min(...edges) + Math.max(...edges)) / 2).toBeCloseTo(diagram.y + 65)
})

test('a diagram is removed with its last boxes', () => {
  const diagram = organisation()
  const before = written([diagram])
  for (const shape of diagram.drawingPart!.spTree) {
    // No clearSelection comes between these calls, so the selection grows until it holds all boxes
    // with text. Drawings without text stay unselected, and the test shows that they don't keep
    // the diagram alive.
    if (shape.getText?.()) selectMember(page.controller, diagram, shape, 0)
  }
  removeSelectedDrawings(page.controller)
  expect([page.drawings, diagram.deleted]).toEqual([[], true])
  // A single undo has to bring back the same diagram object with the same content, so the removal
  // of boxes and diagram must form one step.
  page.undo()
  expect([page.drawings, written([diagram])]).toEqual([[diagram], before])
})

test("an empty picture placeholder takes a picture and stores it in the diagram's data", () => {
  const diagram = createSmartArt(2, { width: 120, height: 80 }, page.colorContext)!
  page.fill([diagram])
  // This layout puts the picture placeholder before the text shape of the same item, and the test
  // relies on that order.
  const [placeholder, text] = diagram.drawingPart!.spTree
  selectMember(page.controller, diagram, text!, 0)
  expect(describeSelection(page.controller)?.kind).toBe('shape')
  selectMember(page.controller, diagram, placeholder!, 0)
  // The text shape is still selected at this point. The kind 'image' is expected for the
  // placeholder alone, so the selection is emptied and built again.
  clearSelection(page.controller)
  selectMember(page.controller, diagram, placeholder!, 0)
  expect(describeSelection(page.controller)?.kind).toBe('image')
  const heard: string[] = []
  // Replaces the page's events with an object that only notes the names of what is raised, so no
  // picture dialog is needed.
  Object.assign(page, { events: { raise: (name: string) => heard.push(name) } })
  const { left, top, right, bottom } = placeholder!.bounds
  new Hand(page, { isFinger: true }).click([(left + right) / 2, (top + bottom) / 2])
  // Other events may be raised by the same click, so the list only has to contain this one.
  expect(heard).toContain('zyl_onPicturePlace')
  applyDrawingProps(page.controller, Object.assign(new zyl_CImgProperty(), { ImageUrl: 'photo.png' }))
  const { ptLst = [] } = diagram.art.dataPart!.dataModel!
  // The shape and the point that stores its formatting carry the same modelId, which is how they
  // are matched here.
  const point = ptLst.find(({ modelId }) => modelId === placeholder!.props.modelId)
  // The picture must arrive in the shape and in its point. If no point were found, its fill would
  // be undefined and the check below would fail, so the optional access hides nothing.
  for (const fill of [placeholder!.props.spPr.fill, point?.spPr?.fill]) {
    expect((fill?.fill as CPictureFillSpec | undefined)?.rasterImageId).toBe('photo.png')
  }
})

test('all texts are as large as the longest one allows, also after undo', () => {
  // One long text, one short text and one point without any text, in a frame small enough that the
  // long one has to shrink.
  const points = [{ text: textOfPoint('A long name that needs its room') }, { text: textOfPoint('Bob') }, {}]
  const diagram = createSmartArt(0, { width: 60, height: 40 }, page.colorContext, points)!
  page.fill([diagram])
  const boxes = diagram.drawingPart!.spTree as Shape[]
  // Reads the size from the mark of the first paragraph, which also exists in a box without
  // letters.
  const sizes = () => boxes.map(box => box.getParagraphs()[0]!.markPr.FontSize)
  // Starting a text edit from a selected box makes the typed text replace the old one. The
  // selection is cleared first, so that the text goes to this box alone.
  const write = (box: Shape, text: string): void => {
    clearSelection(page.controller)
    selectMember(page.controller, diagram, box, 0)
    startTextEditOfSelection(page.controller)
    typeText(page.controller, text, 1)
  }
  const before = sizes()
  write(boxes[0]!, 'x')
  // If no size were stored, the 0 would make the next comparison fail instead of letting undefined
  // through.
  const [large = 0] = sizes()
  expect(large).toBeGreaterThan(before[0]!)
  expect(sizes()).toEqual([large, large, large])
  page.undo()
  // After the undo, the long text is back and again sets the limit. Changing a short text must
  // then leave all sizes as they were at the start, which would fail if the sizes had been worked
  // out from the undone text.
  write(boxes[1]!, 'Bea')
  expect(sizes()).toEqual(before)
})

test('letters become smaller when their box is turned and gets too narrow for its longest word', () => {
  // A single long word has no place where a line could break, so smaller letters are the only way
  // to make it fit.
  const points = ['Responsibilities', 'Bob'].map(name => ({ text: textOfPoint(name) }))
  const diagram = createSmartArt(0, { width: 120, height: 80 }, page.colorContext, points)!
  page.fill([diagram])
  const box = diagram.drawingPart!.spTree[0] as Shape
  const size = () => box.getParagraphs()[0]!.markPr.FontSize
  const before = size()!
  selectMember(page.controller, diagram, box, 0)
  // A quarter turn. The command is what makes the text fit again, so the size is read after it has
  // ended.
  runSelectionCommand(page.controller, () => setRotation(box, Math.PI / 2))
  expect(size()).toBeLessThan(before)
})

test('arrows keep a style label that only the data have, and the colours that belong to it', () => {
  const diagram = createSmartArt(0, { width: 120, height: 80 }, page.colorContext)!
  /** Creates all shapes again with arrows of this style label. */
  const arrangeWith = (label?: string) => {
    // Without a label the arrow leaves its style open, and the layout has to find it in the data.
    const arrow = layoutNode('arrow', { alg: algorithm('conn'), shape: 'conn', label })
    const box = layoutNode('box', { alg: algorithm('sp'), shape: 'rect' })
    // Makes a box for each child and, after it, one arrow for the transition to the following
    // sibling.
    const nodes = forEach('ch node', box, forEach('followSib sibTrans 1', arrow))
    const layoutDef = new CSmartArtLayoutDef({
      layoutNode: layoutNode('row', { alg: algorithm('lin'), list: [nodes] }),
    })
    // The art object is shared and so is not changed in place: a copy gets the new layout and is
    // shared in its turn.
    diagram.art = Object.assign(diagram.art.copy(), { layoutDef }).share()
    // With the tree emptied, no shape from the previous layout is left from which an arrow could
    // take its old style.
    diagram.drawingPart!.spTree.length = 0
    arrange(diagram)
    return [diagram.art.dataPart, ...diagram.drawingPart!.spTree.map(({ props }) => props.style)]
  }
  // The order of the two calls matters. The labelled layout runs first and leaves its label in the
  // data; the second has no label but starts from that same data, and must give equal data and
  // equal styles.
  expect(arrangeWith('parChTrans1D1')).toEqual(arrangeWith())
})

/** Returns the user's points that no shape shows. */
function hiddenPoints({ art, drawingPart }: CSmartArtDrawing): readonly Readonly<CSmartArtPoint>[] {
  // Here points holds the points of the data model, while sources leads from the modelId of a
  // shape to the entries for the points it shows. A shape may have several of them, or none.
  const { points, sources } = getRelationMaps(art.dataPart!.dataModel!)
  const shown = drawingPart!.spTree.flatMap(({ props }) => sources.get(props.modelId ?? '') ?? [])
  const hidden = new Set(points.values())
  for (const { point } of shown) hidden.delete(point)
  // Points of other types that no shape shows are left out, so they don't make a test fail.
  return [...hidden].filter(({ type }) => type === PointType.node)
}

// The number is how many drawings remain besides the four children: 4 + 3 = 7 for the radial cycle
// and 4 + 0 = 4 for the chart, whose lines led to the deleted box.
test.each([
  ['Radial cycle', 3],
  ['Organisation chart', 0],
])('all other points stay visible when the top point is deleted: %s', (title, lines) => {
  const children = ['A', 'B', 'C', 'D'].map(name => ({ text: textOfPoint(name) }))
  // Looked up by title, so these cases don't depend on the order of the gallery.
  const id = galleryLayouts.findIndex(layout => layout.title === title)
  const diagram = createSmartArt(id, { width: 120, height: 80 }, page.colorContext, [
    { text: textOfPoint('Boss'), children },
  ])!
  page.fill([diagram])
  const before = written([diagram])
  const boss = diagram.drawingPart!.spTree.find(drawing => drawing instanceof Shape && textOf(drawing) === 'Boss')!
  selectMember(page.controller, diagram, boss, 0)
  removeSelectedDrawings(page.controller)
  expect(hiddenPoints(diagram)).toEqual([])
  expect(diagram.drawingPart!.spTree).toHaveLength(children.length + lines)
  page.history.undo({ all: true })
  expect(written([diagram])).toEqual(before)
})

/**
 * The position in the gallery is kept with each title, because createSmartArt and the random
 * source below both take it.
 */
const titles = galleryLayouts.map(({ title }, id) => [title, id] as const)

test.each(titles)(
  'a diagram with the layout "%s" keeps random changes when it is laid out again, and undo restores its original bytes',
  (_title, id) => {
    // The index of the layout is the only input to the random source, so the changes for one
    // layout don't depend on which others were tested before it.
    const random = new Random(id)
    const diagram = createSmartArt(id, { width: 120, height: 80 }, page.colorContext)!
    page.fill([diagram])
    const atStart = written([diagram])
    const { controller } = page
    // Reads the current selection at each call. It needs an active group with a selected member,
    // which the loop below provides before a change runs.
    const selected = () => controller.activeGroup!.selection.selectedDrawings[0]!
    // Functions that run only when picked, so each works on the diagram as the earlier steps left
    // it. Most of them use the member that the loop has selected; two replace that selection with
    // their own.
    const changes: readonly (() => void)[] = [
      () => moveSelectionBy(controller, random.below(20) - 10, random.below(20) - 10),
      () => {
        startTextEditOfSelection(controller)
        typeText(controller, random.pick('Eve', 'A longer name', 'x'), 1)
      },
      () => void removeSelectedDrawings(controller),
      () => {
        // Takes the first box with text, so that deleting the top of a hierarchy is tried too,
        // whatever member the loop has selected.
        const top = diagram.drawingPart!.spTree.find(drawing => drawing.getText?.())!
        clearSelection(controller)
        selectMember(controller, diagram, top, 0)
        removeSelectedDrawings(controller)
      },
      () => {
        // The width belongs to the diagram itself, so the selected member is given up for the
        // diagram as a whole.
        clearSelection(controller)
        selectDrawing(controller, diagram, 0)
        applyDrawingProps(controller, Object.assign(new zyl_CImgProperty(), { Width: 80 + random.below(80) }))
      },
      () => runSelectionCommand(controller, () => setRotation(selected(), random.pick(1, Math.PI / 2))),
      () => runSelectionCommand(controller, () => applyImageSize(selected(), { width: selected().extX * 1.2 })),
    ]
    for (let step = 0; step < 12; step++) {
      const boxes = diagram.drawingPart?.spTree.filter(drawing => drawing.getText?.()) ?? []
      // A diagram disappears with its last boxes. Stopping below two means that deleting one box
      // still leaves a diagram for the checks that follow.
      if (boxes.length < 2) break
      clearSelection(controller)
      // A box with text is in both lists and so is offered twice, a line only once. With four
      // boxes and three lines there are 4 + 7 = 11 entries, two of them for each box.
      selectMember(controller, diagram, random.pick(...boxes, ...diagram.drawingPart!.spTree), 0)
      random.pick(...changes)()
      // The layout must have settled before it is written, or the comparison below would show
      // pending changes instead of an unstable layout.
      page.recalculate()
      const steady = written([diagram])
      // Kept out of the history, since the undo and redo at the end should replay the user's
      // changes alone.
      runWithoutHistory(() => arrange(diagram))
      expect(written([diagram])).toEqual(steady)
      // The written form is also read back, so that no point gets lost from view in a diagram that
      // comes from a file.
      const [again] = read(steady)
      for (const each of [diagram, again as CSmartArtDrawing]) expect(hiddenPoints(each)).toEqual([])
    }
    const atEnd = written([diagram])
    page.history.undo({ all: true })
    page.recalculate()
    expect(written([diagram])).toEqual(atStart)
    // Redo goes forward through all steps and must end in the same written form as the changes
    // themselves did.
    while (page.history.canRedo()) page.redo()
    expect(written([diagram])).toEqual(atEnd)
  },
)
