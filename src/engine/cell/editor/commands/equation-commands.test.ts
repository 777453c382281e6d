/*
 * Runs the equation commands on a real sheet: with no text cursor, adding an equation creates a
 * text box at B2, and the next equation joins that box because the cursor is still in it.
 */
import { expect, test } from 'vitest'
import { getTextTargetContent } from '../../../common/drawing/control/text/text-target'
import { getCurrentParagraph } from '../../../word/blocks/container-cursor'
import { typeTextIn } from '../../../word/blocks/container-typing'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { drawingsOf } from './drawing-commands'
import { TestScreens } from '../spreadsheet.test-model'

test('an equation is inserted into a new text box, the next one into the same box, and undo removes them', async () => {
  const screens = await TestScreens.open({ Sheet: ['1|2'] })
  const { editor } = screens
  const controller = drawingsOf(editor)!.controller
  const text = () => {
    const paragraph = getCurrentParagraph(getTextTargetContent(controller)!)
    return paragraph && getText(paragraph).trimEnd()
  }
  screens.select('B2')
  await editor.zyl_addEquation('√()')
  expect(screens.sheet.drawings.list).toHaveLength(1)
  typeTextIn(getTextTargetContent(controller)!, 'x')
  expect([text(), editor.zyl_getEquation()?.isText]).toEqual(['√x', false])
  await editor.zyl_addEquation('()/()')
  expect(screens.sheet.drawings.list).toHaveLength(1)
  // Two undo steps suffice for two equations and the x typed between them, because the box and its
  // first equation form one step.
  editor.zyl_undo()
  editor.zyl_undo()
  expect(screens.sheet.drawings.list).toHaveLength(0)
})
