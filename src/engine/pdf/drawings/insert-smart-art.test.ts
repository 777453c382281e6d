/*
 * Inserts SmartArt diagrams through the editor into small generated PDF files, and checks their
 * size, their way through saving and reopening, the filling of a picture place and the measuring
 * of prompts. Each test builds its own file with `pdfOf` and opens it with `openInEditor`. The
 * later two take the new diagram from the selection, so they rely on the insertion leaving it
 * selected.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { getSelectedDrawings, selectMember } from '../../common/drawing/control/selection/selection'
import { getPictureFill } from '../../common/drawing/objects/picture/image-ids'
import { Shape } from '../../common/drawing/objects/shape/shape'
import type { CSmartArtDrawing } from '../../common/SmartArts/smartart-drawing'
import { paragraphsOf } from '../../word/blocks/container-selection'
import { openInEditor, readByOtherLibrary } from '../annotations/annotated-file.test-model'
import { pdfOf } from '../module/pdf-files.test-model'

beforeEach(resetEngine)
afterEach(() => void vi.restoreAllMocks())

test('a new diagram has two thirds of the width and a fifth of the height of the page', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({ size: [1000, 200] })).save()))
  await editor.zyl_addSmartArt(7)
  const { left, top, right, bottom } = editor.document.pages[0]!.objects.drawings[0]!.bounds
  // The page is 1000 by 200 points: 1000 * 2 / 3 = 666.7, rounded to 667, and 200 / 5 = 40. With
  // such unequal sides, swapping width and height would fail.
  expect([right - left, bottom - top].map(Math.round)).toEqual([667, 40])
})

test('a diagram is saved as a stamp for other programs, and is a diagram again when the file is reopened', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  await editor.zyl_addSmartArt(7)
  const saved = await editor.writeFile()
  expect((await readByOtherLibrary(saved)).map(({ subtype }) => subtype)).toEqual(['Stamp'])
  const again = await openInEditor(saved)
  expect(again.document.pages[0]!.objects.drawings.map(({ drawing }) => drawing?.kind)).toEqual(['smartArt'])
  // Nothing was edited after reopening, so writing again must give identical bytes.
  expect(await again.writeFile()).toEqual(saved)
})

test('a chosen photo fills the selected picture place of a diagram', async () => {
  // The mock supplies a size of 40 by 30, so the test doesn't depend on decoding the short data
  // passed below.
  vi.spyOn(platform, 'loadPicture').mockResolvedValue({ naturalWidth: 40, naturalHeight: 30 } as HTMLImageElement)
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  await editor.zyl_addSmartArt(2)
  const diagram = getSelectedDrawings(editor.drawings)[0] as CSmartArtDrawing
  const [placeholder] = diagram.drawingPart!.spTree
  selectMember(editor.drawings, diagram, placeholder!, 0)
  await editor.zyl_replaceImage('data:image/png;base64,AAAA')
  expect(getPictureFill(placeholder!)?.rasterImageId).toMatch(/\.png$/)
  // The photo must go into the diagram. A second entry here would mean that it was inserted as a
  // picture of its own.
  expect(editor.document.pages[0]!.objects.drawings.map(({ drawing }) => drawing)).toEqual([diagram])
})

test('the prompts of a diagram are measured again when their font is loaded', async () => {
  const editor = await openInEditor(new Uint8Array(await (await pdfOf({})).save()))
  await editor.zyl_addSmartArt(7)
  const [diagram] = getSelectedDrawings(editor.drawings) as readonly CSmartArtDrawing[]
  const [shape] = diagram!.allDrawings.filter(member => member instanceof Shape)
  // Reads the line anew on each call, because the measured value must be compared before and after
  // the recalculation.
  const lineHeight = () => paragraphsOf(shape!.shownPrompt!.text)[0]!.lines[0]!.metrics.ascent
  const before = lineHeight()
  installTestFonts('gg')
  editor.document.measureTexts()
  diagram!.recalculate()
  expect(lineHeight()).not.toBe(before)
})
