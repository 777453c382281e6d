/*
 * Drives the embedded object methods for plugins against a slide editor with real drawings. An
 * object and a star are put on the current slide, selected and grouped, so that the query has to
 * look inside a group. The update then changes the object's data and size, and a single undo must
 * restore them together.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetEngine } from '../../common/base/reset-engine'
import { clearSelection, selectDrawing } from '../../common/drawing/control/selection/selection'
import { CEmbeddedObjectShape } from '../../common/drawing/objects/embedded-object'
import { fillPictureShape } from '../../common/drawing/control/commands/drawing-builders'
import { embeddedObjectMethods } from '../../common/editor/embedded-object-methods'
import { addDrawing } from '../model/slide-page'
import type { PresentationEditor } from './presentation-editor'
import './registrations'
import { editorWithSlides } from './slides.test-model'

beforeEach(() => resetEngine())

const { queries, edits } = embeddedObjectMethods<PresentationEditor>(({ drawings }) => drawings)

test('plugins read selected objects, also in groups, and replace their content in one undo step', async () => {
  const editor = await editorWithSlides(['One', ''])
  const { presentation } = editor
  const page = presentation.currentPage!
  const object = new CEmbeddedObjectShape()
  fillPictureShape(object, 'old.png', { x: 10, y: 20, width: 30, height: 40 })
  presentation.runAction(0, () => addDrawing(page, object))
  editor.AddShapeOnCurrentPage('star5')
  clearSelection(editor.drawings!)
  // Without a selection the result is an empty list, although the object is on the slide.
  expect(queries['getEmbeddedObjects']?.(editor)).toEqual([])
  for (const drawing of [object, page.drawings.at(-1)!]) selectDrawing(editor.drawings!, drawing, 0)
  editor.zyl_groupDrawings()
  const [group] = editor.drawings!.selectedDrawings
  const hostData = { InternalId: object.id, Width: 30, Height: 40 }
  // Only the group is selected now. The list must have exactly one entry, as the star is no
  // embedded object.
  expect(queries['getEmbeddedObjects']?.(editor)).toMatchObject([hostData])

  // Includes the width of the group, which has to follow when the object in it grows from 30 to
  // 300.
  const look = () => [object.props.data, object.extX, Math.round(group!.extX)]
  const before = look()
  const update = (...args: unknown[]) => edits['updateEmbeddedObject']?.(editor, ...args)
  expect(await update(object.id, { data: 'new', width: 300, height: 20 })).toBe(true)
  expect(look()).toEqual(['new', 300, 300])
  editor.zyl_undo()
  expect(look()).toEqual(before)
  // An unknown id, content that isn't an object and missing arguments are refused with false
  // instead of an exception.
  expect([await update('other', {}), await update(object.id, 'new'), await update()]).toEqual([false, false, false])
})
