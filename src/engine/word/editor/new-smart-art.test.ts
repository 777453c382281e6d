/*
 * Tests diagrams in a document while one of their members is selected or its text is edited. Each
 * test adds a diagram, finds it as the selected drawing and selects a member in it; two of them
 * then start editing the text of that member. This order matters, because the editor commands that
 * follow act on the current selection. The results are read from the fill of the shape, the text
 * of the box or the drawings of the document.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { ClipboardDataType } from '../../common/clipboard/clipboard-kinds'
import { readHtml } from '../../common/clipboard/html/read-html'
import { getSelectedDrawings, selectMember } from '../../common/drawing/control/selection/selection'
import { startTextEditOfSelection } from '../../common/drawing/control/text/text-editing'
import { textOf } from '../../common/drawing/control/text/text-target'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { getPictureFill } from '../../common/drawing/objects/picture/image-ids'
import type { CSmartArtDrawing } from '../../common/SmartArts/smartart-drawing'
import { holderOf } from '../drawings/drawing-holders'
import { drawingsOf } from '../drawings/drawings-manager'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CParagraph } from '../text/paragraph/paragraph'
import { getText } from '../text/paragraph/paragraph-text'
import './registrations'
import { WordEditor } from './word-editor'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})
afterEach(() => void vi.restoreAllMocks())

test('a chosen photo fills the selected picture place of a diagram, and undo removes it', async () => {
  // No picture is decoded: whatever the source, loading gives an object with a size of 40 by 30.
  vi.spyOn(platform, 'loadPicture').mockResolvedValue({ naturalWidth: 40, naturalHeight: 30 } as HTMLImageElement)
  const editor = new WordEditor()
  await editor.zyl_addSmartArt(2)
  const manager = drawingsOf(editor.document)!
  const diagram = getSelectedDrawings(manager)[0] as CSmartArtDrawing
  const [shape] = diagram.drawingPart!.spTree
  // A function, because the fill changes with each replacement and undo and has to be read anew.
  const pictureIn = () => getPictureFill(shape!)?.rasterImageId
  selectMember(manager, diagram, shape!, 0)
  await editor.zyl_replaceImage('data:image/png;base64,AAAA')
  const first = pictureIn()
  expect(first).toMatch(/\.png$/)
  await editor.zyl_replaceImage('data:image/png;base64,BBBB')
  expect(pictureIn()).toMatch(/\.png$/)
  // The second photo must have an id of its own. Otherwise the first undo, which brings back
  // `first`, couldn't be told from no change.
  expect(pictureIn()).not.toBe(first)
  // The photos went into the shape, so the diagram is still the sole drawing of the document.
  expect(manager.owner.getDrawings()).toEqual([diagram])
  editor.zyl_undo()
  expect(pictureIn()).toBe(first)
  editor.zyl_undo()
  expect(pictureIn()).toBeUndefined()
})

test('tables in a box of a diagram become text, because a file has no place for them there', async () => {
  const editor = new WordEditor()
  await editor.zyl_addSmartArt(3)
  const manager = drawingsOf(editor.document)!
  const diagram = getSelectedDrawings(manager)[0] as CSmartArtDrawing
  const box = diagram.allDrawings.find(member => member instanceof Shape)!
  selectMember(manager, diagram, box, 0)
  startTextEditOfSelection(manager)
  const table = readHtml('<table><tr><td>a</td><td>b</td></tr></table>')!
  await editor.pasteData(ClipboardDataType.HtmlElement, table)
  editor.zyl_addTable(2, 2)
  // An element that is no paragraph gives `false` here, so a table would fail the comparison. The
  // single "a b" shows that the pasted cells were joined in one paragraph and that `zyl_addTable`
  // has added nothing.
  expect(textOf(box)!.content.map(element => isParagraph(element) && getText(element).trim())).toEqual(['a b'])
})

test('a diagram that is inserted while a box of another one is edited is placed beside that one', async () => {
  const editor = new WordEditor()
  await editor.zyl_addSmartArt(3)
  const manager = drawingsOf(editor.document)!
  const diagram = getSelectedDrawings(manager)[0] as CSmartArtDrawing
  const box = diagram.allDrawings.find(member => member instanceof Shape)!
  selectMember(manager, diagram, box, 0)
  startTextEditOfSelection(manager)
  editor.zyl_insertText('box')
  await editor.zyl_addSmartArt(3)
  const [first, second] = manager.owner.getDrawings()
  // The text of the edited box is still there, and the first diagram is still the first drawing.
  expect([first, getText(textOf(box)!.content[0] as CParagraph).trim()]).toEqual([diagram, 'box'])
  // Both diagrams are held by the same paragraph, so the new one is next to the first and not
  // inside its box.
  expect(holderOf(second)!.paragraph).toBe(holderOf(diagram)!.paragraph)
})
