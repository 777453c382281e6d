import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { platform } from '../../common/base/platform'
import { resetEngine } from '../../common/base/reset-engine'
import { getSelectedDrawings, selectMember } from '../../common/drawing/control/selection/selection'
import { getPictureFill } from '../../common/drawing/objects/picture/image-ids'
import type { CSmartArtDrawing } from '../../common/SmartArts/smartart-drawing'
import { drawingsOf } from '../drawings/drawings-manager'
import './drawing-commands'
import { WordEditor } from './word-editor'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})
afterEach(() => void vi.restoreAllMocks())

test('a chosen photo fills the selected picture place of a diagram, and undo removes it', async () => {
  vi.spyOn(platform, 'loadPicture').mockResolvedValue({ naturalWidth: 40, naturalHeight: 30 } as HTMLImageElement)
  const editor = new WordEditor()
  await editor.zyl_addSmartArt(2)
  const manager = drawingsOf(editor.document)!
  const diagram = getSelectedDrawings(manager)[0] as CSmartArtDrawing
  const [place] = diagram.drawingPart!.spTree
  const pictureIn = () => getPictureFill(place!)?.rasterImageId
  selectMember(manager, diagram, place!, 0)
  await editor.zyl_replaceImage('data:image/png;base64,AAAA')
  const first = pictureIn()
  expect(first).toMatch(/\.png$/)
  await editor.zyl_replaceImage('data:image/png;base64,BBBB')
  expect(pictureIn()).toMatch(/\.png$/)
  expect(pictureIn()).not.toBe(first)
  expect(manager.owner.getDrawings()).toEqual([diagram])
  editor.zyl_undo()
  expect(pictureIn()).toBe(first)
  editor.zyl_undo()
  expect(pictureIn()).toBeUndefined()
})
