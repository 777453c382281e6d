/*
 * Checks how a group of drawings acts as one: searching and typing in its texts, scaling on a
 * sheet, inherited fills, rotation inside a SmartArt frame, and comments in copied text. The first
 * two tests share `groupOfTexts`, whose boxes record calls that the functions of `group-walks`
 * make on them. The later ones build small trees with `addToGroup`, change properties through the
 * field objects, and recalculate before they read geometry or brushes.
 */
import { beforeEach, expect, test } from 'vitest'
import { TestFieldDocument } from '../../../word/text/fields/field-document.test-model'
import { CParagraphCommentMark } from '../../../word/text/marks/comment-mark'
import { DocComment, DocCommentData } from '../../../word/text/marks/doc-comment'
import { textParagraph } from '../../../word/text/paragraph/paragraph.test-model'
import { insertContentItem } from '../../../word/text/paragraph/paragraph-content'
import type { ContainerDocument } from '../../../word/blocks/container-owner'
import { History, useHistory } from '../../base/history/history'
import { resetEngine } from '../../base/reset-engine'
import { CFillSpec, CGroupFillSpec, CSolidFillSpec, solidFillFromRgb } from '../format/fills'
import { presetGeometry } from '../geometry/preset-geometries'
import { copyCommentsOfContent } from './comment-copies'
import { drawingFields, shapeFields, transformFields } from './drawing-props'
import { setRotation } from './drawing-size'
import { placed, placedGroup, placedPicture, TestPage } from './drawings.test-model'
import type { DrawingKind } from './graphic-object-base'
import {
  addInputItem,
  getNextElement,
  getSearchElement,
  getSelectionState,
  visitInDirection,
  type DrawingText,
} from './group-walks'
import { CPictureShape } from './picture/picture-shape'
import { AnchorKind, CAnchorCoords, setDrawingBaseCoords, type SheetAnchor } from './sheet-anchor'
import { Shape } from './shape/shape'
import { addToGroup, CShapeGroup } from './shape/shape-group'

beforeEach(resetEngine)

/** Drawing with a text that records the calls it receives. */
class TextBox extends CPictureShape {
  readonly asked: string[] = []
  found: string | undefined

  override getText(): DrawingText {
    const tell = (what: string): void => void this.asked.push(what)
    return {
      // The current text acts as if nothing follows its selected result, so a search has to go on
      // to another drawing.
      getSearchElement: (_, isCurrent) => (isCurrent ? undefined : this.found),
      getNextElement: () => undefined,
      visitInDirection: () => tell('visited'),
      addItem: () => tell('typed'),
      applyRunProps: (_, toAll) => tell(toAll ? 'all formatted' : 'formatted'),
      getSelectionState: () => 'state',
      drawSelectionOnPage: () => tell('drawn'),
      selectOnPage: page => tell(`selected on ${page}`),
    }
  }
}

/**
 * The second box is one level deeper and a picture without text stands before the third. The walks
 * must therefore enter nested groups and skip members that have no text: first, second, picture,
 * third.
 */
function groupOfTexts() {
  const group = placedGroup()
  const inner = placedGroup()
  const boxes = [new TextBox(), new TextBox(), new TextBox()] as const
  const [first, second, third] = boxes
  addToGroup(group, placed(first))
  addToGroup(group, inner)
  addToGroup(inner, placed(second))
  addToGroup(group, placedPicture())
  addToGroup(group, placed(third))
  return { group, boxes, selection: group.selection }
}

test('a search in a group goes through its texts, beginning with the current one', () => {
  const { group, boxes, selection } = groupOfTexts()
  boxes.forEach((box, i) => (box.found = `result ${i}`))
  expect([getSearchElement(group, true, false), getSearchElement(group, false, false)]).toEqual([
    'result 0',
    'result 2',
  ])
  // Both directions begin at the second box, which has no further result. Forward, the picture is
  // skipped and the third box answers; backward, the first one does.
  selection.activeText = boxes[1]
  expect([getSearchElement(group, true, true), getSearchElement(group, false, true)]).toEqual(['result 2', 'result 0'])
  expect(getNextElement(group, true, true)).toBeUndefined()

  // Backward, the order is third, picture, second, first. The visit begins at the selected second
  // box, so the third is never asked.
  selection.selectedDrawings = [boxes[1]]
  visitInDirection(group, { isForward: false, isDone: false })
  expect(boxes.map(box => box.asked.length)).toEqual([1, 1, 0])
})

test('typed text goes into the only selected drawing, or beside the group if that drawing has no text', () => {
  const { group, boxes, selection } = groupOfTexts()
  const item = { item: new CParagraphCommentMark({ commentId: '', isStart: true }) }
  // Counts the calls of `moveCursorBeside` in `changes`; the group finds the page through its
  // parent.
  const page = Object.assign(new TestPage(), { moveCursorBeside: () => page.changes++ })
  drawingFields.parent.set(group, page)
  selection.selectedDrawings = [boxes[0]]
  boxes[0].selectionPage = 3
  addInputItem(group, item, true)
  // No text was being edited, so the selected box becomes the active text before it gets the item.
  // Its text is then selected on the page stored in `selectionPage`.
  expect([boxes[0].asked, selection.activeText]).toEqual([['typed', 'selected on 3'], boxes[0]])
  expect(getSelectionState(group)).toEqual([{ drawing: boxes[0], page: 3, text: 'state' }])

  // Without an active text the selected drawing decides again. Index 2 of `spTree` is the picture,
  // because the inner group takes one place there.
  selection.activeText = undefined
  selection.selectedDrawings = group.spTree.slice(2, 3)
  // Starts the count anew, so that the 1 below comes only from this input.
  page.changes = 0
  addInputItem(group, item, true)
  expect([page.changes, selection.selectedDrawings]).toEqual([1, []])
})

test('on a sheet, the cells determine the size of a group, even if it is rotated by 90°', () => {
  const group = placedGroup({ width: 10, height: 20 })
  const coords = new CAnchorCoords({ fromCol: 1 }).share()
  const anchor = {
    kind: AnchorKind.TwoCell,
    editAs: AnchorKind.TwoCell,
    coords,
    width: 40,
    height: 10,
    onCoordsChanged: () => group.invalidate(1),
    refreshFromTransform() {},
  } satisfies SheetAnchor
  group.drawingBase = anchor
  group.invalidate(1)
  // The scale is the size of the cells divided by the group's own: 40 / 10 = 4 and 10 / 20 = 0.5.
  // The member, 5 wide, therefore gets a geometry 20 wide.
  expect(group.getScaleCoefficients()).toEqual({ cx: 4, cy: 0.5 })
  const member = placedPicture({ width: 5, height: 5 })
  shapeFields.geometry.set(member, presetGeometry('ellipse'))
  addToGroup(group, member)
  group.recalculate()
  expect(member.calculatedGeometry?.width).toBe(20)
  transformFields.rot.set(group, Math.PI / 2)
  // At 90° the box of the cells is taken with its sides swapped, as 10 by 40. That gives 10 / 10 =
  // 1 and 40 / 20 = 2, and the member is 5 wide again.
  expect(group.getScaleCoefficients()).toEqual({ cx: 1, cy: 2 })
  group.recalculate()
  expect(member.calculatedGeometry?.width).toBe(5)

  const history = useHistory(new History())
  history.createPoint()
  setDrawingBaseCoords(group, new CAnchorCoords({ fromCol: 5 }))
  expect(group.drawingBase.coords.fromCol).toBe(5)
  history.undo()
  // Undo brings back the same coordinates object, not an equal copy, hence `toBe`.
  expect(group.drawingBase.coords).toBe(coords)

  // While the sheet isn't shown, the group has its own size.
  group.drawingBase = { ...anchor, width: 0, height: 0 }
  group.invalidate(1)
  expect(group.getScaleCoefficients()).toEqual({ cx: 1, cy: 1 })

  // A group that lacks an inner extent has nothing to divide by, and its scale has to stay 1.
  transformFields.chExtX.set(group, undefined)
  expect(group.getScaleCoefficients()).toEqual({ cx: 1, cy: 1 })
})

test('members without a fill inherit it from the groups around them, never from another member', () => {
  const [outer, group] = [placedGroup(), placedGroup()]
  addToGroup(outer, group)
  const [filled, plain, asGroup] = [placed(new Shape()), placed(new Shape()), placed(new Shape())]
  for (const member of [filled, plain, asGroup]) addToGroup(group, member)
  const fillOfGroup = new CFillSpec({ fill: new CGroupFillSpec() })
  shapeFields.fill.set(filled, solidFillFromRgb(1, 0, 0))
  shapeFields.fill.set(asGroup, fillOfGroup)
  // Recalculates from the outermost group, since a fill set there can change the brushes of
  // members two levels down. Red values 1, 2 and 3 tell which drawing a fill came from; undefined
  // means no solid brush.
  const reds = (): readonly (number | undefined)[] => {
    outer.recalculate()
    return [filled, plain, asGroup].map(({ brush }) =>
      brush?.fill instanceof CSolidFillSpec ? brush.getRGBAColor().R : undefined,
    )
  }
  // The fill of the first member doesn't reach its siblings, although `getGroupFill` would return
  // it as the look of the whole group.
  expect(reds()).toEqual([1, undefined, undefined])
  shapeFields.fill.set(outer, solidFillFromRgb(2, 0, 0))
  expect(reds()).toEqual([1, 2, 2])
  // The nearest group with a fill of its own wins over the outer one.
  shapeFields.fill.set(group, solidFillFromRgb(3, 0, 0))
  expect(reds()).toEqual([1, 3, 3])
  // A group whose fill is itself "as the group" passes the question on, so its members get the 2
  // of the outer group again.
  shapeFields.fill.set(group, fillOfGroup)
  expect(reds()).toEqual([1, 2, 2])
})

/**
 * Differs from a plain group only in its kind.
 */
class SmartArt extends CShapeGroup {
  override get kind(): DrawingKind {
    return 'smartArt'
  }
}

test('a shape in a SmartArt is rotated only if it fits into the frame, and moved to stay inside', () => {
  const frame = new SmartArt()
  // With an inner origin of 0, 0 and an inner extent equal to the frame's size, the scale is 1.
  // Members are placed from 0 to 100, wherever the frame itself stands.
  for (const name of ['chOffX', 'chOffY'] as const) transformFields[name].set(frame, 0)
  for (const name of ['chExtX', 'chExtY'] as const) transformFields[name].set(frame, 100)
  placed(frame, { x: 50, y: 0, width: 100, height: 100 })
  const member = placedPicture({ x: 88, y: 40, width: 12, height: 16 })
  addToGroup(frame, member)
  frame.recalculate()
  setRotation(member, Math.PI / 2)
  // The centre of the member is 94, 48. Turned by 90° it covers 16 by 12, so from 86 to 102
  // across, which is 2 too far. Moving it back by 2 changes `offX` from 88 to 86; from 42 to 54
  // down it fits, so `offY` stays 40.
  expect([member.props.spPr.xfrm.offX, member.props.spPr.xfrm.offY]).toEqual([expect.closeTo(86), 40])

  // A member longer than the frame's 100 is refused the new angle and keeps the one it had.
  transformFields.extX.set(member, 101)
  frame.recalculate()
  setRotation(member, 1)
  expect(member.props.spPr.xfrm.rot).toBe(Math.PI / 2)
})

test('the text of a copied drawing gets its own copies of comments that begin and end in it', () => {
  const paragraph = textParagraph('text')
  const { comments } = new TestFieldDocument([paragraph])
  const comment = new DocComment(new DocCommentData({ Text: 'Why?' }))
  comments.add(comment)
  const [start, end] = [true, false].map(isStart => new CParagraphCommentMark({ commentId: comment.id, isStart }))
  const box = Object.assign(placedPicture(), { getParagraphs: () => [paragraph] })
  // The comments are found through the parent of the drawing, so a bare object that holds them is
  // enough here.
  const document = { comments } as unknown as ContainerDocument
  drawingFields.parent.set(box, Object.assign(new TestPage(), { document }))
  // Only the start mark is in the text so far. A comment that ends elsewhere isn't copied.
  insertContentItem(paragraph, 0, start!)
  expect(copyCommentsOfContent(box)).toEqual([])
  insertContentItem(paragraph, 2, end!)
  const [copy] = copyCommentsOfContent(box)
  // The original stays in the list beside its copy. Two items also show that the first call added
  // none.
  expect([copy?.data.Text, comments.items.length]).toEqual(['Why?', 2])
  // Both marks in the text now point to the copy; if one kept the old id, the two would no longer
  // belong together.
  expect([start?.commentId, end?.commentId]).toEqual([copy?.id, copy?.id])
})
