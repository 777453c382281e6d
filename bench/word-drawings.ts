/** Measures what floating drawings cost while a user types, in documents with many of them. */
import { installTestFonts } from '../test/fonts'
import { zyl_CImgProperty } from '../src/engine/common/drawing/control/commands/interface-records'
import { runAction } from '../src/engine/word/document/actions'
import { DocumentAction } from '../src/engine/word/document/document-dfh'
import { moveCursorToElement } from '../src/engine/word/document/commands/cursor-commands'
import { drawingsOf } from '../src/engine/word/drawings/drawings-manager'
import { insertPictures } from '../src/engine/word/drawings/insert-drawing'
import { collectWrapRanges, type WrapObject } from '../src/engine/word/drawings/wrap-ranges'
import '../src/engine/word/editor/registrations'
import { WordEditor } from '../src/engine/word/editor/word-editor'
import { finishLayout } from '../src/engine/word/layout/layout-slices'
import { TestViewPort } from '../src/engine/word/layout/view-port.test-model'
import { WrapKind } from '../src/engine/word/text/floating/paragraph-drawing'
import { measure } from './support/measure'

// The test fonts are installed before anything below is laid out or measured.
installTestFonts('gg')

/**
 * Forty points on a circle of radius 30 around (60, 60), 9 degrees apart: point 0 is (90, 60) and
 * point 10 is (60, 90).
 */
const outline = Array.from({ length: 40 }, (_, i) => ({
  x: 60 + 30 * Math.cos((i * Math.PI) / 20),
  y: 60 + 30 * Math.sin((i * Math.PI) / 20),
}))
const distances = { left: 3, top: 0, right: 3, bottom: 0 }
/**
 * The box is the circle's extent, 30 to 90, widened by the distances: 3 on the left and right give
 * 27 and 93, and 0 above and below leaves 30 and 90.
 */
const round: WrapObject = {
  left: 27,
  top: 30,
  right: 93,
  bottom: 90,
  wrap: WrapKind.Tight,
  polygon: outline,
  distances,
}
const objects = Array.from({ length: 20 }, () => round)
/**
 * From 58 to 63 the line crosses the middle of the circle, where the outline is widest, so the
 * polygon really has to be cut.
 */
const line = { left: 20, top: 58, right: 190, bottom: 63 }
measure('the room of a line beside 20 outlines', () => void collectWrapRanges(objects, line), 2000)

const editor = new WordEditor()
const { document } = editor
document.viewPort = new TestViewPort()
const manager = drawingsOf(document)!
const text = 'Some words, which take more than a line when they stand often enough on it. '.repeat(8)
editor.zyl_enterText(Array.from({ length: 1500 }, () => text).join('\n'))
// Pictures go to elements 1, 4, 7 and so on up to 1498, which stays below the 1500 lines entered.
// Element 0 gets none.
for (let index = 0; index < 500; index++) {
  moveCursorToElement(document, index * 3 + 1)
  runAction(document, DocumentAction.Drawings, () =>
    insertPictures(manager, [{ src: 'photo.png', Image: { width: 100, height: 80 } }]),
  )
  // This call names no picture and relies on what the insertion just before it left selected, so
  // the two must stay together. Every tenth picture is square, which makes 50 that text must avoid
  // and 450 that it ignores.
  editor.zyl_setGraphicObjectProps(
    Object.assign(new zyl_CImgProperty(), {
      IsInline: false,
      WrapKind: index % 10 === 0 ? WrapKind.Square : WrapKind.None,
    }),
  )
}
// Layout still pending from the setup would otherwise be counted with the first measured letter.
finishLayout(document)
moveCursorToElement(document, 0)
measure('a letter in a document with 500 floating pictures', () => editor.zyl_enterText('a'))
// Element 1 holds the picture of index 0, which is one of the square ones.
moveCursorToElement(document, 1)
measure('a letter in the paragraph with such a picture', () => editor.zyl_enterText('a'))
