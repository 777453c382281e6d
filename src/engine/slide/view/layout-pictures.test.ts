/*
 * Follows the reports that LayoutPictures raises for a presentation with one slide. Each report
 * becomes a string with one character per layout: "#" with a picture, "-" with only a name.
 */
import { createCanvas } from '@napi-rs/canvas'
import { expect, onTestFinished, test, vi } from 'vitest'
import { platform } from '../../common/base/platform'
import { editorWithSlides } from '../editor/slides.test-model'
import { LayoutPictures } from './layout-pictures'

test('the names of all layouts are reported at once, and then each picture when it is drawn', async () => {
  const canvases = vi.spyOn(platform, 'createCanvas')
  canvases.mockImplementation((width, height) => createCanvas(width, height) as unknown as HTMLCanvasElement)
  onTestFinished(() => canvases.mockRestore())
  const editor = await editorWithSlides(['One'])
  const { presentation } = editor
  const reports: string[] = []
  // A layout with neither picture nor name adds no character, so the expected strings also prove
  // that every layout has a name.
  editor.zyl_registerCallback('zyl_onUpdateLayout', layouts =>
    reports.push(layouts.map(({ name, image }) => (image ? '#' : name && '-')).join('')),
  )
  const pictures = new LayoutPictures(() => presentation)
  pictures.update()
  // The list is unchanged, so this second call must not add a report.
  pictures.update()
  const names = '-'.repeat(presentation.slideMasters[0]!.layouts.length)
  expect(reports).toEqual([names])
  pictures.drawNext()
  expect(reports.at(-1)).toBe(`#${names.slice(1)}`)
  while (pictures.drawNext());
  // One report comes from the list and one from each picture: three layouts would give four.
  expect([reports.length, reports.at(-1)]).toEqual([names.length + 1, names.replaceAll('-', '#')])

  // A changed layout keeps its old picture until the new one is drawn.
  presentation.slideMasters[0]!.layouts[0]!.thumbnail = undefined
  expect([pictures.drawNext(), pictures.drawNext(), reports.at(-1)]).toEqual([true, false, names.replaceAll('-', '#')])
})
