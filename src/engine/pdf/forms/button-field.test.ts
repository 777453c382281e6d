/*
 * Presses a check box, a radio button and a push button in a real form and compares the drawing
 * operators before, during and after the press. Each press is ended both by cancelling and by
 * releasing, and both must bring back the first drawing.
 */
import { PDFName } from '@cantoo/pdf-lib'
import { beforeEach, expect, test, vi } from 'vitest'
import { installTestFonts } from '../../../../test/fonts'
import { resetEngine } from '../../common/base/reset-engine'
import { cancelObjectPress, pressObjects, releaseObjects } from '../document/active-object'
import { PdfContentWriter } from '../module/content-writer'
import { pdfOf } from '../module/pdf-files.test-model'
import type { CPdfField } from './field'
import { widgetFields } from './field-props'
import { FormUser } from './form.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

test('boxes and buttons are darker until the press ends, and the caption of a pushed button moves', async () => {
  const file = await pdfOf({})
  const [page, form] = [file.getPage(0), file.getForm()]
  form.createCheckBox('agreed').addToPage(page, { x: 50, y: 350, width: 20, height: 20 })
  form.createRadioGroup('size').addOptionToPage('small', page, { x: 100, y: 350, width: 20, height: 20 })
  const button = form.createButton('go')
  button.addToPage('Go', page, { x: 200, y: 350, width: 50, height: 20, borderWidth: 2 })
  // Must be set before the file is opened below, since the form is read from it. It makes the
  // caption move during a press.
  button.acroField.getWidgets()[0]!.dict.set(PDFName.of('H'), PDFName.of('P'))
  const user = await FormUser.open(file)
  const { document } = user.editor
  // Without a change, the file would show the button with its only picture.
  widgetFields.background.set(user.field('go').widgets[0]!, [1])
  document.showChanges()
  const drawn = (field: CPdfField): string => {
    const writer = new PdfContentWriter(100, 100)
    field.draw(writer, 'screen')
    return writer.content.operators
  }
  /** Returns the first point of what is drawn in black, in mm. */
  const firstBlack = (operators: string): readonly number[] =>
    /\n0 0 0 rg\n(\S+) (\S+) m/.exec(operators)!.slice(1).map(Number)
  for (const name of ['agreed', 'size', 'go']) {
    const field = user.field(name).widgets[0]!
    const { left: x, top: y } = field.bounds
    const before = drawn(field)
    // The release is at 0, 0, which is outside all three fields.
    for (const end of [cancelObjectPress, () => releaseObjects(document, field.page, { x: 0, y: 0 })]) {
      pressObjects(document, field.page!, { x, y, presses: 1, extend: false, isFinger: true })
      const pressed = drawn(field)
      // Darkening adds exactly one fill, seen as one more line that holds only `f`.
      expect(pressed.match(/^f$/gm)!.length).toBe(before.match(/^f$/gm)!.length + 1)
      if (name === 'go') {
        const [left, top] = firstBlack(before)
        // Two points are about 0.71 mm. The caption moves that far both right and down.
        const twoPoints = (2 * 25.4) / 72
        expect(firstBlack(pressed)).toEqual([left! + twoPoints, top! + twoPoints].map(at => expect.closeTo(at, 2)))
      }
      // Spied on only after the press, so that the one expected call comes from ending it. The spy
      // still runs the real method.
      const layOut = vi.spyOn(field, 'layOut')
      end(document)
      expect([drawn(field) === before, layOut.mock.calls.length]).toEqual([true, 1])
      layOut.mockRestore()
    }
  }
})
