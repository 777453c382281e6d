/*
 * Checks that a view requests its overlay again when layout moves a selected picture to another
 * page. A minimal `PageView` records the picture's page at each such request, so a request that
 * comes before the move would leave the old page in the record.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { selectDrawing } from '../../common/drawing/control/selection/selection'
import { typeTextIn } from '../blocks/container-typing'
import { runAction } from '../document/actions'
import { DocumentAction } from '../document/document-dfh'
import { allDrawings, graphicOf } from '../drawings/drawing-holders'
import { enterDrawings } from '../drawings/drawing-selection'
import { drawingsOf } from '../drawings/drawings-manager'
import { insertPictures } from '../drawings/insert-drawing'
import { insertOrReplaceImage } from '../drawings/replace-drawings'
import '../editor/registrations'
import { WordEditor } from '../editor/word-editor'
import { finishLayout } from '../layout/layout-slices'
import { WordDrawingDocument, type PageView } from './word-drawing-document'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('the frame of a replaced picture is drawn again when the picture moves to a page that is laid out later', () => {
  const editor = new WordEditor()
  const { document } = editor
  const view = new WordDrawingDocument(editor)
  view.size = { width: 390, height: 300 }
  editor.viewPort = view
  const manager = drawingsOf(document)!
  typeTextIn(document, 'line\n'.repeat(45))
  const put = (height: number) =>
    runAction(document, DocumentAction.Drawings, () =>
      insertOrReplaceImage(manager, { src: `${height}.png`, Image: { width: 100, height } }),
    )
  document.runAction(0, () => insertPictures(manager, [{ src: 'a.png', Image: { width: 600, height: 50 } }]))
  finishLayout(document)
  const picture = () => graphicOf(allDrawings(document)[0]!)!
  // The selection matters twice: `put` replaces the selected picture, and `pageChanged` marks the
  // overlay only while a drawing is selected.
  selectDrawing(manager, picture(), 0)
  enterDrawings(manager)
  let pageOfFrame = picture().selectionPage
  const nothing = (): void => {}
  const page: PageView = {
    mark: (...steps) => {
      if (steps.includes('overlay')) pageOfFrame = picture().selectionPage
    },
    documentReplaced: nothing,
    pagesResized: nothing,
    contentResized: nothing,
    pageChanged: nothing,
    scrollTo: nothing,
    caretMoved: nothing,
    rulersChanged: nothing,
  }
  // Attached only after the first layout, so that earlier requests don't count.
  view.view = page
  expect(pageOfFrame).toBe(0)
  // The new height of 500 no longer fits below the 45 lines, so the picture goes to the second
  // page, whose index is 1.
  put(500)
  finishLayout(document)
  expect([picture().selectionPage, pageOfFrame]).toEqual([1, 1])
})
